import type { ProductoCantidad } from "#domain/ofertas/registros";
import { Bloque, Renglon } from "../ui/forms/Formulario";
import { BotonAccion } from "../ui/toolbar";
import { CampoUnidades } from "./medidas";
import { SelectorProducto } from "./SelectorProducto";

interface Props {
  titulo?: string;
  /** What one of them is called, such as "Producto 2 del combo". */
  etiqueta: (lugar: number) => string;
  productos: readonly ProductoCantidad[];
  onChange: (productos: ProductoCantidad[]) => void;
  /** Fewer can't be left. */
  minimo?: number;
  /** One of each: the quantity stands there, and can't be changed. */
  deUno?: boolean;
  decimales?: number;
}

/** Products, and how many of each. */
export function ProductosConCantidad(props: Props) {
  const { titulo, etiqueta, productos, onChange, minimo = 1, deUno = false, decimales = 3 } = props;
  return (
    <Bloque {...(titulo && { titulo })}>
      {productos.map((producto, posicion) => {
        const poner = (cambios: Partial<ProductoCantidad>) =>
          onChange(productos.with(posicion, { ...producto, ...cambios }));
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a product is chosen into its place
          <Renglon key={posicion}>
            <SelectorProducto
              etiqueta={etiqueta(posicion + 1)}
              value={producto.sku}
              onValueChange={(sku) => poner({ sku })}
            />
            <CampoUnidades
              etiqueta="Cantidad"
              decimales={decimales}
              disabled={deUno}
              value={deUno ? 1 : producto.cantidad}
              onValueChange={(cantidad) => poner({ cantidad })}
            />
            <BotonAccion
              aria-label={`Quitar ${etiqueta(posicion + 1).toLowerCase()}`}
              disabled={productos.length <= minimo}
              onClick={() => onChange(productos.toSpliced(posicion, 1))}
            >
              Quitar
            </BotonAccion>
          </Renglon>
        );
      })}
      <div>
        <BotonAccion onClick={() => onChange([...productos, { sku: "", cantidad: 1 }])}>
          Agregar producto
        </BotonAccion>
      </div>
    </Bloque>
  );
}
