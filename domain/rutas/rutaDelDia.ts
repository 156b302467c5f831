import type { Fields } from "../documents";
import { aTexto, plegar, plegarCodigo, primerTexto } from "../texto";
import { aMilisegundos, type Dia, type ValorTiempo } from "../tiempo";

/** Which of a seller's routes is today's. Collections `rutas_optimizadas` and, older, `rutas`. */
export type RutaVendedor = {
  id?: string;
  nombre_ruta?: string;
  tipo_ruta?: string;
  /** Older names of `tipo_ruta`. */
  tipoRuta?: string;
  routeType?: string;
  es_repaso?: boolean;
  esRepaso?: boolean;
  estado?: string;
  activa?: boolean;
  fecha?: string;
  fecha_vigencia?: string;
  updatedAt?: ValorTiempo;
  ultima_modificacion?: ValorTiempo;
  createdAt?: ValorTiempo;
  fecha_creacion?: ValorTiempo;
  /** The seller's user id; older routes have his account or his e-mail here. */
  vendedor_id?: string;
  /** The seller's name. */
  vendedor_asignado?: string;
  /** The clients in the order in which they are visited, under the first of these that is a list. */
  clientes_ordenados?: ClienteDeRuta[];
  clientes?: ClienteDeRuta[];
  items?: ClienteDeRuta[];
  metricas?: { total_clientes?: number; km_totales?: number; tiempo_estimado?: number };
  venta_proyectada?: number;
  /** Whoever looks for the routes notes here where each was found, and whether it names the seller by his id. */
  _routeSource?: "optimized" | "legacy";
  _matchedByVendorId?: boolean;
  /** What a route was put together of that goes over the clients of several. */
  _combinedRouteIds?: string[];
  _combinedRoutes?: RutaVendedor[];
};

/** A client as the route knows him: under names of several generations, with copies of his record. */
export type ClienteDeRuta = Fields;

const FINALIZADAS = [
  "completada",
  "completado",
  "historica",
  "cancelada",
  "cancelado",
  "inactiva",
  "inactivo",
];

function rutaFinalizada({ estado }: RutaVendedor): boolean {
  return FINALIZADAS.includes(plegar(estado));
}

/** A route that goes over clients again, besides the day's own. */
export function esRutaRepaso(ruta: RutaVendedor | Fields): boolean {
  const tipo = plegarCodigo(primerTexto(ruta, ["tipo_ruta", "tipoRuta", "routeType"]));
  return tipo === "REPASO" || ruta.es_repaso === true || ruta.esRepaso === true;
}

/** The newer kind of route first, then those at work, then what was changed last. */
export function compararRutasVendedor(a: RutaVendedor, b: RutaVendedor): number {
  return rango(b) - rango(a) || cambiada(b) - cambiada(a);
}

function rango({ _routeSource, activa, estado }: RutaVendedor): number {
  return (_routeSource === "optimized" ? 2 : 0) + (activa === true || plegar(estado) === "activa" ? 1 : 0);
}

function cambiada({ updatedAt, ultima_modificacion, createdAt, fecha_creacion }: RutaVendedor): number {
  return aMilisegundos(updatedAt || ultima_modificacion || createdAt || fecha_creacion);
}

/** The seller's own route of a day. */
export function elegirRutaNormal<Ruta extends RutaVendedor>(rutas: readonly Ruta[], dia: Dia): Ruta | null {
  return rutasDelDia(rutas, dia).find((ruta) => !esRutaRepaso(ruta)) ?? null;
}

export function rutasRepasoDelDia<Ruta extends RutaVendedor>(rutas: readonly Ruta[], dia: Dia): Ruta[] {
  return rutasDelDia(rutas, dia).filter(esRutaRepaso);
}

/** A finished route still counts when it names the seller himself: he has walked it today. */
function rutasDelDia<Ruta extends RutaVendedor>(rutas: readonly Ruta[], dia: Dia): Ruta[] {
  return rutas
    .filter(({ fecha, fecha_vigencia }) => [fecha, fecha_vigencia].some((una) => esDelDia(una, dia)))
    .filter((ruta) => ruta._matchedByVendorId === true || !rutaFinalizada(ruta))
    .sort(compararRutasVendedor);
}

function esDelDia(fecha: unknown, dia: Dia): boolean {
  return aTexto(fecha).slice(0, 10) === dia;
}
