/*
 * Works out the figures a dashboard begins with from the published summaries and remembers the
 * last result. A load tries that memory first; otherwise callers of the same epoch and day share
 * one computation. The peek reads the same memory and never starts a computation.
 */
import { mesDe } from "#domain/kpi/calendario/periodos";
import { VALIDEZ_MS } from "#domain/kpi/resumenes/cacheDePromesas";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { InFlight } from "../../base/inFlight";
import { serverNow } from "../../data";
import { cifrasHasta, consultasVigentes, epocaDeResumenes } from "./consultasVigentes";

/** The month's figures with which a dashboard begins. */
export interface InicioPublicado {
  ventasMes: number;
  countPedidos: number;
  ventasHoy: number;
  /** Contacts with clients, whether they bought or not. */
  visitasMes: number;
  updatedAt: number;
}

let ultimas: { dia: Dia; epoca: number; cifras: InicioPublicado } | null = null;
const enCurso = new InFlight<InicioPublicado>();

function hoy(): Dia {
  return diaEnBogota(serverNow());
}

/** Fails while there are no published figures. */
export async function loadInicioSummaryStats(): Promise<InicioPublicado> {
  const conocidas = peekInicioSummaryStats();
  // The validity runs from updatedAt, the time the figures reach to, not from the moment they were
  // worked out here.
  const siguenValiendo = conocidas && serverNow() < conocidas.updatedAt + VALIDEZ_MS;
  // Figures dated yesterday in Bogotá are worked out again, even if that was last done today.
  if (siguenValiendo && diaEnBogota(conocidas.updatedAt) === hoy()) return conocidas;
  const epoca = epocaDeResumenes();
  const dia = hoy();
  return enCurso.share(`${epoca}:${dia}`, async () => {
    const consultas = await consultasVigentes();
    const { start, end } = mesDe(dia);
    const [deHoy, mes, conVenta, sinVenta] = await Promise.all([
      consultas.summaryForRange("GLOBAL", dia, dia),
      consultas.summaryForRange("GLOBAL", start, end),
      consultas.touchesInRange("GLOBAL", start, end, "salesTouches"),
      consultas.touchesInRange("GLOBAL", start, end, "noSaleTouches"),
    ]);
    // The set counts a contact found in both lists once: a, b and b, c make 3 visits.
    const cifras = {
      ventasMes: mes.salesTotal ?? 0,
      countPedidos: mes.orderCount ?? 0,
      ventasHoy: deHoy.salesTotal ?? 0,
      visitasMes: new Set([...conVenta, ...sinVenta]).size,
      updatedAt: cifrasHasta(),
    };
    // If the epoch moved on meanwhile, the waiting callers still get this result, but it isn't
    // remembered.
    if (epoca === epocaDeResumenes()) ultimas = { dia, epoca, cifras };
    return cifras;
  });
}

/** Today's figures, where they are already here. */
export function peekInicioSummaryStats(): InicioPublicado | null {
  return ultimas?.dia === hoy() && ultimas.epoca === epocaDeResumenes() ? ultimas.cifras : null;
}
