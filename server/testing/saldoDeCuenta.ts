import { cents } from "#domain/dinero";
import { sumarPor } from "#domain/kpi/sumas";
import type { MovimientoTesoreria } from "#domain/tesoreria/registros";
import type { DocumentStore } from "../documents/transaction";

/** What an account of the treasury holds: what came in less what went out. */
export async function saldoDeCuenta(store: DocumentStore, cuenta: string): Promise<number> {
  const movimientos = await store.query({ collection: "tesoreria_movimientos" });
  return saldosDeCuentas(movimientos.map(({ data }) => data)).get(cuenta) ?? 0;
}

type Asiento = Pick<MovimientoTesoreria, "cuentaDebe" | "cuentaHaber" | "importe">;

/** The same of every account, by these entries alone. */
export function saldosDeCuentas(asientos: readonly Asiento[]): ReadonlyMap<string, number> {
  const saldos = sumarPor(
    asientos.flatMap(({ cuentaDebe, cuentaHaber, importe }) => [
      { cuenta: cuentaDebe, importe },
      { cuenta: cuentaHaber, importe: -importe },
    ]),
    ({ cuenta }) => cuenta,
    ({ importe }) => importe,
  );
  return new Map([...saldos].map(([cuenta, saldo]) => [cuenta, cents(saldo)]));
}
