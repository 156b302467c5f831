import { formatCop } from "#domain/dinero";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import type { Turno } from "#domain/punto-venta/turnoAbierto";
import { Refusal } from "../../refusal";
import { avisarEnCajas } from "../../steps/ventasDeCaja";
import type { Call } from "../function";
import { exigirPermiso } from "./accion";
import { ADMINISTRAR, type CajaGuardada, confirmar, leerTurno } from "./caja";
import { conBase, leerUltimoConteo, prepararEntrega } from "./cierre";
import { type Recuento, retomarCerrado } from "./turnoContado";

/**
 * What still puts the books right once others have gone on from a shift. The count of today differs then by what that one had
 * differed by, the other way round.
 */
export const SE_ANOTA_HOY =
  "Si por eso una cuenta tiene otro dinero, registra hoy un ingreso o retiro por la diferencia con esa cuenta: el conteo de hoy no cuadrará por ese importe, como no cuadró aquel.";

/**
 * Puts right with what a shift was opened, or what was counted at its end, as long as no other one has been counted since.
 * Mostly the next one is open by then: it is left alone.
 */
export async function corregirConteo(
  call: Call,
  caja: CajaGuardada,
  { id, tipo, sesionId }: MovimientoCaja,
  { importe, motivo }: { importe: number; motivo: string },
) {
  exigirPermiso(call, ADMINISTRAR);
  const cierre = await leerUltimoConteo(call, caja);
  const turno = await leerTurno(call, { ...caja, sesionActual: sesionId });
  const esElUltimo = cierre?.sesionId === sesionId && turno?.estado === "CERRADA";
  if (!esElUltimo || (tipo === "CIERRE" && cierre.id !== id)) {
    throw new Refusal(
      "failed-precondition",
      `Solo se corrige el último turno que se contó en esta caja. ${SE_ANOTA_HOY}`,
    );
  }
  const esBase = tipo === "APERTURA";
  const anotado = esBase ? turno.base : (turno.contado ?? 0);
  if (importe === anotado) throw new Refusal("failed-precondition", "Ese importe ya es el que está anotado.");

  const que = esBase
    ? `Base de ${formatCop(anotado)} corregida`
    : `Conteo de ${formatCop(anotado)} corregido`;
  const contado = await retomarCerrado(call, caja, {
    turno,
    cierre,
    motivo: `${que} a ${formatCop(importe)}. ${motivo}`,
    ...(!esBase && { recuento: await recontar(call, caja, turno, importe) }),
  });
  const completo = esBase ? await conBase(call, caja, contado.turno, importe) : contado.turno;
  const cambios = await contado.cuadrar(completo);
  await avisarEnCajas(call, cambios.caja, cambios.sesion);
  return confirmar(call, cambios);
}

/**
 * The count as it should have been. What stayed in the drawer somebody has counted since: it is what was handed over that
 * changes. The list of notes and coins added up to the wrong amount, and is left out.
 */
async function recontar(call: Call, caja: CajaGuardada, turno: Turno, contado: number): Promise<Recuento> {
  const { controlCaja, entrega } = turno;
  if (entrega && !controlCaja.entregaCierre) {
    throw new Refusal(
      "failed-precondition",
      "Todo este efectivo se quedó en la caja para quien recibió el turno, y él lo contó. Antes de que lo reciba, solicita un nuevo conteo.",
    );
  }
  const { baseConservada: baseConservar = 0, paraRelevo = false } = entrega ?? {};
  return {
    contado,
    entrega: await prepararEntrega(call, caja, controlCaja, { contado, baseConservar, paraRelevo }),
  };
}
