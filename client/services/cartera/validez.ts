/*
 * Decides whether an answer about receivables is complete and fresh enough to be used from the
 * device. Zod schemas describe the shape of each kind of answer, and a stored entry is also
 * measured against the caller's clock and day. The checks only answer true or false: they throw
 * nothing, change nothing and leave it to the caller to drop or keep the entry. Fields that a
 * schema doesn't name are ignored, so an answer may carry more than is listed here.
 */
import * as z from "zod/mini";
import { DIA_MS, type Dia } from "#domain/tiempo";

/**
 * What a confirmed answer must be to show from the device: complete, and from today. A page that breaks a rule is shown
 * when it comes from the server and is simply not kept.
 */

const importe = z.number().check(z.gte(0));
const texto = z.string();
/**
 * Counts go by the same rule as amounts: zero passes, a negative number fails, and so do NaN and
 * infinity, which z.number() refuses.
 */
const importeYCantidad = z.object({ importe, cantidad: importe });
const hasta = <Fila extends z.ZodMiniType>(maximo: number, fila: Fila) =>
  z.array(fila).check(z.maxLength(maximo));
/**
 * A page holds at most 50 rows: with 51, or with one bad row among them, the whole answer counts
 * as incomplete.
 */
const filas = (campos: z.core.$ZodLooseShape) => hasta(50, z.object(campos));

const RESPUESTAS = {
  facturas: z.object({
    siguiente: texto,
    facturas: filas({
      id: texto,
      pedidoId: texto,
      clienteId: texto,
      clienteNombre: texto,
      estado: texto,
      vencimiento: texto,
      importe,
      abonado: importe,
      saldoPendiente: importe,
      comprometido: importe,
    }),
    cliente: z.nullable(
      z.object({
        id: texto,
        creditoComprometido: importe,
        creditoConfiguracion: z.object({ habilitado: z.boolean(), cupo: importe, dias: importe }),
      }),
    ),
  }),
  historial: z.object({
    siguiente: texto,
    totalAbonos: importe,
    totalMovimientos: importe,
    movimientos: filas({ id: texto, tipo: texto, createdAt: texto, importe }),
  }),
  gestiones: z.object({
    siguiente: texto,
    gestiones: filas({
      id: texto,
      clienteId: texto,
      clienteNombre: texto,
      tipo: texto,
      estado: texto,
      detalle: texto,
      responsable: texto,
      proximaFecha: texto,
      createdAt: texto,
      importe,
    }),
  }),
  recibos: z.object({
    siguiente: texto,
    recibos: filas({
      id: texto,
      numero: texto,
      clienteId: texto,
      clienteNombre: texto,
      createdAt: texto,
      importe,
      aplicaciones: z.array(z.object({ pedidoId: texto, importe })),
    }),
  }),
  automatizacion: z.object({
    config: z.object({
      activa: z.boolean(),
      dias: z.array(importe),
      responsable: texto,
      hora: texto,
      version: importe,
    }),
    muestra: z.array(z.object({ facturaNum: texto, clienteNombre: texto, saldo: importe })),
  }),
};

/**
 * Taken from the keys of RESPUESTAS, so a new kind of query needs its schema there before it can
 * be asked for.
 */
export type ClaseConsulta = keyof typeof RESPUESTAS;

export function esRespuestaCompleta(clase: ClaseConsulta, respuesta: unknown): boolean {
  return RESPUESTAS[clase].safeParse(respuesta).success;
}

const ENTRADA_DE_CONSULTA = z.object({ key: texto, day: texto, savedAt: z.number() });

/** Of the day and less than 24 hours old; a moment still to come was noted by a clock that was wrong. */
export function esConsultaVigente(entrada: unknown, { ahora, hoy }: { ahora: number; hoy: Dia }): boolean {
  // The day is checked besides the age: an entry saved at 23:50 and read at 00:10 is only twenty
  // minutes old, yet it belongs to yesterday and is refused.
  const leida = ENTRADA_DE_CONSULTA.safeParse(entrada);
  if (!leida.success || leida.data.day !== hoy) return false;
  const edad = ahora - leida.data.savedAt;
  return edad >= 0 && edad < DIA_MS;
}

/**
 * The literals admit only a finished dashboard with confirmed payments. The summary is required
 * here, so a dashboard that came without one is never valid as a pair.
 */
const ENTRADA_DE_RESUMEN = z.object({
  roleId: texto,
  clienteId: texto,
  desde: texto,
  hasta: texto,
  corte: z.optional(texto),
  savedAt: z.number(),
  dashboard: z.object({
    version: z.literal(1),
    estado: z.literal("LISTO"),
    fechaCorte: texto,
    consolidadoCompleto: z.literal(true),
    clientesPrioritarios: hasta(10, z.unknown()),
    prioridades: hasta(10, z.unknown()),
    agenda: hasta(10, z.unknown()),
    promesas: hasta(10, z.unknown()),
    vencenHoy: importeYCantidad,
    proximos7: importeYCantidad,
    credito: z.object({
      cupo: importe,
      comprometido: importe,
      disponible: importe,
      clientes: importe,
      facturas: importe,
      vencidas: importe,
    }),
    pagos: z.object({ confirmado: z.literal(true), serie: hasta(31, z.unknown()) }),
  }),
  resumen: z.object({
    fechaCorte: texto,
    desde: texto,
    hasta: texto,
    pendiente: importe,
    vencido: importe,
    reservado: importeYCantidad,
    abonos: importeYCantidad,
    antiguedad: hasta(10, z.object({ nombre: texto, importe, cantidad: importe })),
  }),
});

/** A summary with its dashboard: both complete, of the same cut-off and period, and at most 24 hours old. */
export function validarResumenConfirmado(
  entrada: unknown,
  { ahora, hoy }: { ahora: number; hoy: Dia },
): boolean {
  const leida = ENTRADA_DE_RESUMEN.safeParse(entrada);
  if (!leida.success) return false;
  // An entry without a cut-off day is held to today's, so it lapses at midnight; one with a past
  // day stays valid until its age ends it.
  const { savedAt, dashboard, resumen, desde, corte = hoy } = leida.data;
  const edad = ahora - savedAt;
  // Exactly 24 hours still passes here, whereas esConsultaVigente refuses it. Both parts must name
  // the same cut-off, so that figures of two different days aren't shown together.
  return (
    edad >= 0 &&
    edad <= DIA_MS &&
    dashboard.fechaCorte === corte &&
    resumen.fechaCorte === corte &&
    resumen.desde === desde &&
    resumen.hasta === leida.data.hasta
  );
}
