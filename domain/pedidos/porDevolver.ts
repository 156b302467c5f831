import { enCifras, redondearUnidades } from "../numero";
import { claveSku, type Producto } from "../productos/producto";
import { compararTextos } from "../texto";
import { lotesDePedido, vueltasDe } from "./devoluciones";
import { claseDeLinea, presentacionDe } from "./lineas";
import { loQueVuelve, sumarMercancia } from "./mercancia";
import type { LineaPedido, Pedido } from "./pedido";
import { subtotalDeLinea } from "./precios";

/** What a client can still bring back of an earlier invoice, and the lines by which it enters an order. */

export interface ProductoPorDevolver {
  /** Units of one product that were paid alike. */
  clave: string;
  sku: string;
  nombre: string;
  presentacion: string;
  unidades: number;
  /** What was paid for one, also in fractions of a cent: all of them are worth what they cost. */
  precio: number;
}

/**
 * `documentos`: the other orders that refer to this one. `enCurso`: the lines of the order on the screen, which take
 * their part as well.
 */
export function productosPorDevolver(
  origen: Pedido,
  documentos: readonly Pedido[],
  enCurso: readonly LineaPedido[],
  producto: (sku: string) => Producto | undefined,
): ProductoPorDevolver[] {
  const actual: Pedido = {
    estado: "FACTURADO",
    items: enCurso.filter((linea) => claseDeLinea(linea) !== "venta"),
  };
  const nombres = new Map((origen.items ?? []).map((linea) => [claveSku(linea.sku), linea]));
  const filas = new Map<string, ProductoPorDevolver>();
  for (const { sku, unidades, precio } of lotesDePedido(origen, [...documentos, actual])) {
    const clave = `${sku}:${redondearUnidades(precio)}`;
    const vendida = nombres.get(sku);
    const { nombre = vendida?.nombre ?? sku, presentacion = presentacionDe(vendida) } = producto(sku) ?? {};
    const antes = filas.get(clave);
    const todas = redondearUnidades((antes?.unidades ?? 0) + unidades);
    const pagado = (antes?.precio ?? 0) * (antes?.unidades ?? 0) + precio * unidades;
    const fila = { clave, sku: producto(sku)?.sku ?? sku, nombre, presentacion, unidades: todas };
    filas.set(clave, { ...fila, precio: pagado / todas });
  }
  return [...filas.values()].sort((a, b) => compararTextos(a.nombre, b.nombre) || a.precio - b.precio);
}

const QUE_HACE = { devolucion: "devuelve", cambio: "cambia" } as const;

/**
 * What other orders take back of a product, whether it has arrived or not, as "FV1911 devuelve 20". Whoever corrects how much a
 * client had got must not take that off once more.
 */
export function loQueVuelveDe(producto: string, documentos: readonly (Pedido & { id?: string })[]): string[] {
  return documentos.flatMap((documento) => {
    const { facturaNum, id = "" } = documento;
    return (["devolucion", "cambio"] as const).flatMap((clase) => {
      const vueltas = vueltasDe(documento).flatMap(({ linea }) =>
        claseDeLinea(linea) === clase ? loQueVuelve(linea) : [],
      );
      const unidades = sumarMercancia(vueltas).get(claveSku(producto)) ?? 0;
      return unidades > 0 ? [`${facturaNum || id} ${QUE_HACE[clase]} ${enCifras(unidades)}`] : [];
    });
  });
}

export interface Vuelta {
  producto: ProductoPorDevolver;
  unidades: number;
  motivo: string;
  reintegrarInventario: boolean;
}

export function lineaDeDevolucion({ producto, unidades, motivo, reintegrarInventario }: Vuelta): LineaPedido {
  const { sku, nombre, presentacion, precio } = producto;
  const devuelto = -precio;
  return {
    sku,
    nombre,
    presentacion,
    unidades,
    reintegrarInventario,
    precio: devuelto,
    subtotal: subtotalDeLinea(devuelto, unidades, 0),
    descuento: 0,
    clase: "devolucion",
    tag: motivo === "" ? "Devolución" : `Devolución · ${motivo}`,
  };
}

/** What goes out in place of what comes back costs nothing. */
export function lineaDeCambio(
  { producto, unidades, motivo, reintegrarInventario }: Vuelta,
  entregado: { sku: string; nombre?: string; presentacion?: string; unidades: number },
): LineaPedido {
  const { sku, nombre, presentacion } = producto;
  return {
    ...entregado,
    precio: 0,
    subtotal: 0,
    descuento: 0,
    clase: "cambio",
    tag: "Cambio",
    cambioRecibido: { sku, nombre, presentacion, unidades, motivo, reintegrarInventario },
  };
}
