/*
 * Answers for the facts behind a chart point through a cache of promises. The epoch of the
 * published figures is compared with the one seen at the last call, and a difference empties the
 * cache first.
 */
import type { SelectionFacts } from "#domain/kpi/detalle/hechos";
import type { ChartSelection } from "#domain/kpi/graficos/punto";
import { TtlPromiseCache } from "#domain/kpi/resumenes/cacheDePromesas";
import { claveDeDetalle, materializedChartDetail } from "#domain/kpi/resumenes/detalle";
import type { KpiValueRequest } from "#domain/kpi/resumenes/peticion";
import { diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";
import { consultasVigentes, epocaDeResumenes } from "./consultasVigentes";

const DETALLES = 40;
const detalles = new TtlPromiseCache<SelectionFacts>(serverNow, DETALLES);
let epocaDeDetalles = 0;

/** The facts behind a point of a chart, from the published figures. */
export async function loadMaterializedChartDetail(
  contexto: KpiValueRequest,
  seleccion: ChartSelection,
): Promise<SelectionFacts> {
  // The key holds context and selection but no epoch, so without this step details of superseded
  // figures could still answer.
  if (epocaDeDetalles !== epocaDeResumenes()) detalles.clear();
  epocaDeDetalles = epocaDeResumenes();
  const hoy = diaEnBogota(serverNow());
  return detalles.get(claveDeDetalle(contexto, seleccion), async () =>
    materializedChartDetail(contexto, seleccion, await consultasVigentes(), hoy),
  );
}
