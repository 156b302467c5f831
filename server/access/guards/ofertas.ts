import { haTerminado } from "#domain/ofertas/patronesCompra";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import { isEdit, requireActor, type WriteGuard } from "../change";

const SWITCH = ["activo", "estado"];

export const ofertas: WriteGuard = (change, context) => {
  const { id, before, after, changed } = change;
  const actor = requireActor(context);
  if (!after) {
    actor.require(["ofertas:eliminar"]);
    return null;
  }
  // An offer that is paused has no effect: whoever switches it writes both. One that has ended gets a new last day.
  const ended =
    before !== null &&
    haTerminado(comoRegistro<EstrategiaComercial>(id, before), diaEnBogota(context.tx.now));
  const switches = ended && after.activo === true ? [...SWITCH, "fecha_fin"] : SWITCH;
  const onlySwitched = isEdit(change) && [...changed].every((field) => switches.includes(field));
  if (!isEdit(change)) actor.require(["ofertas:crear"]);
  else actor.require(onlySwitched ? ["ofertas:editar", "ofertas:activar_desactivar"] : ["ofertas:editar"]);
  return after;
};
