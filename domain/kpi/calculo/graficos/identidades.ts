/*
 * Answers who sold an order, which client it belongs to, and in what zone and segment, so that
 * charts group orders alike. The client is looked up first, and both the zone and the segment
 * build on that answer. The lookups are made from the context's lists through the
 * `recordarPorLista` helpers, so they belong to a list and its content should not change
 * afterwards. The smaller helpers give the client key, amount and first purchase day of orders.
 */
import { aNumero } from "../../../numero";
import { aTexto, enMinusculas, plegar, primerPresente, primerTexto } from "../../../texto";
import { toDateKey } from "../../calendario/periodos";
import type { KpiMetricContext, PedidoKpi } from "../../contexto";
import { type ClienteKpi, SIN_CLIENTE } from "../../lectura/clientes";
import { esCompra } from "../../lectura/estados";
import { buscadorDeVendedores, type Vendedor } from "../../lectura/personas";
import { buildClientZoneMap, claveDeZona, type ZonaDistribucion } from "../../lectura/zonas";
import { recordarPorLista, recordarPorListas } from "../../memoria";
import { segmentoDe } from "../operaciones";
import { NADIE } from "../tipos";

/** Who sold an order to whom, and where: one answer for all charts. */
export interface Identidades {
  sellerOfOrder: (pedido: PedidoKpi) => Vendedor;
  /** The client's key on the order. Several clients may share it: what else the order says decides. */
  clientOfOrder: (pedido: PedidoKpi) => ClienteKpi | undefined;
  zoneOfOrder: (pedido: PedidoKpi) => string;
  segmentOfOrder: (pedido: PedidoKpi) => string;
}

/**
 * A missing list becomes the shared `NADIE` and not a fresh `[]`, which would be a different list
 * on each call and of no use to a memory kept by list.
 */
export function identidadesDe({
  adminUsers = NADIE,
  clientes = NADIE,
  zonasDistribucion = NADIE,
}: KpiMetricContext): Identidades {
  const clientOfOrder = buscadorDeClientes(clientes);
  const zonaDe = buscadorDeZonas(clientes, zonasDistribucion);
  return {
    sellerOfOrder: buscadorDeVendedores(adminUsers),
    clientOfOrder,
    zoneOfOrder: (pedido) => zonaDe(pedido, clientOfOrder(pedido)),
    segmentOfOrder: (pedido) => segmentoDe(clientOfOrder(pedido)),
  };
}

const buscadorDeClientes = recordarPorLista((clientes: readonly ClienteKpi[]) => {
  const porClave = new Map<string, ClienteKpi[]>();
  for (const cliente of clientes) {
    // A client is filed under both his id and his code. The set keeps him from being filed twice
    // when the two are equal.
    for (const clave of new Set([enMinusculas(cliente.id), enMinusculas(cliente.codigo)])) {
      // Without this, all clients lacking an id or code would gather under the empty key.
      if (clave === "") continue;
      const suyos = porClave.get(clave);
      if (suyos) suyos.push(cliente);
      else porClave.set(clave, [cliente]);
    }
  }
  return (pedido: PedidoKpi): ClienteKpi | undefined => {
    // The index was built with `enMinusculas` and is read with `claveDeZona`, so both must write a
    // key the same way for a client to be found.
    const clave = claveDeZona(pedido.clienteId);
    const candidatos = porClave.get(clave) ?? NADIE;
    if (candidatos.length <= 1) return candidatos[0];
    // The comparison is strict, so on equal points the client who comes first in the list stays.
    return candidatos.reduce((mejor, otro) =>
      parecido(otro, clave, pedido) > parecido(mejor, clave, pedido) ? otro : mejor,
    );
  };
});

const SIN_SEGMENTO = new Set(["", "general", "sin segmento", "n/a"]);

/** How well a client fits an order that knows him by a key of several clients. */
function parecido(cliente: ClienteKpi, clave: string, pedido: PedidoKpi): number {
  // The points add up, so a weaker key with more evidence can win: a match by id alone has 6,
  // while a match by code and name has 5 + 4 = 9.
  let puntos = 0;
  if (enMinusculas(cliente.id) === clave) puntos += 6;
  if (enMinusculas(cliente.codigo) === clave) puntos += 5;
  const escrito = plegar(primerTexto(pedido, ["clienteNombre", "cliente"]));
  const nombres = ["nombre", "nombre_negocio", "cliente", "razon_social"].map((campo) =>
    plegar(primerPresente(cliente, [campo])),
  );
  // Either name may contain the other, since one is often a shortened form. Empty names are ruled
  // out first because every string includes the empty one.
  if (
    escrito !== "" &&
    nombres.some((nombre) => nombre !== "" && (nombre.includes(escrito) || escrito.includes(nombre)))
  ) {
    puntos += 4;
  }
  const canal = enMinusculas(pedido.canal);
  if (canal !== "" && canal === enMinusculas(cliente.canal)) puntos += 2;
  // A client with a real segment gets one point more, enough to decide between two who are
  // otherwise equal.
  return SIN_SEGMENTO.has(enMinusculas(segmentoDe(cliente))) ? puntos : puntos + 1;
}

const buscadorDeZonas = recordarPorListas(
  (clientes: readonly ClienteKpi[], zonas: readonly ZonaDistribucion[]) => {
    const porCliente =
      clientes.length > 0 && zonas.length > 0 ? buildClientZoneMap(clientes, zonas) : new Map();
    const nombres = new Set(
      zonas.map(({ nombre }) => enMinusculas(nombre)).filter((nombre) => nombre !== ""),
    );
    return (pedido: PedidoKpi, cliente: ClienteKpi | undefined): string => {
      // The order's own client id goes first; the code or id of the client found only fills in
      // when it is empty.
      const enMapa = porCliente.get(claveDeZona(pedido.clienteId || cliente?.codigo || cliente?.id));
      if (enMapa) return enMapa;
      const escritas = [cliente?.zona, cliente?.ruta, pedido.zona, pedido.ruta]
        .map((zona) => aTexto(zona).trim())
        .filter((zona) => zona !== "");
      // The first written value that names a known zone wins, even over earlier ones. If "Norte"
      // is known, a client zone "Sector 4" and an order zone "norte" give "norte", spelled as on
      // the order. When none is known, the first one written is used.
      return escritas.find((zona) => nombres.has(zona.toLowerCase())) ?? escritas[0] ?? "Sin Zona";
    };
  },
);

export function claveDeCliente({ clienteId }: PedidoKpi): string {
  // Orders without a client id share one key, so in a grouping they count as a single client.
  return aTexto(clienteId) || SIN_CLIENTE;
}

export function importeDe({ total }: PedidoKpi): number {
  return aNumero(total);
}

/** The day of each client's first purchase. */
export const primerasCompras = recordarPorLista(
  (pedidos: readonly PedidoKpi[]): ReadonlyMap<string, string> => {
    const primeras = new Map<string, string>();
    for (const pedido of pedidos) {
      const clave = claveDeCliente(pedido);
      const dia = toDateKey(pedido.fecha);
      // Orders with no readable day and those that are not purchases are passed over, so a client
      // who has only such orders is absent from the map.
      if (dia === "" || !esCompra(pedido)) continue;
      const primera = primeras.get(clave);
      // Day keys sort as text in calendar order, so the orders may come in any order.
      if (primera === undefined || dia < primera) primeras.set(clave, dia);
    }
    return primeras;
  },
);
