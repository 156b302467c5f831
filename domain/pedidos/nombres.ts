import { claveSku, type Producto } from "../productos/producto";
import { aTexto } from "../texto";
import { esKit } from "./lineas";
import type { LineaPedido } from "./pedido";

type Nombrado = Pick<LineaPedido, "sku" | "nombre" | "presentacion">;

/** How products are called on the lines of an order, by SKU. */
export type NombresPorSku = ReadonlyMap<string, Omit<Nombrado, "sku">>;

export function nombresEnLineas(lineas: readonly LineaPedido[]): NombresPorSku {
  const nombres = new Map<string, Omit<Nombrado, "sku">>();
  for (const { sku, nombre, presentacion } of lineas.flatMap(nombradosEn)) {
    const conocido = nombres.get(claveSku(sku));
    if (nombre && !conocido?.presentacion) nombres.set(claveSku(sku), { nombre, presentacion });
  }
  return nombres;
}

/**
 * The line with the names of its products, whatever the page calls them. A product that was renamed since the order was
 * made keeps on it the name that its client knows (`guardados`). A combo has the name of its offer.
 */
export function conNombres(
  linea: LineaPedido,
  productos: ReadonlyMap<string, Producto>,
  guardados: NombresPorSku,
): LineaPedido {
  const nombrar = <Uno extends Nombrado>(uno: Uno): Uno => {
    const clave = claveSku(uno.sku);
    const producto = productos.get(clave);
    const { nombre = producto?.nombre, presentacion = producto?.presentacion } = guardados.get(clave) ?? {};
    return {
      ...uno,
      ...(nombre && { nombre }),
      // What an offer gives away is given by the piece.
      ...(uno.presentacion && { presentacion: aTexto(presentacion) || "-" }),
    };
  };
  const { componentes, cambioRecibido } = linea;
  return {
    ...(esKit(linea) ? linea : nombrar(linea)),
    ...(componentes && { componentes: componentes.map(nombrar) }),
    ...(cambioRecibido && { cambioRecibido: nombrar(cambioRecibido) }),
  };
}

function nombradosEn(linea: LineaPedido): Nombrado[] {
  const { componentes = [], cambioRecibido } = linea;
  return [...(esKit(linea) ? [] : [linea]), ...componentes, ...(cambioRecibido ? [cambioRecibido] : [])];
}
