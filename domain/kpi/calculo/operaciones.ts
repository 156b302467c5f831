/*
 * Answers the cards on orders, visits, their success and their clients from one prepared batch.
 * Its orders are already cut to the window, while visits are filtered when a rule asks for them.
 * Total contacts and success rate share one generator, which merges orders and visits into
 * distinct contacts and pauses between its stages. The history cards share one routine that groups
 * records by week or month and turns them into lines of text. The other rules answer in one go.
 */
import { aNumero } from "../../numero";
import { aTexto, primerPresente, primerTexto } from "../../texto";
import { diasEntre, lunesDe } from "../../tiempo";
import { businessDaysLeft, countBusinessDays } from "../calendario/diasHabiles";
import { abreviaturaDeMes, GLOBAL_START, toDateKey } from "../calendario/periodos";
import type { PedidoKpi } from "../contexto";
import { buildClientAliasMap, type ClienteKpi } from "../lectura/clientes";
import { type Directorio, saleTouchKey, userAliasMap, visitTouchKey } from "../lectura/contactos";
import { isDeliveredOrder } from "../lectura/entregas";
import {
  esCompra,
  esContactoConVenta,
  estadoGuardado,
  esVendido,
  isBilledOrDeliveredStatus,
  isSaleContactStatus,
} from "../lectura/estados";
import { isNoSaleVisit } from "../lectura/textosDeRegistro";
import { recordarPorLista, recordarPorListas } from "../memoria";
import { formatDecimalEsCo } from "../numeros";
import { grupoMayor, sumarPor } from "../sumas";
import { textoDePunto, unirLineas } from "../textoDeResultado";
import { type LoteOperaciones, visitasDe } from "./lote";
import { deMercaderista, nadieFue } from "./mercaderistas";
import { NADIE, type Reglas } from "./tipos";

/** Orders, visits and what came of them, and what kind of clients they were. */
export const reglasOperaciones = {
  sys_ciclo_comercial: ({ contexto, start, end }) =>
    businessDaysLeft(start === GLOBAL_START ? contexto.hoy : start, end, contexto.hoy, contexto),

  op_pedidos_total: ({ pedidos }) => pedidos.length,
  conteo_pedidos: ({ pedidos }) => pedidos.length,
  pedidos_count: ({ pedidos }) => pedidos.length,
  *op_visitas_total(lote) {
    const { todos } = yield* contactosDe(lote);
    return todos;
  },
  *op_tasa_efectividad(lote) {
    const { ventas, todos } = yield* contactosDe(lote);
    return todos === 0 ? 0 : (ventas / todos) * 100;
  },
  op_visita_mercaderista: (lote) => deMercaderista(lote).length,
  // Planned visits that nobody made could shift the first or last day, so they are left out.
  op_ciclo_visita: (lote) =>
    averageDaysBetweenPurchases(visitasDe(lote).filter((visita) => !nadieFue(visita))),
  op_pedidos_proyectados: pedidosProyectados,
  ven_conteo_no_ventas: (lote) => visitasDe(lote).filter(isNoSaleVisit).length,
  ven_no_ventas: (lote) => visitasDe(lote).filter(isNoSaleVisit).length,
  op_historico_visitas: (lote) => countSeriesByWeekOrMonth(lote, visitasDe(lote)),
  cli_historico_activos: (lote) => countSeriesByWeekOrMonth(lote, lote.pedidos.filter(esCompra), "clienteId"),
  des_historico_entregas: (lote) => countSeriesByWeekOrMonth(lote, lote.pedidos.filter(isDeliveredOrder)),

  cli_segmento: segmentoMayor,
  cli_total_facturas: ({ pedidos }) =>
    pedidos.filter((pedido) => isBilledOrDeliveredStatus(estadoGuardado(pedido))).length,
} satisfies Reglas<LoteOperaciones>;

/** The contacts that orders show, kept with their window: two cards of every seller ask for them. */
const contactosDePedidos = recordarPorListas((pedidos: readonly PedidoKpi[], directorio: Directorio) => {
  const ventas = new Set<string>();
  const todos = new Set<string>();
  pedidos.forEach((pedido, posicion) => {
    if (!isSaleContactStatus(pedido.estado)) return;
    const contacto = saleTouchKey(pedido, directorio, posicion);
    if (contacto === "") return;
    todos.add(contacto);
    if (esContactoConVenta(pedido)) ventas.add(contacto);
  });
  return { ventas, todos };
});

const directorioDe = recordarPorListas(
  (usuarios: Parameters<typeof userAliasMap>[0], clientes: readonly ClienteKpi[]): Directorio => ({
    personas: userAliasMap(usuarios),
    clientes: buildClientAliasMap(clientes),
  }),
);

function* contactosDe(lote: LoteOperaciones): Generator<void, { ventas: number; todos: number }> {
  const directorio = directorioDe(lote.contexto.adminUsers ?? NADIE, lote.contexto.clientes ?? NADIE);
  yield;
  const { ventas, todos: conPedido } = contactosDePedidos(lote.pedidos, directorio);
  yield;
  // Only contacts that no order shows are added, so none counts twice. With 10 from orders and 4
  // from visits, 1 of them shared, the total is 13; with 6 sales the rate is about 46 percent.
  const soloVisitados = new Set(
    visitasDe(lote)
      .filter(isNoSaleVisit)
      .map((visita, posicion) => visitTouchKey(visita, directorio, posicion))
      .filter((contacto) => !conPedido.has(contacto)),
  );
  return { ventas: ventas.size, todos: conPedido.size + soloVisitados.size };
}

/** Mean days from one record to the next. */
function averageDaysBetweenPurchases(registros: readonly { fecha?: unknown; createdAt?: unknown }[]): number {
  if (registros.length < 2) return 0;
  // The gaps between sorted days add up to last minus first, so those two are enough: days 1, 4
  // and 10 give 9 / 2 = 4.5.
  const dias = registros.map(({ fecha, createdAt }) => toDateKey(fecha || createdAt)).sort();
  return diasEntre(dias.at(0) ?? "", dias.at(-1) ?? "") / (dias.length - 1);
}

function pedidosProyectados({ contexto, pedidos, start, end }: LoteOperaciones): number {
  const { hoy, workingDays = 0 } = contexto;
  const cuenta = pedidos.filter(esVendido).length;
  // A window that has no beginning or is over gets no projection, and its last day already counts
  // as over.
  if (start === GLOBAL_START || hoy >= end) return cuenta;
  if (hoy < start) return 0;
  // A number of working days set in the context goes before the calendar. The pace so far is then
  // stretched over them: 30 orders in 10 of 22 days project to 66.
  const dias = workingDays > 0 ? workingDays : countBusinessDays(start, end, contexto);
  const transcurridos = countBusinessDays(start, hoy, contexto);
  // Before the first working day nobody knows the pace: what was sold is what is known.
  return dias === 0 || transcurridos === 0 ? cuenta : (cuenta / transcurridos) * dias;
}

const DIAS_POR_SEMANAS = 60;

/** Records by week, or by month where the window is too long for weeks; of a field its distinct values. */
function countSeriesByWeekOrMonth(
  { start, end }: LoteOperaciones,
  registros: readonly { fecha?: unknown; createdAt?: unknown }[],
  distintos?: string,
): string {
  const porSemana = start !== GLOBAL_START && diasEntre(start, end) <= DIAS_POR_SEMANAS;
  const grupos = new Map<string, Set<unknown>>();
  for (const registro of registros) {
    const dia = toDateKey(registro.fecha) || toDateKey(registro.createdAt);
    if (dia === "") continue;
    // The Monday stands for its week, so the first label may name a day before the window. Both
    // kinds of key begin with the year, so sorting them as text puts them in order of time.
    const clave = porSemana ? lunesDe(dia) : dia.slice(0, 7);
    const grupo = grupos.get(clave) ?? new Set();
    // Without a field the record itself goes into the set, so the size is the number of records.
    grupo.add(distintos ? primerPresente(registro, [distintos]) : registro);
    grupos.set(clave, grupo);
  }
  const lineas = [...grupos]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([clave, grupo]) => {
      const mes = abreviaturaDeMes(clave);
      const nombre = porSemana ? `Semana ${clave.slice(8)} ${mes}` : `${mes} ${clave.slice(0, 4)}`;
      return textoDePunto(nombre, formatDecimalEsCo(grupo.size));
    });
  return unirLineas(lineas, "Sin datos en el periodo");
}

/** Of two clients under one id or code the first counts. */
export const clientesPorIdOCodigo = recordarPorLista((clientes: readonly ClienteKpi[]) => {
  const porClave = new Map<string, ClienteKpi>();
  for (const cliente of clientes) {
    for (const clave of [aTexto(cliente.id), aTexto(cliente.codigo)]) {
      // Id and code share one map: a code equal to an earlier client's id stays with that client.
      if (clave !== "" && !porClave.has(clave)) porClave.set(clave, cliente);
    }
  }
  return porClave;
});

const segmentos = recordarPorLista((cliente: ClienteKpi) => primerTexto(cliente, ["segmento", "segment"]));

export function segmentoDe(cliente: ClienteKpi | undefined): string {
  // An empty segment falls through to the label just like a missing client.
  return (cliente && segmentos(cliente)) || "Sin Segmento";
}

function segmentoMayor(lote: LoteOperaciones): string {
  const clientes = clientesPorIdOCodigo(lote.contexto.clientes ?? NADIE);
  // Weighs segments by amount sold, not by number of orders. Orders of unknown clients gather
  // under "Sin Segmento", which can win too.
  const ventas = sumarPor(
    lote.pedidos.filter(esVendido),
    ({ clienteId }) => segmentoDe(clientes.get(aTexto(clienteId))),
    ({ total }) => aNumero(total),
  );
  return grupoMayor(ventas) ?? "Sin Segmento";
}
