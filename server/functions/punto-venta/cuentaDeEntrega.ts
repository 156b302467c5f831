/*
 * Checks the chosen account first, and reads the registers only when it passes. The list of
 * registers is also there for other code to use.
 */
import type { Caja } from "#domain/punto-venta/caja";
import { comoRegistro } from "#domain/registro";
import type { CuentaTesoreria } from "#domain/tesoreria/registros";
import type { Call } from "../function";
import type { CajaGuardada } from "./caja";
import { cuentaActiva } from "./cuentas";

export async function leerCajas(call: Call): Promise<CajaGuardada[]> {
  const guardadas = await call.query({ collection: "pos_cajas" });
  return guardadas.map(({ id, data }) => comoRegistro<CajaGuardada>(id, data));
}

/** The account that a register's cash may be delivered to: in use, and no drawer of a register. */
export async function cuentaDeEntrega(
  call: Call,
  caja: Pick<Caja, "cuentaEfectivo">,
  codigo: string,
): Promise<CuentaTesoreria | null> {
  const cuenta = await cuentaActiva(call, codigo, ["CAJA", "BANCO"]);
  if (!cuenta || codigo === caja.cuentaEfectivo) return null;
  // Only registers in use block an account here: the drawer of one out of use may be chosen,
  // except the caller's own, which is refused above whatever its state.
  const cajones = (await leerCajas(call)).filter(({ activa }) => activa);
  return cajones.some(({ cuentaEfectivo }) => cuentaEfectivo === codigo) ? null : cuenta;
}
