import {
  type ChangeEvent,
  type FocusEvent,
  type KeyboardEvent,
  type ReactNode,
  useContext,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useId,
  useMemo,
  useRef,
  useState,
} from "react";
import { buscarClientes, type OpcionCliente, opcionesDeClientes } from "#domain/clientes/busqueda";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { useDismissal } from "../../ui/floating/useDismissal";
import { joinClasses } from "../../ui/joinClasses";
import {
  BotonIcono,
  iconBrushCleaning as Brush,
  Buscador,
  CampoBusqueda,
  iconChevronDown as ChevronDown,
  MenuVistaContext,
} from "../../ui/toolbar";
import { conservarFoco, idDeEntrada, ListaClientes } from "./ListaClientes";
import styles from "./selector.module.css";

export interface SelectorClienteBuscableProps {
  clientes: readonly ClienteConId[];
  /** Id of the chosen client; one that the list doesn't hold shows an empty field. */
  value?: string;
  /** Receives the id; an empty one stands for all clients, or for none. */
  onChange: (id: string) => void;
  disabled?: boolean;
  /** Every change of what is searched, also when it is emptied. */
  onSearchChange?: (texto: string) => void;
  /** Shows a button that empties the choice, and is called in place of `onChange` when it is emptied. */
  onClear?: () => void;
  compacto?: boolean;
  incluirTodos?: boolean;
  /** The key that leads here, where the screen has one for it. */
  atajo?: string;
}

const ENTRADAS_POR_PASO = 50;

interface Busqueda {
  abierta: boolean;
  consulta: string;
  /** Index in the whole list of matches, also beyond what is drawn. */
  activo: number;
  visibles: number;
}

const CERRADA: Busqueda = { abierta: false, consulta: "", activo: 0, visibles: ENTRADAS_POR_PASO };

/** The one field in which a client is chosen: it shows the choice, and becomes a search when it is opened. */
export function SelectorClienteBuscable({
  clientes,
  value,
  onChange,
  disabled = false,
  onSearchChange,
  onClear,
  compacto = false,
  incluirTodos = true,
  atajo,
}: SelectorClienteBuscableProps): ReactNode {
  const [busqueda, setBusqueda] = useState(CERRADA);
  const { abierta, consulta, activo, visibles } = busqueda;
  const raiz = useRef<HTMLDivElement>(null);
  const campo = useRef<HTMLInputElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const listaId = useId();
  const enMenu = useContext(MenuVistaContext);

  // A live list of thousands may change while somebody types: his key press comes first.
  const recientes = useDeferredValue(clientes);
  const opciones = useMemo(() => opcionesDeClientes(recientes), [recientes]);
  const elegida = useMemo(() => opciones.find(({ id }) => id === value), [opciones, value]);
  const lista = useMemo(
    () => (abierta ? buscarClientes(opciones, consulta, { incluirTodos }) : []),
    [abierta, opciones, consulta, incluirTodos],
  );

  function buscar(cambio: Partial<Busqueda>) {
    setBusqueda({ ...CERRADA, ...cambio });
    onSearchChange?.(cambio.consulta ?? "");
  }
  const abrir = () => !disabled && buscar({ abierta: true });
  const cerrar = () => buscar({ abierta: false });

  useDismissal({ open: abierta, inside: [raiz, panel], onPressOutside: cerrar, onEscape: cerrar });
  const cerrarBloqueado = useEffectEvent(() => abierta && cerrar());
  useEffect(() => {
    if (disabled) cerrarBloqueado();
  }, [disabled]);

  function elegir({ id }: OpcionCliente) {
    campo.current?.focus();
    cerrar();
    onChange(id);
  }

  function mover(pasos: number) {
    const siguiente = Math.min(Math.max(activo + pasos, 0), Math.max(lista.length - 1, 0));
    setBusqueda({
      ...busqueda,
      activo: siguiente,
      visibles: siguiente >= visibles ? siguiente + ENTRADAS_POR_PASO : visibles,
    });
  }

  function alPulsarTecla(event: KeyboardEvent) {
    const pasos = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (pasos) {
      event.preventDefault();
      if (abierta) mover(pasos);
      else abrir();
      return;
    }
    // What is typed starts a new search: it must not be added to the name that the closed field shows.
    if (!abierta && escribe(event)) abrir();
    const entrada = lista[activo];
    if (event.key !== "Enter" || !entrada || event.nativeEvent.isComposing) return;
    event.preventDefault();
    elegir(entrada);
  }

  function alVaciar() {
    if (!abierta) {
      if (onClear) onClear();
      else onChange("");
    }
    abrir();
  }

  function alternar() {
    // Going into the field opens the list by itself.
    if (document.activeElement !== campo.current) campo.current?.focus();
    else if (!abierta) abrir();
    if (abierta) cerrar();
  }

  function limpiar() {
    campo.current?.focus();
    cerrar();
    onClear?.();
  }

  function alSalir({ relatedTarget }: FocusEvent) {
    if (!abierta || !(relatedTarget instanceof Node)) return;
    if (!raiz.current?.contains(relatedTarget) && !panel.current?.contains(relatedTarget)) cerrar();
  }

  const entradaActiva = lista[activo];
  const propiedades = {
    ref: campo,
    role: "combobox",
    "aria-autocomplete": "list" as const,
    "aria-expanded": abierta,
    "aria-controls": listaId,
    "aria-keyshortcuts": atajo,
    "aria-activedescendant": entradaActiva && idDeEntrada(listaId, entradaActiva),
    autoComplete: "off",
    spellCheck: false,
    disabled,
    value: abierta ? consulta : (elegida?.name ?? ""),
    onFocus: () => !abierta && abrir(),
    onClick: () => !abierta && abrir(),
    onKeyDown: alPulsarTecla,
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) =>
      buscar({ abierta: true, consulta: target.value }),
    onClear: alVaciar,
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears that the focus leaves its controls
    <div
      ref={raiz}
      className={joinClasses(styles.selector, compacto && styles.compacto)}
      data-disabled={disabled}
      onBlur={alSalir}
    >
      {compacto ? (
        <Buscador {...propiedades} etiquetaAccesible={ETIQUETA} />
      ) : (
        <CampoBusqueda
          {...propiedades}
          type={enMenu ? "search" : "text"}
          data-control-size="standard"
          placeholder={ETIQUETA}
          aria-label={ETIQUETA}
        />
      )}
      <button
        type="button"
        className={styles.flecha}
        data-control-size="custom"
        aria-label={abierta ? "Cerrar lista de clientes" : "Mostrar lista de clientes"}
        aria-expanded={abierta}
        disabled={disabled}
        onMouseDown={conservarFoco}
        onClick={alternar}
      >
        <ChevronDown size={15} aria-hidden />
      </button>
      {onClear && (
        <BotonIcono
          etiquetaAccesible="Limpiar buscador"
          tono="neutro"
          className={styles.limpiar}
          disabled={disabled}
          onMouseDown={conservarFoco}
          onClick={limpiar}
        >
          <Brush aria-hidden />
        </BotonIcono>
      )}
      {abierta && (
        <ListaClientes
          ref={panel}
          id={listaId}
          ancla={raiz}
          entradas={lista.slice(0, visibles)}
          cuantas={lista.length}
          sinClientes={clientes.length === 0}
          activo={activo}
          value={value}
          onActivar={(indice) => setBusqueda({ ...busqueda, activo: indice })}
          onElegir={elegir}
          onMostrarMas={() => setBusqueda({ ...busqueda, visibles: visibles + ENTRADAS_POR_PASO })}
        />
      )}
    </div>
  );
}

const ETIQUETA = "Buscar o seleccionar cliente";

function escribe({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  if (ctrlKey || metaKey || altKey) return false;
  return key.length === 1 || key === "Backspace" || key === "Delete";
}
