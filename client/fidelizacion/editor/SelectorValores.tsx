/*
 * Picks values from a list of options by ticking them, with a search field above and the chosen
 * ones below. The parent owns `values`: ticking and removing both go through `marcar`, which hands
 * a new array to `onChange`. `useListaBuscable` keeps whether the list is open, what is typed and
 * how many options are in view. `opcionesOrdenadas` prepares options for it from raw values.
 */
import { useId, useMemo } from "react";
import { compararTextos, plegar } from "#domain/texto";
import { BotonIcono, iconX as Quitar } from "../../ui/toolbar";
import { CampoConLista } from "./CampoConLista";
import styles from "./editor.module.css";
import { useListaBuscable } from "./useListaBuscable";

export interface OpcionValor {
  value: string;
  label: string;
}

/** The distinct values that are used somewhere, by their names, in the order of a Spanish list. */
export function opcionesOrdenadas(
  valores: readonly (string | undefined)[],
  nombreDe = (valor: string) => valor,
): OpcionValor[] {
  // `valor || []` drops both undefined and "", since `flatMap` adds nothing for an empty array:
  // "b", "", "b", "a" leaves "b" and "a", sorted afterwards by label.
  const distintos = new Set(valores.flatMap((valor) => valor || []));
  return [...distintos]
    .map((value) => ({ value, label: nombreDe(value) }))
    .sort((a, b) => compararTextos(a.label, b.label));
}

interface Props {
  label: string;
  values: readonly string[];
  options: readonly OpcionValor[];
  onChange: (values: string[]) => void;
  /** 1: choosing another takes the place of the first. */
  max?: number;
}

const OPCIONES_POR_PASO = 30;

/** Chooses any number of values from a long list. */
export function SelectorValores({ label, values, options, onChange, max = 100 }: Props) {
  const id = useId();
  const lista = useListaBuscable(OPCIONES_POR_PASO);
  const { abierta, texto, visibles } = lista;
  // Typed text and labels are folded alike, so "agil" finds "Ágil". The text has to appear in one
  // piece, unlike the words of the product search.
  const halladas = useMemo(() => {
    const buscado = plegar(texto);
    return abierta ? options.filter((opcion) => plegar(opcion.label).includes(buscado)) : [];
  }, [abierta, texto, options]);
  const elegidas = new Set(values);

  // Doesn't check `max` itself when it is above 1: the disabled checkboxes keep a further value
  // out. Where `max` is 1 they stay enabled, because the new value replaces the old one.
  const marcar = (value: string, marcada: boolean) => {
    if (!marcada) return onChange(values.filter((otro) => otro !== value));
    onChange(max === 1 ? [value] : [...values, value]);
  };
  return (
    <div className={styles.selector}>
      <label htmlFor={id}>{label}</label>
      <CampoConLista
        id={id}
        lista={lista}
        placeholder="Buscar o seleccionar"
        etiquetaBoton={`Mostrar ${label}`}
        alturaMaxima={300}
        hayMas={halladas.length > visibles}
        textoMas="Mostrar más"
      >
        <fieldset className={styles.opciones} aria-label={label}>
          {halladas.slice(0, visibles).map(({ value, label: nombre }) => (
            <label key={value} className={styles.opcion}>
              <input
                type="checkbox"
                data-control-kind="selection"
                checked={elegidas.has(value)}
                disabled={max > 1 && !elegidas.has(value) && values.length >= max}
                onChange={({ target }) => marcar(value, target.checked)}
              />
              {nombre}
            </label>
          ))}
          {halladas.length === 0 && <p>Sin coincidencias</p>}
        </fieldset>
      </CampoConLista>
      <Elegidos label={label} values={values} options={options} onQuitar={(value) => marcar(value, false)} />
    </div>
  );
}

function Elegidos({
  label,
  values,
  options,
  onQuitar,
}: Pick<Props, "label" | "values" | "options"> & { onQuitar: (value: string) => void }) {
  const alguno = values.length > 0;
  // The map of names is built only when something is chosen. It stands before the early return
  // because hooks must run on every render.
  const nombres = useMemo(
    () => new Map(alguno ? options.map((opcion) => [opcion.value, opcion.label]) : []),
    [alguno, options],
  );
  if (!alguno) return null;
  // A value without an option is shown as it is, so it can still be removed.
  const elegidos = values.map((value) => ({ value, nombre: nombres.get(value) ?? value }));
  return (
    <ul className={styles.elegidos}>
      {elegidos.map(({ value, nombre }) => (
        <li key={value}>
          {nombre}
          <BotonIcono
            tono="neutro"
            etiquetaAccesible={`Quitar ${label}: ${nombre}`}
            onClick={() => onQuitar(value)}
          >
            <Quitar size={13} aria-hidden />
          </BotonIcono>
        </li>
      ))}
    </ul>
  );
}
