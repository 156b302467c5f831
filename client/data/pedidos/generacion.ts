import { localFirstMetadataKey, PEDIDOS, type SyncCheckpoint } from "./contrato";
import type { LocalFirstStore } from "./esquema";
import type { LocalTransaction } from "./transaccion";

type GenerationStores = "sync_metadata" | "sync_generations";

/** Whether these are the orders that are read now: asked inside each transaction, since an import may end any time. */
export async function isActiveGeneration<Mode extends IDBTransactionMode>(
  transaction: LocalTransaction<GenerationStores | LocalFirstStore, Mode>,
  scopeHash: string,
  generationId: string,
): Promise<boolean> {
  const [pointer, generation] = await Promise.all([
    transaction.objectStore("sync_metadata").get(localFirstMetadataKey(scopeHash, PEDIDOS)),
    transaction.objectStore("sync_generations").get([scopeHash, PEDIDOS, generationId]),
  ]);
  return pointer?.generationId === generationId && generation?.status === "active";
}

/** The checkpoint of the active generation; null when the generation is not the active one. */
export async function readActiveCheckpoint<Mode extends IDBTransactionMode>(
  transaction: LocalTransaction<GenerationStores | "sync_checkpoints" | LocalFirstStore, Mode>,
  scopeHash: string,
  generationId: string,
): Promise<SyncCheckpoint | null> {
  const [isActive, checkpoint] = await Promise.all([
    isActiveGeneration(transaction, scopeHash, generationId),
    transaction.objectStore("sync_checkpoints").get([scopeHash, PEDIDOS]),
  ]);
  return isActive && checkpoint?.generationId === generationId ? checkpoint : null;
}
