import { z } from "zod";
import { sameValue } from "#domain/documents";
import { RuleFailure } from "#domain/ruleFailure";
import { diaEnBogota, esHora, sumarDias } from "#domain/tiempo";
import { anotarEnHistorial } from "../../steps/historialCredito";
import { leerRecordatorios, RECORDATORIOS } from "../../steps/recordatorios";
import { defineFunction } from "../function";
import { exigirResponsable } from "./responsable";

const DIAS = "Escribe los días de atraso como números separados por coma.";

/** Sets when somebody is reminded of overdue invoices. */
export const guardarAutomatizacionCartera = defineFunction({
  name: "guardarAutomatizacionCartera",
  permission: ["contabilidad:gestionar_cobranza"],
  payload: z.object({
    activa: z.boolean(),
    // The screen sends what was typed, cut at its commas: a piece that is no number arrives as null.
    dias: z
      .array(z.int(DIAS).min(0, DIAS).max(365, DIAS), DIAS)
      .min(1, DIAS)
      .max(20, DIAS)
      .refine((dias) => new Set(dias).size === dias.length, DIAS),
    responsable: z.string(),
    hora: z.string().refine(esHora, "Selecciona una hora válida para los recordatorios."),
    version: z.number(),
  }),
  async run(call, { dias, version, ...enviados }) {
    await exigirResponsable(call, enviados.responsable);
    const nuevos = { ...enviados, dias: [...dias].sort((a, b) => a - b) };
    const { version: vigente, ultimaEjecucion = "", ...guardados } = await leerRecordatorios(call);
    if (vigente !== version) {
      // Somebody presses again because the answer was lost: it is saved as he wants it.
      if (sameValue(guardados, nuevos)) return {};
      throw new RuleFailure("Los recordatorios cambiaron. Ábrelos de nuevo.");
    }
    // Reminders begin with the day on which they are switched on: nobody wants those of the months before.
    const ayer = sumarDias(diaEnBogota(call.now), -1);
    const empiezan = nuevos.activa && !guardados.activa && ultimaEjecucion < ayer;
    call.merge(RECORDATORIOS.collection, RECORDATORIOS.id, {
      ...nuevos,
      version: version + 1,
      ...(empiezan && { ultimaEjecucion: ayer }),
    });
    anotarEnHistorial(call, { clienteId: "", tipo: "POLITICA_COBRANZA", importe: 0 });
    return {};
  },
});
