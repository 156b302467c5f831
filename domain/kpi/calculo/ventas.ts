/*
 * Turns the orders of a batch into the figures and texts of the sales cards: `reglasVentas` names
 * a rule for each key. Many rules take a window summary, the viewer's own or everyone's, and work
 * on its valid orders; those about today or the last eight weeks filter the lists themselves.
 * Rules that name a leader sum amounts per group, sort from the largest and write the first one as
 * text, with a fixed sentence where there is none. The rules keep nothing between calls
 * themselves, so they can run in any order.
 */
import { formatCop } from "../../dinero";
import { aNumero } from "../../numero";
import { aTexto, plegar } from "../../texto";
import { type Dia, diasEntre, sumarDias } from "../../tiempo";
import { GLOBAL_START, isDateInPeriod, toDateKey } from "../calendario/periodos";
import type { PedidoKpi } from "../contexto";
import {
  buildClientAliasMap,
  type ClienteKpi,
  claveDeRuta,
  clientRouteName,
  isAssignedRouteName,
} from "../lectura/clientes";
import { esCompra, esVendido } from "../lectura/estados";
import { buscadorDeVendedores } from "../lectura/personas";
import { buildClientZoneMap, zoneOfSale } from "../lectura/zonas";
import { recordarPorLista } from "../memoria";
import { conTodosLosVendedores, cuotaDeVendedor, deQuienEsta, sellerComplianceToday } from "../pago";
import { deMayor, deMayorAMenor, grupoMayor, type Sumas, sumar, sumarPor } from "../sumas";
import { textoDeLider, textoDeLiderEnDosLineas, textoDePunto, unirLineas } from "../textoDeResultado";
import { rankingDeHoyEscrito, ventasDeHoyEscritas } from "../vendedoresDeHoy";
import { type LoteVentas, ventanaDeTodos, ventanaPropia } from "./lote";
import { diaDelPedido, esValido, sumarImportes, ventasAntesDeHoy } from "./remuneracion";
import { NADIE, type Reglas } from "./tipos";

/** Sales in one number, who leads, and how the days before compare. */
export const reglasVentas = {
  ventas_totales: ventasDeVentana,
  meta_mensual: ventasDeVentana,
  ven_ventas_totales: ventasDeVentana,
  op_ventas_totales: ventasDeVentana,
  total_vendido: ventasDeVentana,
  meta_diaria: ventasDeHoy,
  // Filters the orders itself, since the day comes from `diaDelPedido` and the test is `esValido`,
  // while `summarizeOrderWindow` goes by `fecha` and `esVendido`. The two sums may therefore
  // differ for the same days.
  ven_ventas_para_meta: ({ propios, start, end }) =>
    sumarImportes(
      propios.filter((pedido) => esValido(pedido) && isDateInPeriod(diaDelPedido(pedido), start, end)),
    ),
  fin_ticket_promedio: (lote) => {
    const { salesTotal, purchases } = ventanaPropia(lote);
    // The sum covers the valid orders, the divisor only the purchases among them: 300,000 over 3
    // purchases is 100,000. Without the check, a window with no purchases would give NaN or
    // Infinity.
    return purchases === 0 ? 0 : salesTotal / purchases;
  },
  ven_best_client_invoices: (lote) => pedidosDelMejorCliente(lote).filter(esCompra).length,
  ven_best_client_returns: devolucionesDelMejorCliente,
  ven_best_client_ticket: (lote) => {
    const pedidos = pedidosDelMejorCliente(lote);
    const compras = pedidos.filter(esCompra).length;
    return compras === 0 ? 0 : sumarImportes(pedidos) / compras;
  },
  ven_best_client_freq: diasEntreComprasDelMejorCliente,
  ven_ventas_por_vendedor_hoy: ventasPorVendedorHoy,
  ven_ranking_diario: rankingDiario,
  ven_top_vendedor: mejorVendedor,
  ven_top_ruta: mejorRuta,
  ven_top_zona: mejorZona,
  ven_mejor_cliente: (lote) => clienteExtremo(lote, 1) ?? "Sin ventas",
  ven_peor_cliente: (lote) => clienteExtremo(lote, -1) ?? "N/A",
  ven_historico_semanal: ultimasOchoSemanas,
  // Grouped by the written name and not by id, so sellers of the same name share a line.
  ven_historico_vendedores: (lote) =>
    cincoMayores(lote, ({ vendedorNombre }) => aTexto(vendedorNombre) || "Sin Asignar", 15),
  // Grouped by id, with the name only looked up for the label, so two clients of the same name
  // keep separate lines.
  ven_historico_clientes: (lote) => {
    const nombres = nombresPorCliente(ventanaPropia(lote).valid, "Sin Nombre");
    return cincoMayores(lote, ({ clienteId }) => aTexto(clienteId), 18, nombres);
  },
  ven_historico_rutas: (lote) => {
    const porCodigo = clientesPorCodigo(lote.contexto.clientes ?? NADIE);
    // The route on the client's record goes before the one on the order, so past sales follow a
    // client who changes route. `||` lets an empty text fall through to the next choice, which
    // `??` wouldn't.
    const rutaDe = ({ clienteId, ruta }: PedidoKpi) =>
      aTexto(porCodigo.get(aTexto(clienteId))?.ruta) || aTexto(ruta) || "Sin Ruta";
    return cincoMayores(lote, rutaDe);
  },
} satisfies Reglas<LoteVentas>;

function ventasDeVentana(lote: LoteVentas): number {
  return ventanaPropia(lote).salesTotal;
}

/** Of two clients with one code the first counts. */
export const clientesPorCodigo = recordarPorLista((clientes: readonly ClienteKpi[]) => {
  const porCodigo = new Map<string, ClienteKpi>();
  for (const cliente of clientes) {
    const codigo = aTexto(cliente.codigo);
    // Clients without a code stay out, so an order without a client id finds nobody instead of the
    // first client that lacks a code.
    if (codigo !== "" && !porCodigo.has(codigo)) porCodigo.set(codigo, cliente);
  }
  return porCodigo;
});

/** By the day on which the order was placed, whatever window the card has. */
function ventasDeHoy({ propios, contexto }: LoteVentas): number {
  return sumarImportes(propios.filter((pedido) => diaDelPedido(pedido) === contexto.hoy && esValido(pedido)));
}

/** The client who bought most; null without orders. */
function bestClientId(pedidos: readonly PedidoKpi[]): string | null {
  return grupoMayor(ventasPorCliente(pedidos)) ?? null;
}

function ventasPorCliente(pedidos: readonly PedidoKpi[]): Sumas {
  return sumarPor(
    pedidos,
    ({ clienteId }) => aTexto(clienteId),
    ({ total }) => aNumero(total),
  );
}

/**
 * Shared by the invoice, ticket and frequency rules, so that those cards speak of the same client.
 */
function pedidosDelMejorCliente(lote: LoteVentas): PedidoKpi[] {
  const { valid } = ventanaPropia(lote);
  const mejor = bestClientId(valid);
  // An empty id in the lead is falsy like null, and gives no orders.
  return mejor ? valid.filter(({ clienteId }) => aTexto(clienteId) === mejor) : [];
}

function devolucionesDelMejorCliente(lote: LoteVentas): number {
  const { all, valid } = ventanaPropia(lote);
  const mejor = bestClientId(valid);
  if (!mejor) return 0;
  // The leader is chosen among valid orders but the returns are counted in `all`, so they count
  // whatever `esVendido` says of their state.
  return all.filter(
    ({ clienteId, estado }) =>
      aTexto(clienteId) === mejor && (estado === "DEVOLUCION" || estado === "RECHAZADO"),
  ).length;
}

/**
 * The average gap needs only the ends, because the gaps between add up to the whole span.
 * Purchases on 1, 4 and 12 March span 11 days over 2 gaps: 5.5, rounded up to 6.
 */
function diasEntreComprasDelMejorCliente(lote: LoteVentas): number {
  const dias = pedidosDelMejorCliente(lote)
    .filter(esCompra)
    .map(({ fecha }) => toDateKey(fecha))
    .sort();
  const [primero, ultimo] = [dias.at(0), dias.at(-1)];
  // One purchase has no gap, and the division would be by zero. An unreadable date becomes "" and
  // sorts first, which also ends in 0.
  if (dias.length < 2 || !primero || !ultimo) return 0;
  return Math.ceil(diasEntre(primero, ultimo) / (dias.length - 1));
}

interface VentasDeVendedor {
  id: string;
  nombre: string;
  total: number;
}

/** What each seller sold, in the order in which they were met. */
function ventasPorVendedor(
  pedidos: readonly PedidoKpi[],
  { contexto: { adminUsers = NADIE } }: LoteVentas,
): Map<string, VentasDeVendedor> {
  const vendedorDe = buscadorDeVendedores(adminUsers);
  const ventas = new Map<string, VentasDeVendedor>();
  for (const pedido of pedidos) {
    // Needed here because the callers for today and for the days before pass lists that
    // `esVendido` hasn't filtered.
    if (!esVendido(pedido)) continue;
    const { id, name: nombre } = vendedorDe(pedido);
    // The name is the one found with the seller's first order; later orders only add to the total.
    const suyas = ventas.get(id) ?? { id, nombre, total: 0 };
    suyas.total += aNumero(pedido.total);
    ventas.set(id, suyas);
  }
  return ventas;
}

const porTotal = deMayor<VentasDeVendedor>("total", "id");

function mejorVendedor(lote: LoteVentas): string {
  const ventas = ventasPorVendedor(ventanaDeTodos(lote).valid, lote);
  const [mejor] = [...ventas.values()].sort(porTotal);
  return mejor ? textoDeLider(mejor.nombre, formatCop(mejor.total)) : "Sin datos";
}

/**
 * With no list of everyone's orders, the comparison between sellers falls back on the viewer's
 * own.
 */
function listaCompleta({ todos, propios }: LoteVentas): readonly PedidoKpi[] {
  return todos.length > 0 ? todos : propios;
}

function ventasDeCadaUnoHoy(lote: LoteVentas): Map<string, VentasDeVendedor> {
  const { hoy } = lote.contexto;
  return ventasPorVendedor(
    listaCompleta(lote).filter(({ fecha }) => toDateKey(fecha) === hoy),
    lote,
  );
}

/** Each seller with his share of today's goal, in percent. */
function conCumplimiento(vendedores: Iterable<VentasDeVendedor>, lote: LoteVentas) {
  const { contexto, cicloDesde, cicloHasta, end } = lote;
  // Compliance is measured over the commercial cycle, so its days replace the card's window in the
  // context.
  const ciclo = { ...contexto, start: cicloDesde, end: cicloHasta };
  const antes = ventasPorVendedor(ventasAntesDeHoy(listaCompleta(lote), cicloDesde, contexto.hoy), lote);
  const { adminUsers: users = NADIE } = contexto;
  return deQuienEsta(vendedores, users, contexto.hoy).map((vendedor) => {
    const cuota = cuotaDeVendedor(vendedor, { ...contexto, users, dia: end });
    // A seller with no sales earlier in the cycle isn't in the map and starts from 0.
    const anteriores = antes.get(vendedor.id)?.total ?? 0;
    return { ...vendedor, cumplimiento: sellerComplianceToday(cuota, anteriores, vendedor.total, ciclo) };
  });
}

function ventasPorVendedorHoy(lote: LoteVentas): string {
  return ventasDeHoyEscritas(conCumplimiento(ventasDeCadaUnoHoy(lote).values(), lote));
}

/** Every active seller has a place, also who hasn't sold yet. */
function rankingDiario(lote: LoteVentas): string {
  // The map holds only those who sold today; the others must be added before compliance is worked
  // out, or they would have none.
  const deHoy = ventasDeCadaUnoHoy(lote);
  const todos = conTodosLosVendedores(deHoy, lote.contexto.adminUsers ?? NADIE);
  return rankingDeHoyEscrito(conCumplimiento(todos, lote));
}

/** What to say where no group has sales: nothing was sold, nothing could yet be sold, or it belongs to no group. */
function sinGrupo(
  { contexto, cicloDesde }: LoteVentas,
  pedidos: readonly PedidoKpi[],
  grupo: "ruta" | "zona",
): string {
  if (pedidos.length > 0) return `Ventas sin ${grupo} asignada`;
  // An open start is no date to wait for, hence the exception. Days compare as text: a cycle from
  // 2025-04-01 hasn't begun on 2025-03-28.
  const porEmpezar = cicloDesde !== GLOBAL_START && cicloDesde > contexto.hoy;
  return porEmpezar ? "El ciclo comercial aún no inicia" : `Sin ventas por ${grupo}`;
}

/** Groups whose names differ only in how they are written are one, under the name that was met first. */
function unirEscrituras(sumas: ReadonlyMap<string, number>, plegarNombre: (nombre: string) => string) {
  // Must run before sorting: with "Norte" 60 and "NORTE" 50 folded to one key, the group has 110
  // and beats a rival of 100 that would have led either alone.
  const unidos = new Map<string, { nombre: string; suma: number }>();
  for (const [nombre, suma] of sumas) {
    const clave = plegarNombre(nombre);
    const conocido = unidos.get(clave);
    if (conocido) conocido.suma += suma;
    else unidos.set(clave, { nombre, suma });
  }
  return [...unidos.values()];
}

const porSumaYNombre = deMayor<{ nombre: string; suma: number }>("suma", ({ nombre }) => plegar(nombre));

function mejorRuta(lote: LoteVentas): string {
  const { contexto } = lote;
  // With a user context the best route is sought among that user's orders, otherwise among
  // everyone's.
  const pedidos = (contexto.userContext ? ventanaPropia(lote) : ventanaDeTodos(lote)).valid;
  const porAlias = buildClientAliasMap(contexto.clientes ?? NADIE);
  const sumas: Sumas = new Map();
  for (const pedido of pedidos) {
    // A single NaN would spoil the whole sum of its route, so amounts that aren't finite numbers
    // are skipped.
    if (Number.isFinite(Number(pedido.total)))
      sumar(sumas, clientRouteName(pedido, porAlias), Number(pedido.total));
  }
  // Routes that start with REPASO can't lead. If only those or unassigned ones have sales, the
  // answer is that the sales have no route.
  const [mejor] = unirEscrituras(sumas, claveDeRuta)
    .filter(({ nombre }) => isAssignedRouteName(nombre) && !claveDeRuta(nombre).startsWith("REPASO"))
    .sort(porSumaYNombre);
  return mejor ? textoDeLider(mejor.nombre, formatCop(mejor.suma)) : sinGrupo(lote, pedidos, "ruta");
}

function mejorZona(lote: LoteVentas): string {
  const { zonasDistribucion: zonas = NADIE, clientes = NADIE } = lote.contexto;
  if (zonas.length === 0) return "Sin Zona Configurada";
  const { valid } = ventanaDeTodos(lote);
  const porCliente = buildClientZoneMap(clientes, zonas);
  const porCodigo = clientesPorCodigo(clientes);
  const sumas = sumarPor(
    valid,
    (pedido) => zoneOfSale(pedido, porCodigo.get(aTexto(pedido.clienteId)), porCliente, zonas),
    ({ total }) => aNumero(total),
  );
  // Sales without a zone are summed under the empty name. They must go before the ranking, or a
  // nameless group could lead.
  sumas.delete("");
  const [mejor] = unirEscrituras(sumas, plegar).sort(porSumaYNombre);
  return mejor ? textoDeLider(mejor.nombre, formatCop(mejor.suma)) : sinGrupo(lote, valid, "zona");
}

/** The client who bought most (1) or least (-1). */
function clienteExtremo(lote: LoteVentas, sentido: 1 | -1): string | null {
  const { valid } = ventanaPropia(lote);
  const sumas = ventasPorCliente(valid);
  // The sign turns the order round: of 500 and 20, the sense -1 compares -500 with -20 and puts 20
  // first. Only clients with orders in the window take part, so the worst one still bought.
  const [extremo] = [...sumas].sort(deMayor(([, suma]) => sentido * suma, "0"));
  if (!extremo) return null;
  const [cliente, suma] = extremo;
  return textoDeLiderEnDosLineas(nombresPorCliente(valid, "").get(cliente) ?? "", formatCop(suma));
}

/** Clients as their last order names them. */
function nombresPorCliente(pedidos: readonly PedidoKpi[], siFalta: string): Map<string, string> {
  // Last means last in the list, whatever the dates: a later entry replaces an earlier one with
  // the same id.
  return new Map(
    pedidos.map(({ clienteId, clienteNombre }) => [aTexto(clienteId), aTexto(clienteNombre) || siFalta]),
  );
}

const SEMANAS = 8;

function ultimasOchoSemanas({ propios, contexto }: LoteVentas): string {
  // 55 days back, which makes 56 with today. On 2025-03-05 the first week is 9 to 15 January and
  // the eighth 27 February to 5 March: weeks end on today's weekday, not on Sunday.
  const primera = sumarDias(contexto.hoy, 1 - SEMANAS * 7);
  const sumas = new Array<number>(SEMANAS).fill(0);
  for (const pedido of propios) {
    const dia: Dia = toDateKey(pedido.fecha);
    // Keeps the index below from 0 to 7; a day after today could give 8. An unreadable date is "",
    // which is less than any day, and drops out here.
    if (dia < primera || dia > contexto.hoy || !esVendido(pedido)) continue;
    const semana = Math.floor(diasEntre(primera, dia) / 7);
    sumas[semana] = (sumas[semana] ?? 0) + aNumero(pedido.total);
  }
  return unirLineas(sumas.map((suma, semana) => textoDePunto(`S${semana + 1}`, suma)));
}

function cincoMayores(
  lote: LoteVentas,
  grupoDe: (pedido: PedidoKpi) => string,
  letras = Number.POSITIVE_INFINITY,
  nombres?: ReadonlyMap<string, string>,
): string {
  const sumas = sumarPor(ventanaPropia(lote).valid, grupoDe, ({ total }) => aNumero(total));
  // Names replace ids only after the ranking, so labels that look alike once cut remain separate
  // lines.
  const lineas = deMayorAMenor(sumas)
    .slice(0, 5)
    .map(([grupo, suma]) => textoDePunto(recortar(nombres?.get(grupo) ?? grupo, letras), suma));
  return unirLineas(lineas, "Sin ventas");
}

/**
 * The dots come on top of the limit: with 15 letters, a name of 16 becomes 18 characters long.
 */
export function recortar(texto: string, letras: number): string {
  return texto.length > letras ? `${texto.slice(0, letras)}...` : texto;
}
