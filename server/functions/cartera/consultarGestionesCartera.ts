import { z } from "zod";
import type { GestionCartera, Pagina } from "#domain/cartera/consultas";
import type { FilterOf } from "#domain/colecciones";
import { Refusal } from "../../refusal";
import { FILAS_POR_PAGINA, leerPagina } from "../../steps/pagina";
import { type Call, defineFunction } from "../function";
import { filasDeGestiones } from "./gestiones";
import { textoSchema, VER_CARTERA } from "./solicitud";

/** What was done to collect, the last first. An action that is asked for by its id stands before all others. */
export const consultarGestionesCartera = defineFunction({
  name: "consultarGestionesCartera",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({
    clienteId: textoSchema,
    cursor: textoSchema,
    pendientes: z.boolean().default(false),
    gestionId: textoSchema,
  }),
  async run(
    call,
    { clienteId, cursor, pendientes, gestionId },
  ): Promise<Pagina<"gestiones", GestionCartera>> {
    const filters: FilterOf<"cartera_gestiones">[] = [];
    if (clienteId) filters.push({ field: "clienteId", operator: "==", value: clienteId });
    if (pendientes) filters.push({ field: "estado", operator: "==", value: "PENDIENTE" });
    const query = {
      collection: "cartera_gestiones",
      filters,
      orderBy: { field: "createdAt", direction: "desc" },
    } as const;
    const pedida = gestionId && !cursor ? [await leerGestion(call, gestionId)] : [];
    const pagina = await leerPagina(call, query, cursor, FILAS_POR_PAGINA - pedida.length);
    const otras = pagina.documentos.filter(({ id }) => id !== gestionId);
    return {
      gestiones: await filasDeGestiones(call, [...pedida, ...otras]),
      siguiente: pagina.siguiente,
    };
  },
});

/** Refused when it is missing: the screen would take the next one for it, and collect another promise. */
async function leerGestion(call: Call, id: string) {
  const data = await call.get("cartera_gestiones", id);
  if (data) return { id, data };
  throw new Refusal("not-found", "La gestión no existe.");
}
