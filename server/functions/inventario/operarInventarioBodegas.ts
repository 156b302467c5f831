import { z } from "zod";
import { defineFunction } from "../function";

const NO_DISPONIBLE = "Operación de inventario no disponible.";

/** The warehouses as they stand, with the moment from which a device follows their changes. */
export const operarInventarioBodegas = defineFunction({
  name: "operarInventarioBodegas",
  payload: z.object({ accion: z.literal("ESTADO", NO_DISPONIBLE) }, NO_DISPONIBLE),
  // A transaction, although it writes nothing: whatever changes after it has a later moment.
  async run(call) {
    const bodegas = await call.query({ collection: "inventario_bodegas" });
    return { bodegas: bodegas.map(({ id, data }) => ({ ...data, id })), updatedAtMs: call.moment };
  },
});
