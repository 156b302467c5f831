/*
 * Draws the phone's search in a layer of its own on the body, sized to the space that is measured
 * for it. It stays hidden until that size is known; then the focus passes from the field in the
 * page to the field in here, with the caret where it was. Typing, ticking and closing go through
 * the actions of the picker, which owns the state. The button and the closing gesture end in the
 * same call.
 */
import { type ReactNode, type RefObject, useEffect, useEffectEvent, useRef } from "react";
import { createPortal } from "react-dom";
import { joinClasses } from "../../ui/joinClasses";
import { BotonAccion, CampoBusqueda, iconX as Cruz } from "../../ui/toolbar";
import styles from "./buscador.module.css";
import { composicion, SOLO_TEXTO } from "./escritura";
import type { VarianteBuscador } from "./gesto";
import { type Busqueda, Categorias } from "./Panel";
import { conservarFoco, Resultados } from "./Resultados";
import { useEspacioDelPanel } from "./useEspacioDelPanel";
import { useGestoDeCierre } from "./useGestoDeCierre";

interface Props extends Busqueda {
  raiz: RefObject<HTMLElement | null>;
  /** The field in the page, which has brought the keyboard up. */
  campo: RefObject<HTMLInputElement | null>;
  variante: VarianteBuscador;
  /**
   * Used here only while a finger drags the panel. The picker itself reports opening and closing.
   */
  informar: ((abierto: boolean, progreso?: number) => void) | undefined;
}

/** The phone's search: over the whole width, down to the keyboard. */
export function PanelTelefono(props: Props): ReactNode {
  const { raiz, campo, variante, informar, componiendo, acciones, loading, consulta } = props;
  // A second field with the same text as the one in the page; both write to the same `consulta`.
  const propio = useRef<HTMLInputElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const lista = useRef<HTMLDivElement>(null);
  // Either field counts, so passing the focus from one to the other doesn't look like the end of
  // typing. The null check matters: `document.activeElement` can be null too, and a missing field
  // would then seem to be focused.
  const escribiendo = () =>
    [campo.current, propio.current].some((uno) => uno !== null && uno === document.activeElement);
  const espacio = useEspacioDelPanel(true, raiz, escribiendo);
  // A hidden element can't take the focus, so this decides both when the panel becomes visible and
  // when the focus may move.
  const medido = espacio !== null && espacio.alto > 0;
  const esAdministrador = variante === "administrador";
  // The same rule as for the back action in the picker: only the administrator's variant keeps
  // text and ticks on closing.
  const olvidar = !esAdministrador;

  // Moves the focus only if it is still in the page's field. In the middle of a composition it
  // stays there, because changing fields would break off the unfinished character.
  const pasarElFoco = useEffectEvent(() => {
    const { activeElement } = document;
    if (componiendo.current || !propio.current || activeElement !== campo.current) return;
    // Read before the focus moves, so that somebody who was correcting the third letter of a word
    // goes on there and not at its end.
    const { selectionStart, selectionEnd } = campo.current ?? {};
    propio.current.focus({ preventScroll: true });
    propio.current.setSelectionRange(selectionStart ?? null, selectionEnd ?? null);
  });
  // Runs when the measure becomes usable, after the render that made the panel visible, and not at
  // each later change of its height.
  useEffect(() => {
    if (medido) pasarElFoco();
  }, [medido]);
  useGestoDeCierre(true, {
    panel,
    lista,
    variante,
    // The first argument stays true during the drag: the search still has the screen until it is
    // really closed.
    alSeguir: (progreso) => informar?.(true, progreso),
    alCerrar: () => acciones.cerrar({ olvidar }),
  });

  // An empty result has three texts: loading comes first, then a search without matches, then the
  // invitation to type. A chosen category counts as a search even with an empty field.
  const { resultados, elegidos, precioDe, categoria } = props;
  const buscando = consulta.trim() !== "" || categoria !== "";
  const vacio = buscando ? "No se encontraron productos." : "Escribe para buscar productos.";
  const anuncio = esAdministrador ? "Buscar y agrega el producto" : "Buscar producto";
  // On the body no ancestor of the picker can clip the panel or confine its fixed position. In the
  // DOM it then lies outside `raiz`, which does no harm to presses in it, as the picker listens
  // for outside presses on wide screens only.
  return createPortal(
    <>
      {espacio && (espacio.conTeclado || esAdministrador) && (
        <div className={styles.fondo} style={{ top: espacio.arriba }} aria-hidden />
      )}
      <div
        ref={panel}
        role="dialog"
        aria-label="Buscar productos"
        className={joinClasses("search-suggestions qv-product-search-panel", styles.panelTelefono)}
        data-floating="true"
        data-admin-overlay={esAdministrador || undefined}
        style={{
          top: espacio?.arriba ?? 0,
          height: espacio?.alto ?? 0,
          visibility: medido ? "visible" : "hidden",
        }}
      >
        <div className={joinClasses("qv-product-search-header", styles.cabecera)}>
          <CampoBusqueda
            {...SOLO_TEXTO}
            ref={propio}
            data-control-size="search"
            className={joinClasses(
              "qv-control-search-field qv-control-search-gray",
              esAdministrador && "qv-product-search-preview",
              styles.campoTelefono,
            )}
            claseContenedor={styles.contenedorTelefono}
            aria-label="Buscar producto"
            placeholder={loading ? "Cargando catálogo..." : anuncio}
            value={consulta}
            onChange={({ target }) => acciones.escribir(target.value)}
            onClear={() => acciones.escribir("")}
            {...composicion(componiendo)}
          />
          <button
            type="button"
            data-control-size="custom"
            className={joinClasses("qv-product-search-clear", styles.cerrar)}
            aria-label="Cerrar búsqueda de productos"
            title="Cerrar búsqueda"
            onMouseDown={conservarFoco}
            onClick={() => acciones.cerrar({ olvidar })}
          >
            <Cruz size={20} aria-hidden />
          </button>
        </div>
        <Categorias {...props} />
        <div className={joinClasses("qv-product-search-selection", styles.seleccion)}>
          <span className="qv-product-search-count" role="status">
            {elegidos.size} {elegidos.size === 1 ? "producto" : "productos"}
          </span>
          {elegidos.size > 0 && (
            <span className="qv-product-search-actions">
              <BotonAccion
                principal
                tono="azul"
                className="qv-product-search-add"
                onMouseDown={conservarFoco}
                onClick={acciones.agregar}
              >
                Agregar
              </BotonAccion>
            </span>
          )}
        </div>
        {resultados.length === 0 ? (
          <p className={styles.aviso}>{loading ? "Cargando catálogo de productos..." : vacio}</p>
        ) : (
          <Resultados
            productos={resultados}
            elegidos={elegidos}
            panel={lista}
            precioDe={precioDe}
            telefono
            alAlternar={acciones.alternar}
            alAgregar={acciones.agregar}
          />
        )}
      </div>
    </>,
    document.body,
  );
}
