/*
 * Shows the goals set for the tills in a paged table whose column heads are its filters. A choice
 * in a head goes into `elegidos`; `filtros` is derived from it on each render and serves as key of
 * the paged reading, as request and as what the heads show. Pages come through
 * `seguimientoAdminPos`, whose last answer to the same filters fills the table until the reading
 * has rows of its own.
 */
import { useState } from "react";
import { enCifras } from "#domain/numero";
import { formatoValorObjetivo } from "#domain/punto-venta/formato";
import {
  etiquetasObjetivoPos,
  etiquetasTipoObjetivo,
  type FilaSeguimientoPos,
} from "#domain/punto-venta/objetivos";
import { diaEscrito } from "#domain/tiempo";
import { BarraAvance } from "../../../ui/lists/BarraAvance";
import { Estado } from "../../../ui/lists/Estado";
import type { Columna } from "../../../ui/lists/Tabla";
import { useLecturaPaginada } from "../../../ui/useLecturaPaginada";
import { useMostrador } from "../../caja/mostrador";
import { seguimientoAdminPos } from "../../datos/admin";
import styles from "../configuracion.module.css";
import { Marco } from "../Marco";
import { Filtro, FiltroDeDias } from "./filtros";
import { ListaAdmin } from "./ListaAdmin";
import { opcionesDeCaja, opcionesDeEtiquetas, useOpcionesDeCajero } from "./opciones";

/**
 * An empty string means "not narrowed"; the first choice in each option list carries that same
 * value.
 */
const SIN_FILTROS = { cajaId: "", desde: "", hasta: "", cajero: "", tipo: "", estado: "" };

const OPCIONES_TIPO = opcionesDeEtiquetas("Todos los objetivos", etiquetasTipoObjetivo);
const OPCIONES_ESTADO = opcionesDeEtiquetas("Todos los estados", etiquetasObjetivoPos);

/** How far registers, cashiers and clients have come with what was set for them. */
export function SeguimientoAdmin() {
  const [elegidos, setFiltros] = useState(SIN_FILTROS);
  // Merges into the latest state and not into that of the render, because the date menu reports
  // start and end in separate calls: the second must not undo the first.
  const filtrar = (cambios: Partial<typeof SIN_FILTROS>) => setFiltros((antes) => ({ ...antes, ...cambios }));
  const enLinea = useMostrador((estado) => estado.enLinea);
  const cajas = useMostrador((estado) => estado.registro?.cajas) ?? [];
  const cajeros = useOpcionesDeCajero();
  // A cashier who isn't among the choices counts as none, or the list would be narrowed by
  // something its head can't show. The choice stays in `elegidos` and applies again once the
  // directory brings that id.
  const cajero = cajeros.some(({ valor }) => valor === elegidos.cajero) ? elegidos.cajero : "";
  const filtros = { ...elegidos, cajero };
  // Any other filter gives another key, and going on or off line another revision.
  const { filas, ...lectura } = useLecturaPaginada({
    key: JSON.stringify(filtros),
    revision: String(enLinea),
    ask: async (cursor) => {
      const { objetivos, siguiente } = await seguimientoAdminPos.consultar(filtros, cursor);
      return { filas: objetivos, siguiente };
    },
    idDe: ({ id }) => id,
  });
  // `leer` is asked without a cursor, so this is the first page at most, and it may be of any age.
  // Without days its key holds today's date, so what was in force yesterday isn't shown as
  // today's.
  const conocidas = filas ?? seguimientoAdminPos.leer(filtros)?.objetivos ?? [];

  // Reads from `filtros` and not from `elegidos`, so a head shows what is really asked.
  const filtro = (
    titulo: string,
    campo: "cajaId" | "tipo" | "cajero" | "estado",
    opciones: ReturnType<typeof opcionesDeCaja>,
  ) => (
    <Filtro
      titulo={titulo}
      opciones={opciones}
      value={filtros[campo]}
      onChange={(elegido) => filtrar({ [campo]: elegido })}
    />
  );
  const columnas: Columna<FilaSeguimientoPos>[] = [
    {
      titulo: "Caja",
      cabecera: filtro("Caja", "cajaId", opcionesDeCaja(cajas)),
      celda: ({ cajaNombre }) => cajaNombre,
    },
    {
      titulo: "Meta / reto",
      principal: true,
      cabecera: filtro("Meta / reto", "tipo", OPCIONES_TIPO),
      celda: ({ nombre, tipo }) => (
        <span>
          {nombre}
          <small>{etiquetasTipoObjetivo[tipo]}</small>
        </span>
      ),
    },
    {
      titulo: "Asignado a",
      cabecera: filtro("Asignado a", "cajero", cajeros),
      celda: ({ sujetoNombre }) => sujetoNombre,
    },
    {
      titulo: "Período",
      cabecera: (
        <span title="Sin filtro de fecha se muestran los períodos vigentes hoy">
          <FiltroDeDias
            titulo="Período"
            shortcuts={["today", "week", "month", "year"]}
            ariaLabel="Filtrar metas y retos por período; sin fecha muestra vigentes hoy"
            dias={elegidos}
            onChange={filtrar}
          />
        </span>
      ),
      celda: ({ inicio, fin }) => (
        <span>
          {diaEscrito(inicio)}
          <small>al {diaEscrito(fin)}</small>
        </span>
      ),
    },
    { titulo: "Objetivo", celda: ({ meta, metrica }) => formatoValorObjetivo(meta, metrica) },
    {
      titulo: "Avance",
      // What is missing is told only while it is above zero; a goal that was reached or passed
      // shows just its progress.
      celda: ({ avance, falta, metrica }) => (
        <span>
          {formatoValorObjetivo(avance, metrica)}
          {falta > 0 && <small>Faltan {formatoValorObjetivo(falta, metrica)}</small>}
        </span>
      ),
    },
    {
      titulo: "Cumplimiento",
      // The percentage is already measured against the goal, so the bar runs to 100 whatever the
      // goal is: 42.5 fills it as 42.5 of 100.
      celda: ({ porcentaje, nombre }) => (
        <span className={styles.avance}>
          {enCifras(porcentaje, 2)} %
          <BarraAvance nombre={nombre} avance={porcentaje} meta={100} />
        </span>
      ),
    },
    {
      titulo: "Estado",
      cabecera: filtro("Estado", "estado", OPCIONES_ESTADO),
      celda: ({ estado }) => (
        <span data-goal-status={estado}>
          <Estado estado={estado}>{etiquetasObjetivoPos[estado]}</Estado>
        </span>
      ),
    },
  ];

  return (
    <Marco>
      <section aria-label="Seguimiento administrativo de metas y retos">
        <ListaAdmin
          etiqueta="Metas y retos por caja y período"
          columnas={columnas}
          filas={conocidas}
          lectura={lectura}
          vacia="No hay objetivos registrados para estos filtros."
          mas="Cargar más objetivos"
        />
      </section>
    </Marco>
  );
}
