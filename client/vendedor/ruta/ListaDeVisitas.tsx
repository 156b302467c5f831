/*
 * Draws a seller's visits as a numbered list of buttons. Order, places and results arrive already
 * worked out in each VisitaDelDia, and a press hands the client's code to alAbrir.
 */
import { Check } from "lucide-react";
import type { ReactNode } from "react";
import styles from "../inicio.module.css";
import type { VisitaDelDia } from "./jornada";

interface Props {
  titulo: string;
  nota: ReactNode;
  visitas: readonly VisitaDelDia[];
  alAbrir: (codigo: string) => void;
}

/** The clients of a day in their order, with what came of each. */
export function ListaDeVisitas({ titulo, nota, visitas, alAbrir }: Props) {
  // The key joins place and code, so a client who stands twice in the list still gets two
  // different keys.
  return (
    <section aria-label={titulo}>
      <h2 className={styles.titulo}>
        {titulo}
        <span>{nota}</span>
      </h2>
      <ol className={styles.lista}>
        {visitas.map(({ visita, lugar, resultado }) => (
          <li key={`${lugar}:${visita.cliente_id}`}>
            <button
              type="button"
              data-control-size="custom"
              className={styles.visita}
              onClick={() => alAbrir(visita.cliente_id)}
            >
              <span className={styles.lugar} data-hecha={resultado !== ""}>
                {resultado === "" ? lugar : <Check size={14} aria-hidden />}
              </span>
              <span className={styles.nombre}>{visita.cliente}</span>
              <span className={styles.detalle}>{lugarDe(visita) || visita.motivo}</span>
              <span className={styles.resultado}>{resultado}</span>
            </button>
          </li>
        ))}
      </ol>
    </section>
  );
}

/**
 * Empty parts leave no separator behind: "Calle 5", "" and "Cali" give "Calle 5 · Cali". With all
 * three empty the answer is "", and the list shows the visit's motivo instead.
 */
export function lugarDe({ direccion, barrio, ciudad }: VisitaDelDia["visita"]): string {
  return [direccion, barrio, ciudad].filter(Boolean).join(" · ");
}
