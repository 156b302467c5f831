import type { ManifiestoNuevo } from "#domain/entregas/funciones";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { type Dia, esDia } from "#domain/tiempo";
import type { PedidoPorDespachar } from "./usePedidosPorDespachar";

/** A route while it is composed: whatever is still missing is empty. */
export interface RutaNueva {
  entregadorId: string;
  tipoDespacho: ManifiestoNuevo["tipoDespacho"];
  /** The zone of a route in town, the city of a travelling one. */
  lugar: string;
  /** Only of a travelling route, as it is typed. */
  km: string;
  fecha: Dia;
  /** In the order in which they were chosen. */
  pedidosIds: readonly string[];
}

export const MAX_PEDIDOS_RUTA = 150;

export function rutaVacia(hoy: Dia): RutaNueva {
  return { entregadorId: "", tipoDespacho: "URBANO", lugar: "", km: "", fecha: hoy, pedidosIds: [] };
}

/** What keeps the route from being created, as a sentence; null when nothing does. */
export function loQueFalta(ruta: RutaNueva): string | null {
  if (ruta.pedidosIds.length === 0) return "Selecciona los pedidos de la ruta.";
  if (ruta.pedidosIds.length > MAX_PEDIDOS_RUTA) {
    return `Una ruta lleva máximo ${MAX_PEDIDOS_RUTA} pedidos.`;
  }
  if (ruta.entregadorId === "") return "Selecciona quién entrega.";
  if (ruta.lugar.trim() === "") {
    return ruta.tipoDespacho === "URBANO" ? "Escribe la zona de la ruta." : "Escribe la ciudad de la ruta.";
  }
  if (!esDia(ruta.fecha)) return "Selecciona el día de la ruta.";
  if (ruta.tipoDespacho === "VIAJERO" && leerKm(ruta.km) === null) return "Revisa los kilómetros.";
  return null;
}

/** Empty is 0; null for what is no distance. */
function leerKm(texto: string): number | null {
  const km = Number(texto.trim().replace(",", "."));
  return Number.isFinite(km) && km >= 0 ? km : null;
}

export function manifiestoDe(ruta: RutaNueva): ManifiestoNuevo {
  const { entregadorId, tipoDespacho, fecha, pedidosIds } = ruta;
  const comun = { entregadorId, fecha, pedidosIds };
  const lugar = ruta.lugar.trim();
  return tipoDespacho === "URBANO"
    ? { ...comun, tipoDespacho, zona: lugar }
    : { ...comun, tipoDespacho, ciudadRuta: lugar, kmRuta: leerKm(ruta.km) ?? 0 };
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
