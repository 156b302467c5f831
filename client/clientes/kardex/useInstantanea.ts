/*
 * Offers the snapshot to the render in two ways: what an effect has loaded for this client, or
 * else what memory holds at this moment. The load runs again when client, names or revision
 * change, and its answer is kept with its key so that it can't be shown for another client.
 */
import { useEffect, useState } from "react";
import type { LocalFirstOrders } from "../../data/pedidos";
import { type ClientKardexSnapshot, loadClientKardex, peekClientKardex } from "./instantanea";

/** The stored history of a client, from memory in the first frame and loaded anew with each state of the orders. */
export function useInstantanea({
  habilitada,
  scopeHash,
  clienteId,
  identificadores,
  orders,
}: {
  habilitada: boolean;
  scopeHash: string;
  clienteId: string;
  identificadores: readonly string[];
  orders: LocalFirstOrders | null;
}): ClientKardexSnapshot | null {
  // A string, so that a new array with equal names doesn't start another load.
  const clave = JSON.stringify([scopeHash, clienteId, identificadores]);
  const [cargada, setCargada] = useState<{ clave: string; instantanea: ClientKardexSnapshot } | null>(null);
  const completa = habilitada && scopeHash !== "" && clienteId !== "" && identificadores.length > 0;

  // biome-ignore lint/correctness/useExhaustiveDependencies: new orders need a new history
  useEffect(() => {
    if (!completa) return;
    // Cleared when the request is outdated, so a late answer is dropped. A null answer leaves the
    // one before in place.
    let vigente = true;
    loadClientKardex(scopeHash, clienteId, identificadores).then(
      (instantanea) => vigente && instantanea && setCargada({ clave, instantanea }),
      (fallo: unknown) =>
        console.warn("[KardexCliente] Se conserva la recuperación mediante el índice local.", fallo),
    );
    return () => {
      vigente = false;
    };
  }, [completa, clave, orders?.revision]);

  if (!completa) return null;
  const esSuya = cargada?.clave === clave;
  // Just the generation is compared: after a new revision the older snapshot stays visible while
  // the next one loads. The peek below is stricter and wants the exact revision.
  if (esSuya && (!orders || cargada.instantanea.generationId === orders.generationId)) {
    return cargada.instantanea;
  }
  return peekClientKardex(scopeHash, clienteId, orders, identificadores);
}
