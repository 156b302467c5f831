import { redondearUnidades, sumaDe } from "../numero";
import { precioNeto, vueltasDe } from "../pedidos/devoluciones";
import { claseDeLinea, esKit } from "../pedidos/lineas";
import type { LineaPedido, Pedido } from "../pedidos/pedido";
import { type ParteVendida, partesVendidas } from "../pedidos/reparto";
import { claveSku } from "../productos/producto";

/** Units that came back, and what was given back for one of them. */
export interface Devuelta {
  sku: string;
  unidades: number;
  precio: number;
}

export function tieneDevolucion({ items = [] }: Pedido): boolean {
  return items.some((linea) => claseDeLinea(linea) === "devolucion");
}

/** What these documents brought back of the order that they name. */
export function unidadesDevueltas(documentos: readonly Pedido[]): Devuelta[] {
  return documentos
    .flatMap(vueltasDe)
    .filter(({ linea }) => claseDeLinea(linea) === "devolucion")
    .map(({ linea }) => ({ sku: claveSku(linea.sku), unidades: linea.unidades, precio: precioNeto(linea) }));
}

interface Compra {
  items: readonly LineaPedido[];
  total: number;
}

/**
 * A purchase without what came back of it: neither those units nor their share of the money were bought. Each line keeps its
 * place; of a kit some parts may be gone.
 */
export function sinDevueltas<UnaCompra extends Compra>(
  compra: UnaCompra,
  devueltas: readonly Devuelta[],
): UnaCompra {
  if (devueltas.length === 0) return compra;
  const { items } = compra;
  const partes = partesVendidas(items);
  const quedan = devueltas.reduce(sinDevuelta, partes);
  const cambiadas = items.map((linea, i) => {
    const habia = partes.some((parte) => parte.linea === i || parte.pagadaEn === i);
    return habia ? conLoQueQueda(linea, i, quedan) : linea;
  });
  const antes = valorVendido(items);
  return {
    ...compra,
    items: cambiadas,
    total: antes === 0 ? 0 : (compra.total * valorVendido(cambiadas)) / antes,
  };
}

/** Takes units off the goods that cost most nearly what was given back: first those that nobody had to pay for. */
function sinDevuelta(partes: readonly ParteVendida[], { sku, unidades, precio }: Devuelta): ParteVendida[] {
  const diferencia = ({ valor, unidades: todas }: ParteVendida) =>
    redondearUnidades(Math.abs(valor / todas - precio));
  const esRegalo = ({ linea, pagadaEn }: ParteVendida) => Number(linea !== pagadaEn);
  const suyas = partes
    .filter((parte) => parte.sku === sku)
    .sort((una, otra) => diferencia(una) - diferencia(otra) || esRegalo(otra) - esRegalo(una));
  let faltan = unidades;
  const quedan = new Map(
    suyas.map((parte) => {
      const vuelven = Math.min(parte.unidades, faltan);
      faltan = redondearUnidades(faltan - vuelven);
      return [parte, redondearUnidades(parte.unidades - vuelven)];
    }),
  );
  return partes.flatMap((parte) => {
    const suyasQuedan = quedan.get(parte) ?? parte.unidades;
    if (suyasQuedan === parte.unidades) return [parte];
    const valor = (parte.valor * suyasQuedan) / parte.unidades;
    return suyasQuedan > 0 ? [{ ...parte, unidades: suyasQuedan, valor }] : [];
  });
}

function conLoQueQueda(linea: LineaPedido, i: number, partes: readonly ParteVendida[]): LineaPedido {
  const suyas = partes.filter((parte) => parte.linea === i);
  const subtotal = sumaDe(partes.filter(({ pagadaEn }) => pagadaEn === i).map(({ valor }) => valor));
  const deSku = (sku: string) =>
    redondearUnidades(
      sumaDe(suyas.filter((parte) => parte.sku === claveSku(sku)).map(({ unidades }) => unidades)),
    );
  const unidades = !esKit(linea) ? deSku(linea.sku) : suyas.length > 0 ? linea.unidades : 0;
  const componentes = linea.componentes?.map((parte) => ({
    ...parte,
    qty: deSku(parte.sku) / linea.unidades,
  }));
  return { ...linea, unidades, qty: unidades, subtotal, ...(componentes && { componentes }) };
}

function valorVendido(lineas: Compra["items"]): number {
  return lineas.reduce((suma, { subtotal }) => suma + Math.max(0, subtotal), 0);
}
