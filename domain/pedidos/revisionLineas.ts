import { enCentavos, esImporte, IMPORTE_NO_VALIDO, sumarPesos } from "../dinero";
import { aNumero, enCifras, esCantidad, redondearUnidades } from "../numero";
import { claveSku } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { claseDeLinea, esKit } from "./lineas";
import { type CostosPorSku, conCostos, costosDeVenta, unidadesQueSalen } from "./mercancia";
import { conNombres, nombresEnLineas } from "./nombres";
import type { LineaPedido, Pedido } from "./pedido";
import { conPesoDeRegalos } from "./reparto";
import { exigir, preciarVentas } from "./revisionVentas";
import { type ContextoVueltas, preciarVueltas } from "./revisionVueltas";

export interface ContextoLineas extends ContextoVueltas {
  /** What the goods of the order that this one refers to had cost when they were sold. */
  costosDeOrigen?: CostosPorSku;
  /** The order's lines as they are stored, whoever it was made for. */
  guardadas?: readonly LineaPedido[];
  /** The office may also correct an invoice with units below zero. */
  esOficina: boolean;
}

export type LineasRevisadas = Required<Pick<Pedido, "items" | "total" | "ofertasAcordadas">>;

/** The lines of an order as they are stored: checked, and with every price worked out anew. */
export function revisarLineas(enviadas: readonly LineaPedido[], contexto: ContextoLineas): LineasRevisadas {
  // No page says from where goods are taken.
  const lineas = enviadas.map(({ bodegaSalida: _enviada, bodegaSalidaNombre: _suNombre, ...linea }) => linea);
  if (lineas.length === 0) throw new RuleFailure("No se puede crear un pedido vacío.", "invalid-argument");
  for (const linea of lineas) exigirForma(linea, contexto);
  exigirEnVenta(lineas, contexto);
  exigirQueNoSobre(lineas, contexto);
  const ventas = lineas.flatMap((linea, posicion) => (esVenta(linea) ? [posicion] : []));
  const vueltas = lineas.flatMap((linea, posicion) => (esVenta(linea) ? [] : [posicion]));
  const en = (posiciones: readonly number[]) => posiciones.flatMap((posicion) => lineas[posicion] ?? []);
  // Each kind is priced as a whole; every line keeps its place, by which deliveries know it.
  const { lineas: vendidas, ofertasAcordadas } = preciarVentas(en(ventas), contexto);
  const preciadas = new Map([
    ...vendidas.map((linea, i) => [ventas[i], linea] as const),
    ...preciarVueltas(en(vueltas), contexto).map((linea, i) => [vueltas[i], linea] as const),
  ]);
  // What goods had cost when they were sold, not when their order is put right or they come back.
  const { guardadas = [], costosDeOrigen = [] } = contexto;
  const deVentas = costosDeVenta(guardadas.filter(esVenta));
  const deVueltas = new Map([
    ...costosDeVenta(guardadas.filter((linea) => !esVenta(linea))),
    ...costosDeOrigen,
  ]);
  const nombres = nombresEnLineas(guardadas);
  const conSusCostos = lineas.map((linea, posicion) => {
    const nombrada = conNombres(preciadas.get(posicion) ?? linea, contexto.productos, nombres);
    return comoSeGuarda(nombrada, contexto, esVenta(linea) ? deVentas : deVueltas);
  });
  const items = conPesoDeRegalos(conSusCostos);
  const total = sumarPesos(items.map(({ subtotal }) => subtotal));
  if (!esImporte(total, { negativo: true })) throw new RuleFailure(IMPORTE_NO_VALIDO, "invalid-argument");
  return { items, total, ofertasAcordadas };
}

function esVenta(linea: LineaPedido): boolean {
  return claseDeLinea(linea) === "venta";
}

/** Refuses a total that the lines don't give: the person has seen another price than the one that would be stored. */
export function exigirTotal(
  enviado: number,
  { items, total }: { items: readonly unknown[]; total: number },
): void {
  if (Math.abs(enCentavos(enviado) - enCentavos(total)) <= items.length) return;
  throw new RuleFailure("El total de la factura no coincide con sus productos. Actualiza la factura.");
}

/** Whether a line names products that exist, in quantities that there are. */
function exigirForma(linea: LineaPedido, { productos, esOficina }: ContextoLineas): void {
  const { unidades, precio, descuento = 0, cambioRecibido: recibido, componentes = [] } = linea;
  const existe = ({ sku }: { sku: string }) => productos.has(claveSku(sku));
  exigir(esCantidad(unidades) && redondearUnidades(unidades) !== 0);
  exigir(Number.isFinite(precio) && descuento >= 0 && descuento <= 100);
  exigir(!esVenta(linea) || (precio >= 0 && (unidades > 0 || esOficina)));
  if (recibido) exigir(existe(recibido) && esCantidad(recibido.unidades));
  const esConjunto = esVenta(linea) && esKit(linea);
  exigir(esConjunto || existe(linea));
  exigir(
    !esConjunto ||
      componentes.every((componente) => {
        const cantidad = aNumero(componente.qty ?? componente.cantidad);
        return cantidad > 0 && esCantidad(cantidad * unidades) && existe(componente);
      }),
  );
}

/** What is switched off isn't sold any more, alone or in a kit. What stands on a stored order may stay. */
function exigirEnVenta(lineas: readonly LineaPedido[], { productos, guardadas = [] }: ContextoLineas): void {
  const salian = unidadesQueSalen(guardadas);
  for (const [sku, unidades] of unidadesQueSalen(lineas)) {
    const producto = productos.get(sku);
    const tenia = salian.get(sku) ?? 0;
    if (producto?.activo !== false || unidades <= tenia) continue;
    const nombre = producto.nombre || sku;
    throw new RuleFailure(
      tenia > 0
        ? `"${nombre}" ya no se vende. Deja las ${enCifras(tenia)} unidades que tenía el pedido, o menos.`
        : `"${nombre}" ya no se vende. Quítalo del pedido.`,
    );
  }
}

/**
 * Units below zero correct what the order itself sells. Beyond that they would bring goods into stock that nobody has
 * seen, and money to the client's credit.
 */
function exigirQueNoSobre(lineas: readonly LineaPedido[], contexto: ContextoLineas): void {
  const { guardadas = [], productos, puedeAjustarExistencias, puedeEditarPrecios } = contexto;
  if (puedeAjustarExistencias && puedeEditarPrecios) return;
  const antes = unidadesQueSalen(guardadas.filter(esVenta));
  for (const [sku, unidades] of unidadesQueSalen(lineas.filter(esVenta))) {
    if (unidades >= Math.min(0, antes.get(sku) ?? 0)) continue;
    const nombre = productos.get(sku)?.nombre ?? sku;
    exigir(false, `El pedido quita más unidades de "${nombre}" de las que vende. Usa una devolución.`);
  }
}

function comoSeGuarda(
  linea: LineaPedido,
  { productos }: ContextoLineas,
  alVender: CostosPorSku,
): LineaPedido {
  const { sku, precio, unidades, descuento = 0 } = linea;
  const deConjunto = esVenta(linea) && esKit(linea);
  const costoDe = (uno: string) => alVender.get(uno) ?? aNumero(productos.get(uno)?.costo);
  return {
    ...conCostos(linea, costoDe),
    clase: claseDeLinea(linea),
    qty: unidades,
    descuento,
    precio_unitario_final: precio * (1 - descuento / 100),
    ...(deConjunto ? {} : { fidelizacionCategoria: productos.get(claveSku(sku))?.categoria }),
  };
}
