import { useContext } from "react";
import { Campo } from "../ui/fields/Campo";
import { SelectorLista } from "../ui/menus/SelectorLista";
import type { OpcionMenu } from "../ui/toolbar";
import { CatalogoElegible, type ProductoElegible } from "./catalogoElegible";
import styles from "./productos.module.css";

/** Every editor shows several of these lists, of thousands of products: one list serves them all. */
const listas = new WeakMap<readonly ProductoElegible[], OpcionMenu[]>();

function opcionesDe(catalogo: readonly ProductoElegible[]): OpcionMenu[] {
  const conocida = listas.get(catalogo);
  if (conocida) return conocida;
  const opciones = catalogo
    .filter(({ activo }) => activo !== false)
    .map(({ sku, nombre, presentacion }) => ({
      valor: sku,
      etiqueta: [nombre, presentacion].filter(Boolean).join(" "),
    }));
  listas.set(catalogo, opciones);
  return opciones;
}

interface Props {
  etiqueta: string;
  value: string;
  onValueChange: (sku: string) => void;
  error?: string | undefined;
}

/** One product of those that its form offers (`CatalogoElegible`). */
export function SelectorProducto({ etiqueta, value, onValueChange, error }: Props) {
  const catalogo = useContext(CatalogoElegible);
  return (
    <Campo etiqueta={etiqueta} error={error}>
      {({ id }) => (
        <SelectorLista
          id={id}
          opciones={opcionesDe(catalogo)}
          value={value}
          onChange={onValueChange}
          etiquetaAccesible={etiqueta.replace(/\s*\*$/, "")}
          placeholder="Seleccionar producto"
          buscable
          conMayusculas
          placeholderBusqueda="Buscar producto"
          wrapperStyle={{ width: "100%" }}
          className={styles.selector}
          anchoPanel={360}
        />
      )}
    </Campo>
  );
}
