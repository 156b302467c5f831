/*
 * Redeems a reward in three stages: it reads programme, account and products, lets
 * canjearRecompensa decide on them, and writes the coupon, both updated records and a movement.
 * Programme and account each carry a count of redemptions, which canjesDe supplies from the
 * coupons where it is absent. A programme or account that isn't found is handed on as it is, so
 * canjearRecompensa has to deal with it.
 */
import { randomInt } from "node:crypto";
import { z } from "zod";
import { canjearRecompensa } from "#domain/fidelizacion/canje";
import { contarCanjes } from "#domain/fidelizacion/canjesContados";
import { codigoDeCupon } from "#domain/fidelizacion/cupones";
import { productosDeRecompensa } from "#domain/fidelizacion/recompensaRetirada";
import type { CanjesContados, CuponFidelizacion } from "#domain/fidelizacion/registros";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import { dejarDeAvisar } from "../../steps/avisosFidelizacion";
import { anotarMovimiento, leerCuenta, leerPrograma } from "../../steps/cuentasFidelizacion";
import { leerProductos } from "../../steps/inventario";
import { type Call, defineFunction } from "../function";

/**
 * Given twice below: to z.string for a field that is absent or no text, and to min for an empty
 * one.
 */
const FALTA_ALGO = "Selecciona cliente, programa y recompensa.";
const elegido = z.string(FALTA_ALGO).min(1, FALTA_ALGO);

/** Turns a client's points into a coupon for one of his orders. */
export const canjearRecompensaFidelizacion = defineFunction({
  name: "canjearRecompensaFidelizacion",
  permission: ["fidelizacion:canjear"],
  permissionMessage: "No tienes permiso para canjear recompensas.",
  payload: z.object({
    clienteId: elegido,
    programaId: elegido,
    recompensaId: elegido,
    requestId: z.string().min(1),
  }),
  async run(call, { clienteId, programaId, recompensaId }) {
    const hoy = diaEnBogota(call.now);
    const programa = await leerPrograma(call, programaId);
    const cuenta = await leerCuenta(call, programaId, clienteId);
    // Looked up here just to know which products to read. An unknown id gives an empty list, and
    // canjearRecompensa receives the id itself.
    const recompensa = programa?.recompensas.find(({ id }) => id === recompensaId);
    const canje = canjearRecompensa({
      programa: programa && { ...programa, canjes: await canjesDe(call, programa, { programaId }) },
      cuenta: cuenta && { ...cuenta, canjes: await canjesDe(call, cuenta, { clienteId, programaId }) },
      recompensaId,
      productos: await leerProductos(call, recompensa ? productosDeRecompensa(recompensa) : []),
      codigo: codigoDeCupon(randomInt),
      hoy,
    });

    // Nothing has been written up to here, so a redemption that fails above leaves no coupon and
    // takes no points.
    const { cupon } = canje;
    const { codigo, puntos } = cupon;
    call.create("fidelizacion_cupones", codigo, cupon);
    call.update("fidelizacion_cuentas", cuenta?.id ?? "", canje.cuenta);
    call.update("fidelizacion_programas", programaId, canje.programa);
    // The coupon holds its price as a positive number and the movement holds the change: a reward
    // of 5 points is noted as -5.
    anotarMovimiento(call, cupon, {
      tipo: "CANJE",
      puntos: -puntos,
      detalle: cupon.recompensa.nombre,
      codigo,
    });
    // Takes the account as it was and as it is now, since a call about expiring points may have
    // lost its reason.
    if (programa && cuenta) await dejarDeAvisar(call, programa, cuenta, canje.cuenta, hoy);
    return { codigo, repetido: false };
  },
});

/** Programmes and accounts from before redemptions were counted are counted once, by their coupons. */
async function canjesDe(
  call: Call,
  { canjes }: { canjes?: CanjesContados },
  de: Partial<Pick<CuponFidelizacion, "clienteId" | "programaId">>,
): Promise<CanjesContados> {
  // A count that is there is taken as it stands, without a query.
  if (canjes) return canjes;
  // Only the fields given become filters: a programme counts the coupons of all its clients, an
  // account those of one client in one programme.
  const filters = (["clienteId", "programaId"] as const).flatMap((field) => {
    const value = de[field];
    return value === undefined ? [] : [{ field, operator: "==", value } as const];
  });
  const cupones = await call.query({ collection: "fidelizacion_cupones", filters });
  return contarCanjes(cupones.map(({ id, data }) => comoRegistro<CuponFidelizacion>(id, data)));
}
