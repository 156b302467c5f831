/*
 * Works out what is shown about one seller once his point of a chart is selected. It narrows the
 * context to the seller's orders and the selected days, then runs the ordinary delivery rules,
 * charts and best-client rule over that narrowed context. Charts answer in text, which puntosDe
 * reads back into points sorted from the greatest, so the leaders are mostly the first point that
 * passes a filter. The product points are read once and serve both the units and the two product
 * leaders.
 */
import { aNumero } from "../../../numero";
import { esRegistro } from "../../../registro";
import { aTexto } from "../../../texto";
import type { KpiMetricContext, PedidoKpi } from "../../contexto";
import type { SelectionFacts } from "../../detalle/hechos";
import { factsFromDetails } from "../../detalle/hechosSinPedidos";
import type { ChartSelection } from "../../graficos/punto";
import { isAssignedRouteName } from "../../lectura/clientes";
import { formatDecimalEsCo } from "../../numeros";
import { deMayor } from "../../sumas";
import { type ResultPoint, readResultPoints } from "../../textoDeResultado";
import { reglasEntregas } from "../entregas";
import { type LoteVentas, prepararOperaciones, prepararVentas } from "../lote";
import { deUnaVez, NADIE } from "../tipos";
import { reglasVentas } from "../ventas";
import { graficosComparativos } from "./comparativos";
import { resolveLazyDetail } from "./detallesPerezosos";
import { graficosDeProductos } from "./productos";

const SIN_NOMBRE = new Set(["", "Sin datos", "Sin ventas", "N/A"]);

/** What is known of a seller behind his point of the ranking. `pedidos` are all of his. */
export function buildVendorFacts(
  contexto: KpiMetricContext,
  seleccion: ChartSelection,
  pedidos: readonly PedidoKpi[],
): SelectionFacts {
  // The selection holds only a reference to its rows. They are fetched here and laid over the
  // details, so a `transactions` already there is replaced.
  const transactions = resolveLazyDetail(aTexto(seleccion.details.lazyDetailRef));
  const details = { ...seleccion.details, transactions };
  // Both order lists become his, so a rule that reads `globalPeds` can't bring in the orders of
  // other sellers. The rest of the context stays as it was.
  const suyo: KpiMetricContext = {
    ...contexto,
    peds: pedidos,
    globalPeds: pedidos,
    startDate: seleccion.startDate,
    endDate: seleccion.endDate,
    manifiestos: NADIE,
    // The facts are of the days that were touched, not of all that the chart holds.
    chartAnalysis: false,
  };
  const entregas = prepararOperaciones(suyo);
  const numero = (clave: keyof typeof reglasEntregas) => aNumero(reglasEntregas[clave](entregas));
  const productos = puntosDe("chart_productos_top", suyo);
  // The spread comes first, so the fields named below win. `units` is left out when there are no
  // product points, instead of being written as 0.
  return {
    ...factsFromDetails({ ...seleccion, details }, [details]),
    sales: seleccion.numericValue,
    cancelled: numero("des_anulados_estado_count"),
    cancelledAmount: numero("des_anulados_estado_valor"),
    deliverySuccessPercent: numero("des_entrega_perfecta"),
    ...(productos.length > 0
      ? { units: productos.reduce((suma, punto) => suma + unidadesDe(punto), 0) }
      : {}),
    leaders: [...mejorRuta(suyo), ...mejoresProductos(productos), ...mejorCliente(suyo)],
  };
}

type Lider = NonNullable<SelectionFacts["leaders"]>[number];

const DE_SUS_PEDIDOS = {
  chart_productos_top: graficosDeProductos.chart_productos_top,
  chart_rutas_comparativo: graficosComparativos.chart_rutas_comparativo,
};

function puntosDe(clave: keyof typeof DE_SUS_PEDIDOS, contexto: KpiMetricContext): ResultPoint[] {
  const lote: LoteVentas = prepararVentas(contexto, clave);
  // A chart may be a generator that pauses between steps, so it has to be run to its end before
  // its text can be read.
  return readResultPoints(String(deUnaVez(DE_SUS_PEDIDOS[clave](lote))))
    .filter(({ label, value }) => !SIN_NOMBRE.has(label) && Number.isFinite(value))
    .sort(deMayor("value", "label"));
}

function unidadesDe({ details }: ResultPoint): number {
  const [detalle] = details;
  return esRegistro(detalle) ? aNumero(detalle.unidadesVendidas) : 0;
}

function mejorRuta(contexto: KpiMetricContext): Lider[] {
  const [mejor] = puntosDe("chart_rutas_comparativo", contexto).filter(
    ({ label, value }) => value > 0 && isAssignedRouteName(label),
  );
  return mejor ? [{ label: "Mejor ruta", name: mejor.label, amount: mejor.value }] : [];
}

function mejoresProductos(productos: readonly ResultPoint[]): Lider[] {
  const [porDinero] = productos.filter(({ value }) => value > 0);
  // The list comes sorted by money, so units need a sort of their own; `filter` has made a new
  // array, and the caller's order is untouched. With A at 10 units for 500 and B at 40 units for
  // 300, B leads by quantity and A by money.
  const [porCantidad] = productos.filter((punto) => unidadesDe(punto) > 0).sort(deMayor(unidadesDe, "label"));
  const lideres: Lider[] = [];
  if (porCantidad) {
    lideres.push({
      label: "Producto más vendido por cantidad",
      name: porCantidad.label,
      description: `${formatDecimalEsCo(unidadesDe(porCantidad))} unidades netas`,
    });
  }
  if (porDinero) {
    lideres.push({
      label: "Producto con mayor venta en dinero",
      name: porDinero.label,
      amount: porDinero.value,
    });
  }
  return lideres;
}

function mejorCliente(contexto: KpiMetricContext): Lider[] {
  const texto = reglasVentas.ven_mejor_cliente(prepararVentas(contexto, "ven_mejor_cliente"));
  // The first line of the rule's text is the name, and further lines, if there are any, become the
  // description.
  const [name = "", ...resto] = texto.split("\n");
  if (SIN_NOMBRE.has(texto)) return [];
  return [{ label: "Mejor cliente", name, ...(resto.length > 0 ? { description: resto.join("\n") } : {}) }];
}
