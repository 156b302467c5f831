import { type ReactNode, type Ref, useEffect, useRef, useState } from "react";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { resetViewScroll } from "../../ui/resetViewScroll";
import { BotonAccion, MenuTexto } from "../../ui/toolbar";
import styles from "./configuracion.module.css";

/** What the editors of the counter have in common. */

const ACTIVADO = [
  { valor: "SI", etiqueta: "Activado" },
  { valor: "", etiqueta: "Desactivado" },
];

/** An option that is on or off. */
export function CampoActivado({
  etiqueta,
  value,
  onValueChange,
  disabled = false,
}: {
  etiqueta: string;
  value: boolean;
  onValueChange: (activado: boolean) => void;
  disabled?: boolean;
}) {
  return (
    <CampoSeleccion
      etiqueta={etiqueta}
      opciones={ACTIVADO}
      value={value ? "SI" : ""}
      onValueChange={(elegido) => onValueChange(elegido !== "")}
      disabled={disabled}
    />
  );
}

export interface OpcionDeGrupo {
  id: string;
  nombre: string;
  deshabilitada?: boolean;
}

/** Several of a list, each switched on and off by itself. With `todas` an empty choice means all of them. */
export function ElegirVarios({
  etiqueta,
  todas,
  opciones,
  elegidas,
  onChange,
}: {
  etiqueta: string;
  todas?: string;
  opciones: readonly OpcionDeGrupo[];
  elegidas: readonly string[];
  onChange: (elegidas: string[]) => void;
}) {
  const alternar = (id: string) =>
    onChange(elegidas.includes(id) ? elegidas.filter((otra) => otra !== id) : [...elegidas, id]);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out in a row in every browser
    <div className={styles.varios} role="group" aria-label={etiqueta}>
      {todas && (
        <BotonAccion tono="violeta" activo={elegidas.length === 0} onClick={() => onChange([])}>
          {todas}
        </BotonAccion>
      )}
      {opciones.map(({ id, nombre, deshabilitada = false }) => (
        <BotonAccion
          key={id}
          tono="violeta"
          activo={elegidas.includes(id)}
          disabled={deshabilitada}
          onClick={() => alternar(id)}
        >
          {nombre}
        </BotonAccion>
      ))}
    </div>
  );
}

export function Seccion({
  ref,
  titulo,
  nota,
  children,
}: {
  ref?: Ref<HTMLElement>;
  titulo: string;
  nota?: ReactNode;
  children: ReactNode;
}) {
  return (
    <section ref={ref} className={styles.seccion} aria-label={titulo}>
      <h3>{titulo}</h3>
      {nota && <p className={styles.nota}>{nota}</p>}
      <div className={styles.campos}>{children}</div>
    </section>
  );
}

/** Takes the whole width of its section. */
export function Bloque({ titulo, nota, children }: { titulo?: string; nota?: string; children: ReactNode }) {
  return (
    <div className={styles.bloque}>
      {titulo && <h4>{titulo}</h4>}
      {nota && <p className={styles.nota}>{nota}</p>}
      {children}
    </div>
  );
}

/** Leads through a long form: the chosen section is marked and comes into view. */
export function useSecciones<Id extends string>(inicial: Id) {
  const [actual, setActual] = useState<Id>(inicial);
  const elementos = useRef(new Map<Id, HTMLElement>());
  return {
    actual,
    ir(id: Id) {
      setActual(id);
      elementos.current.get(id)?.scrollIntoView({ behavior: "smooth", block: "start" });
    },
    /** Marks where a section begins. */
    en: (id: Id) => (elemento: HTMLElement | null) => {
      if (elemento) elementos.current.set(id, elemento);
      else elementos.current.delete(id);
    },
  };
}

export function MenuSecciones<Id extends string>({
  etiquetaAccesible,
  opciones,
  actual,
  onElegir,
}: {
  etiquetaAccesible: string;
  opciones: readonly { id: Id; etiqueta: string }[];
  actual: Id;
  onElegir: (id: Id) => void;
}) {
  return (
    <div className={styles.secciones}>
      <MenuTexto
        etiquetaAccesible={etiquetaAccesible}
        tono="violeta"
        mantenerSeleccionVisibleEnMovil
        opciones={opciones}
        valorActivo={actual}
        alSeleccionar={(elegida) => {
          const opcion = opciones.find(({ id }) => id === elegida);
          if (opcion) onElegir(opcion.id);
        }}
      />
    </div>
  );
}

/** An editor takes the place of its list: its name and sections above, what becomes of it below. */
export function Formulario({
  id,
  titulo,
  cabeza,
  detenido,
  guardando,
  enviable = true,
  texto = "Guardar configuración",
  sinValidar = false,
  onEnviar,
  onCancelar,
  children,
}: {
  id?: string;
  titulo: string;
  cabeza?: ReactNode;
  /** Nothing can be changed now, or sent. */
  detenido: boolean;
  guardando: boolean;
  /** Without a network people may go on typing. */
  enviable?: boolean;
  texto?: string;
  /** The form looks at its fields itself. */
  sinValidar?: boolean;
  onEnviar: () => void;
  onCancelar: () => void;
  children: ReactNode;
}) {
  useEffect(resetViewScroll, []);
  return (
    <form
      id={id}
      className={styles.formulario}
      noValidate={sinValidar}
      onSubmit={(evento) => {
        evento.preventDefault();
        if (!detenido && enviable) onEnviar();
      }}
    >
      <div className={styles.cabeza}>
        <h2>{titulo}</h2>
        {cabeza}
      </div>
      <fieldset disabled={detenido}>{children}</fieldset>
      <div className={styles.pie}>
        <BotonAccion disabled={guardando} onClick={onCancelar}>
          Cancelar
        </BotonAccion>
        <button
          type="submit"
          className={styles.guardar}
          data-control-size="standard"
          disabled={detenido || !enviable}
        >
          {guardando ? "Guardando…" : texto}
        </button>
      </div>
    </form>
  );
}
