/*
 * Answers which active treasury accounts serve a given use, with only code, name and type, in
 * order of code.
 */
import { z } from "zod";
import { comoRegistro } from "#domain/registro";
import type { CuentaTesoreria } from "#domain/tesoreria/registros";
import { defineFunction } from "../function";

/**
 * One sentence for every fault: no object, no text, or nothing but blanks.
 */
const FALTA_USO = "Indica el uso de las cuentas.";

/** The accounts that may receive money of a kind: what is collected at the door, in receivables … */
export const listarDestinosTesoreria = defineFunction({
  name: "listarDestinosTesoreria",
  readOnly: true,
  permission: ["entregas:registrar", "pedidos:cambiar_estado", "contabilidad:registrar_cobros", "pos:ver"],
  permissionMessage: "No tienes permiso para consultar las cuentas de recaudo.",
  payload: z.object({ uso: z.string(FALTA_USO).trim().min(1, FALTA_USO) }, FALTA_USO),
  async run(call, { uso }) {
    // Reads all accounts and sifts them here. An account without `activa` counts as active; one
    // without `usos` is left out.
    const stored = await call.query({ collection: "tesoreria_cuentas" });
    const cuentas = stored
      .map(({ id, data }) => comoRegistro<CuentaTesoreria>(id, data))
      .filter(({ activa, usos }) => activa !== false && usos?.includes(uso))
      .map(({ codigo, nombre, tipo }) => ({ codigo, nombre, tipo }))
      .sort((a, b) => (a.codigo < b.codigo ? -1 : 1));
    return { cuentas };
  },
});
