import { leerPuntoPartida, type PuntoPartida } from "#domain/entregas/ordenRuta";
import type { RutaPorPlanear } from "#domain/visitas/funciones";
import { backendDb } from "../data";
import { callServer } from "./callServer";

/** Stores whom a seller visits on some days; his phone follows by itself. */
export async function planearRuta(
  ruta: RutaPorPlanear,
  requestId: string,
  anteriores: readonly string[],
): Promise<void> {
  await callServer("planearRutaVendedor", { ...ruta, requestId, anteriores });
}

/** Where the company's routes begin; null where nobody has settled that. */
export async function leerPartidaDeRutas(): Promise<PuntoPartida | null> {
  const tarifas = await backendDb.get("configuracion", "esquemaTarifasEntrega");
  return leerPuntoPartida(tarifas?.puntoPartida, "");
}
