import {
  Fragment,
  type KeyboardEvent,
  memo,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { iconSelectedMark as SelectedMark } from "../icons/iconSet";
import { joinClasses } from "../joinClasses";
import type { OpcionMenu } from "../toolbar";
import styles from "./SelectorLista.module.css";

export type TamanoLista = "compacto" | "legible";
export type TonoSeleccion = "verde" | "neutro";

interface OpcionesListaProps {
  opciones: readonly OpcionMenu[];
  value: string;
  tamano: TamanoLista;
  tonoSeleccion: TonoSeleccion;
  /** Labels as they are written; else in lower case. */
  conMayusculas: boolean;
  vacia: string;
  /** Begins at the top, also when what is chosen stands far below: whoever can search doesn't look for it. */
  desdeArriba: boolean;
  onElegir: (valor: string) => void;
}

/** Rows that are drawn at once. A company has thousands of products, and a panel shows a dozen. */
const TRAMO = 200;

/** The rows of a `SelectorLista`: the first ones at once, others when somebody comes to their end. */
export function OpcionesLista({ vacia, desdeArriba, ...resto }: OpcionesListaProps) {
  const { opciones, value, tamano } = resto;
  const elegida = desdeArriba ? -1 : opciones.findIndex(({ valor }) => valor === value);
  const [dibujadas, setDibujadas] = useState(Math.max(TRAMO, elegida + 1));
  const tramos = useMemo(
    () =>
      Array.from({ length: Math.ceil(opciones.length / TRAMO) }, (_, i) =>
        opciones.slice(i * TRAMO, (i + 1) * TRAMO),
      ),
    [opciones],
  );

  if (opciones.length === 0) {
    return <p className={joinClasses(styles.vacia, tamano === "legible" && styles.legible)}>{vacia}</p>;
  }
  const dibujarTodas = (evento: KeyboardEvent) => {
    if (dibujadas >= opciones.length || !llevaLejos(evento)) return;
    flushSync(() => setDibujadas(opciones.length));
  };
  return (
    <div role="none" onKeyDownCapture={dibujarTodas}>
      {tramos.slice(0, Math.ceil(dibujadas / TRAMO)).map((tramo, i) => (
        <Tramo
          key={tramo[0]?.valor}
          {...resto}
          opciones={tramo}
          grupoAnterior={tramos[i - 1]?.at(-1)?.grupo}
        />
      ))}
      {dibujadas < opciones.length && (
        <Final key={dibujadas} onVisible={() => setDibujadas(dibujadas + TRAMO)} />
      )}
    </div>
  );
}

/** To the last row, or to any by its first letters: also to one that isn't drawn yet. */
function llevaLejos({ key, target, currentTarget }: KeyboardEvent): boolean {
  if (key === "ArrowUp") return target === currentTarget.querySelector("button:not(:disabled)");
  return key === "End" || (key.length === 1 && key !== " ");
}

/** The end of what is drawn, which tells when somebody has come so far. */
function Final({ onVisible }: { onVisible: () => void }) {
  const final = useRef<HTMLSpanElement>(null);
  const alVerse = useEffectEvent(onVisible);
  useEffect(() => {
    const vista = new IntersectionObserver((entradas) => {
      if (entradas.some(({ isIntersecting }) => isIntersecting)) alVerse();
    });
    if (final.current) vista.observe(final.current);
    return () => vista.disconnect();
  }, []);
  return <span ref={final} className={styles.final} />;
}

interface TramoProps extends Omit<OpcionesListaProps, "vacia" | "desdeArriba"> {
  grupoAnterior: string | undefined;
}

/** A group's heading shows wherever the group changes from one row to the next. */
const Tramo = memo(function Tramo({
  opciones,
  value,
  tamano,
  tonoSeleccion,
  conMayusculas,
  grupoAnterior,
  onElegir,
}: TramoProps) {
  const size = tamano === "legible" && styles.legible;
  return opciones.map((opcion, index) => {
    const chosen = opcion.valor === value;
    const opensGroup =
      opcion.grupo && opcion.grupo !== (index === 0 ? grupoAnterior : opciones[index - 1]?.grupo);
    return (
      <Fragment key={opcion.valor}>
        {opensGroup && <p className={joinClasses(styles.grupo, size)}>{opcion.grupo}</p>}
        <button
          type="button"
          role="menuitemradio"
          aria-checked={chosen}
          tabIndex={-1}
          data-control-size="menu"
          className={joinClasses(styles.opcion, size, chosen && styles[tonoSeleccion])}
          style={{ color: opcion.color }}
          disabled={opcion.deshabilitada}
          onClick={() => onElegir(opcion.valor)}
        >
          {opcion.colorIndicador && (
            <span className={styles.indicador} style={{ background: opcion.colorIndicador }} aria-hidden />
          )}
          <span className={styles.textos}>
            <span>{conMayusculas ? opcion.etiqueta : opcion.etiqueta.toLocaleLowerCase("es")}</span>
            {opcion.detalle && <span className={styles.detalle}>{opcion.detalle}</span>}
          </span>
          {chosen && <SelectedMark size={14} className={styles.marca} aria-hidden />}
        </button>
      </Fragment>
    );
  });
});
