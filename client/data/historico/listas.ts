/*
 * Keeps visits, comments and purchase invoices in React state through `useListaLocal`, one hook
 * for each list. Whole loads are normalised in blocks, put in order and published as a new list.
 * Change records instead become a map from id to item or null, which the list order applies to
 * `referencia.current`. Because `publicar` moves that reference before React draws, changes that
 * follow one another build on the newest list and not on the one last rendered.
 */
import { useMemo } from "react";
import type { DocumentRecord } from "#domain/documents";
import { mapearPorBloques } from "../../base/blocks";
import { serverNow } from "../backendSession";
import type { ChangeRecord } from "../feeds/changes";
import { changedFirst, type ListOrder, sortedBy } from "../feeds/listOrder";
import {
  type Comentario,
  claveOrdenComentario,
  claveOrdenFacturaCompra,
  claveOrdenVisita,
  type FacturaCompraLocal,
  normalizarComentario,
  normalizarFacturaCompra,
  normalizarVisita,
  type Visita,
} from "./registros";
import { useListaLocal } from "./useListaLocal";

/** The historical lists in memory, newest first. The root fills them; `useSincronizacionHistorica` says when. */
type Enriquecer<Item> = (items: Item[]) => Item[];

const sinCambios = <Item>(items: Item[]): Item[] => items;
const idDe = ({ id }: { id: string }): string => id;
/**
 * A positive result puts `b` first, so larger keys lead: for 100 and 200 it gives 100, and 200
 * comes first.
 */
const descendente = (a: number, b: number): number => b - a;

const ordenVisitas: ListOrder<Visita> = changedFirst(sortedBy(claveOrdenVisita, descendente));
const ordenFacturas: ListOrder<FacturaCompraLocal> = changedFirst(
  sortedBy<FacturaCompraLocal, number>(claveOrdenFacturaCompra, descendente),
);
/**
 * Unlike the two orders above, this one is not wrapped in `changedFirst`.
 */
const ordenComentarios: ListOrder<Comentario> = sortedBy<Comentario, number>(
  claveOrdenComentario,
  descendente,
);

export function useVisitasLocales() {
  const { lista, referencia, publicar } = useListaLocal<Visita>();
  // `publicar` and `referencia` keep their identity between renders, so these operations do too
  // and can stand in the dependencies of an effect. The object that the hook returns is new on
  // each render.
  const operaciones = useMemo(() => {
    // Starts from `referencia.current` and not from `lista`: with two changes before the next
    // render, the second would otherwise start from the old list and drop the first.
    const cambiar = (cambios: Map<string, Visita | null>, opciones?: { enseguida: boolean }) =>
      publicar(ordenVisitas.apply(referencia.current, cambios, idDe), opciones);
    return {
      // Published in the order received, without sorting, so the caller has to hand over a list
      // that is already in order.
      restaurarVisitasDesdeCache: (visitas: Visita[]) => publicar(visitas),
      async aplicarDocumentosVisitas(
        documentos: readonly DocumentRecord[],
        enriquecer: Enriquecer<Visita> = sinCambios,
      ) {
        const visitas = await mapearPorBloques(documentos, normalizarVisita);
        // Enriching comes before arranging, so the order is worked out on the enriched visits.
        return publicar(await ordenVisitas.arrange(enriquecer(visitas)));
      },
      // `enriquecer` gets just the visits present in these changes, not the rest of the list nor
      // the removed ones.
      aplicarCambiosVisitas: (
        cambios: readonly ChangeRecord[],
        enriquecer: Enriquecer<Visita> = sinCambios,
      ) => cambiar(comoCambios(cambios, (presentes) => enriquecer(presentes.map(normalizarVisita)))),
      // A visit without an id has no key in the map, so nothing is published and the current list
      // is returned. With `enseguida` the state is set outside a transition, as the user is
      // waiting to see it.
      upsertVisitaLocal: (visita: Visita) =>
        visita.id ? cambiar(new Map([[visita.id, visita]]), { enseguida: true }) : referencia.current,
      eliminarVisitaLocal: (id: string) => cambiar(new Map([[id, null]]), { enseguida: true }),
    };
  }, [publicar, referencia]);
  return { visitas: lista, referenciaVisitas: referencia, ...operaciones };
}

export function useComentariosLocales() {
  const { lista, referencia, publicar } = useListaLocal<Comentario>();
  const operaciones = useMemo(() => {
    // Comment changes are published at once, those from the feed included; whole loads below go
    // through a transition.
    const cambiar = (cambios: Map<string, Comentario | null>) =>
      publicar(ordenComentarios.apply(referencia.current, cambios, idDe), { enseguida: true });
    return {
      async restaurarComentariosDesdeCache(comentarios: readonly Comentario[]) {
        // Cached comments are arranged again, whereas cached visits and invoices are published as
        // they come.
        return publicar(await ordenComentarios.arrange(comentarios));
      },
      async aplicarDocumentosComentarios(documentos: readonly DocumentRecord[]) {
        const comentarios = await mapearPorBloques(documentos, normalizarComentario);
        return publicar(await ordenComentarios.arrange(comentarios));
      },
      aplicarCambiosComentarios: (cambios: readonly ChangeRecord[]) =>
        cambiar(comoCambios(cambios, (presentes) => presentes.map(normalizarComentario))),
      upsertComentarioLocal: (comentario: Comentario) =>
        comentario.id ? cambiar(new Map([[comentario.id, comentario]])) : referencia.current,
      eliminarComentarioLocal: (id: string) => cambiar(new Map([[id, null]])),
    };
  }, [publicar, referencia]);
  return { comentarios: lista, referenciaComentarios: referencia, ...operaciones };
}

export function useFacturasCompraLocales() {
  const { lista, referencia, publicar } = useListaLocal<FacturaCompraLocal>();
  const operaciones = useMemo(() => {
    // Asks for the time at each invoice it reads, not when the hook is set up, so a screen left
    // open past midnight still fills a missing date with the current day.
    const normalizar = (registro: DocumentRecord) => normalizarFacturaCompra(registro, serverNow());
    // No `enseguida` here: after a local deletion the reference lacks the invoice at once, while
    // the screen may show it a little longer.
    const cambiar = (cambios: Map<string, FacturaCompraLocal | null>) =>
      publicar(ordenFacturas.apply(referencia.current, cambios, idDe));
    return {
      reemplazarFacturasCompra: (facturas: FacturaCompraLocal[]) => publicar(facturas),
      restaurarFacturasCompraDesdeCache: (facturas: FacturaCompraLocal[]) => publicar(facturas),
      async aplicarDocumentosFacturasCompra(documentos: readonly DocumentRecord[]) {
        return publicar(await ordenFacturas.arrange(await mapearPorBloques(documentos, normalizar)));
      },
      aplicarCambiosFacturasCompra: (cambios: readonly ChangeRecord[]) =>
        cambiar(comoCambios(cambios, (presentes) => presentes.map(normalizar))),
      eliminarFacturaCompraLocal: (id: string) => cambiar(new Map([[id, null]])),
    };
  }, [publicar, referencia]);
  return { facturasCompra: lista, referenciaFacturasCompra: referencia, ...operaciones };
}

/**
 * Turns change records into what the list orders apply: an item to put in, or null to take out.
 * Each id starts as null, and the records not marked "removed" are then read and overwrite theirs.
 * With `a` removed and `b` modified the map is a → null, b → item. A record for which `leer` gives
 * no item therefore counts as removed.
 */
function comoCambios<Item extends { id: string }>(
  cambios: readonly ChangeRecord[],
  leer: (presentes: ChangeRecord[]) => Item[],
): Map<string, Item | null> {
  const porId = new Map<string, Item | null>(cambios.map(({ id }) => [id, null]));
  for (const item of leer(cambios.filter(({ type }) => type !== "removed"))) porId.set(item.id, item);
  return porId;
}
