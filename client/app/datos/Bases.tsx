/*
 * Keeps the client and product lists of the root filled, with one invisible component run once per
 * list. A `Base` record holds all that differs between the two, so `BaseSeguida` has no case for
 * either. Each list has two sources: a one-time rebuild from the device's cache, and the followed
 * collection, which `planDeBase` switches on according to the root state. Both write through
 * `mostrar`, and the cache gives way to whatever is already there.
 */
import { useEffect } from "react";
import { useShallow } from "zustand/react/shallow";
import type { DocumentRecord, Fields } from "#domain/documents";
import { reconstruirBaseDesdeCache, useCoreCollection } from "../../data";
import { planDeBase } from "../carga/basesDeVista";
import type { EstadoBase } from "../estado/listas";
import { cambiar, type Raiz, raiz, useRaiz } from "../estado/raiz";
import {
  type ClienteBase,
  completarCliente,
  completarProducto,
  idCliente,
  idProducto,
  type ProductoBase,
} from "../estado/registros";

/**
 * The records of this type must be module constants: `BaseSeguida` has them in its effect
 * dependencies, and one created during a render would start the cache rebuild again each time.
 */
interface Base<Item extends object> {
  collectionName: "clientes" | "productos";
  cacheKey: string;
  transform: (registro: Fields & { id: string }) => Item;
  resolveId: (item: Item) => string;
  /** The records that came with the published figures. */
  publicados: (raiz: Raiz) => readonly DocumentRecord[] | undefined;
  /**
   * Takes the root as an argument so that it can be asked at the moment of writing, not only
   * during a render.
   */
  presentes: (raiz: Raiz) => readonly Item[];
  mostrar: (lista: Item[]) => void;
  informar: (estado: EstadoBase) => void;
}

const CLIENTES: Base<ClienteBase> = {
  collectionName: "clientes",
  cacheKey: "app_cached_clientes_v1",
  transform: completarCliente,
  resolveId: idCliente,
  publicados: ({ kpis }) => kpis.snapshot?.clients,
  presentes: ({ bases }) => bases.clientes,
  mostrar: (clientes) => cambiar("bases", { clientes }),
  informar: (estadoClientes) => cambiar("bases", { estadoClientes }),
};

const PRODUCTOS: Base<ProductoBase> = {
  collectionName: "productos",
  cacheKey: "app_cached_catalogo_v1",
  transform: completarProducto,
  resolveId: idProducto,
  publicados: ({ kpis }) => kpis.snapshot?.catalog,
  presentes: ({ bases }) => bases.catalogo,
  mostrar: (catalogo) => cambiar("bases", { catalogo }),
  informar: (estadoCatalogo) => cambiar("bases", { estadoCatalogo }),
};

/** Clients and products: from the device before the network answers, then as the open view needs them. */
export function Bases() {
  return (
    <>
      <BaseSeguida base={CLIENTES} />
      <BaseSeguida base={PRODUCTOS} />
    </>
  );
}

function BaseSeguida<Item extends object>({ base }: { base: Base<Item> }): null {
  const { collectionName, cacheKey, transform, resolveId } = base;
  // `planDeBase` may return a new object each time; the shallow comparison redraws only when a
  // field of it differs.
  const { seguir, soloProyeccion } = useRaiz(useShallow((actual) => planDeBase(actual, collectionName)));
  const publicados = useRaiz(base.publicados);
  const { data, loading, ready } = useCoreCollection({
    collectionName,
    cacheKey,
    transform,
    resolveId,
    enabled: seguir,
    storageOnly: soloProyeccion,
    ...(publicados && { storageRecords: publicados }),
  });

  useEffect(() => {
    reconstruirBaseDesdeCache(collectionName, cacheKey, transform, resolveId).then(
      (guardados) => {
        // The rebuild may finish after the collection has delivered. The root is read now, not
        // when the effect began, so 50 cached records don't overwrite 200 already shown.
        if (guardados.length > 0 && base.presentes(raiz()).length === 0) base.mostrar(guardados);
      },
      (error: unknown) => console.warn(`[CoreSync] No fue posible recuperar ${collectionName}.`, error),
    );
  }, [base, collectionName, cacheKey, transform, resolveId]);

  useEffect(() => {
    // `ready` outranks `loading`: with both true the state is "ready", and "empty" means neither.
    base.informar(ready ? "ready" : loading ? "loading" : "empty");
    // An interrupted load must not empty what is on the screen.
    if (data.length > 0) base.mostrar(data);
  }, [base, data, loading, ready]);
  return null;
}
