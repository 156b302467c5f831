import { useEffect, useRef } from "react";
import { formatStepDistance, type PasoRuta } from "#domain/mapas/rutaTrazada";
import { BotonIcono } from "../../ui/toolbar";
import { mapModalIcons } from "../iconos";
import styles from "../MapModal.module.css";
import { limpiarInstruccion } from "./instruccion";

interface Props {
  pasos: readonly PasoRuta[];
  actual: number;
  onClose: () => void;
}

/** The turns of the way, with the next one marked. */
export function PanelGuia({ pasos, actual, onClose }: Props) {
  const marcado = useRef<HTMLLIElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another step is marked
  useEffect(() => {
    marcado.current?.scrollIntoView({ block: "nearest" });
  }, [actual]);
  return (
    <section className={styles.guia} aria-label="Guía de Ruta">
      <header className={styles.cabeceraGuia}>
        <h3>Guía de Ruta</h3>
        <BotonIcono tono="neutro" etiquetaAccesible="Cerrar guía" onClick={onClose}>
          {mapModalIcons.Close}
        </BotonIcono>
      </header>
      <ol>
        {pasos.map((paso, indice) => (
          <li
            // biome-ignore lint/suspicious/noArrayIndexKey: steps have no other name, and never change their order
            key={indice}
            ref={indice === actual ? marcado : undefined}
            aria-current={indice === actual ? "step" : undefined}
          >
            <span className={styles.distanciaPaso}>{paso.distancia ?? formatStepDistance(paso.metros)}</span>
            <span
              className={styles.instruccion}
              // biome-ignore lint/security/noDangerouslySetInnerHtml: cleaned down to plain formatting
              dangerouslySetInnerHTML={{ __html: limpiarInstruccion(paso.instruccion) }}
            />
          </li>
        ))}
      </ol>
    </section>
  );
}
