/*
 * Enrols a client in a loyalty programme, inside a transaction that the caller commits. The
 * programme, the client's link to it and his account are written together, and points given at the
 * start also get a movement that accounts for them. Points are what he can still spend; coupons
 * stand for rewards already claimed.
 */
import { type RecompensaFidelizacion, SIN_VENCIMIENTO } from "#domain/fidelizacion/registros";
import type { Transaction } from "../../server/documents/transaction";

/** A loyalty programme with one reward, as the shops of these tests know it. */

export const DIEZ_MIL_MENOS = {
  id: "r1",
  nombre: "$10.000 de descuento",
  tipo: "DESCUENTO_FIJO",
  puntos: 100,
  valor: 10_000,
  tope: 10_000,
  vigenciaDias: 30,
  combinarOfertas: true,
} satisfies RecompensaFidelizacion;

export function inscribirConPuntos(
  tx: Transaction,
  clienteId: string,
  { puntos = 0, cupones = 0 }: { puntos?: number; cupones?: number },
): void {
  // The factors here and in the account repeat DIEZ_MIL_MENOS: two coupons reserve 20,000 and
  // count as 200 points spent. If the reward changes, both must follow.
  tx.set("fidelizacion_programas", "tendero", {
    id: "tendero",
    nombre: "Tendero fiel",
    estado: "ACTIVO",
    version: 1,
    fechaInicio: "2020-01-01",
    fechaFin: SIN_VENCIMIENTO,
    skus: [],
    periodoNivel: "HISTORICO",
    niveles: [],
    recompensas: [DIEZ_MIL_MENOS],
    compraMinima: 0,
    presupuestoReservado: cupones * 10_000,
    maxCanjesCliente: 0,
    maxCanjesPrograma: 0,
    presupuestoMaximo: 0,
    acumulacion: { momento: "ENTREGA", base: "IMPORTE", cada: 1000, puntos: 1, caducidadDias: 0 },
  });
  tx.merge("clientes", clienteId, { fidelizacionProgramas: ["tendero"] });
  tx.set("fidelizacion_cuentas", `tendero_${clienteId}`, {
    id: `tendero_${clienteId}`,
    clienteId,
    programaId: "tendero",
    lotes: puntos > 0 ? [{ puntos, vence: SIN_VENCIMIENTO }] : [],
    ajustePendiente: 0,
    puntosCalificacion: 0,
    periodo: "2026",
    requiereRevision: false,
    puntosCanjeados: cupones * 100,
  });
  // Without points the account has no lot, so no movement is needed to account for one.
  if (puntos === 0) return;
  const bienvenida = `bienvenida_${clienteId}`;
  tx.set("fidelizacion_movimientos", bienvenida, {
    id: bienvenida,
    clienteId,
    programaId: "tendero",
    tipo: "INSCRIPCION",
    puntos,
    detalle: "",
    pedidoId: "",
    codigo: "",
    createdByName: "",
  });
}
