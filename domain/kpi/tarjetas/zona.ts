import { promedioDe } from "../../numero";
import { esRegistro } from "../../registro";
import { plegar } from "../../texto";
import type { ZonaDistribucion } from "../lectura/zonas";

/** The sales zone that leads, drawn as a small map of its own outline. */

/** The zone that a figure names: exactly, else the first one whose name holds the other or is held by it. */
export function zonaDeEtiqueta(
  label: string,
  zonas: readonly ZonaDistribucion[],
): ZonaDistribucion | undefined {
  const buscada = plegar(label);
  if (buscada === "") return undefined;
  const conNombre = zonas
    .map((zona) => ({ zona, nombre: plegar(zona.nombre) }))
    .filter(({ nombre }) => nombre !== "");
  const exacta = conNombre.find(({ nombre }) => nombre === buscada);
  const parecida = conNombre.find(({ nombre }) => nombre.includes(buscada) || buscada.includes(nombre));
  return (exacta ?? parecida)?.zona;
}

export interface ProyeccionDeZona {
  /** For the outline of the drawing: "x,y x,y …". */
  points: string;
  centroidX: number;
  centroidY: number;
  minX: number;
  maxX: number;
  minY: number;
  maxY: number;
}

/** An outline stretched to fill a box, north up; null for what encloses nothing. */
export function projectZonePolygon(
  vertices: unknown,
  ancho: number,
  alto: number,
  margen: number,
): ProyeccionDeZona | null {
  if (!Array.isArray(vertices)) return null;
  const leidos = vertices.filter(esRegistro).flatMap(({ lat, lng }) => {
    const vertice = { lat: numeroPresente(lat), lng: numeroPresente(lng) };
    return Number.isFinite(vertice.lat) && Number.isFinite(vertice.lng) ? [vertice] : [];
  });
  if (leidos.length < 3) return null;
  const latitudes = extremos(leidos.map(({ lat }) => lat));
  const longitudes = extremos(leidos.map(({ lng }) => lng));
  const proyectados = leidos.map(({ lat, lng }) => ({
    x: margen + ((lng - longitudes.min) / longitudes.amplitud) * (ancho - 2 * margen),
    y: alto - margen - ((lat - latitudes.min) / latitudes.amplitud) * (alto - 2 * margen),
  }));
  const x = extremos(proyectados.map((punto) => punto.x));
  const y = extremos(proyectados.map((punto) => punto.y));
  return {
    points: proyectados.map((punto) => `${punto.x.toFixed(2)},${punto.y.toFixed(2)}`).join(" "),
    centroidX: x.promedio,
    centroidY: y.promedio,
    minX: x.min,
    maxX: x.max,
    minY: y.min,
    maxY: y.max,
  };
}

function numeroPresente(valor: unknown): number {
  return valor === null || valor === "" ? Number.NaN : Number(valor);
}

function extremos(valores: readonly number[]) {
  const min = Math.min(...valores);
  const max = Math.max(...valores);
  const promedio = promedioDe(valores);
  return { min, max, promedio, amplitud: Math.max(1e-9, max - min) };
}

/** What stands in the place of an amount, by what the metric answered. */
export function avisoDeZona(label: string): { texto: string; falta: boolean } {
  switch (label.toLowerCase()) {
    case "sin zona configurada":
      return { texto: "Configura zonas para ver resultado", falta: true };
    case "el ciclo comercial aún no inicia":
      return { texto: "El resultado aparecerá al iniciar el ciclo", falta: false };
    case "sin ventas por zona":
      return { texto: "Aún no hay ventas en este período", falta: false };
    case "ventas sin zona asignada":
      return { texto: "Revisa la zona de los clientes con ventas", falta: false };
    default:
      return { texto: "Sin valor de ventas", falta: false };
  }
}
