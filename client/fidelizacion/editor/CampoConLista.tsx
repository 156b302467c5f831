/*
 * Draws a search field with a button and, while `lista` is open, a panel of choices beneath it.
 * The caller's `lista` holds the text and the open state, and this component passes typing, focus
 * and clicks on to it. A press outside or Escape closes the panel. While it is open, its height is
 * measured again whenever the page scrolls or changes size.
 */
import { type ReactNode, type RefObject, useLayoutEffect, useRef } from "react";
import { useDismissal } from "../../ui/floating/useDismissal";
import { BotonIcono, CampoBusqueda, iconChevronDown as ChevronDown } from "../../ui/toolbar";
import styles from "./editor.module.css";
import type { ListaBuscable } from "./useListaBuscable";

interface Props {
  id?: string;
  lista: ListaBuscable;
  placeholder: string;
  /** Of the field, where no label names it. */
  etiquetaAccesible?: string;
  etiquetaBoton: string;
  alAlternar?: () => void;
  /** The list is never higher, and never reaches beyond the panel around it. */
  alturaMaxima: number;
  hayMas: boolean;
  textoMas: string;
  children: ReactNode;
}

/** A search field with the list that opens beneath it, for choosing several of many. */
export function CampoConLista({ lista, alAlternar, alturaMaxima, hayMas, textoMas, ...props }: Props) {
  const { abierta, texto, buscar, abrir, cerrar } = lista;
  const raiz = useRef<HTMLDivElement>(null);
  const campo = useRef<HTMLInputElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  useDismissal({
    open: abierta,
    inside: [raiz],
    onPressOutside: cerrar,
    onEscape() {
      // In this order: the field opens its list when it gets the focus.
      campo.current?.focus();
      cerrar();
    },
  });
  useAlturaLibre(abierta, campo, panel, alturaMaxima);

  return (
    <div ref={raiz} className={styles.campoConLista}>
      <div className={styles.busqueda}>
        <CampoBusqueda
          ref={campo}
          id={props.id}
          data-control-size="standard"
          autoComplete="off"
          placeholder={props.placeholder}
          aria-label={props.etiquetaAccesible}
          value={texto}
          onFocus={abrir}
          onClick={abrir}
          onChange={({ target }) => buscar(target.value)}
          onClear={() => buscar("")}
        />
        <BotonIcono
          tono="neutro"
          etiquetaAccesible={props.etiquetaBoton}
          aria-expanded={abierta}
          onClick={() => {
            if (abierta) return cerrar();
            alAlternar?.();
            campo.current?.focus();
            // Focusing opens the list through `onFocus`, but a field that already has the focus
            // fires no such event.
            abrir();
          }}
        >
          <ChevronDown size={16} aria-hidden />
        </BotonIcono>
      </div>
      {abierta && (
        <div ref={panel} className={styles.lista}>
          {props.children}
          {hayMas && (
            <button type="button" className={styles.mas} data-control-size="menu" onClick={lista.verMas}>
              {textoMas}
            </button>
          )}
        </div>
      )}
    </div>
  );
}

const MARGEN = 12;

/** Written straight onto the list: the page scrolls more often than it should be drawn. */
function useAlturaLibre(
  abierta: boolean,
  campo: RefObject<HTMLInputElement | null>,
  panel: RefObject<HTMLDivElement | null>,
  maxima: number,
): void {
  // A layout effect, so the height is set before the list is first painted and it doesn't flash at
  // full size.
  useLayoutEffect(() => {
    if (!abierta) return;
    const medir = () => {
      const lista = panel.current;
      const desde = campo.current?.getBoundingClientRect().bottom;
      if (!lista || desde === undefined) return;
      // Outside a side panel the window's lower edge is the limit.
      const cuerpo = lista.closest(".pareto-side-body")?.getBoundingClientRect().bottom ?? innerHeight;
      const vista = window.visualViewport;
      const hasta = Math.min(cuerpo, vista ? vista.offsetTop + vista.height : innerHeight);
      // With the field ending at 500, the room at 700 and a maximum of 300, the list gets 700 -
      // 500 - 12 = 188px. With the field at 695 the result would be -7, and it gets 0.
      lista.style.maxHeight = `${Math.min(maxima, Math.max(0, hasta - desde - MARGEN))}px`;
    };
    medir();
    const oyentes = new AbortController();
    const { signal } = oyentes;
    window.addEventListener("resize", medir, { signal });
    // Scroll events of inner elements don't bubble up to the window; capturing catches them as
    // well.
    window.addEventListener("scroll", medir, { signal, capture: true });
    window.visualViewport?.addEventListener("resize", medir, { signal });
    // One abort takes off all the listeners, when the list closes or the component goes.
    return () => oyentes.abort();
  }, [abierta, campo, panel, maxima]);
}
