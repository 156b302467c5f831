import { useShallow } from "zustand/react/shallow";
import { ModuloAdministrativo } from "../../administracion";
import { NotificationsProvider } from "../../services";
import { Historia } from "../datos/Historia";
import { usuarioActual } from "../estado/derivados";
import { useRaiz } from "../estado/raiz";
import { propsOficina } from "./propsOficina";

/** The office with its part of the shared data. */
export default function Administracion() {
  const props = useRaiz(useShallow(propsOficina));
  const currentUser = useRaiz(usuarioActual);
  return (
    <NotificationsProvider currentUser={currentUser}>
      <Historia>
        <ModuloAdministrativo {...props} />
      </Historia>
    </NotificationsProvider>
  );
}
