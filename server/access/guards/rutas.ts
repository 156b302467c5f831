import { requireActor, type WriteGuard } from "../change";

/** Records that the holders of one permission keep as they like. */
export const maestroLibre =
  (permission: string): WriteGuard =>
  ({ after }, context) => {
    requireActor(context).require([permission]);
    return after;
  };

/** Devices tell a newer zone by its times, which are numbers of milliseconds here. */
export const zonas: WriteGuard = ({ before, after }, context) => {
  requireActor(context).require(["ajustes:editar_maestros"]);
  if (!after) return null;
  const { moment } = context.tx;
  return { ...after, creado_en: before?.creado_en ?? moment, actualizado_en: moment };
};
