/*
 * Makes up changes to offers and to the units of open orders, and carries them out against the
 * test company. The two functions that choose return only an Operacion with plain ids and numbers;
 * the two that act read the store again, so they meet whatever has happened since the choice. An
 * edit of units goes through cambiarLinea with the offers as they stand now and the terms
 * acuerdoDe finds in the order. When the units don't grow, the edit must also leave the line's
 * price, discount and offer alone, or a plain Error is thrown instead of a RuleFailure.
 */
import type { azarCon } from "#domain/azar";
import { aNumero } from "#domain/numero";
import { acotar } from "#domain/ofertas/lineaOferta";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { acuerdoDe, esPropia } from "#domain/pedidos/acuerdo";
import {
  type ContextoComposicion,
  cambiarLinea,
  ofertasEn,
  totalDeLineas,
} from "#domain/pedidos/composicion";
import { comoPedido, type LineaPedido, type Pedido } from "#domain/pedidos/pedido";
import type { Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aTexto } from "#domain/texto";
import { aMilisegundos } from "#domain/tiempo";
import { comoResulto } from "./comoResulto";
import type { Distribuidora } from "./distribuidora";
import { OFERTAS_DE_PRUEBA } from "./lineasAlAzar";
import type { Operacion } from "./operacionesAlAzar";
import { oneOf } from "./randomRecords";

type Azar = ReturnType<typeof azarCon>;

/** The office changes its offers, while orders are open that were sold under them. */
export function ofertaAlAzar(pedidos: readonly Pedido[], azar: Azar): Operacion {
  // Two of the five entries change the benefit, so that is drawn twice as often as a pause, an end
  // or a deletion. Both azar(20) calls run whichever entry is picked.
  const cambio = oneOf(azar, [
    { beneficio: azar(20) },
    { beneficio: azar(20) },
    { pausar: true },
    { termina: true },
    { borrar: true },
  ]);
  // Mostly one under which something was sold and is still open.
  const vendidas = pedidos.filter(estaAbierto).flatMap(({ items = [] }) => ofertasEn(items));
  // An offer is listed once for each time ofertasEn finds it in an open order. With six such finds
  // the list has nine entries, and six of them come from orders.
  const ofertaId = oneOf(azar, ["combo", "docena", "remate", ...vendidas]);
  const solicitud = { ofertaId, ...cambio };
  return { quien: "admin", nombre: "guardarOferta", solicitud };
}

/** As the page of offers does it. One that is gone is made anew, and what its form saves is in force. */
export async function guardarOferta(
  empresa: Distribuidora,
  quien: Operacion["quien"],
  { ofertaId, beneficio, pausar, termina, borrar }: Operacion["solicitud"],
): Promise<void> {
  // Only ids of OFERTAS_DE_PRUEBA can be written. An order that names some other offer ends in
  // this refusal.
  const original = OFERTAS_DE_PRUEBA.find(({ id }) => id === ofertaId);
  if (!original) throw new RuleFailure("Esta oferta ya no existe.");
  const comun = { collection: "ofertas", id: original.id };
  const escribir = (type: "create" | "update", data: EstrategiaComercial) =>
    empresa.writeAs(empresa[quien], { ...comun, type, data });
  // This test comes before the others, so a pause, an end or a deletion asked of a missing offer
  // creates it with its original data, and the requested change is dropped.
  if (!(await empresa.store.get("ofertas", original.id))) return escribir("create", original);
  if (borrar === true) return empresa.writeAs(empresa[quien], { ...comun, type: "delete" });
  if (pausar === true) return escribir("update", { activo: false, estado: "PAUSADO" });
  if (termina === true) return escribir("update", { fecha_fin: "2026-01-31" });
  // The new benefit starts from the original and not from what is stored, so repeated changes
  // don't add up. A mejora of 8 gives a combo price of 5007.5 or a discount of 7. The same update
  // lifts an earlier pause and empties the end date.
  const mejora = acotar(beneficio);
  return escribir("update", {
    activo: true,
    estado: "ACTIVA",
    fecha_fin: "",
    beneficio: {
      ...original.beneficio,
      ...("precio_combo" in original.beneficio && { precio_combo: 4_999.5 + mejora }),
      ...("descuento_agresivo" in original.beneficio && { descuento_agresivo: 5 + mejora / 4 }),
    },
  });
}

/**
 * An order without a state counts as not open.
 */
const estaAbierto = ({ estado = "" }: Pedido) => ["PENDIENTE", "FACTURADO"].includes(estado);

/** Somebody opens an order that was sold under an offer, and types more or fewer units of one of its products. */
export function unidadesAlAzar(pedidos: readonly (Pedido & { id: string })[], azar: Azar): Operacion {
  const abiertos = pedidos.filter(estaAbierto);
  const conOferta = abiertos.filter(({ items = [] }) => ofertasEn(items).length > 0);
  // Orders with an offer come first, and other open ones serve only when there are none. With no
  // open order at all the next line falls back to the id "X" and no items.
  const elegibles = conOferta.length > 0 ? conOferta : abiertos;
  const { id = "X", items = [], vendedorId } = elegibles[azar(elegibles.length)] ?? {};
  // Keeps positions in the whole list of items, because editarUnidades indexes that list. If the
  // first and third of three lines pass esPropia, this is [0, 2].
  const propias = items.flatMap((linea, posicion) => (esPropia(linea) ? [posicion] : []));
  const quien = vendedorId === "vera" && azar(3) > 0 ? "vendedora" : "admin";
  const solicitud = { pedidoId: id, posicion: propias[azar(propias.length)] ?? 0, mas: azar(9) - 5 };
  return { quien, nombre: "editarUnidades", solicitud };
}

/** As the card of an order does it. */
export async function editarUnidades(
  empresa: Distribuidora,
  quien: Operacion["quien"],
  { pedidoId, posicion, mas }: Operacion["solicitud"],
): Promise<void> {
  const id = aTexto(pedidoId);
  const guardado = await empresa.store.get("pedidos", id);
  const pedido: Pedido = guardado ? comoPedido(id, guardado) : {};
  const { items = [], updatedAt } = pedido;
  const linea = items[aNumero(posicion)];
  // An order that isn't stored became {} above, so it has no line and is refused here too.
  if (!linea || !esPropia(linea)) throw new RuleFailure("Esa línea no se cambia así.");

  // The remainder keeps the change within 99 units either way, and a line never drops below one: 3
  // units with mas at -5 stay at 1.
  const unidades = Math.max(1, linea.unidades + (aNumero(mas) % 100));
  const contexto = await contextoDe(empresa, pedido, quien === "admin");
  const lineas = cambiarLinea(items, aNumero(posicion), { campo: "unidades", valor: unidades }, contexto);
  const cambio = empresa.call(empresa[quien], "editarPedidoSeguro", {
    pedidoId: id,
    patch: { items: lineas, total: totalDeLineas(lineas) },
    opciones: { expectedUpdatedAtMs: aMilisegundos(updatedAt), cambioRelacionadoVersion: 2 },
  });
  // The call is already under way here. For more units its refusal simply goes up to the caller;
  // for fewer or the same number the promise is handed on unawaited, so that its outcome can be
  // examined first.
  if (unidades > linea.unidades) await cambio;
  else await exigirLoAcordado(linea, lineas, cambio);
}

async function contextoDe(
  { store }: Distribuidora,
  pedido: Pedido,
  deOficina: boolean,
): Promise<ContextoComposicion> {
  const ofertas = (await store.query({ collection: "ofertas" })).map(({ id, data }) =>
    comoRegistro<EstrategiaComercial>(id, data),
  );
  const catalogo = (await store.query({ collection: "productos" })).map(({ id: sku, data }) => ({
    ...comoRegistro<Producto>(sku, data),
    sku,
  }));
  return {
    catalogo,
    ofertas,
    empaques: [],
    elegidas: ofertasEn(pedido.items ?? []),
    cliente: (await store.get("clientes", pedido.clienteId ?? "")) ?? {},
    fechaHora: Date.now(),
    puedeEditarPrecios: deOficina,
    puedeEditarDescuentos: deOficina,
    acuerdo: acuerdoDe(pedido, ofertas),
    listaPrecioNombre: "General",
    producto: (sku) => catalogo.find((uno) => uno.sku === sku),
  };
}

/**
 * Matched against the text of the outcome, with capitals as written. A refusal in other words
 * isn't taken for one about the price.
 */
const POR_EL_PRECIO = /oferta|ofrece|se vende|Revisa las líneas|no coincide/;

/** Up to its units a line costs what was agreed, whatever became of its offer a moment ago. */
async function exigirLoAcordado(
  linea: LineaPedido,
  lineas: readonly LineaPedido[],
  cambio: Promise<unknown>,
): Promise<void> {
  const resultado = await comoResulto(cambio);
  // Found by renglon, so the comparison doesn't depend on the line's position. It looks at the
  // lines cambiarLinea worked out, not at what the server stored.
  const queda = lineas.find(({ renglon }) => renglon === linea.renglon);
  const campos = ["precio", "descuento", "oferta_aplicada_id"] as const;
  if (POR_EL_PRECIO.test(resultado) || campos.some((campo) => queda?.[campo] !== linea[campo])) {
    const [antes, despues] = [linea, queda].map((una) => JSON.stringify(una));
    throw new Error(`What was agreed didn't hold (${resultado}): ${antes} became ${despues}.`);
  }
  // Awaited a second time so that a refusal for some other reason still reaches the caller.
  await cambio;
}
