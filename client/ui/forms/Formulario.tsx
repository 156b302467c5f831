import {
  createContext,
  type ReactNode,
  type Ref,
  type RefObject,
  useContext,
  useEffect,
  useRef,
  useState,
} from "react";
import { useBackSteps } from "../floating/useBackCloses";
import { ModuleIcon } from "../icons/ModuleIcon";
import { type ModuleKey, moduleColor } from "../icons/moduleColors";
import { joinClasses } from "../joinClasses";
import { keyboardFocus } from "../keyboardFocus";
import { resetViewScroll } from "../resetViewScroll";
import { BotonAccion, MenuTexto, menuVistaStyles, type Tono } from "../toolbar";
import { useLeaveDialog } from "../unsavedWork";
import { Aviso } from "./Aviso";
import { enterGoesOn } from "./enterGoesOn";
import styles from "./forms.module.css";
import { sonPosibles } from "./sonPosibles";

/** The colour of what is chosen and sent in the forms of a module. */
export const TonoDeFormularios = createContext<Tono>("azul");

/** An editor takes the place of its list: its name and sections above, what becomes of it below, both always in sight. */
export function Formulario({
  id,
  modulo,
  titulo,
  cabeza,
  detenido,
  guardando,
  enviable = true,
  texto = "Guardar configuración",
  sinValidar = false,
  admiteVacios = false,
  error = "",
  onEnviar,
  onCancelar,
  children,
}: {
  id?: string;
  /** Whose page it takes: its head looks like that of the list. */
  modulo?: ModuleKey;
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
  /** The form knows itself what is missing; what stands in a field that can't take it keeps it from being sent. */
  admiteVacios?: boolean;
  /** Why it couldn't be sent; the empty text for nothing. */
  error?: string;
  onEnviar: () => void;
  /** By its button or the browser's, once what was typed may go. */
  onCancelar: () => void;
  children: ReactNode;
}) {
  const tono = useContext(TonoDeFormularios);
  const formulario = useRef<HTMLFormElement>(null);
  useComienzo(formulario);
  const leaveForm = useLeaveDialog();
  const cancelar = () => leaveForm(onCancelar);
  useBackSteps(1, () => !guardando && cancelar());
  return (
    <form
      ref={formulario}
      id={id}
      className={styles.formulario}
      noValidate={sinValidar || admiteVacios}
      onSubmit={(evento) => {
        evento.preventDefault();
        if (admiteVacios && !sonPosibles(evento.currentTarget)) return;
        if (!detenido && enviable) onEnviar();
      }}
    >
      <div className={joinClasses(styles.cabeza, modulo && styles.cabezaDeModulo)}>
        {modulo && (
          <span className={styles.icono} style={{ "--modulo": moduleColor(modulo) }}>
            <ModuleIcon name={modulo} size={18} />
          </span>
        )}
        <h2>{titulo}</h2>
        {cabeza}
      </div>
      <fieldset disabled={detenido}>{children}</fieldset>
      <div className={styles.pie} data-control-density="menu">
        {error !== "" && <Aviso>{error}</Aviso>}
        <BotonAccion disabled={guardando} onClick={cancelar}>
          Cancelar
        </BotonAccion>
        <button
          type="submit"
          className={joinClasses(menuVistaStyles[tono], styles.guardar)}
          data-control-size="standard"
          disabled={detenido || !enviable}
        >
          {guardando ? "Guardando…" : texto}
        </button>
      </div>
    </form>
  );
}

/** A form begins at its top, for whoever goes by keyboard in its first field; from there he comes back to where he was. */
function useComienzo(formulario: RefObject<HTMLFormElement | null>): void {
  const [desde] = useState(keyboardFocus);
  useEffect(() => {
    resetViewScroll();
    if (!desde) return;
    const campos = formulario.current?.querySelector("fieldset");
    campos?.querySelector<HTMLElement>(CAMPO)?.focus({ preventScroll: true });
    // Its list is there again in the next frame.
    return () => void requestAnimationFrame(() => desde.focus({ preventScroll: true }));
  }, [formulario, desde]);
}

const CAMPO = ":is(input, select, textarea):not(:disabled, [readonly], [hidden])";

export function Seccion({
  ref,
  titulo,
  nota,
  bloqueada,
  children,
}: {
  ref?: Ref<HTMLElement>;
  titulo: string;
  nota?: ReactNode;
  /** Whether it can only be read; said where that may be. */
  bloqueada?: boolean;
  children: ReactNode;
}) {
  const Campos = bloqueada === undefined ? "div" : "fieldset";
  return (
    <section ref={ref} className={styles.seccion} aria-label={titulo}>
      <h3>{titulo}</h3>
      {nota && <p className={styles.nota}>{nota}</p>}
      <Campos className={styles.campos} {...(bloqueada !== undefined && { disabled: bloqueada })}>
        {children}
      </Campos>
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

/** So long the page may take to move to a section that was chosen. */
const CAMINO_MS = 1000;

interface OpcionDeSeccion<Id extends string> {
  id: Id;
  etiqueta: string;
}

/** Leads through a long form, from its first section on: the chosen one is marked and comes into view. */
export function useSecciones<Id extends string>(
  opciones: readonly [OpcionDeSeccion<Id>, ...OpcionDeSeccion<Id>[]],
) {
  const [actual, setActual] = useState<Id>(opciones[0].id);
  const elementos = useRef(new Map<Id, HTMLElement>());
  const elegidaEn = useRef(-CAMINO_MS);
  return {
    opciones,
    actual,
    ir(id: Id) {
      elegidaEn.current = performance.now();
      setActual(id);
      elementos.current.get(id)?.scrollIntoView({ behavior: "smooth", block: "start" });
    },
    /** Chooses the section that is being read, without moving the page: the marked one, while its title is in sight. */
    marcarLaVisible() {
      const titulo = elementos.current.get(actual)?.getBoundingClientRect().top ?? -1;
      const enCamino = performance.now() - elegidaEn.current < CAMINO_MS;
      if (enCamino || (titulo >= 0 && titulo < window.innerHeight)) return;
      const mitad = window.innerHeight / 2;
      const empezadas = [...elementos.current].filter(
        ([, elemento]) => elemento.getBoundingClientRect().top < mitad,
      );
      setActual(empezadas.at(-1)?.[0] ?? actual);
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
  secciones: { opciones, actual, ir },
}: {
  etiquetaAccesible: string;
  secciones: ReturnType<typeof useSecciones<Id>>;
}) {
  const tono = useContext(TonoDeFormularios);
  return (
    <div className={styles.secciones}>
      <MenuTexto
        etiquetaAccesible={etiquetaAccesible}
        tono={tono}
        mantenerSeleccionVisibleEnMovil
        opciones={opciones}
        valorActivo={actual}
        alSeleccionar={(elegida) => {
          const opcion = opciones.find(({ id }) => id === elegida);
          if (opcion) ir(opcion.id);
        }}
      />
    </div>
  );
}

/** Fields that belong together, one beside the other, with the button that takes them away: a line of a list. */
export function Renglon({ children }: { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears the keys of its fields
    <div className={styles.renglon} onKeyDown={enterGoesOn}>
      {children}
    </div>
  );
}

/** Small things in a row, such as buttons. */
export function EnFila({ children }: { children: ReactNode }) {
  return <div className={styles.varios}>{children}</div>;
}
