/*
 * Returns the reminder settings along with a few overdue invoices as a sample. The two reads run
 * one after the other and neither depends on the other's result.
 */
import { z } from "zod";
import type { FacturaCredito } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import { leerRecordatorios } from "../../steps/recordatorios";
import { defineFunction } from "../function";
import { VER_CARTERA } from "./solicitud";

const DE_MUESTRA = 5;

/** When somebody is reminded of overdue invoices, with those that are longest overdue. */
export const consultarAutomatizacionCartera = defineFunction({
  name: "consultarAutomatizacionCartera",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({}),
  async run(call) {
    // The time of the last run is split off here so that it doesn't reach the caller as part of
    // config.
    const { ultimaEjecucion: _ultima, ...config } = await leerRecordatorios(call);
    // The comparison is strict: an invoice due today in Bogota isn't overdue yet, and enters the
    // sample tomorrow.
    const vencidas = await call.query({
      collection: "cartera_facturas",
      filters: [
        { field: "estado", operator: "in", value: ["ABIERTA", "PARCIAL"] },
        { field: "vencimiento", operator: "<", value: diaEnBogota(call.now) },
      ],
      orderBy: { field: "vencimiento", direction: "asc" },
      limit: DE_MUESTRA,
    });
    const muestra = vencidas.map(({ id, data }) => {
      const { facturaNum, clienteNombre, saldoPendiente } = comoRegistro<FacturaCredito>(id, data);
      return { facturaNum, clienteNombre, saldo: saldoPendiente };
    });
    return { config, muestra };
  },
});
