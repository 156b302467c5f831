import type { Cliente } from "#domain/clientes/cliente";
import { enCentavos } from "#domain/dinero";
import { type Fields, recordsIn } from "#domain/documents";
import {
  clienteConCompras,
  preguntanPorCompras,
  productosQueDeciden,
  seGanaComprando,
} from "#domain/ofertas/comprasDeCliente";
import { ofertasDeLinea } from "#domain/ofertas/lineaOferta";
import { yaSeDioConOtros } from "#domain/ofertas/premiosPorCompras";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { esParaEste, ofertasDeUnaVez, pedidoConPremio } from "#domain/ofertas/unaVez";
import { acuerdoDe } from "#domain/pedidos/acuerdo";
import { liberaDinero } from "#domain/pedidos/cambios";
import { estaPorLlegar, lotesDePedido, valorDevuelto, valorPorDevolver } from "#domain/pedidos/devoluciones";
import { claseDeLinea, esKit } from "#domain/pedidos/lineas";
import { costosDeOrigen } from "#domain/pedidos/mercancia";
import { comoPedido, type LineaPedido } from "#domain/pedidos/pedido";
import type { ConfiguracionEmpaque } from "#domain/pedidos/precios";
import { exigirTotal, type LineasRevisadas, revisarLineas } from "#domain/pedidos/revisionLineas";
import type { ContextoVentas } from "#domain/pedidos/revisionVentas";
import { isOfficeRole } from "#domain/permisos/roles";
import { nombreDeLista } from "#domain/punto-venta/precioVenta";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aTexto } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { Refusal } from "../refusal";
import { comprasParaOfertas } from "./comprasDeCliente";
import { documentosDeOrigen } from "./devoluciones";
import { leerProductos } from "./inventario";
import { opcionesDe } from "./listas";
import type { PedidoGuardado } from "./pedidos";
import { exigirQueSeGaste } from "./sobrantes";

interface LineasEnviadas {
  cliente: Cliente & { id: string };
  /** When the order is made: its offers must be in force then. */
  fechaHora: number;
  items: readonly LineaPedido[];
  /** What the person was shown. */
  total: number | undefined;
  /** The order as it was stored, when it is edited. */
  antes?: PedidoGuardado;
  /** The order that returns and exchanges come from. */
  pedidoOrigenId: string | undefined;
}

/** The lines of an order, checked against the catalogue and priced anew. */
export async function revisarLineasEnviadas(
  call: Call,
  { cliente, fechaHora, items, total, antes, pedidoOrigenId }: LineasEnviadas,
): Promise<LineasRevisadas> {
  const { actor } = call;
  const origen = await leerOrigen(call, items, pedidoOrigenId, antes?.id);
  // What was agreed with one client is nothing to another.
  const acordado = antes?.clienteId === cliente.id ? antes : undefined;
  const maestros = await call.getMany("configuracion", ["listasPrecios", "maestroEmpaques"]);
  const listas = opcionesDe(maestros.get("listasPrecios")?.items);
  const ofertas = await ofertasDeLineas(call, [...items, ...(acordado?.items ?? [])]);
  const venta = await ventaPara(call, { cliente, fechaHora, ofertas, pedidoId: antes?.id });
  const acordadas = acordado?.ofertasAcordadas?.map(({ oferta }) => oferta) ?? [];
  const deOfertas = productosQueDeciden([...ofertas, ...acordadas], venta.historialComprasCliente);
  const revisadas = revisarLineas(items, {
    productos: await leerProductos(call, [...items.flatMap(skusDeLinea), ...deOfertas]),
    listaPrecios: nombreDeLista(aTexto(cliente.lista_precios), listas),
    listas: listas.map(({ nombre }) => nombre),
    empaques: empaques(recordsIn(maestros.get("maestroEmpaques")?.items)),
    ofertas,
    venta,
    puedeEditarPrecios: actor.holds("pedidos:editar_precios"),
    puedeEditarDescuentos: actor.holds("pedidos:editar_descuentos"),
    esOficina: isOfficeRole(actor.rol),
    anteriores: acordado?.items,
    ofertasAcordadas: acordado?.ofertasAcordadas,
    costosDeOrigen: origen && costosDeOrigen(origen.pedido, origen.documentos),
    guardadas: antes?.items,
    puedeAjustarExistencias: actor.holds("inventario:ajustar_stock"),
    origen: origen && {
      lotes: lotesDePedido(origen.pedido, origen.documentos),
      porLlegar: estaPorLlegar(origen.pedido),
    },
  });
  if (origen) exigirValorDevuelto(revisadas.items, origen);
  exigirQueSeGaste(origen?.pedido ?? { clienteId: cliente.id }, -revisadas.total);
  if (total !== undefined) exigirTotal(total, revisadas);
  return { ...revisadas, items: await conNombreDeBodega(call, revisadas.items) };
}

async function conNombreDeBodega(call: Call, items: readonly LineaPedido[]): Promise<LineaPedido[]> {
  const bodegas = await call.getMany(
    "inventario_bodegas",
    items.flatMap(({ bodegaSalida }) => bodegaSalida ?? []),
  );
  return items.map((linea) => {
    const nombre = aTexto(bodegas.get(linea.bodegaSalida ?? "")?.nombre);
    return nombre ? { ...linea, bodegaSalidaNombre: nombre } : linea;
  });
}

/** All products whose stock or price a line touches. A kit is none itself. */
function skusDeLinea(linea: LineaPedido): string[] {
  const { sku, cambioRecibido, componentes = [] } = linea;
  const recibido = cambioRecibido ? [cambioRecibido.sku] : [];
  return esKit(linea) ? componentes.map((componente) => componente.sku) : [sku, ...recibido];
}

function empaques(items: readonly Fields[]): ConfiguracionEmpaque[] {
  return items.map(({ nombre, incrementoPrecioPorcentaje }) => ({
    nombre: aTexto(nombre),
    incrementoPrecioPorcentaje: aTexto(incrementoPrecioPorcentaje),
  }));
}

/**
 * What an offer gives a client once stays once, and what his purchases earn he gets as often as they do: another order may
 * have brought it while this one was void, or somebody else's.
 */
export async function exigirPremioSinDar(call: Call, pedido: PedidoGuardado): Promise<void> {
  const deHoy = await ofertasDeLineas(call, pedido.items ?? []);
  const acordadas = acuerdoDe(pedido, deHoy).ofertas.map(({ oferta }) => oferta);
  const ganadas = acordadas.filter(seGanaComprando);
  if (ganadas.length === 0) return;
  const { compras } = await comprasParaOfertas(call, pedido.clienteId ?? "", pedido.id);
  for (const oferta of ofertasDeUnaVez(pedido, ganadas)) {
    // What a void order had given was agreed with this client, and holds when it comes back.
    const contexto = { cliente: { codigo: pedido.clienteId }, esAcordada: liberaDinero(pedido.estado) };
    if (!esParaEste(oferta, contexto)) {
      throw new RuleFailure(
        `"${oferta.nombre}" se da una sola vez a cada cliente: este pedido necesita el nombre del suyo.`,
      );
    }
    const otro = pedidoConPremio(oferta, compras);
    if (!otro) continue;
    const { facturaNum } = (await call.get("pedidos", otro.id ?? "")) ?? {};
    throw new RuleFailure(
      `El cliente ya recibe con el pedido ${aTexto(facturaNum) || otro.id} lo que "${oferta.nombre}" da una sola vez. ` +
        "Para venderle lo demás, haz un pedido nuevo.",
    );
  }
  const conocidos = await leerProductos(call, productosQueDeciden(ganadas, compras));
  const datos = { historial: compras, fecha: diaEnBogota(call.now), catalogo: [...conocidos.values()] };
  const dada = ganadas.find((oferta) => yaSeDioConOtros(oferta, pedido, datos));
  if (!dada) return;
  throw new RuleFailure(
    `El cliente ya recibe con otros pedidos lo que "${dada.nombre}" le da por sus compras. ` +
      "Para venderle lo demás, haz un pedido nuevo.",
  );
}

/** The offers that these lines name, as they read today. */
async function ofertasDeLineas(call: Call, items: readonly LineaPedido[]): Promise<EstrategiaComercial[]> {
  const nombradas = items.flatMap(ofertasDeLinea);
  if (nombradas.length === 0) return [];
  const ofertas = await call.getMany("ofertas", nombradas);
  return [...ofertas].map(([id, data]) => comoRegistro<EstrategiaComercial>(id, data));
}

/**
 * The sale as its offers see it. For a new order only some of them need all that the client has bought before. A stored one is
 * counted in his record already, and has to be left out for each of them.
 */
async function ventaPara(
  call: Call,
  {
    cliente,
    fechaHora,
    ofertas,
    pedidoId,
  }: Pick<LineasEnviadas, "cliente" | "fechaHora"> & {
    ofertas: readonly EstrategiaComercial[];
    pedidoId: string | undefined;
  },
): Promise<ContextoVentas["venta"]> {
  if (!preguntanPorCompras(ofertas, pedidoId)) return { cliente, fechaHora };
  const compras = await comprasParaOfertas(call, cliente.id, pedidoId);
  return {
    cliente: clienteConCompras(cliente, compras),
    historialComprasCliente: compras.compras,
    fechaHora,
  };
}

interface Origen {
  pedido: PedidoGuardado;
  /** What came back of it by other documents. */
  documentos: PedidoGuardado[];
}

async function leerOrigen(
  call: Call,
  items: readonly LineaPedido[],
  pedidoOrigenId: string | undefined,
  salvo: string | undefined,
): Promise<Origen | undefined> {
  const algoVuelve = items.some((linea) => claseDeLinea(linea) !== "venta");
  const guardado = algoVuelve && pedidoOrigenId ? await call.get("pedidos", pedidoOrigenId) : null;
  if (!pedidoOrigenId || !guardado) return undefined;
  const documentos = await documentosDeOrigen(call, pedidoOrigenId);
  return {
    pedido: comoPedido(pedidoOrigenId, guardado),
    documentos: documentos.filter(({ id }) => id !== salvo),
  };
}

/** Whoever sets prices may give more for a unit than was paid for it, but no more than the whole order has brought. */
function exigirValorDevuelto(items: readonly LineaPedido[], { pedido, documentos }: Origen): void {
  // What came back in parts may have been rounded up.
  const queda = enCentavos(valorPorDevolver(pedido, documentos)) + items.length;
  if (enCentavos(valorDevuelto(items)) <= queda) return;
  throw new Refusal("invalid-argument", "La devolución vale más que lo que queda de esa factura.");
}
