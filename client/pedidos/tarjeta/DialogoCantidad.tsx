/*
 * Edits the units of one line in a modal form drawn into the document body. The number being typed
 * lives in local state and reaches the host through alGuardar only on submit; cancelling, a press
 * on the veil or the back hook call alCerrar and drop it. Nothing here hides the dialog: the host
 * must stop rendering it after either call. The veil is fitted to the visible part of the page,
 * measured again as that part changes.
 */
import { type FormEvent, useEffect, useId, useState } from "react";
import { createPortal } from "react-dom";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { useBackCloses } from "../../ui/floating/useBackCloses";
import { LAYERS } from "../../ui/layers";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./acciones.module.css";

interface Props {
  nombre: string;
  unidades: number;
  esPeso: boolean;
  /** The office may take units off an invoice. */
  admiteNegativas: boolean;
  alGuardar: (unidades: number) => void;
  alCerrar: () => void;
}

/**
 * The bound on both sides: the field takes 0 to 1,000,000, or -1,000,000 to 1,000,000 when
 * admiteNegativas is set.
 */
export const UNIDADES_MAXIMAS = 1_000_000;

/** Where a thumb types units: on a narrow phone the field of a line is too small for it. */
export function DialogoCantidad({ nombre, unidades, esPeso, admiteNegativas, alGuardar, alCerrar }: Props) {
  // Only the first render reads unidades; a later change of the prop doesn't overwrite what is
  // being typed.
  const [escritas, setEscritas] = useState(unidades);
  const id = useId();
  const vista = useVistaVisible();
  useBackCloses(true, alCerrar);

  function guardar(suceso: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    suceso.preventDefault();
    alGuardar(escritas);
  }

  return createPortal(
    // biome-ignore lint/a11y: a press beside the dialog is a shortcut; the button is the way by keyboard
    <div
      className={styles.velo}
      style={{ zIndex: LAYERS.modalOverlay, top: vista?.arriba ?? 0, height: vista?.alto ?? "100dvh" }}
      onClick={(suceso) => suceso.target === suceso.currentTarget && alCerrar()}
    >
      <form role="dialog" aria-label="Editar Cantidad" className={styles.cantidad} onSubmit={guardar}>
        <h3>Editar Cantidad</h3>
        <label htmlFor={id}>{nombre || "producto"}</label>
        <CampoCantidad
          id={id}
          autoFocus
          emptyZero
          enterKeyHint="done"
          placeholder="Cantidad"
          value={escritas}
          decimales={3}
          esPeso={esPeso}
          min={admiteNegativas ? -UNIDADES_MAXIMAS : 0}
          max={UNIDADES_MAXIMAS}
          onValueChange={setEscritas}
          onFocus={({ target }) => target.select()}
        />
        <div className={styles.botonesCantidad}>
          <BotonAccion onClick={alCerrar}>Cancelar</BotonAccion>
          <button type="submit" className={styles.guardarCantidad} data-control-size="menu">
            Guardar
          </button>
        </div>
      </form>
    </div>,
    document.body,
  );
}

/** The part of the page that the keyboard leaves. */
function useVistaVisible() {
  // Null until the effect has measured, so the first render falls back to top 0 and 100dvh.
  const [vista, setVista] = useState<{ alto: number; arriba: number } | null>(null);
  useEffect(() => {
    const { visualViewport } = window;
    const medir = () =>
      setVista({
        alto: visualViewport?.height ?? window.innerHeight,
        arriba: visualViewport?.offsetTop ?? 0,
      });
    // The listeners report only later changes, so the first size has to be taken by hand.
    medir();
    visualViewport?.addEventListener("resize", medir);
    // Panning can move offsetTop while the height stays the same, which resize alone wouldn't
    // tell.
    visualViewport?.addEventListener("scroll", medir);
    return () => {
      visualViewport?.removeEventListener("resize", medir);
      visualViewport?.removeEventListener("scroll", medir);
    };
  }, []);
  return vista;
}
