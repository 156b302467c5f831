/*
 * Shows the search below a wide field: the categories, the matching products and a way to add the
 * ticked ones. It holds no search state; what it shows comes in as one `Busqueda`, and presses go
 * back through its actions. The phone's panel takes the same props and reuses the row of
 * categories.
 */
import { type ReactNode, type RefObject, useRef } from "react";
import { joinClasses } from "../../ui/joinClasses";
import { MarcoDesplazamiento } from "../../ui/toolbar";
import styles from "./buscador.module.css";
import type { CatalogoOfrecido, ProductoDeCatalogo } from "./catalogo";
import type { AccionesBuscador } from "./escritura";
import { BotonAgregar, conservarFoco, Resultados } from "./Resultados";

/** What is being looked for, as both forms of the panel show it. */
export interface Busqueda {
  loading: boolean;
  consulta: string;
  categoria: string;
  categorias: CatalogoOfrecido["categorias"];
  elegirCategoria: (clave: string) => void;
  /**
   * May hold SKUs that the current search doesn't show.
   */
  elegidos: ReadonlySet<string>;
  resultados: readonly ProductoDeCatalogo[];
  /** As it is read; a dash where the packagings are set up in a way that gives none. */
  precioDe: (producto: ProductoDeCatalogo) => string;
  acciones: AccionesBuscador;
  /**
   * Shared by the two fields of the picker. As a ref it can change during typing without drawing
   * anything again.
   */
  componiendo: RefObject<boolean>;
}

/** Below the field of a wide screen. */
export function Panel(busqueda: Busqueda): ReactNode {
  const { resultados, elegidos, precioDe, acciones, categorias, consulta, categoria } = busqueda;
  const panel = useRef<HTMLDivElement>(null);
  // Spaces alone are no search, so they don't bring up the message that nothing was found.
  const buscando = consulta.trim() !== "" || categoria !== "";
  // Without matches and categories the panel would be an empty box, for instance while the
  // catalogue is still loading.
  if (resultados.length === 0 && categorias.length === 0) return null;
  // The add button normally stands in the row of the last ticked match. If A1 is ticked and the
  // search then shows only A2, no row carries it, so the foot of the panel does.
  const elegidoALaVista = resultados.some(({ sku }) => elegidos.has(sku));
  return (
    <div className={joinClasses("search-suggestions qv-product-search-panel", styles.panel)}>
      <Categorias {...busqueda} />
      {resultados.length > 0 && (
        <Resultados
          productos={resultados}
          elegidos={elegidos}
          panel={panel}
          precioDe={precioDe}
          telefono={false}
          alAlternar={acciones.alternar}
          alAgregar={acciones.agregar}
        />
      )}
      {resultados.length === 0 && buscando && <p className={styles.aviso}>No se encontraron productos.</p>}
      {elegidos.size > 0 && !elegidoALaVista && (
        <div className={styles.pie}>
          <BotonAgregar cuantos={elegidos.size} onClick={acciones.agregar} />
        </div>
      )}
    </div>
  );
}

/**
 * Categories are compared by their folded key and not by their label. Preventing the default on
 * mouse down keeps the focus in the field, so typing can go on after choosing one.
 */
export function Categorias({ categorias, categoria, elegirCategoria }: Busqueda): ReactNode {
  if (categorias.length === 0) return null;
  return (
    <div className={styles.marcoCategorias}>
      <MarcoDesplazamiento
        className={joinClasses("qv-product-category-filter", styles.categorias)}
        role="group"
        aria-label="Filtrar productos por categoría"
      >
        {categorias.map(({ clave, etiqueta }) => (
          <button
            key={clave}
            type="button"
            data-control-size="custom"
            data-thumb-room
            className={joinClasses(
              "qv-product-category",
              styles.categoria,
              clave === categoria && "is-active",
            )}
            aria-pressed={clave === categoria}
            onMouseDown={conservarFoco}
            onClick={() => elegirCategoria(clave)}
          >
            {etiqueta}
          </button>
        ))}
      </MarcoDesplazamiento>
    </div>
  );
}
