/*
 * Offers a field to choose a product by its SKU, and a hook that turns a SKU back into a name. The
 * field takes its options from `listas`, shared by all selectors, while the hook keeps a map for
 * each component that uses it. Inactive products aren't offered, yet the hook still finds their
 * names.
 */
import { useMemo } from "react";
import type { Producto } from "#domain/productos/producto";
import { Campo } from "../../../ui/fields/Campo";
import { SelectorLista } from "../../../ui/menus/SelectorLista";
import type { OpcionMenu } from "../../../ui/toolbar";
import { usePos } from "../../caja/mostrador";
import styles from "../configuracion.module.css";

/** Every editor shows several of these lists, of thousands of products: one list serves them all. */
const listas = new WeakMap<readonly Producto[], OpcionMenu[]>();

/**
 * The cache goes by the identity of the array: a new catalogue gets a new list, and the old entry
 * can be collected because its key is weak. The result is shared, so nobody may change it.
 */
function opcionesDe(catalogo: readonly (Producto & { sku: string; nombre: string })[]): OpcionMenu[] {
  const conocida = listas.get(catalogo);
  if (conocida) return conocida;
  // Leaving out an absent presentation avoids a trailing space: "Arroz" and "500 g" give "Arroz
  // 500 g", "Arroz" alone stays "Arroz".
  const opciones = catalogo
    .filter(({ activo }) => activo !== false)
    .map(({ sku, nombre, presentacion }) => ({
      valor: sku,
      etiqueta: [nombre, presentacion].filter(Boolean).join(" "),
    }));
  listas.set(catalogo, opciones);
  return opciones;
}

export function SelectorProducto({
  etiqueta,
  value,
  onValueChange,
}: {
  etiqueta: string;
  value: string;
  onValueChange: (sku: string) => void;
}) {
  const { catalogo } = usePos().datos;
  return (
    <Campo etiqueta={etiqueta}>
      {({ id }) => (
        <SelectorLista
          id={id}
          opciones={opcionesDe(catalogo)}
          value={value}
          onChange={onValueChange}
          etiquetaAccesible={etiqueta}
          placeholder="Seleccionar producto"
          buscable
          placeholderBusqueda="Buscar producto"
          wrapperStyle={{ width: "100%" }}
          className={styles.selector}
          anchoPanel={360}
        />
      )}
    </Campo>
  );
}

/** The name of a product by its SKU; the SKU itself for one that there is no more. */
export function useNombreDeProducto(): (sku: string) => string {
  const { catalogo } = usePos().datos;
  const nombres = useMemo(() => new Map(catalogo.map(({ sku, nombre }) => [sku, nombre])), [catalogo]);
  return (sku) => nombres.get(sku) ?? sku;
}
