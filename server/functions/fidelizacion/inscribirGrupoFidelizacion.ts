import { z } from "zod";
import { defineFunction } from "../function";
import { inscribirClientes } from "./inscripcion";

const CUANTOS = "Selecciona entre 1 y 100 clientes.";

/** Lets many clients take part at once. One who can't doesn't keep the others out: the answer tells about each. */
export const inscribirGrupoFidelizacion = defineFunction({
  name: "inscribirGrupoFidelizacion",
  permission: ["fidelizacion:gestionar"],
  permissionMessage: "No tienes permiso para inscribir clientes.",
  payload: z.object({
    programaId: z.string(),
    clientes: z.array(z.string(CUANTOS), CUANTOS).min(1, CUANTOS).max(100, CUANTOS),
  }),
  async run(call, { programaId, clientes }) {
    return { resultados: await inscribirClientes(call, programaId, [...new Set(clientes)]) };
  },
});
