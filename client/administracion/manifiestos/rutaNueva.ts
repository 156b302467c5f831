import type { ManifiestoNuevo } from "#domain/entregas/funciones";
import { MAX_KM_RUTA, MAX_PEDIDOS_RUTA } from "#domain/entregas/limites";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { type Dia, esDia } from "#domain/tiempo";
import type { PedidoPorDespachar } from "./usePedidosPorDespachar";

/** A route while it is composed: whatever is still missing is empty. */
export interface RutaNueva {
  entregadorId: string;
  tipoDespacho: ManifiestoNuevo["tipoDespacho"];
  /** The zone of a route in town, the city of a travelling one. */
  lugar: string;
  /** Only of a travelling route. */
  km: number;
  fecha: Dia;
  /** In the order in which they were chosen. */
  pedidosIds: readonly string[];
}

export function rutaVacia(hoy: Dia): RutaNueva {
  return { entregadorId: "", tipoDespacho: "URBANO", lugar: "", km: 0, fecha: hoy, pedidosIds: [] };
}

/** Everything that keeps the route from being created, a sentence each. */
export function loQueFalta(ruta: RutaNueva): string[] {
  const { pedidosIds, entregadorId, lugar, tipoDespacho, km, fecha } = ruta;
  const faltas: [falta: boolean, frase: string][] = [
    [pedidosIds.length === 0, "Selecciona los pedidos de la ruta."],
    [pedidosIds.length > MAX_PEDIDOS_RUTA, `Una ruta lleva máximo ${MAX_PEDIDOS_RUTA} pedidos.`],
    [entregadorId === "", "Selecciona quién entrega."],
    [lugar.trim() === "", `Escribe la ${tipoDespacho === "URBANO" ? "zona" : "ciudad"} de la ruta.`],
    [tipoDespacho === "VIAJERO" && km > MAX_KM_RUTA, "Revisa los kilómetros de la ruta."],
    [!esDia(fecha), "Selecciona el día de la ruta."],
  ];
  return faltas.filter(([falta]) => falta).map(([, frase]) => frase);
}

export function manifiestoDe(ruta: RutaNueva): ManifiestoNuevo {
  const { entregadorId, tipoDespacho, fecha, pedidosIds } = ruta;
  const comun = { entregadorId, fecha, pedidosIds };
  const lugar = ruta.lugar.trim();
  return tipoDespacho === "URBANO"
    ? { ...comun, tipoDespacho, zona: lugar }
    : { ...comun, tipoDespacho, ciudadRuta: lugar, kmRuta: ruta.km };
}

/** Orders that were chosen and have left meanwhile, by another office or by a change of state, are let go. */
export function sinAusentes(ruta: RutaNueva, pedidos: readonly PedidoPorDespachar[]): RutaNueva {
  const presentes = new Set(pedidos.map(({ id }) => id));
  const pedidosIds = ruta.pedidosIds.filter((id) => presentes.has(id));
  return pedidosIds.length === ruta.pedidosIds.length ? ruta : { ...ruta, pedidosIds };
}

export function buscarPedidos(
  pedidos: readonly PedidoPorDespachar[],
  consulta: string,
): PedidoPorDespachar[] {
  const palabras = palabrasDeBusqueda(consulta);
  return pedidos.filter(({ factura, cliente, ciudad }) =>
    contienePalabras(plegar(`${factura} ${cliente} ${ciudad}`), palabras),
  );
}
