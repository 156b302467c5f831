import { type ReactNode, type RefObject, useLayoutEffect } from "react";
import { createPortal } from "react-dom";
import type { OpcionCliente } from "#domain/clientes/busqueda";
import { usePlacedPanel } from "../../ui/floating/usePlacedPanel";
import { joinClasses } from "../../ui/joinClasses";
import reportTableStyles from "../../ui/styles/reportTableStyles.module.css";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./selector.module.css";

export function idDeEntrada(listaId: string, { id }: OpcionCliente): string {
  return `${listaId}-${encodeURIComponent(id) || "all"}`;
}

/** Buttons around the field are pressed without leaving it, or a phone's keyboard would go and come back. */
export function conservarFoco(event: { preventDefault(): void }): void {
  event.preventDefault();
}

interface Props {
  ref: RefObject<HTMLDivElement | null>;
  id: string;
  ancla: RefObject<HTMLElement | null>;
  /** Those that are drawn. */
  entradas: readonly OpcionCliente[];
  /** All that match. */
  cuantas: number;
  /** The list holds nobody: it may be on its way to this device still, and whoever is looked for exist already. */
  sinClientes: boolean;
  activo: number;
  value: string | undefined;
  onActivar: (indice: number) => void;
  onElegir: (entrada: OpcionCliente) => void;
  onMostrarMas: () => void;
}

/** The matches below or above the field. The focus never comes here: the field's keys move through the list. */
export function ListaClientes({
  ref,
  id,
  ancla,
  entradas,
  cuantas,
  sinClientes,
  activo,
  value,
  onActivar,
  onElegir,
  onMostrarMas,
}: Props): ReactNode {
  usePlacedPanel({
    open: true,
    anchor: ancla,
    panel: ref,
    margin: 12,
    heightWithin: "side",
    maxHeight: 480,
    maxShare: 0.6,
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a longer list can push the active entry out of sight
  useLayoutEffect(() => {
    ref.current?.querySelector('[data-active="true"]')?.scrollIntoView({ block: "nearest" });
  }, [ref, activo, entradas.length]);

  const { list, rows, row } = reportTableStyles;
  return createPortal(
    <div ref={ref} className={joinClasses(styles.panel, list)}>
      {entradas.length === 0 && (
        <p role="status" className={styles.vacia}>
          {sinClientes
            ? "Todavía no hay clientes para elegir."
            : "No hay clientes que coincidan con la búsqueda."}
        </p>
      )}
      <div id={id} role="listbox" aria-label="Clientes" className={joinClasses(rows, styles.entradas)}>
        {entradas.map((entrada, indice) => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: rows keep nothing, and new texts in old rows come sooner
            key={indice}
            id={idDeEntrada(id, entrada)}
            type="button"
            role="option"
            tabIndex={-1}
            data-control-size="custom"
            className={joinClasses(row, styles.entrada)}
            aria-selected={entrada.id === (value ?? "")}
            aria-posinset={indice + 1}
            aria-setsize={cuantas}
            data-active={indice === activo}
            onMouseDown={conservarFoco}
            // Not on entering: while the keys scroll the list, entries pass under a pointer that rests.
            onPointerMove={() => indice !== activo && onActivar(indice)}
            onClick={() => onElegir(entrada)}
          >
            <span className={styles.textos}>
              <strong>{entrada.name}</strong>
              {entrada.detail && <span className={styles.detalle}>{entrada.detail}</span>}
            </span>
            {entrada.code && <span className={styles.codigo}>{entrada.code}</span>}
          </button>
        ))}
      </div>
      {cuantas > entradas.length && (
        <BotonAccion className={styles.mas} tabIndex={-1} onMouseDown={conservarFoco} onClick={onMostrarMas}>
          Mostrar más clientes
        </BotonAccion>
      )}
    </div>,
    document.body,
  );
}
