import { backendDb } from "../data";

const OFERTAS = "ofertas";

/** An offer that is paused has no effect, whatever else it says: both fields change together. */
export async function activarOferta(id: string, activo: boolean): Promise<void> {
  await backendDb.write((batch) =>
    batch.update(OFERTAS, id, { activo, estado: activo ? "ACTIVA" : "PAUSADO" }),
  );
}
