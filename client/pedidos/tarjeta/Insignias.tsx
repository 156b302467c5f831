/*
 * Draws the small labels of an invoice line: the badges its row brings, and the one that tells
 * whether returned goods go back to stock.
 */
import type { InsigniaDeLinea } from "#domain/pedidos/filasFactura";
import { joinClasses } from "../../ui/joinClasses";
import styles from "./lineas.module.css";

/**
 * A tone without an entry gets no extra class; data-tono still carries it for the styles.
 */
const CLASES: Readonly<Partial<Record<InsigniaDeLinea["tono"], string>>> = {
  oferta: "tag-oferta",
  vuelta: "tag-reponer",
};

export function Insignias({ insignias }: { insignias: readonly InsigniaDeLinea[] }) {
  // Tone and text together make the key, so one line must not bring the same pair twice.
  return insignias.map(({ texto, tono }) => (
    <span
      key={`${tono}${texto}`}
      className={joinClasses("badge", CLASES[tono], styles.insignia)}
      data-tono={tono}
    >
      {texto}
    </span>
  ));
}

/** Whether what comes back can be sold again. Printing keeps its colours: the storeroom goes by them. */
export function DevolucionInventarioBadge({ reintegrarInventario }: { reintegrarInventario?: boolean }) {
  // Only an explicit false means no; a missing value counts as returning to stock.
  const vuelve = reintegrarInventario !== false;
  return (
    <span
      className={joinClasses("badge devolucion-inventario-badge", styles.inventario)}
      data-vuelve={vuelve}
    >
      {vuelve ? "SÍ REINTEGRA INVENTARIO" : "NO REINTEGRA INVENTARIO"}
    </span>
  );
}
