/*
 * Supplies the sections, tiles and selects from which the builders are put together. They keep no
 * React state: the current value comes in as a prop, and a choice goes out through a callback as a
 * plain string. Callers with a narrower type have to check that string themselves. The two selects
 * only translate their options into the shape that the shared fields expect.
 */
import { ChevronDown } from "lucide-react";
import type { ReactNode } from "react";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { SelectorLista } from "../../ui/menus/SelectorLista";
import styles from "./constructores.module.css";

/** The controls that both builders are made of. */

export function Seccion({
  titulo,
  ayuda,
  children,
}: {
  /**
   * Also names the section for screen readers; without it there is neither heading nor label.
   */
  titulo?: string;
  ayuda?: string;
  children: ReactNode;
}) {
  return (
    <section className={styles.seccion} aria-label={titulo}>
      {titulo && <h3>{titulo}</h3>}
      {ayuda && <p className={styles.ayuda}>{ayuda}</p>}
      {children}
    </section>
  );
}

/** For what is rarely changed. */
export function Plegable({ titulo, children }: { titulo: string; children: ReactNode }) {
  // Opening and closing is left to the browser's own `details`, which starts closed. The children
  // are mounted even while folded.
  return (
    <details className={styles.seccion}>
      <summary>
        {titulo}
        <ChevronDown size={16} aria-hidden />
      </summary>
      <div className={styles.plegado}>{children}</div>
    </details>
  );
}

export interface Opcion {
  /**
   * Serves as the React key too, so it must be unique within a list.
   */
  clave: string;
  nombre: string;
  descripcion?: string;
  icono: ReactNode;
}

/** A choice of one among a few things that have a picture. */
export function Fichas({
  opciones,
  elegida,
  alElegir,
  etiqueta,
}: {
  opciones: readonly Opcion[];
  /**
   * A value that matches no option, such as "", leaves all the tiles unpressed.
   */
  elegida: string;
  alElegir: (clave: string) => void;
  etiqueta: string;
}) {
  // Pressing the tile already chosen calls `alElegir` again; it doesn't clear the choice.
  // `type="button"` keeps a click from submitting a surrounding form.
  return (
    <fieldset className={styles.fichas} aria-label={etiqueta}>
      {opciones.map(({ clave, nombre, descripcion, icono }) => (
        <button
          key={clave}
          type="button"
          className={styles.ficha}
          data-control-size="custom"
          aria-pressed={clave === elegida}
          onClick={() => alElegir(clave)}
        >
          <span className={styles.icono} aria-hidden>
            {icono}
          </span>
          <span>
            <strong>{nombre}</strong>
            {descripcion && <small>{descripcion}</small>}
          </span>
        </button>
      ))}
    </fieldset>
  );
}

/** One of many indicators, by their groups. */
export function CompactSelect({
  etiqueta,
  value,
  options,
  onChange,
  placeholder = "Seleccionar indicador",
}: {
  etiqueta: string;
  value: string;
  options: readonly { value: string; label: string; group?: string }[];
  onChange: (valor: string) => void;
  placeholder?: string;
}) {
  // The search box appears from 13 options on; 12 are still shown without it. An option with no
  // group is passed without the `grupo` key.
  return (
    <SelectorLista
      etiquetaAccesible={etiqueta}
      placeholder={placeholder}
      value={value}
      onChange={onChange}
      buscable={options.length > 12}
      conMayusculas
      wrapperStyle={{ width: "100%" }}
      buttonStyle={{ width: "100%" }}
      opciones={options.map(({ value: valor, label, group }) => ({
        valor,
        etiqueta: label,
        ...(group && { grupo: group }),
      }))}
    />
  );
}

type Textos = { readonly [valor: string]: string };

/** A few choices, given as what is stored with what is read. */
export function Eleccion({
  etiqueta,
  opciones,
  value,
  onValueChange,
}: {
  etiqueta: string;
  opciones: Textos;
  /**
   * A number is accepted, but the choice comes back as a string, so the caller has to convert it.
   */
  value: string | number;
  onValueChange: (valor: string) => void;
}) {
  // `Object.entries` puts whole-number keys first, in ascending order: options written as "10",
  // "2" are listed as 2, 10. Other keys keep the order in which they were written.
  const lista = Object.entries(opciones).map(([valor, texto]) => ({ valor, etiqueta: texto }));
  // Compared as text, so 5 matches the key "5". `hasOwn` ignores inherited names such as
  // "toString".
  const conocida = Object.hasOwn(opciones, String(value));
  // A stored value outside the options gets an entry of its own in front, so that the field shows
  // it as it is and not as one of the others.
  return (
    <CampoSeleccion
      etiqueta={etiqueta}
      value={String(value)}
      onValueChange={onValueChange}
      opciones={conocida ? lista : [{ valor: String(value), etiqueta: "Como está" }, ...lista]}
    />
  );
}
