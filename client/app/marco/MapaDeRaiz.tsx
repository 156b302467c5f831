/*
 * Shows Mapa for the client in the root's mapa state; closing puts MAPA_CERRADO back.
 */
import { Mapa } from "../../mapas/Mapa";
import { MAPA_CERRADO } from "../estado/oficina";
import { cambiar, useRaiz } from "../estado/raiz";

/** The map that the modules open through the root. */
export function MapaDeRaiz() {
  // onConfirm is passed only when alConfirmar was given.
  const { cliente, modo, alConfirmar } = useRaiz(({ mapa }) => mapa);
  if (!cliente) return null;
  return (
    <Mapa
      client={cliente}
      mode={modo}
      onClose={() => cambiar("mapa", MAPA_CERRADO)}
      {...(alConfirmar && { onConfirm: alConfirmar })}
    />
  );
}
