import { useEffect } from "react";
import { useRaiz } from "../estado/raiz";
import { categoriaRol, idRolSesion, recibePedidos, usuarioDeSesion } from "../estado/sesion";

const REINTENTO_MS = 5000;

/** The orders on the device, for everybody who works with all of them. */
export function Pedidos(): null {
  const usuarioId = useRaiz(usuarioDeSesion);
  const idRol = useRaiz(idRolSesion);
  const categoria = useRaiz((actual) => (recibePedidos(actual) ? categoriaRol(actual) : undefined));
  useEffect(() => {
    if (usuarioId === "" || !categoria) return;
    let reintento: ReturnType<typeof setTimeout> | undefined;
    let abierto = true;
    let dejar = () => {
      abierto = false;
      clearTimeout(reintento);
    };
    const abrir = () =>
      import("./feedPedidos").then(
        ({ seguirPedidos }) => {
          if (abierto) dejar = seguirPedidos({ usuarioId, idRol, categoria });
        },
        (error: unknown) => {
          console.warn("[LocalFirst] No se pudo cargar el código de Pedidos V2:", error);
          // Without it nobody would see an order until he opens the application again.
          if (abierto) reintento = setTimeout(abrir, REINTENTO_MS);
        },
      );
    void abrir();
    return () => dejar();
  }, [usuarioId, idRol, categoria]);
  return null;
}
