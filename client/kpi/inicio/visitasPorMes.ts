import { visitDateKey } from "#domain/kpi/lectura/contactos";
import { aNumero } from "#domain/numero";
import { esRegistro } from "#domain/registro";
import type { VisitaCliente } from "#domain/visitas/registros";
import { esDeMercaderista, esVisitaCancelada, isVisitCompleted } from "#domain/visitas/visita";
import { forgetEarlierVisits, recordVisitsChange, visitsRevisionOf } from "../../data";
import { inTransaction, type ViewStateRecord } from "../../data/pedidos";

/**
 * How many visits each month had, kept on the device beside its orders. A new list of visits tells how it came from the
 * last one, so that one visit costs one record and not a count of all.
 */

export type VisitasPorMes = Readonly<Record<string, number>>;

type Visita = VisitaCliente & { id?: string };

const VISTA_MESES = "dashboard-visits-totals-v1";
const VISTA_VISITA = "dashboard-visit:";

interface MesesGuardados extends ViewStateRecord {
  months: VisitasPorMes;
}

interface VisitaGuardada extends ViewStateRecord {
  month: string;
}

/** The list that was counted last, by the copy of the orders that its count is stored with. */
const contadas = new Map<string, { lista: readonly Visita[]; revision: number }>();

/** Empty for what counts in no month: a merchandiser's visit that is only planned, or was cancelled. */
function mesDe(visita: Visita): string {
  const sinHacer = esVisitaCancelada(visita) || (esDeMercaderista(visita) && !isVisitCompleted(visita));
  return sinHacer ? "" : visitDateKey(visita).slice(0, 7);
}

/** The list that a screen begins with, before there is any, is older than all others. */
function revisionDe(visitas: readonly Visita[]): number {
  if (visitas.length > 0 && !visitsRevisionOf(visitas)) recordVisitsChange(visitas, null);
  return visitsRevisionOf(visitas)?.revision ?? 0;
}

/** Calls for one copy must follow one another. */
export async function persistDashboardVisitTotals(
  scopeHash: string,
  visitas: readonly Visita[],
): Promise<VisitasPorMes> {
  const ultima = contadas.get(scopeHash);
  const revision = revisionDe(visitas);
  const esNueva = !ultima || revision > ultima.revision;
  const cambios = esNueva ? cambiosDesde(ultima?.lista, visitas) : new Map<string, Visita | null>();
  const meses =
    (cambios && (await contarCambios(scopeHash, cambios))) ?? (await contarTodas(scopeHash, visitas));
  if (esNueva) {
    contadas.set(scopeHash, { lista: visitas, revision });
    forgetEarlierVisits(visitas);
  }
  return meses;
}

/** What changed from one list to another, the newest change of each visit; null when nobody knows. */
function cambiosDesde(
  anterior: readonly Visita[] | undefined,
  visitas: readonly Visita[],
): Map<string, Visita | null> | null {
  const cambios = new Map<string, Visita | null>();
  let lista: readonly Visita[] | null = visitas;
  while (lista !== null && lista !== anterior) {
    const paso = visitsRevisionOf(lista);
    for (const { id, value } of paso?.changes ?? []) if (!cambios.has(id)) cambios.set(id, value ?? null);
    lista = paso?.previous ?? null;
  }
  return lista === null ? null : cambios;
}

async function contarTodas(scopeHash: string, visitas: readonly Visita[]): Promise<VisitasPorMes> {
  const porId = new Map(visitas.map((visita) => [visita.id ?? "", mesDe(visita)]));
  const months: Record<string, number> = {};
  for (const mes of porId.values()) if (mes !== "") months[mes] = (months[mes] ?? 0) + 1;
  const registros: (MesesGuardados | VisitaGuardada)[] = [{ scopeHash, view: VISTA_MESES, months }];
  for (const [id, month] of porId) registros.push({ scopeHash, view: VISTA_VISITA + id, month });
  await inTransaction(["view_state"], "readwrite", async (transaccion) => {
    const vistas = transaccion.objectStore("view_state");
    await vistas.delete(IDBKeyRange.bound([scopeHash, VISTA_VISITA], [scopeHash, `${VISTA_VISITA}\uffff`]));
    await Promise.all(registros.map((registro) => vistas.put(registro)));
  });
  return months;
}

/** Null when the device no longer has the count that the changes would add to: somebody cleared it meanwhile. */
function contarCambios(
  scopeHash: string,
  cambios: ReadonlyMap<string, Visita | null>,
): Promise<VisitasPorMes | null> {
  return inTransaction(["view_state"], "readwrite", async (transaccion) => {
    const vistas = transaccion.objectStore("view_state");
    const guardados = leerCampo(await vistas.get([scopeHash, VISTA_MESES]), "months");
    if (!esRegistro(guardados)) return null;
    const months: Record<string, number> = {};
    const sumar = (mes: string, cuantas: number) => {
      if (mes === "") return;
      months[mes] = (months[mes] ?? 0) + cuantas;
      if (months[mes] <= 0) delete months[mes];
    };
    for (const [mes, cuantas] of Object.entries(guardados)) sumar(mes, aNumero(cuantas));
    for (const [id, visita] of cambios) {
      const view = VISTA_VISITA + id;
      const anterior = leerCampo(await vistas.get([scopeHash, view]), "month");
      if (typeof anterior === "string") sumar(anterior, -1);
      if (visita) {
        const registro: VisitaGuardada = { scopeHash, view, month: mesDe(visita) };
        sumar(registro.month, 1);
        await vistas.put(registro);
      } else {
        await vistas.delete([scopeHash, view]);
      }
    }
    if (cambios.size > 0) {
      const registro: MesesGuardados = { scopeHash, view: VISTA_MESES, months };
      await vistas.put(registro);
    }
    return months;
  });
}

function leerCampo(vista: ViewStateRecord | undefined, campo: "months" | "month"): unknown {
  return vista && Reflect.get(vista, campo);
}
