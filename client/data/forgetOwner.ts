import { deleteCachedValues } from "./dispositivo/arrayCache";
import { forgetClientActivity } from "./dispositivo/clientActivityStore";
import { ownScope } from "./dispositivo/scopedStorage";
import { deviceStorages } from "./dispositivo/storages";
import { isOfSharedList } from "./feeds/coreCollection";
import { purgeRuntimeCaches, UNFINISHED_WORK } from "./runtimeMode";

/** A sale without an answer, and a change of the stock: both lie in one record with what the server has confirmed. */
const UNFINISHED_AMONG_OTHERS = /:(pos_fuente_confirmada_v1|inventario_bodegas_v1)$/;

/**
 * Ends the stored session and takes all that its user could read from the device: lists, figures, what was done with
 * clients. What he has not finished stays, because he may have been switched off by mistake.
 */
export async function forgetOwner(): Promise<void> {
  const owner = ownScope();
  // First the session: a list that is still to be written sees that it is nobody's, and doesn't come back.
  purgeRuntimeCaches();
  const isForgotten = (key: string) => key.includes(owner) && !UNFINISHED_WORK.test(key);
  const { local, session } = deviceStorages() ?? {};
  for (const storage of [local, session]) {
    for (const key of Object.keys(storage ?? {}).filter(isForgotten)) storage?.removeItem(key);
  }
  await Promise.all([
    // The clients and the catalogue lie there for all who use the device: the next one loads them again.
    deleteCachedValues(
      (key) => isOfSharedList(key) || (isForgotten(key) && !UNFINISHED_AMONG_OTHERS.test(key)),
    ),
    forgetClientActivity(isForgotten),
  ]);
}
