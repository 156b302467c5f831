import { leerTabla } from "#domain/cargue/tabla";
import { parseAmountValue } from "#domain/dinero";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { evaluateIncentiveProgress } from "#domain/incentivos/progreso";
import { filterOrdersBySeller } from "#domain/kpi/local/consultaDePedidos";
import { calculateMetric } from "#domain/kpi/motor";
import { agruparPor, sumarPor } from "#domain/kpi/sumas";
import { sumaDe } from "#domain/numero";
import { ventasEnCsv } from "#domain/pedidos/archivoVentas";
import type { Pedido } from "#domain/pedidos/pedido";
import type { Relacion } from "./libros";

/**
 * Whoever adds up the stored orders by hand, line by line, gets what the accountant's file, a seller's dashboard and his
 * bonus say.
 */
export const cifras: Relacion = async (libros) => {
  const pedidos = await libros.todos("pedidos");
  const usuarios = await libros.todos("usuarios");
  const rotas: string[] = [];
  const comparar = (que: string, dicho: unknown, sumado: number) => {
    // What is no number agrees with nothing.
    const coinciden = Math.abs(Number(dicho) - sumado) < 0.01;
    if (!coinciden) rotas.push(`${que}: ${dicho}, y los pedidos suman ${sumado}.`);
  };

  const listas = { clientes: [], usuarios, formasDePago: [], numeraciones: [] };
  const { titulos, filas } = leerTabla(ventasEnCsv(pedidos, listas));
  const totales = filas.map(({ celdas }) => parseAmountValue(celdas[titulos.indexOf("Total")]));
  comparar("El archivo de ventas", sumaDe(totales), vendidoEn(pedidos));

  const dias = [...new Set(pedidos.map(({ fecha = "" }) => fecha))].filter(Boolean).sort();
  const [startDate = "", mitad = "", endDate = ""] = [dias[0], dias[dias.length >> 1], dias.at(-1)];
  // The hardest day to count is one on which somebody sold something and took back goods of an earlier day.
  const porId = await libros.porId("pedidos");
  const dia =
    pedidos.find((pedido) => vende(pedido) && diaDeVuelta(pedido, porId) !== pedido.fecha)?.fecha ?? mitad;
  // Of an order delivered in part its visit says what counts: it is left out here. It stays on the list all the same, for
  // goods that come back count for the day of the order that they came from.
  const contables = pedidos.map((pedido) => (enParte(pedido) ? { ...pedido, estado: "ANULADO" } : pedido));
  for (const [id, suyos] of agruparPor(pedidos, ({ vendedorId = "" }) => vendedorId)) {
    if (id === "") continue;
    const peds = filterOrdersBySeller(pedidos, id);
    const contexto = { hoy: endDate, startDate, endDate, peds, userContext: { id } };
    const vendido = vendidoEn(suyos);
    const cuantos = suyos.filter(vende).length;
    comparar(`Ventas de ${id}`, calculateMetric("ventas_totales", contexto), vendido);
    const ticket = calculateMetric("fin_ticket_promedio", contexto);
    comparar(`Ticket promedio de ${id}`, ticket, cuantos > 0 ? vendido / cuantos : 0);

    const unidades = unidadesDe(dia, suyos, porId);
    if (unidades.size === 0) continue;
    const targets = [...unidades.keys()].map((sku) => ({ sku, units: 1 }));
    const reto: IncentiveRule = {
      id: "reto",
      metricType: "STRATEGY",
      assignedUserId: id,
      startDate: dia,
      endDate: dia,
      strategy: { userId: id, startDate: dia, endDate: dia, targets },
    };
    for (const { sku, actual } of evaluateIncentiveProgress(reto, contables).rows)
      comparar(`${sku} de ${id} el ${dia}`, actual, unidades.get(sku) ?? 0);
  }
  return rotas;
};

/** What the lines of an order cost; nothing once it was voided. */
function importesDe({ estado, items = [] }: Pedido): number[] {
  return estado === "ANULADO" ? [] : items.map(({ subtotal }) => subtotal);
}

function vende(pedido: Pedido): boolean {
  return importesDe(pedido).some((importe) => importe > 0);
}

function vendidoEn(pedidos: readonly Pedido[]): number {
  return sumaDe(pedidos.flatMap(importesDe));
}

function enParte({ estado, registroEntrega }: Pedido): boolean {
  return estado === "PARCIAL" || registroEntrega?.estadoFinal === "ENTREGADO_PARCIAL";
}

const SIN_VENTA = new Set(["ANULADO", "RECHAZADO", "NO ENTREGADO"]);

type PorId = ReadonlyMap<string, Pedido>;

/** The day of the order that goods come back from. */
function diaDeVuelta({ pedidoOrigenId = "", fecha = "" }: Pedido, porId: PorId): string {
  return porId.get(pedidoOrigenId)?.fecha ?? fecha;
}

/**
 * The units that were sold on a day, in combos too, less what came back of them whenever that was. What had been free counts
 * neither way.
 */
function unidadesDe(dia: string, pedidos: readonly Pedido[], porId: PorId) {
  const cuentan = pedidos.filter((pedido) => !SIN_VENTA.has(pedido.estado ?? "") && !enParte(pedido));
  const vendidas = cuentan
    .filter(({ fecha }) => fecha === dia)
    .flatMap(({ items = [] }) =>
      items.filter(({ subtotal, clase }) => subtotal !== 0 && clase !== "devolucion"),
    )
    .flatMap(({ sku, unidades, componentes = [] }) =>
      componentes.length > 0
        ? componentes.map(({ sku: parte, qty = 0 }) => ({ sku: parte, unidades: qty * unidades }))
        : [{ sku, unidades }],
    );
  const devueltas = [...agruparPor(cuentan, ({ pedidoOrigenId = "" }) => pedidoOrigenId)].flatMap(
    ([origen, documentos]) => {
      const vuelven = documentos
        .filter((documento) => diaDeVuelta(documento, porId) === dia)
        .flatMap(({ items = [] }) => items.filter(({ clase }) => clase === "devolucion"));
      return [...agruparPor(vuelven, ({ sku }) => sku)].map(([sku, lineas]) => {
        const unidades = sumaDe(lineas.map((linea) => Math.abs(linea.unidades)));
        return { sku, unidades: -Math.max(0, unidades - regaladasDe(sku, porId.get(origen))) };
      });
    },
  );
  return sumarPor(
    [...vendidas, ...devueltas],
    ({ sku }) => sku.toUpperCase(),
    ({ unidades }) => unidades,
  );
}

/** As many as its client got free. */
function regaladasDe(sku: string, { items = [], registroEntrega: registro }: Pedido = {}): number {
  const recibidas = items.map(({ unidades }, i) => registro?.items[i]?.cantidadEntregada ?? unidades);
  return sumaDe(
    items.map((linea, i) => {
      const esRegalo = linea.sku === sku && linea.subtotal === 0 && linea.clase === "venta";
      return esRegalo ? (recibidas[i] ?? 0) : 0;
    }),
  );
}
