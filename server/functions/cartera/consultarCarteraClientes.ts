/*
 * Lists credit invoices page by page and, when a client is given, adds that client's credit
 * figures. The requested state settles the filter, the sort key and the key's type together, and
 * these have to agree, because leerFilas gets the key's type apart from the statement. The rows
 * then pass through filaDeFactura, which narrows each document to the fields of the list.
 */
import { z } from "zod";
import { creditoDeCliente } from "#domain/cartera/configuracionCredito";
import type { CarteraClientes, FilaFactura } from "#domain/cartera/consultas";
import { ESTADOS_FACTURA_CREDITO } from "#domain/cartera/facturaCredito";
import { aNumero } from "#domain/numero";
import { documentsOf, sql } from "../../documents/figures";
import { exigirCliente } from "../../steps/clientes";
import { type Call, defineFunction } from "../function";
import { deCliente } from "./carteraAlCorte";
import { leerFilas, POR_VENCIMIENTO } from "./paginaDeFilas";
import { textoSchema, VER_CARTERA } from "./solicitud";

/** Invoices on credit, of one client or of all. Without a state: those with a balance or a reservation. */
export const consultarCarteraClientes = defineFunction({
  name: "consultarCarteraClientes",
  readOnly: true,
  permission: VER_CARTERA,
  payload: z.object({
    clienteId: textoSchema,
    cursor: textoSchema,
    estado: z.enum(["", "TODAS", ...ESTADOS_FACTURA_CREDITO]).default(""),
    pedidoId: textoSchema,
  }),
  async run(call, { clienteId, cursor, estado, pedidoId }): Promise<CarteraClientes> {
    const cliente = clienteId ? await leerCliente(call, clienteId) : null;
    const vigentes = estado === "";
    // These values are compared as JSON, which is why the fixed states carry double quotes inside
    // the single ones and a state from the request goes through to_jsonb. Plain text would not
    // match.
    const enEstado = vigentes
      ? sql`(data -> 'estado'::text) IN ('"ABIERTA"', '"PARCIAL"', '"RESERVADO"')`
      : estado === "TODAS"
        ? sql`true`
        : sql`(data -> 'estado'::text) = to_jsonb(${estado})`;
    // What falls due first comes first, then what isn't delivered; a list of any other kind begins with the newest.
    const clave = vigentes
      ? POR_VENCIMIENTO
      : sql`-(data #> '{createdAt,seconds}')::float8 - (data #> '{createdAt,nanoseconds}')::float8 / 1000000000`;
    // A filter that isn't asked for becomes true, which keeps the chain of ANDs valid. The filters
    // add up: a pedidoId under the default state finds nothing once its invoice has left the three
    // states above.
    const facturas = sql`
      SELECT ${clave} AS clave, id, data FROM ${documentsOf("cartera_facturas")} AS factura
      WHERE ${enEstado} AND ${deCliente(clienteId)} AND ${pedidoId ? sql`id = ${pedidoId}` : sql`true`}`;
    // Has to follow the choice of clave: the due date is text, the negated creation time a float8.
    const clase = vigentes ? "texto" : "numero";
    const { filas, siguiente } = await leerFilas<{ data: FilaFactura }>(call, facturas, cursor, clase);
    return { facturas: filas.map(filaDeFactura), siguiente, cliente };
  },
});

/**
 * Copies field by field, so that whatever else the stored document holds stays on the server. The
 * id comes from the row, not from the data.
 */
function filaDeFactura({ id, data }: { id: string; data: FilaFactura }): FilaFactura {
  const { pedidoId, clienteId, clienteNombre, facturaNum, estado, modalidad, fechaEntrega } = data;
  const { vencimiento, importe, abonado, saldoPendiente, comprometido, reportadoPendiente } = data;
  return {
    id,
    pedidoId,
    clienteId,
    clienteNombre,
    facturaNum,
    estado,
    modalidad,
    fechaEntrega,
    vencimiento,
    importe,
    abonado,
    saldoPendiente,
    comprometido,
    reportadoPendiente,
  };
}

async function leerCliente(call: Call, id: string): Promise<CarteraClientes["cliente"]> {
  const cliente = await exigirCliente(call, id);
  return {
    id,
    creditoComprometido: aNumero(cliente.creditoComprometido),
    creditoConfiguracion: creditoDeCliente(cliente),
  };
}
