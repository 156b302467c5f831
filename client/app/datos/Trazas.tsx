/*
 * Writes to the console how a start proceeds: sign-in, heavy listeners, the first customers and
 * catalogue, and which deferred queries are on. It only reads the root's state and changes nothing
 * in it. The start time lives in a ref that the sign-in effect sets and the later effect reads, so
 * those two must stay in this order.
 */
import { useEffect, useRef } from "react";
import { hasDebugFlag, pageClock } from "../../data";
import { useRaiz } from "../estado/raiz";
import { usuarioDeSesion } from "../estado/sesion";
import { useDiferidos } from "./useDiferidos";

/** Whether this page tells the console what it loads and when. Read once: it counts for the start that follows. */
export const CON_TRAZAS = hasDebugFlag("app_perf_debug");

function trazaRendimiento(...valores: unknown[]): void {
  console.info("[Perf]", ...valores);
}

/** For whoever looks for what makes a start slow. */
export function Trazas(): null {
  const usuario = useRaiz(usuarioDeSesion);
  const heavyDataEnabled = useRaiz(({ carga }) => carga.heavyDataEnabled);
  // Null means not ready yet, while 0 is a ready but empty list and counts as arrived.
  const clientes = useRaiz(({ bases }) => (bases.estadoClientes === "ready" ? bases.clientes.length : null));
  const catalogo = useRaiz(({ bases }) => (bases.estadoCatalogo === "ready" ? bases.catalogo.length : null));
  const inicio = useRef({ desde: 0, conBases: false });

  // biome-ignore lint/correctness/useExhaustiveDependencies: counted from each sign-in.
  useEffect(() => {
    inicio.current = { desde: pageClock(), conBases: false };
    trazaRendimiento("Boot autenticado iniciado");
  }, [usuario]);
  useEffect(() => {
    if (heavyDataEnabled) trazaRendimiento("Activando listeners pesados (heavyDataEnabled)");
  }, [heavyDataEnabled]);
  useEffect(() => {
    const { desde, conBases } = inicio.current;
    // Reported once for each sign-in, when both counts are known; later changes in the counts are
    // left out.
    if (conBases || clientes === null || catalogo === null) return;
    inicio.current.conBases = true;
    // Started at 1200 and reached at 3450.4 on the page clock, this reads 2250ms.
    trazaRendimiento(`Primer bloque core listo en ${Math.round(pageClock() - desde)}ms`, {
      clientes,
      catalogo,
    });
  }, [clientes, catalogo]);

  const { cargarKpis, cargarOfertas, cargarComentarios, cargarRemuneracion, cargarIncentivos } =
    useDiferidos();
  useEffect(() => {
    trazaRendimiento("Consultas diferidas activas", {
      cargarKpis,
      cargarOfertas,
      cargarComentarios,
      cargarRemuneracion,
      cargarIncentivos,
    });
  }, [cargarKpis, cargarOfertas, cargarComentarios, cargarRemuneracion, cargarIncentivos]);
  return null;
}
