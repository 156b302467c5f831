/*
 * Spreads one payment over several invoices of a client and writes a single receipt for it.
 * `leerFacturas` checks every part against its invoice before the first call to `cobrar`, so a
 * part that doesn't fit stops the whole before any payment is made. Each payment carries the
 * receipt's id, and the receipt lists the payments in turn.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import {
  estaPorCobrar,
  exigirImporteDeCobro,
  importeCobrable,
  revisarMedioCobro,
} from "#domain/cartera/cobros";
import type { FacturaCredito, ReciboCobro } from "#domain/cartera/registros";
import { type Cliente, nombreALaVista } from "#domain/clientes/cliente";
import { formatCopExacto, sumarPesos } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { cobrar } from "../../steps/abonos";
import { exigirPromesa } from "../../steps/gestiones";
import { tomarSecuencia } from "../../steps/numeracion";
import { type Call, defineFunction, INVALID_REQUEST } from "../function";
import { importeSchema } from "../payload";
import { medioSchema, requestIdSchema, textoSchema } from "./solicitud";

/**
 * The message in the payload spells out this number, so both must change together.
 */
const FACTURAS_MAXIMAS = 200;

type Aplicacion = { pedidoId: string; importe: number };

/** A client pays several invoices at once: all of them or, when one can't take its part, none. */
export const registrarCobroGrupo = defineFunction({
  name: "registrarCobroGrupo",
  permission: ["contabilidad:registrar_cobros"],
  payload: z.object({
    clienteId: z.string().min(1),
    requestId: requestIdSchema,
    promesaId: textoSchema,
    ...medioSchema,
    aplicaciones: z
      .array(z.object({ pedidoId: z.string().min(1), importe: importeSchema }))
      .min(1, "Indica al menos una factura.")
      .max(FACTURAS_MAXIMAS, "Un cobro admite hasta 200 facturas."),
  }),
  async run(call, { clienteId, promesaId, aplicaciones, ...enviado }) {
    const medio = revisarMedioCobro(enviado);
    for (const { importe } of aplicaciones) exigirImporteDeCobro(importe);
    const pedidosIds = aplicaciones.map(({ pedidoId }) => pedidoId);
    // Each part is checked on its own against what its invoice can take. Were an invoice with 100
    // left named twice with 60, both parts would pass, though together they make 120.
    if (new Set(pedidosIds).size < pedidosIds.length)
      throw new RuleFailure(INVALID_REQUEST, "invalid-argument");
    const [cobros, cliente] = await Promise.all([
      leerFacturas(call, clienteId, aplicaciones),
      call.get("clientes", clienteId),
    ]);
    if (promesaId) await exigirPromesa(call, promesaId, clienteId, pedidosIds);

    // Made before the loop because every payment refers to it; the receipt itself is created last,
    // once it can list the payment ids.
    const reciboId = randomUUID();
    // Number 42 becomes RC-000042; beyond six digits nothing is cut off.
    const numero = `RC-${String(await tomarSecuencia(call, "recibo")).padStart(6, "0")}`;
    const aplicadas: ReciboCobro["aplicaciones"] = [];
    // One after another, so `aplicadas` keeps the order in which the parts were sent.
    for (const { factura, importe } of cobros) {
      const cobro = { ...medio, importe, origen: "COBRO_GRUPO", reciboId, promesaId } as const;
      const abonoId = await cobrar(call, factura, cobro);
      const { pedidoId, facturaNum } = factura;
      aplicadas.push({ pedidoId, facturaNum, abonoId, importe, anulado: false });
    }
    const importe = sumarPesos(aplicaciones.map((una) => una.importe));
    // A client that isn't found counts as an empty record here, and `nombreALaVista` is given the
    // id as well.
    call.create("cartera_recibos", reciboId, {
      numero,
      clienteId,
      clienteNombre: nombreALaVista(comoRegistro<Cliente>(clienteId, cliente ?? {}), clienteId),
      importe,
      importeAnulado: 0,
      ...medio,
      aplicaciones: aplicadas,
      promesaId,
      revision: 1,
      createdBy: call.actor.userId,
      createdByName: call.actor.nombre,
    } satisfies ReciboCobro);
    return { numero, importe };
  },
});

async function leerFacturas(
  call: Call,
  clienteId: string,
  aplicaciones: readonly Aplicacion[],
): Promise<{ factura: FacturaCredito; importe: number }[]> {
  const ids = aplicaciones.map(({ pedidoId }) => pedidoId);
  // Their orders are needed as well: asked for together, they cost one journey to the database.
  const [guardadas] = await Promise.all([
    call.getMany("cartera_facturas", ids),
    call.getMany("pedidos", ids),
  ]);
  // An invoice that is missing or belongs to another client ends at the last message, under its
  // `pedidoId` when it has no number.
  return aplicaciones.map(({ pedidoId, importe }) => {
    const guardada = guardadas.get(pedidoId);
    const factura = guardada && comoRegistro<FacturaCredito>(pedidoId, guardada);
    const esSuya = factura?.clienteId === clienteId;
    if (esSuya && importe <= importeCobrable(factura)) return { factura, importe };
    const numero = factura?.facturaNum || pedidoId;
    // Tells two refusals apart. With a balance of 100 of which 70 can be charged, a part of 80
    // gets the message about money to confirm and the 70 still free; a part of 120 is told to
    // refresh the balances.
    if (esSuya && estaPorCobrar(factura.estado) && importe <= factura.saldoPendiente) {
      // The balance on the screen is right: to read it anew would change nothing.
      const libre = importeCobrable(factura);
      throw new RuleFailure(
        `La factura ${numero} tiene ${formatCopExacto(factura.reportadoPendiente)} por confirmar. ` +
          `Confírmalos o recházalos primero${libre > 0 ? `, o cobra hasta ${formatCopExacto(libre)}` : ""}.`,
      );
    }
    throw new RuleFailure(`La factura ${numero} ya no admite ese valor. Actualiza los saldos.`);
  });
}
