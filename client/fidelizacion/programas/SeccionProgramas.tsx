/*
 * Lists the programmes of the view with their validity, earning rule, state and number of levels.
 * The buttons only change the view's transient state: one puts the programme under control, the
 * other opens a draft of it. Further pages are added by masProgramas, run as an operation of the
 * view so that the buttons are disabled meanwhile.
 */
import { Gift } from "lucide-react";
import { vigenciaEscrita } from "#domain/fidelizacion/programa";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { enCifras } from "#domain/numero";
import { useTodayKey } from "../../data";
import { Estado } from "../../ui/lists/Estado";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion } from "../../ui/toolbar";
import styles from "../fidelizacion.module.css";
import type { VistaFidelizacion } from "./vista";

/** The programmes, each with the way into its control and its form. */
export function SeccionProgramas({ vista }: { vista: VistaFidelizacion }) {
  const { datos, programas, fijo, ocupada, puedeGestionar, cambiar, masProgramas } = vista;
  const hoy = useTodayKey();
  const columnas: Columna<ProgramaFidelizacion>[] = [
    { titulo: "Programa", principal: true, celda: ({ nombre }) => nombre },
    {
      titulo: "Vigencia",
      sola: true,
      celda: (programa) => vigenciaEscrita(programa, hoy),
    },
    { titulo: "Acumulación", celda: describirAcumulacion },
    {
      titulo: "Estado",
      sola: true,
      celda: ({ estado }) => <Estado estado={estado} />,
    },
    { titulo: "Niveles", celda: ({ niveles }) => niveles.length },
    {
      titulo: "Acciones",
      acciones: true,
      // For a fixed client both buttons are left out, since puedeGestionar is false there too. The
      // draft is a deep copy: changes to its nested rules, levels or rewards must not reach the
      // programme object that the table and the view cache still hold.
      celda: (programa) => (
        <>
          {!fijo && (
            <BotonAccion disabled={ocupada} onClick={() => cambiar({ enControl: programa })}>
              Control
            </BotonAccion>
          )}
          {puedeGestionar && (
            <BotonAccion disabled={ocupada} onClick={() => cambiar({ borrador: structuredClone(programa) })}>
              Editar
            </BotonAccion>
          )}
        </>
      ),
    },
  ];
  // The empty text waits for datos, so a view that is still loading doesn't claim that there are
  // no programmes.
  return (
    <>
      {programas.length > 0 && <Tabla etiqueta="Programas" columnas={columnas} filas={programas} />}
      {datos && programas.length === 0 && (
        <div className={styles.vacio}>
          <Gift size={32} aria-hidden />
          <h2>
            {fijo ? "Este cliente no tiene programas de fidelización" : "No hay programas de fidelización"}
          </h2>
          {!fijo && <p>Crea un programa para definir puntos, niveles y recompensas.</p>}
        </div>
      )}
      {!fijo && datos?.siguiente && (
        <div className={styles.botones}>
          <BotonAccion
            disabled={ocupada}
            onClick={() => void vista.ejecutarOperacionFidelizacion(masProgramas)}
          >
            Más programas
          </BotonAccion>
        </div>
      )}
    </>
  );
}

/**
 * Rules take the place of the basic rate: with three of them the text starts "3 reglas por
 * prioridad", whatever acumulacion says about points. Without rules, or with the field missing, it
 * is built from puntos, cada and base. The moment is added in both cases.
 */
function describirAcumulacion({ reglas = [], acumulacion }: ProgramaFidelizacion): string {
  const { puntos, cada, base, momento } = acumulacion;
  const equivalencia =
    reglas.length > 0
      ? `${reglas.length} reglas por prioridad`
      : `${puntos} puntos por cada ${enCifras(cada)} ${base.toLowerCase()}`;
  return `${equivalencia} · ${momento.toLowerCase()}`;
}
