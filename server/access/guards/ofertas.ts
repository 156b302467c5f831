import { requireActor, type WriteGuard } from "../change";

const SWITCH = new Set(["activo", "estado"]);

export const ofertas: WriteGuard = ({ before, after, changed }, context) => {
  const actor = requireActor(context);
  if (!after) {
    actor.require(["ofertas:eliminar"]);
    return null;
  }
  // An offer that is paused has no effect: whoever switches it writes both.
  const onlySwitched = before !== null && [...changed].every((field) => SWITCH.has(field));
  if (!before) actor.require(["ofertas:crear"]);
  else actor.require(onlySwitched ? ["ofertas:editar", "ofertas:activar_desactivar"] : ["ofertas:editar"]);
  return after;
};
