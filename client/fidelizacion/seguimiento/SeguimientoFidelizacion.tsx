/*
 * Follows how far a programme's participants have come towards its rewards, with a search, a
 * programme menu and a state filter. After the permission check, two readings run in a chain: the
 * programmes first, then the participants of the chosen one, which has to wait until there is a
 * programme. Both share a change counter, raised by the subscription, and a key that begins with
 * session and role. The rows are computed from what was read and filtered on the client, so search
 * and filter reach only the participants loaded so far.
 */
import { useEffect, useState } from "react";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { type FilaSeguimiento, filasDeSeguimiento } from "#domain/fidelizacion/seguimiento";
import { enCifras } from "#domain/numero";
import type { Producto } from "#domain/productos/producto";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { usePermissions } from "../../auth";
import { sessionScope } from "../../services";
import {
  consultarControlPrograma,
  consultarProgramasFidelizacion,
  guardarProgramasConfirmados,
  hoyBogota,
  suscribirCambiosFidelizacion,
} from "../../services/fidelizacion";
import { Estado } from "../../ui/lists/Estado";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { FiltroEstado } from "../../ui/menus/FiltroEstado";
import { BotonAccion, Buscador, SelectorMenu } from "../../ui/toolbar";
import { useLecturaPaginada } from "../../ui/useLecturaPaginada";
import styles from "../fidelizacion.module.css";
import { mensajeErrorFidelizacion } from "../mensajeErrorFidelizacion";

export interface SeguimientoFidelizacionProps {
  /** For their names. */
  clientes: readonly ClienteConId[];
  catalogo: readonly Producto[];
}

/** How far the clients of a programme are from its rewards; for screens that follow up on them. */
export default function SeguimientoFidelizacion(props: SeguimientoFidelizacionProps) {
  // The check has a component of its own, so that without the permission the hooks of
  // `Seguimiento`, which read data and subscribe to changes, don't run at all.
  const { has } = usePermissions();
  if (!has("fidelizacion:ver")) return <p>No tienes permiso para consultar Fidelización.</p>;
  return <Seguimiento {...props} />;
}

function Seguimiento({ clientes, catalogo }: SeguimientoFidelizacionProps) {
  const lecturas = useSeguimiento();
  const { programas, programa, participantes, cargando, error } = lecturas;
  const [busqueda, setBusqueda] = useState("");
  // The state is kept together with the programme for which it was chosen. With "p1" stored and
  // "p2" on screen, `estado` below becomes "", which filters nothing; going back to "p1" brings
  // its filter back.
  const [filtro, setFiltro] = useState({ programaId: "", estado: "" });
  // Another programme has other states.
  const estado = filtro.programaId === programa?.id ? filtro.estado : "";

  const filas =
    programa && participantes.filas
      ? filasDeSeguimiento(programa, participantes.filas, { clientes, catalogo }, hoyBogota())
      : [];
  const palabras = palabrasDeBusqueda(busqueda);
  // Both conditions must hold. The filter's menu in the table's header takes its states from
  // `filas` and not from these rows, so choosing one state doesn't remove the others from the
  // menu.
  const visibles = filas.filter(
    (fila) => (estado === "" || fila.estado === estado) && contienePalabras(textoDe(fila), palabras),
  );
  const opciones = (programas.filas ?? []).map(({ id, nombre }) => ({ valor: id, etiqueta: nombre }));
  return (
    <section className={styles.vista}>
      <header>
        <h2 className={styles.fuerte}>Fidelización</h2>
        <p className={styles.menor}>Avance de clientes y premios de cada programa.</p>
      </header>
      <div className={styles.botones}>
        <Buscador
          etiquetaAccesible="Buscar en seguimiento de fidelización"
          value={busqueda}
          onChange={({ target }) => setBusqueda(target.value)}
          onClear={() => setBusqueda("")}
        />
        <SelectorMenu
          etiquetaAccesible="Programa del seguimiento de fidelización"
          opciones={opciones.length > 0 ? opciones : [{ valor: "", etiqueta: "Sin programas" }]}
          value={programa?.id ?? ""}
          disabled={programas.loading}
          onChange={({ target }) => lecturas.elegir(target.value)}
        />
        {programas.hayMas && (
          <BotonAccion disabled={programas.loading || programas.cargandoMas} onClick={programas.cargarMas}>
            Más programas
          </BotonAccion>
        )}
      </div>
      {error !== undefined && (
        <Falla
          texto={mensajeErrorFidelizacion(error)}
          ocupado={cargando}
          alReintentar={programa ? participantes.retry : programas.retry}
        />
      )}
      {cargando && filas.length === 0 && <p role="status">Cargando fidelización…</p>}
      {filas.length > 0 && (
        <Tabla
          etiqueta="Avance de los clientes"
          columnas={[
            ...COLUMNAS,
            {
              titulo: "Estado",
              celda: ({ estado }) => <Estado estado={estado} />,
              cabecera: (
                <FiltroEstado
                  value={estado}
                  estados={filas.map((fila) => fila.estado)}
                  onChange={(elegido) => setFiltro({ programaId: programa?.id ?? "", estado: elegido })}
                />
              ),
            },
          ]}
          filas={visibles}
        />
      )}
      {!cargando && error === undefined && visibles.length === 0 && (
        <p className={styles.vacio}>
          {filas.length > 0
            ? "No hay registros con los filtros aplicados."
            : programa
              ? "No hay participantes registrados en este programa."
              : "No hay programas de fidelización."}
        </p>
      )}
      {participantes.hayMas && (
        <div className={styles.botones}>
          <BotonAccion
            disabled={participantes.loading || participantes.cargandoMas}
            onClick={participantes.cargarMas}
          >
            Más participantes
          </BotonAccion>
        </div>
      )}
    </section>
  );
}

/** The programmes, and who takes part in the chosen one. Every change begins a new reading; a late answer is dropped. */
function useSeguimiento() {
  const { roleId } = usePermissions();
  const sesion = sessionScope();
  // Session and role are both part of the key, so a change of either leads to other readings and
  // to a new subscription.
  const clave = `${sesion}:${roleId}`;
  const [cambios, setCambios] = useState(0);
  const [sinAvisos, setSinAvisos] = useState<unknown>();
  // Empty until somebody picks a programme; it may also hold an id that the current reading
  // doesn't have, which `programa` below allows for.
  const [elegido, elegir] = useState("");
  // biome-ignore lint/correctness/useExhaustiveDependencies: another session or role follows copies of its own
  useEffect(() => {
    // An earlier failure belongs to the former subscription, so it is dropped before the next one
    // starts.
    setSinAvisos(undefined);
    return suscribirCambiosFidelizacion(() => setCambios((antes) => antes + 1), setSinAvisos);
  }, [clave]);

  const programas = useLecturaPaginada({
    key: clave,
    revision: cambios,
    async ask(cursor, signal) {
      const pagina = await consultarProgramasFidelizacion("", cursor);
      // Only the first page is stored, and only if the reading wasn't aborted while it waited.
      // `sesion` and `roleId` come from the render that made this function, so the page is filed
      // under the session that it was made for, not under one that began during the wait.
      if (cursor === "" && !signal.aborted) guardarProgramasConfirmados(pagina, sesion, roleId);
      return { filas: pagina.programas, siguiente: pagina.siguiente };
    },
    idDe: ({ id }) => id,
  });
  // Falls back to the first programme when none was picked or the picked one isn't among those
  // loaded, so the view shows participants without a click. It is undefined only while there are
  // no programmes.
  const programa = programas.filas?.find(({ id }) => id === elegido) ?? programas.filas?.[0];
  // The programme's id is part of the key, so choosing another programme is a different reading
  // and doesn't add pages to the former one.
  const participantes = useLecturaPaginada({
    key: programa ? `${clave}:${programa.id}` : null,
    revision: cambios,
    ask: (cursor) => consultarControlPrograma(programa?.id ?? "", "PARTICIPANTES", cursor),
    idDe: ({ id }) => id,
  });
  // The order of the failures matters, as one is shown at a time: programmes go before
  // participants, which depend on them, first pages before further ones, and lost notices last,
  // since the data can still be read without them.
  return {
    programas,
    programa,
    participantes,
    elegir,
    cargando: programas.loading || participantes.loading,
    error:
      programas.error ??
      participantes.error ??
      programas.errorAlCargarMas ??
      participantes.errorAlCargarMas ??
      sinAvisos,
  };
}

const COLUMNAS: Columna<FilaSeguimiento>[] = [
  { titulo: "Cliente", principal: true, celda: ({ nombre }) => nombre },
  { titulo: "Programa", sola: true, celda: ({ programa }) => programa },
  { titulo: "Avance", celda: ({ avance }) => `${enCifras(avance)} puntos` },
  { titulo: "Meta", celda: ({ meta }) => (meta === null ? "—" : `${enCifras(meta)} puntos`) },
  { titulo: "Premio", celda: ({ premio }) => premio },
];

/**
 * Puts the row's columns into one text, so that a search is compared with all of them at once.
 * Numbers go in as plain digits, 1500 as "1500", and not through `enCifras` as in the table. A
 * null goal adds an empty text, so the word "null" can't be found.
 */
function textoDe({ nombre, programa, avance, meta, premio, estado }: FilaSeguimiento): string {
  return plegar([nombre, programa, avance, meta ?? "", premio, estado].join(" "));
}
