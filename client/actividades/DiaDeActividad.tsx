import { type ReactNode, useState } from "react";
import type { Actividad } from "../services/actividades";
import { BotonAccion } from "../ui/toolbar";
import styles from "./actividades.module.css";

const POR_VEZ = 30;

/** What is to be done on one day. A loyalty programme may ask for a thousand calls at once: a phone draws a few of them. */
export function DiaDeActividad({
  titulo,
  atrasado,
  actividades,
  ficha,
}: {
  titulo: string;
  atrasado: boolean;
  actividades: readonly Actividad[];
  ficha: (actividad: Actividad) => ReactNode;
}) {
  const [visibles, setVisibles] = useState(POR_VEZ);
  return (
    <section className={styles.dia}>
      <h2 data-atrasado={atrasado || undefined}>{titulo}</h2>
      <ul>{actividades.slice(0, visibles).map(ficha)}</ul>
      {actividades.length > visibles && (
        <BotonAccion onClick={() => setVisibles(visibles + POR_VEZ)}>
          Mostrar más ({actividades.length - visibles})
        </BotonAccion>
      )}
    </section>
  );
}
