import type { Turno } from "#domain/punto-venta/turnoAbierto";
import { notificar, personalCon, retirarAvisos } from "../../steps/notificar";
import type { Call } from "../function";
import { ADMINISTRAR, type CajaGuardada } from "./caja";

const RETIRO_DE_SEGURIDAD = "Retiro de seguridad";

/**
 * More cash lies in a drawer than its till should have, or not any more. A cashier who may not take it out can only wait for
 * somebody who comes for it.
 */
export async function seguirTope(
  call: Call,
  { id: cajaId, nombre }: CajaGuardada,
  { antes, despues }: { antes: Turno; despues: Turno },
): Promise<void> {
  const supera = despues.alertaEfectivo === true;
  if (supera === (antes.alertaEfectivo === true)) return;
  if (!supera) return retirarAvisos(call, cajaId, ({ titulo }) => titulo === RETIRO_DE_SEGURIDAD);
  if (call.actor.holds("pos:retiros")) return;
  const retiran = new Set(await personalCon(call, ["pos:retiros"]));
  const supervisores = await personalCon(call, [ADMINISTRAR]);
  notificar(
    call,
    supervisores.filter((userId) => retiran.has(userId)),
    {
      titulo: RETIRO_DE_SEGURIDAD,
      mensaje: `${nombre}: hay más efectivo que el tope de la caja, y ${despues.usuarioNombre ?? "su cajero"} no puede retirarlo.`,
      tipo: "TURNO_POR_CERRAR",
      refId: cajaId,
    },
  );
}
