import { enCentavos, esImporte, IMPORTE_NO_VALIDO, sumarPesos } from "../dinero";
import { aNumero, esCantidad } from "../numero";
import { claveSku, type Producto } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { claseDeLinea, esEmpaqueObsequio, esKit } from "./lineas";
import type { LineaPedido } from "./pedido";
import { type ConfiguracionEmpaque, listPriceFor, packagingPrice, subtotalDeLinea } from "./precios";

export interface ContextoLineas {
  /** By SKU: the products that the lines name. */
  productos: ReadonlyMap<string, Producto>;
  /** The name of the client's price list. */
  listaPrecios: string;
  empaques: readonly ConfiguracionEmpaque[];
  /** Ids of the offers that were in force on the day of the order. */
  ofertasVigentes: ReadonlySet<string>;
  puedeEditarPrecios: boolean;
  puedeEditarDescuentos: boolean;
  /** The office may also correct an invoice with units below zero. */
  esOficina: boolean;
  /** The order's stored lines, when it is edited: what was agreed once may stay, whatever the list says today. */
  anteriores?: readonly LineaPedido[];
}

/** The lines of an order as they are stored: checked, and with every amount worked out anew. */
export function revisarLineas(
  lineas: readonly LineaPedido[],
  contexto: ContextoLineas,
): { items: LineaPedido[]; total: number } {
  if (lineas.length === 0) throw new RuleFailure("No se puede crear un pedido vacío.", "invalid-argument");
  const items = lineas.map((linea) => revisarLinea(linea, contexto));
  const total = sumarPesos(items.map(({ subtotal }) => subtotal));
  if (!esImporte(total, { negativo: true })) throw new RuleFailure(IMPORTE_NO_VALIDO, "invalid-argument");
  return { items, total };
}

/** Refuses a total that the lines don't give: the person has seen another price than the one that would be stored. */
export function exigirTotal(
  enviado: number,
  { items, total }: { items: readonly unknown[]; total: number },
): void {
  if (Math.abs(enCentavos(enviado) - enCentavos(total)) <= items.length) return;
  throw new RuleFailure("El total de la factura no coincide con sus productos. Actualiza la factura.");
}

function revisarLinea(linea: LineaPedido, contexto: ContextoLineas): LineaPedido {
  const { unidades, descuento = 0 } = linea;
  exigir(esCantidad(unidades) && unidades !== 0);
  exigir(Number.isFinite(linea.precio) && descuento >= 0 && descuento <= 100);
  const clase = claseDeLinea(linea);
  exigir(unidades > 0 || clase !== "venta" || contexto.esOficina);

  if (clase === "venta" && esKit(linea)) return revisarKit(linea, contexto);
  const producto = contexto.productos.get(claveSku(linea.sku));
  exigir(producto !== undefined);
  const recibido = linea.cambioRecibido;
  if (recibido) exigir(contexto.productos.has(claveSku(recibido.sku)) && esCantidad(recibido.unidades));
  if (clase === "venta") {
    exigir(linea.precio >= 0);
    exigirPrecioAcordado(linea, producto, contexto);
  }
  return conImportes(linea, clase, {
    costoContableSnapshot: linea.costoContableSnapshot ?? aNumero(producto.costo),
    fidelizacionCategoria: producto.categoria,
  });
}

/** A return gives money back, an exchange costs nothing; both say how many units, not in which direction. */
function conImportes(
  linea: LineaPedido,
  clase: ReturnType<typeof claseDeLinea>,
  vendido: Pick<LineaPedido, "costoContableSnapshot" | "fidelizacionCategoria">,
): LineaPedido {
  const unidades = clase === "venta" ? linea.unidades : Math.abs(linea.unidades);
  const precio = { venta: linea.precio, devolucion: -Math.abs(linea.precio), cambio: 0 }[clase];
  const descuento = linea.descuento ?? 0;
  return {
    ...linea,
    ...vendido,
    precio,
    unidades,
    qty: unidades,
    descuento,
    subtotal: subtotalDeLinea(precio, unidades, descuento),
    precio_unitario_final: precio * (1 - descuento / 100),
  };
}

/** A kit is sold under an offer's name; its products are its components, and the offer has set its price. */
function revisarKit(linea: LineaPedido, contexto: ContextoLineas): LineaPedido {
  const { productos } = contexto;
  if (!yaAcordada(linea, contexto)) exigirOferta(linea, contexto);
  const componentes = (linea.componentes ?? []).map((componente) => ({
    cantidad: aNumero(componente.qty ?? componente.cantidad),
    producto: productos.get(claveSku(componente.sku)),
  }));
  exigir(
    componentes.every(
      ({ cantidad, producto }) =>
        cantidad > 0 && esCantidad(cantidad * linea.unidades) && producto !== undefined,
    ),
  );
  const maximo = subtotalDeLinea(linea.precio, linea.unidades, 0);
  exigir(linea.subtotal >= 0 && linea.subtotal <= maximo);
  const costo = componentes.reduce(
    (suma, { cantidad, producto }) => suma + cantidad * aNumero(producto?.costo),
    0,
  );
  return {
    ...linea,
    qty: linea.unidades,
    costoContableSnapshot: linea.costoContableSnapshot ?? costo,
  };
}

function exigirPrecioAcordado(linea: LineaPedido, producto: Producto, contexto: ContextoLineas): void {
  if (esEmpaqueObsequio(linea.empaque) || yaAcordada(linea, contexto)) return;
  const { precio, descuento = 0 } = linea;
  const porOferta = Boolean(linea.oferta_aplicada_id) || linea.esBonificacion === true;
  if (porOferta) exigirOferta(linea, contexto);
  else exigir(contexto.puedeEditarDescuentos || descuento === 0);
  if (contexto.puedeEditarPrecios) return;
  const deLista = packagingPrice(
    listPriceFor(producto, contexto.listaPrecios),
    linea.empaque,
    contexto.empaques,
  );
  // An offer makes a product cheaper, never dearer.
  exigir(porOferta ? precio <= deLista : enCentavos(precio) === enCentavos(deLista));
}

function yaAcordada(linea: LineaPedido, { anteriores = [] }: ContextoLineas): boolean {
  return anteriores.some(
    (anterior) =>
      claveSku(anterior.sku) === claveSku(linea.sku) &&
      enCentavos(anterior.precio) === enCentavos(linea.precio) &&
      (anterior.descuento ?? 0) === (linea.descuento ?? 0),
  );
}

/** Whoever may set prices may also grant what an offer would. */
function exigirOferta({ oferta_aplicada_id: oferta = "" }: LineaPedido, contexto: ContextoLineas): void {
  if (contexto.ofertasVigentes.has(oferta) || (oferta === "" && contexto.puedeEditarPrecios)) return;
  throw new RuleFailure("Una oferta de la factura ya no está vigente. Actualiza la factura.");
}

function exigir(condicion: boolean): asserts condicion {
  if (!condicion) throw new RuleFailure("Revisa las líneas del pedido.", "invalid-argument");
}
