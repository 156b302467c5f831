/*
 * Finds the first reason why a register can't be saved and returns it as a message with the
 * section it belongs to, or null if there is none. The checks run in a fixed order, so solving one
 * problem may bring up the next.
 */
import { sonDenominacionesValidas } from "#domain/punto-venta/caja";
import type { CajaEditada } from "../pestanas";
import type { SeccionCaja } from "./ayuda";

export interface Falla {
  seccion: SeccionCaja;
  mensaje: string;
}

/** What keeps a register from being saved, the first of it; the server looks at everything. */
export function revisarCaja({ nombre, cuentaEfectivo, configuracion }: CajaEditada): Falla | null {
  const control = configuracion.controlCaja;
  // Spaces around the name don't count: " A " trims to one character and is refused.
  if (nombre.trim().length < 2 || cuentaEfectivo === "") {
    return { seccion: "GENERAL", mensaje: "Completa el nombre y la cuenta de efectivo de la caja." };
  }
  // NaN isn't equal to itself, hence `Number.isNaN`; a 0 passes. If both the discount and the
  // copies are empty, the order in `cifrasDe` makes the discount the one reported.
  const vacia = cifrasDe(configuracion).find(({ valor }) => Number.isNaN(valor));
  if (vacia) {
    return { seccion: vacia.seccion, mensaje: `Falta: ${vacia.nombre}. Si es 0, escríbelo.` };
  }
  // A difference of 0 is a valid limit and passes. Null means no limit, which leaves a review
  // nothing to be measured against.
  if (control.aprobarDiferencias && control.diferenciaMaxima === null) {
    return {
      seccion: "CONTROL",
      mensaje: "Define la diferencia máxima que puede cerrar el cajero sin revisión de supervisor.",
    };
  }
  // Accounts are demanded only while their switch is on; with both switches off, all three may
  // stay empty.
  const sinDestino = control.entregaCierre && control.cuentaEntrega === "";
  const sinAjuste =
    control.contabilizarDiferencias && (control.cuentaFaltante === "" || control.cuentaSobrante === "");
  if (sinDestino || sinAjuste) {
    return {
      seccion: "CONTROL",
      mensaje: "Selecciona las cuentas requeridas para la entrega de efectivo y las diferencias habilitadas.",
    };
  }
  if (!sonDenominacionesValidas(control.denominaciones)) {
    return {
      seccion: "CONTROL",
      mensaje: "Revisa las denominaciones: usa valores positivos, sin repetir y con máximo dos decimales.",
    };
  }
  return null;
}

/** The figures that must be filled in. An emptied field holds NaN, not 0. */
function cifrasDe({
  ventas,
  controlCaja,
  impresion,
}: CajaEditada["configuracion"]): { seccion: SeccionCaja; nombre: string; valor: number }[] {
  return [
    { seccion: "VENTAS", nombre: "descuento máximo", valor: ventas.descuentoMaximo },
    { seccion: "CONTROL", nombre: "base sugerida de apertura", valor: controlCaja.baseSugerida },
    { seccion: "CONTROL", nombre: "base sugerida para conservar", valor: controlCaja.baseConservar },
    { seccion: "IMPRESION", nombre: "copias por impresión", valor: impresion.copias },
  ];
}
