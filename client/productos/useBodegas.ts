/*
 * Reads the warehouses on mounting and again at each notice of the subscription, and drops
 * whatever arrives after unmounting.
 */
import { useEffect, useState } from "react";
import type { BodegaConId } from "#domain/inventario/funciones";
import { readWarehouseInventoryState, subscribeWarehouseInventory } from "../services";
import { mensajeDeError } from "../ui/mensajeDeError";
import { showError } from "../ui/notifier";

/**
 * One shared array, so that an answer without warehouses sets the same reference again.
 */
const NINGUNA: readonly BodegaConId[] = [];

/** The company's warehouses. Those that were read last stay when they can't be read anew. */
export function useBodegas(): readonly BodegaConId[] {
  const [bodegas, setBodegas] = useState(NINGUNA);
  useEffect(() => {
    // The cleanup clears it, because a read that is under way can still answer afterwards.
    let abierta = true;
    const fallar = (error: unknown) => abierta && showError(mensajeDeError(error));
    const leer = () => {
      readWarehouseInventoryState().then(
        (estado) => abierta && setBodegas(estado?.bodegas ?? NINGUNA),
        fallar,
      );
    };
    leer();
    const dejarDeSeguir = subscribeWarehouseInventory(leer, fallar);
    return () => {
      abierta = false;
      dejarDeSeguir();
    };
  }, []);
  return bodegas;
}
