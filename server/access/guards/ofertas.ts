import { requireActor, type WriteGuard } from "../change";

export const ofertas: WriteGuard = ({ before, after, changed }, context) => {
  const actor = requireActor(context);
  if (!after) {
    actor.require(["ofertas:eliminar"]);
    return null;
  }
  const onlySwitched = before !== null && [...changed].every((field) => field === "activo");
  if (!before) actor.require(["ofertas:crear"]);
  else actor.require(onlySwitched ? ["ofertas:editar", "ofertas:activar_desactivar"] : ["ofertas:editar"]);
  return after;
};
