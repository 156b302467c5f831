import { Gift } from "lucide-react";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { diaEscrito } from "#domain/tiempo";
import { BotonAccion } from "../../ui/toolbar";
import styles from "../fidelizacion.module.css";
import { enNumeros } from "../formatos";
import { Tabla } from "../Tabla";
import type { VistaFidelizacion } from "./vista";

const COLUMNAS = ["Programa", "Vigencia", "Acumulación", "Estado", "Niveles", ""].map((titulo) => ({
  titulo,
}));

/** The programmes, each with the way into its control and its form. */
export function SeccionProgramas({ vista }: { vista: VistaFidelizacion }) {
  const { datos, programas, fijo, ocupada, puedeGestionar, cambiar, masProgramas } = vista;
  const filas = programas.map((programa) => ({
    id: programa.id,
    celdas: [
      <span key="nombre" className={styles.fuerte}>
        {programa.nombre}
      </span>,
      `${diaEscrito(programa.fechaInicio)} — ${diaEscrito(programa.fechaFin)}`,
      describirAcumulacion(programa),
      <span key="estado" className={styles.estado} data-estado={programa.estado}>
        {programa.estado}
      </span>,
      programa.niveles.length,
      <div key="acciones" className={styles.acciones}>
        {!fijo && !vista.props.soloProgramas && (
          <BotonAccion disabled={ocupada} onClick={() => cambiar({ enControl: programa })}>
            Control
          </BotonAccion>
        )}
        {puedeGestionar && (
          <BotonAccion disabled={ocupada} onClick={() => cambiar({ borrador: structuredClone(programa) })}>
            Editar
          </BotonAccion>
        )}
      </div>,
    ],
  }));
  return (
    <>
      {filas.length > 0 && <Tabla columnas={COLUMNAS} filas={filas} />}
      {datos && filas.length === 0 && (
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

function describirAcumulacion({ reglas = [], acumulacion }: ProgramaFidelizacion): string {
  const { puntos, cada, base, momento } = acumulacion;
  const equivalencia =
    reglas.length > 0
      ? `${reglas.length} reglas por prioridad`
      : `${puntos} puntos por cada ${enNumeros(cada)} ${base.toLowerCase()}`;
  return `${equivalencia} · ${momento.toLowerCase()}`;
}
