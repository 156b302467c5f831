/*
 * Replaces a client's credit settings, and writes only when they really change. The checked
 * payload is compared with the settings of the stored client by the domain, and a changed result
 * goes both onto the client and into his credit history, under one and the same moment.
 */
import { z } from "zod";
import {
  CUOTAS_NO_VALIDAS,
  CUPO_NO_VALIDO,
  creditoDeCliente,
  revisarConfiguracionCredito,
} from "#domain/cartera/configuracionCredito";
import { exigirNombrado } from "#domain/clientes/sinNombre";
import { aTextoIso } from "#domain/tiempo";
import { exigirCliente } from "../../steps/clientes";
import { anotarEnHistorial } from "../../steps/historialCredito";
import { defineFunction } from "../function";
import { idSchema, sinNulos } from "../payload";

/** Sets how much a client may owe and when he pays. Invoices already made keep their terms. */
export const configurarCreditoCliente = defineFunction({
  name: "configurarCreditoCliente",
  permission: ["contabilidad:gestionar_creditos"],
  payload: z.preprocess(
    sinNulos,
    z.object({
      clienteId: idSchema,
      habilitado: z.boolean(),
      cupo: z.number(CUPO_NO_VALIDO),
      dias: z.number(CUPO_NO_VALIDO),
      planPagos: z
        .array(
          z.object(
            { dias: z.number(CUOTAS_NO_VALIDAS), porcentaje: z.number(CUOTAS_NO_VALIDAS) },
            CUOTAS_NO_VALIDAS,
          ),
          CUOTAS_NO_VALIDAS,
        )
        .optional(),
      version: z.number(),
    }),
  ),
  async run(call, { clienteId, ...enviada }) {
    // Asked only when credit is switched on; switching it off goes through without this check.
    if (enviada.habilitado) exigirNombrado(clienteId);
    const actual = creditoDeCliente(await exigirCliente(call, clienteId));
    const ahora = aTextoIso(call.moment);
    const configuracion = revisarConfiguracionCredito(enviada, actual, ahora);
    // Compared by identity: for unchanged settings the domain has to hand back the very object it
    // was given. Nothing is written or noted then, and the answer carries the stored time, or the
    // present one if there is none.
    if (configuracion === actual) return { configuracion, updatedAt: actual.updatedAt ?? ahora };

    // The settings are replaced whole: a plan that was given up must not stay behind.
    call.update("clientes", clienteId, { creditoConfiguracion: configuracion, creditoUpdatedAt: ahora });
    const importe = configuracion.cupo;
    anotarEnHistorial(call, { clienteId, tipo: "CONFIGURACION", importe, configuracion });
    return { configuracion, updatedAt: ahora };
  },
});
