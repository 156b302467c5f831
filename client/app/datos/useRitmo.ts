import { useEffect } from "react";
import { ritmoDeArranque } from "../carga/planPrecarga";
import { cambiar, useRaiz } from "../estado/raiz";
import { categoriaRol, recibePedidos, usuarioDeSesion } from "../estado/sesion";
import { esAndroid, esDispositivoMovil } from "../marco/dispositivo";

/** The office's first view goes by orders and figures. Without a network it can't have them, and must not wait for ever. */
const ESPERA_OFICINA_MS = 4000;

/** Lets the first view have the device for itself, then the lists, then what only some views need. */
export function useRitmo(): void {
  const usuario = useRaiz(usuarioDeSesion);
  const rolListo = useRaiz(({ sesion }) => sesion.rolListo);
  const interfazLista = useRaiz(({ carga }) => carga.interfazLista);
  const enEspera = useRaiz(
    (actual) =>
      categoriaRol(actual) === "admin" &&
      actual.vistas.vistaAdministrativa === "DASHBOARD" &&
      !((actual.historia.pedidos || !recibePedidos(actual)) && actual.kpis.resuelto),
  );

  useEffect(() => {
    if (!rolListo || interfazLista) return;
    const reloj = setTimeout(
      () => requestAnimationFrame(() => cambiar("carga", { interfazLista: true })),
      enEspera ? ESPERA_OFICINA_MS : 0,
    );
    return () => clearTimeout(reloj);
  }, [rolListo, interfazLista, enEspera]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: counted from each sign-in.
  useEffect(() => {
    const { esperaMs, inactividadMs } = ritmoDeArranque({
      android: esAndroid(),
      movil: esDispositivoMovil(),
    });
    let dejar = () => clearTimeout(reloj);
    const reloj = setTimeout(() => {
      const seguir = () => cambiar("carga", { heavyDataEnabled: true });
      if (typeof requestIdleCallback !== "function") return seguir();
      const turno = requestIdleCallback(seguir, { timeout: inactividadMs });
      dejar = () => cancelIdleCallback(turno);
    }, esperaMs);
    return () => dejar();
  }, [usuario]);
}
