import { lazyView } from "../../shell/lazyView";
import { OverPage } from "../../ui/frames/OverPage";
import { cambiar, useRaiz } from "../estado/raiz";

const PanelDeAvisos = lazyView(() => import("./PanelDeAvisos"));

/** Notifications, over the screen of whoever has no menu: a sale or a delivery may be half done there. */
export function AvisosDeRaiz() {
  const abiertos = useRaiz(({ menu }) => menu.avisos);
  if (!abiertos) return null;
  return (
    <OverPage title="Notificaciones" onClose={() => cambiar("menu", { avisos: false })}>
      <PanelDeAvisos />
    </OverPage>
  );
}
