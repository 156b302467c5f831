import type { Dia } from "../tiempo";
import type { CuentaFidelizacion, CuponDisponible, CuponFidelizacion } from "./registros";

/**
 * An account notes the coupons that its client has paid for and not used. Whoever sells to him finds them there, on any
 * device and however the redemption ended, and doesn't take his points a second time.
 */
type Cuenta = Pick<CuentaFidelizacion, "cuponesDisponibles">;

/** The notes once a coupon is in a state; those that have expired go. */
export function anotarCupon(
  { cuponesDisponibles = [] }: Cuenta,
  { codigo, recompensa, vence, estado }: CuponDisponible & Pick<CuponFidelizacion, "estado">,
  hoy: Dia,
): Required<Cuenta> {
  const otros = cuponesDisponibles.filter((otro) => otro.codigo !== codigo && otro.vence >= hoy);
  const sigue = estado === "DISPONIBLE" && vence >= hoy;
  return { cuponesDisponibles: sigue ? [...otros, { codigo, recompensa, vence }] : otros };
}

/** The coupon with which a client can have a reward without paying for it again. */
export function cuponDeRecompensa(
  cuenta: Cuenta | undefined,
  recompensaId: string,
  hoy: Dia,
): CuponDisponible | undefined {
  return cuponesPorUsar(cuenta ?? {}, hoy).find(({ recompensa }) => recompensa.id === recompensaId);
}

/** One coupon of each reward, the one that expires first. */
export function cuponesPorUsar({ cuponesDisponibles = [] }: Cuenta, hoy: Dia): CuponDisponible[] {
  const porRecompensa = new Map<string, CuponDisponible>();
  for (const cupon of cuponesDisponibles) {
    const { vence = "" } = porRecompensa.get(cupon.recompensa.id) ?? {};
    if (cupon.vence >= hoy && (vence === "" || cupon.vence < vence)) {
      porRecompensa.set(cupon.recompensa.id, cupon);
    }
  }
  return [...porRecompensa.values()];
}
