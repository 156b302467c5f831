/*
 * Lists the matching products as rows that can be ticked, in a form for phones and one for wide
 * screens. The virtualizer works out from the scroll position which rows are needed, and each is
 * moved to its place inside a box as tall as the whole list. Ticks aren't kept here: a press
 * reports the SKU upwards and the new choice comes back as props. The component is memoised, so it
 * is spared a redraw as long as its props keep their identity.
 */
import { useVirtualizer } from "@tanstack/react-virtual";
import { type KeyboardEvent, type MouseEvent, memo, type ReactNode, type RefObject } from "react";
import { aNumero, enCifras } from "#domain/numero";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./buscador.module.css";
import { minimoDePedido, type ProductoDeCatalogo } from "./catalogo";

interface Props {
  productos: readonly ProductoDeCatalogo[];
  elegidos: ReadonlySet<string>;
  telefono: boolean;
  /** What scrolls. */
  panel: RefObject<HTMLDivElement | null>;
  precioDe: (producto: ProductoDeCatalogo) => string;
  alAlternar: (sku: string) => void;
  alAgregar: () => void;
}

/**
 * Row heights in pixels. Rows aren't measured after drawing, so these must agree with what the
 * styles need. On a wide screen 1000 products make a box of 40,000 px, and the row with index 3
 * starts at 120.
 */
const ALTO_TELEFONO = 76;
const ALTO_AMPLIO = 40;

/** Only the rows in view are drawn: a category may hold thousands of products. */
export const Resultados = memo(function Resultados(props: Props): ReactNode {
  const { productos, elegidos, telefono, panel, precioDe, alAlternar, alAgregar } = props;
  const lista = useVirtualizer({
    count: productos.length,
    // The ref is filled by the outer div below, which this component draws itself; the caller only
    // lends it.
    getScrollElement: () => panel.current,
    estimateSize: () => (telefono ? ALTO_TELEFONO : ALTO_AMPLIO),
    // Keyed by SKU, a row follows its product when another search moves it to a different place.
    // The index serves only where there is no product.
    getItemKey: (lugar) => productos[lugar]?.sku ?? lugar,
    overscan: 5,
  });
  // The last in the order of the list, not of ticking: with A3 ticked before A1, the button stands
  // beside A3. Without a ticked match it is undefined and no row gets the button.
  const ultimo = productos.findLast(({ sku }) => elegidos.has(sku))?.sku;
  return (
    <div ref={panel} className={telefono ? styles.listaTelefono : styles.resultados}>
      <div
        className={telefono ? styles.filasTelefono : styles.filas}
        style={{ height: lista.getTotalSize() }}
      >
        {lista.getVirtualItems().map(({ index, key, start, size }) => {
          // An index beyond the end of the list gives no product, and then no row is drawn.
          const producto = productos[index];
          if (!producto) return null;
          const { sku } = producto;
          const Fila = telefono ? FilaTelefono : FilaAmplia;
          return (
            <div
              key={key}
              className={`search-suggestion-item ${styles.fila}`}
              data-elegido={elegidos.has(sku)}
              style={{ height: size, transform: `translateY(${start}px)` }}
            >
              {/* biome-ignore lint/a11y/useSemanticElements: the whole row is the box */}
              <div
                role="checkbox"
                aria-checked={elegidos.has(sku)}
                aria-label={producto.nombre}
                tabIndex={0}
                className={telefono ? styles.opcionTelefono : styles.opcion}
                onMouseDown={conservarFoco}
                onClick={() => alAlternar(sku)}
                onKeyDown={(suceso) => alPulsar(suceso, () => alAlternar(sku))}
              >
                <Fila producto={producto} elegido={elegidos.has(sku)} precio={precioDe(producto)} />
              </div>
              {!telefono && (
                <span className={styles.accion}>
                  {sku === ultimo && <BotonAgregar cuantos={elegidos.size} onClick={alAgregar} />}
                </span>
              )}
            </div>
          );
        })}
      </div>
    </div>
  );
});

/** A press in the panel leaves the keyboard where it is. */
export function conservarFoco(suceso: MouseEvent): void {
  // The browser moves the focus on mouse down, so cancelling that keeps it in the search field.
  // The click still follows, and the button or row does its work.
  suceso.preventDefault();
}

/**
 * A div with the role of a checkbox gets no keyboard behaviour from the browser. The default is
 * prevented because the space bar would also scroll the list.
 */
function alPulsar(suceso: KeyboardEvent, alternar: () => void): void {
  if (suceso.key !== "Enter" && suceso.key !== " ") return;
  suceso.preventDefault();
  alternar();
}

interface PropsFila {
  producto: ProductoDeCatalogo;
  elegido: boolean;
  precio: string;
}

/**
 * Only a picture of the tick: the row around it already announces its state through
 * `aria-checked`.
 */
function Casilla({ elegido }: { elegido: boolean }) {
  return <span className={styles.casilla} data-elegido={elegido} aria-hidden />;
}

function Minimo({ producto }: { producto: ProductoDeCatalogo }) {
  // The minimum is at least 1, and 1 is not worth a label. A product with a minimum of 6 shows
  // "Min 6"; one with 0 is raised to 1 and shows nothing.
  const minimo = minimoDePedido(producto);
  return minimo > 1 && <span className={styles.minimo}>Min {minimo}</span>;
}

function FilaTelefono({ producto, elegido, precio }: PropsFila) {
  const { sku, nombre, presentacion, stock_disponible } = producto;
  // The replacement closes the gap after the currency sign to save width: "$ 1.200" becomes
  // "$1.200". `\s` matches a non-breaking space as well, and "Sin precio" or a dash passes
  // unchanged.
  const detalle = [
    sku,
    `Inv: ${enCifras(aNumero(stock_disponible), 2)}`,
    presentacion || "-",
    precio.replace(/(\$)\s/, "$1"),
  ];
  return (
    <>
      <Casilla elegido={elegido} />
      <span className={styles.textos}>
        <span className={styles.nombre}>{nombre}</span>
        <span className={styles.detalle}>{detalle.join(" | ")}</span>
      </span>
      <Minimo producto={producto} />
    </>
  );
}

function FilaAmplia({ producto, elegido, precio }: PropsFila) {
  const { sku, nombre, presentacion, stock_disponible } = producto;
  return (
    <>
      <Casilla elegido={elegido} />
      <span className={styles.nombreAmplio}>
        <span>{nombre}</span>
        <Minimo producto={producto} />
      </span>
      <span title="SKU">{sku}</span>
      <span title="Inventario">Inv: {enCifras(aNumero(stock_disponible), 2)}</span>
      <span>{presentacion || "-"}</span>
      <span className={styles.precio}>{precio}</span>
    </>
  );
}

/**
 * Counts all ticked products, including those that the present search hides, since all of them are
 * added. Three give "Agregar (3)", a single one just "Agregar".
 */
export function BotonAgregar({ cuantos, ...boton }: { cuantos: number; onClick: () => void }) {
  return (
    <BotonAccion
      {...boton}
      principal
      tono="azul"
      title={`Agregar los ${cuantos} productos seleccionados`}
      onMouseDown={conservarFoco}
    >
      {cuantos > 1 ? `Agregar (${cuantos})` : "Agregar"}
    </BotonAccion>
  );
}
