import { useContext, useMemo } from "react";
import { claveSku } from "#domain/productos/producto";
import { Campo } from "../ui/fields/Campo";
import { SelectorLista } from "../ui/menus/SelectorLista";
import type { OpcionMenu } from "../ui/toolbar";
import { CatalogoElegible, type ProductoElegible } from "./catalogoElegible";
import styles from "./productos.module.css";

/** Every editor shows several of these lists, of thousands of products: one list serves them all. */
const listas = new WeakMap<readonly ProductoElegible[], Record<"enVenta" | "todos", OpcionMenu[]>>();

function opcionesDe(catalogo: readonly ProductoElegible[]) {
  const conocidas = listas.get(catalogo);
  if (conocidas) return conocidas;
  const opciones = {
    enVenta: catalogo.filter(({ activo }) => activo !== false).map(comoOpcion),
    todos: catalogo.map(comoOpcion),
  };
  listas.set(catalogo, opciones);
  return opciones;
}

/** Whoever unloads a truck or enters its invoice scans what he has in his hand. */
function comoOpcion({ sku, nombre, presentacion, activo, codigoBarras }: ProductoElegible): OpcionMenu {
  const etiqueta = [nombre, presentacion].filter(Boolean).join(" ");
  const visible = activo === false ? `${etiqueta} (apagado)` : etiqueta;
  return { valor: sku, etiqueta: visible, codigo: codigoBarras };
}

/** A field never hides what it holds: whoever filled in what looks empty would put another product in its place. */
function conElElegido(
  opciones: readonly OpcionMenu[],
  catalogo: readonly ProductoElegible[],
  value: string,
): readonly OpcionMenu[] {
  if (value === "" || opciones.some(({ valor }) => valor === value)) return opciones;
  const producto = catalogo.find(({ sku }) => claveSku(sku) === claveSku(value));
  const elegido = producto ? comoOpcion(producto) : { etiqueta: value };
  return [{ ...elegido, valor: value }, ...opciones];
}

interface Props {
  etiqueta: string;
  value: string;
  onValueChange: (sku: string) => void;
  error?: string | undefined;
  /** What isn't sold any more can still be bought. */
  tambienApagados?: boolean;
}

/** One product of those that its form offers (`CatalogoElegible`). */
export function SelectorProducto({ etiqueta, value, onValueChange, error, tambienApagados = false }: Props) {
  const catalogo = useContext(CatalogoElegible);
  const opciones = useMemo(() => {
    const { todos, enVenta } = opcionesDe(catalogo);
    return conElElegido(tambienApagados ? todos : enVenta, catalogo, value);
  }, [catalogo, tambienApagados, value]);
  return (
    <Campo etiqueta={etiqueta} error={error}>
      {({ id }) => (
        <SelectorLista
          id={id}
          opciones={opciones}
          value={value}
          onChange={onValueChange}
          etiquetaAccesible={etiqueta.replace(/\s*\*$/, "")}
          placeholder="Seleccionar producto"
          buscable
          conMayusculas
          placeholderBusqueda="Buscar producto"
          sinOpciones="Todavía no hay productos para elegir."
          wrapperStyle={{ width: "100%" }}
          className={styles.selector}
          anchoPanel={360}
        />
      )}
    </Campo>
  );
}
