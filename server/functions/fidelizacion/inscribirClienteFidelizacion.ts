import { z } from "zod";
import { RuleFailure } from "#domain/ruleFailure";
import { defineFunction } from "../function";
import { inscribirClientes, YA_INSCRITO } from "./inscripcion";

/** Lets a client take part in a programme. Who takes part already stays as he is. */
export const inscribirClienteFidelizacion = defineFunction({
  name: "inscribirClienteFidelizacion",
  permission: ["fidelizacion:gestionar"],
  permissionMessage: "No tienes permiso para inscribir clientes.",
  payload: z.object({ clienteId: z.string(), programaId: z.string() }),
  async run(call, { clienteId, programaId }) {
    const [resultado] = await inscribirClientes(call, programaId, [clienteId]);
    const motivo = resultado?.motivo ?? "";
    if (motivo !== "" && motivo !== YA_INSCRITO) throw new RuleFailure(motivo);
    return {};
  },
});
