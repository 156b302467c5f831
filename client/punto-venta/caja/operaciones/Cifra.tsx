import type { ReactNode } from "react";
import { joinClasses } from "../../../ui/joinClasses";
import styles from "./operaciones.module.css";

/** A figure that the till has worked out. */
export function Cifra({
  etiqueta,
  detalle,
  valor,
  tono = "neutro",
  anuncia = false,
}: {
  etiqueta: string;
  /** Whom or what it is for. */
  detalle?: string | undefined;
  valor: ReactNode;
  tono?: "neutro" | "error" | "destacada";
  /** Changes while somebody types. */
  anuncia?: boolean;
}) {
  return (
    <div
      className={joinClasses(styles.cifra, tono !== "neutro" && styles[tono])}
      role={anuncia ? "status" : undefined}
    >
      <span>
        {etiqueta}
        {detalle && <b>{detalle}</b>}
      </span>
      <strong>{valor}</strong>
    </div>
  );
}
