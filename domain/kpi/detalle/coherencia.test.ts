/*
 * Holds two readings of the same orders against each other: the value that a chart's metric gives
 * a bar, and the sales that the facts add up from the orders behind it. For each seed a company of
 * 150 orders is drawn, the metric's text result is read into points, and each point becomes a
 * selection whose sales must equal its value. No expected figures are written down, so a change to
 * one reading alone shows up here.
 */
import { expect, test } from "vitest";
import { azarCon } from "../../azar";
import { sumarDias } from "../../tiempo";
import type { KpiMetricContext, PedidoKpi } from "../contexto";
import type { ChartSelection } from "../graficos/punto";
import { getChartMetricCategory } from "../indicadores";
import { calculateMetric } from "../motor";
import { readResultPoints } from "../textoDeResultado";
import { computeSelectionFacts } from "./hechosDePedidos";

/** Groups are called what people type: with two blanks, or with what parts the fields of a point. */
const clientes = Array.from({ length: 8 }, (_, i) => ({
  id: `C${i}`,
  codigo: `C${i}`,
  nombre: `Cliente ${i}`,
  segmento: i % 3 ? `Segmento  ${i % 3}` : "",
  ruta: i % 4 ? `Ruta::${i % 4}` : "N/A",
}));
const catalogo = Array.from({ length: 6 }, (_, i) => ({
  sku: `SKU${i}`,
  nombre: `Producto ${i}`,
  categoria: `Cat  ${i % 2}:`,
}));
const ESTADOS = ["FACTURADO", "ENTREGADO", "ENTREGADO", "ANULADO", "RECHAZADO", "DEVOLUCION"];

/**
 * Order dates spread from 2026-01-15 to 2026-04-14, wider than the February and March window, so
 * both readings have to drop the orders outside it.
 */
function companiaAlAzar(seed: number): KpiMetricContext {
  const azar = azarCon(seed);
  const peds = Array.from({ length: 150 }, (_, i): PedidoKpi => {
    const items = Array.from({ length: 1 + azar(3) }, () => {
      const [precio, unidades, descuento] = [100 * (1 + azar(9)), 1 + azar(5), 10 * azar(3)];
      // A price of 300, 2 units and a discount of 10 give 300 * 2 * 90 / 100 = 540.
      const subtotal = (precio * unidades * (100 - descuento)) / 100;
      return { sku: `SKU${azar(6)}`, precio, unidades, descuento, subtotal };
    });
    return {
      id: `P${i}`,
      fecha: sumarDias("2026-01-15", azar(90)),
      estado: ESTADOS[azar(ESTADOS.length)],
      items,
      clienteId: `C${azar(8)}`,
      vendedorId: `u${azar(3)}`,
      total: items.reduce((suma, { subtotal }) => suma + subtotal, 0),
    };
  });
  return { hoy: "2026-04-14", startDate: "2026-02-01", endDate: "2026-03-31", peds, clientes, catalogo };
}

/** Months are told by their points; everything else by what it is. */
function seleccionDe(clave: string, punto: ReturnType<typeof readResultPoints>[number]): ChartSelection {
  // Any other label gives undefined, which makes the point non-temporal with the whole window. The
  // end "2026-02-31" works because days are compared as text and February's last day sorts before
  // it.
  const mes = { "Feb 26": "2026-02", "Mar 26": "2026-03" }[punto.label];
  return {
    category: getChartMetricCategory(clave),
    label: punto.label,
    temporal: mes !== undefined,
    startDate: mes ? `${mes}-01` : "2026-02-01",
    endDate: mes ? `${mes}-31` : "2026-03-31",
    numericValue: punto.value,
    details: punto.details[0] ?? {},
  };
}

test.each([
  "chart_historico_ventas",
  "chart_segmentos",
  "chart_rutas_comparativo",
  "chart_productos_top",
  "chart_categorias_venta",
])("whoever touches a bar of %s finds what the bar is made of", (clave) => {
  for (let seed = 1; seed <= 20; seed++) {
    const contexto = companiaAlAzar(seed);
    const puntos = readResultPoints(String(calculateMetric(clave, contexto)));
    // An empty result would otherwise pass, since the loop below would check nothing.
    expect(puntos.length).toBeGreaterThan(1);
    for (const punto of puntos) {
      const seleccion = seleccionDe(clave, punto);
      const { sales } = computeSelectionFacts(seleccion, contexto.peds ?? [], contexto, clave);
      expect(sales, `${clave} ${seed} ${punto.label}`).toBeCloseTo(punto.value);
    }
  }
});
