import type { DocumentRecord } from "#domain/documents";
import type { Caja, ControlCaja } from "#domain/punto-venta/caja";
import { comoRegistro } from "#domain/registro";
import {
  CUENTA_CAJA_GENERAL,
  CUENTAS_CON_DINERO,
  CUENTAS_DEL_MOSTRADOR,
  type CuentaTesoreria,
} from "#domain/tesoreria/registros";
import type { Reader } from "../../documents/transaction";
import type { Call } from "../function";
import { leerCajas } from "./caja";

/** The accounts that money can be in, without those out of use. */
export async function cuentasActivas(reader: Reader): Promise<CuentaTesoreria[]> {
  const guardadas = await reader.query({ collection: "tesoreria_cuentas" });
  return guardadas
    .map(({ id, data }) => comoRegistro<CuentaTesoreria>(id, { ...data, codigo: id }))
    .filter(({ activa }) => activa !== false);
}

/** An account in use of one of these kinds. */
export async function cuentaActiva(
  call: Call,
  codigo: string,
  tipos: readonly string[],
): Promise<CuentaTesoreria | null> {
  const guardada = codigo ? await call.get("tesoreria_cuentas", codigo) : null;
  if (!guardada) return null;
  const cuenta = comoRegistro<CuentaTesoreria>(codigo, { ...guardada, codigo });
  return cuenta.activa !== false && tipos.includes(cuenta.tipo) ? cuenta : null;
}

/**
 * An account that a register's cash may go to, or come from: in use, and no drawer of a register. Whoever counts that drawer
 * would know nothing of it.
 */
export async function cuentaFueraDeCajones(
  call: Call,
  caja: Pick<Caja, "cuentaEfectivo">,
  codigo: string,
): Promise<CuentaTesoreria | null> {
  const cuenta = await cuentaActiva(call, codigo, CUENTAS_CON_DINERO);
  if (!cuenta || codigo === caja.cuentaEfectivo) return null;
  const cajones = (await leerCajas(call)).filter(({ activa }) => activa);
  return cajones.some(({ cuentaEfectivo }) => cuentaEfectivo === codigo) ? null : cuenta;
}

/**
 * Every drawer has an account of its own, and no screen makes accounts: so there is always one that no register uses.
 * The general one isn't counted, in which the office keeps what is collected elsewhere.
 */
export async function dejarCuentaLibre(call: Call, activas: readonly Caja[]): Promise<void> {
  const enUso = new Set(
    activas.flatMap(({ cuentaEfectivo, configuracion }) => [
      cuentaEfectivo,
      configuracion.controlCaja.cuentaEntrega,
    ]),
  );
  const cajas = (await call.query({ collection: "tesoreria_cuentas" })).filter(
    ({ data }) => data.tipo === "CAJA",
  );
  const libre = ({ id, data }: DocumentRecord) =>
    data.activa !== false && id !== CUENTA_CAJA_GENERAL && !enUso.has(id);
  if (cajas.some(libre)) return;
  const codigos = cajas.map(({ id }) => id).filter((id) => /^1105\d\d$/.test(id));
  const codigo = String(Math.max(Number(CUENTAS_DEL_MOSTRADOR.caja), ...codigos.map(Number)) + 1);
  const nombre = `Caja del mostrador ${codigos.length + 1}`;
  call.create("tesoreria_cuentas", codigo, { codigo, nombre, tipo: "CAJA", activa: true, usos: ["POS"] });
}

/** Whether what is missing in a drawer, and what is left over, can be entered in the books. */
export async function tieneCuentasDeAjuste(call: Call, control: ControlCaja): Promise<boolean> {
  const faltante = await cuentaActiva(call, control.cuentaFaltante, ["FALTANTE"]);
  const sobrante = await cuentaActiva(call, control.cuentaSobrante, ["SOBRANTE"]);
  return faltante !== null && sobrante !== null;
}
