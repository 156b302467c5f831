import type { ContextoOferta } from "../comercial/contexto";
import { descuentoManual } from "../comercial/lineaOferta";
import type { EstrategiaComercial } from "../comercial/registros";
import { cents, enCentavos } from "../dinero";
import { claveSku, type Producto } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { esEmpaqueObsequio, esKit } from "./lineas";
import { aplicarOfertasAlPedido } from "./ofertasDePedido";
import type { LineaPedido } from "./pedido";
import { type ConfiguracionEmpaque, listPriceFor, packagingPrice, subtotalDeLinea } from "./precios";

export interface ContextoVentas {
  /** By SKU: the products that the lines name. */
  productos: ReadonlyMap<string, Producto>;
  /** The name of the client's price list. */
  listaPrecios: string;
  empaques: readonly ConfiguracionEmpaque[];
  /** The offers that the lines name, and the sale that they are worked out for. */
  ofertas: readonly EstrategiaComercial[];
  venta: Pick<ContextoOferta, "cliente" | "fechaHora">;
  puedeEditarPrecios: boolean;
  puedeEditarDescuentos: boolean;
  /** The order's stored lines, when it is edited: what was agreed once may stay, whatever the list says today. */
  anteriores?: readonly LineaPedido[];
}

export const REVISA_LINEAS = "Revisa las líneas del pedido.";

export function exigir(condicion: boolean, mensaje = REVISA_LINEAS): asserts condicion {
  if (!condicion) throw new RuleFailure(mensaje, "invalid-argument");
}

/** What an order sells, at the prices that hold for it: nothing costs what it does because the page says so. */
export function preciarVentas(ventas: readonly LineaPedido[], contexto: ContextoVentas): LineaPedido[] {
  const { anteriores = [] } = contexto;
  const acuerdos = new Acuerdos(anteriores);
  // An offer was earned by the whole order: with less of anything on it, it has to be earned again.
  const sigueEntero = seVendeLoMismo(ventas, anteriores);
  const acordadas = ventas.map((linea) =>
    esDeOferta(linea) && !sigueEntero ? null : acuerdos.tomar(linea, esLaMisma),
  );
  if (ventas.some((linea, posicion) => esDeOferta(linea) && !acordadas[posicion])) {
    return preciarConOfertas(ventas, contexto);
  }
  return ventas.map((linea, posicion) => {
    const acordada = acordadas[posicion];
    return acordada ? comoSeAcordo(linea, acordada) : precioPropio(linea, contexto);
  });
}

function esDeOferta({ oferta_aplicada_id: oferta }: LineaPedido): boolean {
  return Boolean(oferta);
}

/** What was agreed on an order, less what its new lines have taken of it: a price holds for the units it was given. */
export class Acuerdos {
  readonly #quedan: { linea: LineaPedido; unidades: number }[];

  constructor(anteriores: readonly LineaPedido[]) {
    this.#quedan = anteriores.map((linea) => ({ linea, unidades: linea.unidades }));
  }

  tomar(linea: LineaPedido, esIgual: (una: LineaPedido, otra: LineaPedido) => boolean): LineaPedido | null {
    const acuerdo = this.#quedan.find(
      ({ linea: anterior, unidades }) =>
        (linea.unidades > 0 ? unidades >= linea.unidades : unidades === linea.unidades) &&
        claveSku(anterior.sku) === claveSku(linea.sku) &&
        esIgual(anterior, linea),
    );
    if (!acuerdo) return null;
    acuerdo.unidades -= linea.unidades;
    return acuerdo.linea;
  }
}

function esLaMisma(una: LineaPedido, otra: LineaPedido): boolean {
  return (
    enCentavos(una.precio) === enCentavos(otra.precio) &&
    (una.descuento ?? 0) === (otra.descuento ?? 0) &&
    (una.oferta_aplicada_id ?? "") === (otra.oferta_aplicada_id ?? "") &&
    esKit(una) === esKit(otra)
  );
}

function seVendeLoMismo(ventas: readonly LineaPedido[], anteriores: readonly LineaPedido[]): boolean {
  const unidadesDe = (lineas: readonly LineaPedido[], sku: string) =>
    lineas.filter((linea) => claveSku(linea.sku) === sku).reduce((suma, { unidades }) => suma + unidades, 0);
  const skus = new Set(anteriores.map(({ sku }) => claveSku(sku)));
  return [...skus].every((sku) => unidadesDe(ventas, sku) >= unidadesDe(anteriores, sku));
}

function comoSeAcordo(linea: LineaPedido, acordada: LineaPedido): LineaPedido {
  const { precio, unidades, descuento = 0 } = linea;
  // The price of an older kit stands in its subtotal alone.
  const subtotal = esKit(acordada)
    ? cents((acordada.subtotal * unidades) / acordada.unidades)
    : subtotalDeLinea(precio, unidades, descuento);
  return { ...linea, componentes: acordada.componentes, subtotal };
}

/** A line without offers: the price of the list, and no discount, but for those who may give others. */
function precioPropio(linea: LineaPedido, contexto: ContextoVentas): LineaPedido {
  const { puedeEditarPrecios, puedeEditarDescuentos, productos } = contexto;
  if (linea.esBonificacion || esKit(linea)) {
    // Only an offer grants these; whoever may set prices may also grant what an offer would.
    if (!puedeEditarPrecios) throw new RuleFailure(OFERTA_NO_VIGENTE);
    return esKit(linea) ? conjuntoAMano(linea) : conPrecio(linea, linea.precio, linea.descuento ?? 0);
  }
  const descuento = descuentoManual(linea);
  exigir(linea.precio >= 0 && (puedeEditarDescuentos || descuento === 0));
  if (esEmpaqueObsequio(linea.empaque)) {
    exigir(puedeEditarDescuentos);
    return conPrecio(linea, 0, descuento);
  }
  const producto = productos.get(claveSku(linea.sku));
  exigir(producto !== undefined);
  if (!puedeEditarPrecios) {
    const base = listPriceFor(producto, contexto.listaPrecios);
    const deLista = packagingPrice(base, linea.empaque, contexto.empaques);
    exigir(enCentavos(linea.precio) === enCentavos(deLista));
    if (deLista === 0) throw new RuleFailure(sinPrecio(producto.nombre || linea.sku));
  }
  return conPrecio(linea, linea.precio, descuento);
}

/** Nobody has decided to give it away: its price is missing, or the client has no price list. */
const sinPrecio = (nombre: string) =>
  `"${nombre}" no tiene precio para este cliente. Pide a la oficina que se lo ponga.`;

function conPrecio(linea: LineaPedido, precio: number, descuento: number): LineaPedido {
  return { ...linea, precio, descuento, subtotal: subtotalDeLinea(precio, linea.unidades, descuento) };
}

function conjuntoAMano(linea: LineaPedido): LineaPedido {
  const maximo = subtotalDeLinea(linea.precio, linea.unidades, 0);
  exigir(linea.subtotal >= 0 && linea.subtotal <= maximo);
  return linea;
}

const OFERTA_NO_VIGENTE = "Una oferta de la factura ya no está vigente. Actualiza la factura.";

/** The lines as the engine makes them; an order that shows anything else rests on offers that don't hold. */
function preciarConOfertas(ventas: readonly LineaPedido[], contexto: ContextoVentas): LineaPedido[] {
  const { anteriores = [], ofertas, productos, listaPrecios, venta } = contexto;
  const acuerdos = new Acuerdos(anteriores.filter((linea) => !esRegaladaOConjunto(linea)));
  const esDelMotor = (linea: LineaPedido) => esDeOferta(linea) || !esRegaladaOConjunto(linea);
  const propias = ventas.filter(esDelMotor).map((linea) => {
    const conPrecioPropio =
      esRegaladaOConjunto(linea) || acuerdos.tomar(linea, tieneLaMismaBase)
        ? linea
        : precioPropio(linea, contexto);
    return { ...conPrecioPropio, sku: productos.get(claveSku(linea.sku))?.sku ?? linea.sku };
  });
  const { lineas } = aplicarOfertasAlPedido(propias, ofertasDe(ventas), ofertas, {
    ...venta,
    catalogo: [...productos].map(([sku, producto]) => ({ ...producto, sku: producto.sku ?? sku })),
    listaPrecioId: venta.cliente?.lista_precios ?? "",
    listaPrecioNombre: listaPrecios,
    ofertasAcordadas: new Set(ofertasDe(anteriores)),
  });

  const porRepartir = [...lineas];
  const preciadas = ventas.map((linea) => {
    if (!esDelMotor(linea)) return precioPropio(linea, contexto);
    const posicion = porRepartir.findIndex(
      (hecha) =>
        claveSku(hecha.sku) === claveSku(linea.sku) &&
        hecha.unidades === linea.unidades &&
        esLaMisma(hecha, linea),
    );
    const [hecha] = posicion < 0 ? [] : porRepartir.splice(posicion, 1);
    if (!hecha) throw new RuleFailure(OFERTA_NO_VIGENTE);
    return { ...hecha, sku: linea.sku };
  });
  if (porRepartir.length > 0) throw new RuleFailure(OFERTA_NO_VIGENTE);
  return preciadas;
}

function esRegaladaOConjunto(linea: LineaPedido): boolean {
  return linea.esBonificacion === true || esKit(linea);
}

function ofertasDe(lineas: readonly LineaPedido[]): string[] {
  return lineas.flatMap(({ oferta_aplicada_id: oferta }) => oferta ?? []);
}

/** Before offers. */
function tieneLaMismaBase(una: LineaPedido, otra: LineaPedido): boolean {
  return enCentavos(una.precio) === enCentavos(otra.precio) && descuentoManual(una) === descuentoManual(otra);
}
