import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { gone, requireActor, type WriteGuard } from "../change";

/** The recipient marks his notifications as read and deletes them. */
export const notificaciones: WriteGuard = ({ before, after, changed, mustExist }, context) => {
  const actor = requireActor(context);
  // One that is gone already is deleted: the second tap must not fail.
  if (!before && !after) return null;
  if (!before && mustExist) throw gone();
  const onlyRead = [...changed].every((field) => field === "read");
  if (before?.userId !== actor.userId || !onlyRead) throw new Refusal("permission-denied", NO_PERMISSION);
  return after;
};
