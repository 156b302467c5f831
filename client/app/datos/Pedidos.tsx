import { useEffect } from "react";
import { useRaiz } from "../estado/raiz";
import { categoriaRol, entradaOperativa, idRolSesion, puedeTenerPedidos } from "../estado/sesion";

/** The orders on the device, for every role that works with all of them. Delivery persons have their own few. */
export function Pedidos(): null {
  const usuarioId = useRaiz(({ sesion }) => sesion.sesion?.user ?? "");
  const idRol = useRaiz(idRolSesion);
  const categoria = useRaiz((actual) => {
    const rol = categoriaRol(actual);
    const sinPedidos = rol === "entregador" || entradaOperativa(actual) || !actual.sesion.rolListo;
    return sinPedidos || !puedeTenerPedidos(actual) ? undefined : rol;
  });
  useEffect(() => {
    if (usuarioId === "" || !categoria) return;
    let abierto = true;
    let dejar = () => {
      abierto = false;
    };
    import("./feedPedidos").then(
      ({ seguirPedidos }) => {
        if (abierto) dejar = seguirPedidos({ usuarioId, idRol, categoria });
      },
      (error: unknown) => console.warn("[LocalFirst] No se pudo cargar el código de Pedidos V2:", error),
    );
    return () => dejar();
  }, [usuarioId, idRol, categoria]);
  return null;
}
