import * as z from "zod/mini";
import type { FilaFactura } from "#domain/cartera/consultas";
import type { SaldoFavorEnviado } from "#domain/cartera/funciones";
import type { ServerFunctions } from "#domain/funciones";
import { METODOS_DE_COBRO } from "#domain/tesoreria/medios";
import { GUARDADO_AQUI, readScopedJson, removeScopedItem, writeScopedJson } from "../../data";
import { deviceKeeper, type RequestKeeper } from "../pendingRequest";
import { sessionScope } from "../sessionScope";

/**
 * The requests that move a client's money and whose answer hasn't come. They lie on the device under the session that
 * made them: another user neither sees nor sends them, and they are there again when he comes back.
 */

const GLOBAL = { scope: "global" } as const;
const lleno = z.string().check(z.minLength(1));

function deSesion(nombre: string): string {
  const sesion = sessionScope();
  return sesion && `${sesion}:${nombre}`;
}

/** The key is made anew each time: an answer that comes after somebody else has signed in removes nothing of his. */
function guardianDeSesion<Solicitud extends { requestId: string }>(
  nombre: string,
  leer: () => Solicitud | null,
  textoSinGuardar: string,
): RequestKeeper<Solicitud> {
  const guardian = () => deviceKeeper(deSesion(nombre), GLOBAL, () => leer(), textoSinGuardar);
  return {
    read: () => guardian().read(),
    keep: (solicitud) => guardian().keep(solicitud),
    forget: (solicitud) => guardian().forget(solicitud),
  };
}

export type SolicitudCobroGrupo = ServerFunctions["registrarCobroGrupo"]["request"];
const COBRO_GRUPO = "cartera_cobro_grupo_v1";
const cobroGrupoSchema = z.looseObject({
  requestId: lleno,
  clienteId: lleno,
  aplicaciones: z.array(z.object({ pedidoId: z.string(), importe: z.number() })),
});

/** A collection over several invoices; with a client only his. */
export function leerCobroGrupoPendiente(clienteId = ""): SolicitudCobroGrupo | null {
  return leerDe<SolicitudCobroGrupo>(deSesion(COBRO_GRUPO), cobroGrupoSchema, clienteId);
}

export const cobroGrupoPendiente = guardianDeSesion(
  COBRO_GRUPO,
  leerCobroGrupoPendiente,
  "El cobro no se envió: este dispositivo no pudo conservar su confirmación.",
);

/** A payment on one invoice, kept with the invoice as it was, so that its form can be shown again. */
export interface AbonoPendiente {
  requestId: string;
  clienteId: string;
  factura: FilaFactura;
  solicitud: ServerFunctions["registrarAbonoCliente"]["request"];
}
const ABONO = "cartera_abono_pendiente_v1";
const abonoSchema = z.looseObject({
  clienteId: lleno,
  factura: z.looseObject({ id: lleno }),
  solicitud: z.looseObject({ requestId: lleno }),
});

export function leerAbonoPendiente(clienteId = ""): AbonoPendiente | null {
  const guardado = leerDe<Omit<AbonoPendiente, "requestId">>(deSesion(ABONO), abonoSchema, clienteId);
  return guardado && { ...guardado, requestId: guardado.solicitud.requestId };
}

export const abonoPendiente = guardianDeSesion(
  ABONO,
  leerAbonoPendiente,
  "Este dispositivo no permite guardar la confirmación del cobro. El cobro no se envió. Vuelve a abrir la aplicación e inténtalo de nuevo.",
);

export type ReporteDinero = ServerFunctions["reportarCobroCliente"]["request"];
const REPORTE = "reporte_cobro_por_confirmar_v1";
const reporteSchema = z.looseObject({
  clienteId: z.string(),
  pedidoId: z.string(),
  requestId: z.string(),
  importe: z.number().check(z.gt(0)),
  metodo: z.enum(METODOS_DE_COBRO),
  banco: z.string(),
  observacion: z.string(),
});

/** Money that a seller says he has received. One a session, whatever the client. */
export function leerReporteDineroPendiente(): ReporteDinero | null {
  return leerDe<ReporteDinero>(deSesion(REPORTE), reporteSchema);
}

const deReporte = guardianDeSesion(
  REPORTE,
  leerReporteDineroPendiente,
  "No se pudo conservar la solicitud en este dispositivo. El reporte no fue enviado.",
);

/** Whoever takes over this device hears of it: nobody else knows of that money. */
export const reporteDineroPendiente: RequestKeeper<ReporteDinero> = {
  read: deReporte.read,
  async keep(reporte) {
    await deReporte.keep(reporte);
    writeScopedJson(GUARDADO_AQUI.dinero, { requestId: reporte.requestId });
  },
  async forget(reporte) {
    await deReporte.forget(reporte);
    // The answer may come after somebody else has signed in, with a report of his own.
    if (!leerReporteDineroPendiente()) removeScopedItem(GUARDADO_AQUI.dinero);
  },
};

/** A new credit balance, or the correction of one. */
export type SolicitudSaldoFavor = SaldoFavorEnviado & {
  accion?: "EDITAR" | "ANULAR";
  movimientoId?: string;
  version?: number;
};
const saldoFavorSchema = z.looseObject({
  clienteId: z.string(),
  anticipo: z.int().check(z.positive()),
  motivo: z.string(),
  documentoOrigen: z.string(),
  requestId: z.string().check(z.regex(/^[A-Za-z0-9-]{16,160}$/)),
});

const claveSaldoFavor = (clienteId: string) => `saldo_favor_pendiente:${clienteId}`;

export function leerSaldoFavorPendiente(clienteId: string): SolicitudSaldoFavor | null {
  return revisar<SolicitudSaldoFavor>(
    readScopedJson(claveSaldoFavor(clienteId)),
    saldoFavorSchema,
    clienteId,
  );
}

export function saldoFavorPendiente(clienteId: string): RequestKeeper<SolicitudSaldoFavor> {
  return deviceKeeper(
    claveSaldoFavor(clienteId),
    {},
    () => leerSaldoFavorPendiente(clienteId),
    "El saldo no se registró: este dispositivo no pudo conservar su confirmación.",
  );
}

function leerDe<Solicitud>(clave: string, schema: z.ZodMiniType, clienteId = ""): Solicitud | null {
  return clave === "" ? null : revisar(readScopedJson(clave, GLOBAL), schema, clienteId);
}

/** What lies under a key was written whole by this application: the schema tells it from remains of something else. */
function revisar<Solicitud>(guardada: unknown, schema: z.ZodMiniType, clienteId: string): Solicitud | null {
  const leida = schema.safeParse(guardada);
  if (!leida.success) return null;
  const solicitud = leida.data as Solicitud & { clienteId: string };
  return clienteId === "" || solicitud.clienteId === clienteId ? solicitud : null;
}
