/*
 * Shows MapModal for the client in the root's mapa state, and nothing without one.
 */
import MapModal from "../../mapas/MapModal";
import { MAPA_CERRADO } from "../estado/oficina";
import { cambiar, useRaiz } from "../estado/raiz";

/** The map that the modules open through the root. */
export default function Mapa() {
  // Without alConfirmar, onConfirm is left out instead of passed as undefined.
  const { cliente, modo, alConfirmar } = useRaiz(({ mapa }) => mapa);
  if (!cliente) return null;
  return (
    <MapModal
      client={cliente}
      mode={modo}
      onClose={() => cambiar("mapa", MAPA_CERRADO)}
      {...(alConfirmar && { onConfirm: alConfirmar })}
    />
  );
}
