import { cents, enCentavos } from "../dinero";
import { enCifras } from "../numero";
import type { ContextoOferta } from "../ofertas/contexto";
import { descuentoManual, ofertasDeLinea } from "../ofertas/lineaOferta";
import { comoSeLee, conto } from "../ofertas/mesa";
import type { EstrategiaComercial, OfertaAcordada } from "../ofertas/registros";
import { claveSku, type Producto } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { type Acuerdo, Acuerdos, acuerdoDe, empaqueDe, emparejar } from "./acuerdo";
import { conBodega } from "./bodegaDePremio";
import { esEmpaqueObsequio, esKit, faltaPrecio, isGiftLine, motivoSinPrecio } from "./lineas";
import { aplicarOfertasAlPedido } from "./ofertasDePedido";
import type { LineaPedido } from "./pedido";
import { type ConfiguracionEmpaque, listPriceFor, packagingPrice, subtotalDeLinea } from "./precios";

export interface ContextoVentas {
  /** By SKU: the products that the lines name. */
  productos: ReadonlyMap<string, Producto>;
  /** The name of the client's price list. */
  listaPrecios: string;
  /** All price lists of the company by name, in their order. */
  listas?: readonly string[];
  empaques: readonly ConfiguracionEmpaque[];
  /** The offers that the lines name, and the sale that they are worked out for. */
  ofertas: readonly EstrategiaComercial[];
  venta: Pick<ContextoOferta, "cliente" | "fechaHora" | "historialComprasCliente">;
  puedeEditarPrecios: boolean;
  puedeEditarDescuentos: boolean;
  /** The order's stored lines, when it is edited: what was agreed once may stay, whatever the list says today. */
  anteriores?: readonly LineaPedido[] | undefined;
  /** Its offers, as they read when it was sold. */
  ofertasAcordadas?: OfertaAcordada[] | undefined;
}

export interface VentasPreciadas {
  lineas: LineaPedido[];
  ofertasAcordadas: OfertaAcordada[];
}

export const REVISA_LINEAS = "Revisa las líneas del pedido.";

export function exigir(condicion: boolean, mensaje = REVISA_LINEAS): asserts condicion {
  if (!condicion) throw new RuleFailure(mensaje, "invalid-argument");
}

/** What an order sells, at the prices that hold for it: nothing costs what it does because the page says so. */
export function preciarVentas(ventas: readonly LineaPedido[], contexto: ContextoVentas): VentasPreciadas {
  const { anteriores = [], ofertasAcordadas, ofertas } = contexto;
  const acuerdo = acuerdoDe({ items: [...anteriores], ofertasAcordadas }, ofertas);
  const acuerdos = new Acuerdos(acuerdo.lineas);
  const iguales = ventas.map((linea) => acuerdos.tomar(linea, sigueIgual));
  const parejas = emparejar(ventas, acuerdo.lineas);
  const conPrecioPropio = ventas.map((linea, posicion) => {
    const igual = iguales[posicion];
    if (igual) return comoSeAcordo(linea, igual);
    return esDeOferta(linea) && esRegaladaOConjunto(linea)
      ? linea
      : precioPropio(linea, contexto, parejas[posicion] ?? null);
  });
  const intactas = ventas.filter(({ unidades }, posicion) => iguales[posicion]?.unidades === unidades).length;
  const nadaCambia =
    intactas === acuerdo.lineas.length &&
    ventas.every((linea, posicion) => !esDeOferta(linea) || iguales[posicion] !== null);
  if (!nadaCambia) return preciarConOfertas(ventas, conPrecioPropio, { acuerdo, parejas, contexto });
  // An offer that was given stays with what it was given for, also where nobody could work it out any more.
  return comoQuedan(
    conPrecioPropio,
    iguales,
    iguales.map((igual) =>
      (igual ? acuerdo.ofertas.filter((una) => conto(una, igual)) : []).map(({ oferta }) => oferta),
    ),
  );
}

function esDeOferta({ oferta_aplicada_id: oferta }: LineaPedido): boolean {
  return Boolean(oferta);
}

/** The lines with the names that they keep, and beside them the offers that have counted each. */
function comoQuedan(
  lineas: readonly LineaPedido[],
  guardadas: readonly (LineaPedido | null)[],
  contadas: readonly (readonly EstrategiaComercial[])[],
): VentasPreciadas {
  const conNombre = conRenglones(lineas, guardadas);
  const siguen = new Set(ofertasDe(lineas));
  const ofertas = [...new Set(contadas.flat())].filter(({ id }) => id && siguen.has(id));
  return {
    lineas: conNombre,
    ofertasAcordadas: ofertas.map((oferta) => ({
      oferta: comoSeLee(oferta),
      renglones: conNombre.flatMap(({ renglon = 0 }, i) => (contadas[i]?.includes(oferta) ? [renglon] : [])),
    })),
  };
}

/** Each line keeps its name, and new ones get one that no other has had. */
function conRenglones(
  lineas: readonly LineaPedido[],
  guardadas: readonly (LineaPedido | null)[],
): LineaPedido[] {
  const usados = new Set<number>();
  let ultimo = Math.max(0, ...guardadas.map((guardada) => guardada?.renglon ?? 0));
  return lineas.map((linea, posicion) => {
    const suyo = guardadas[posicion]?.renglon;
    if (suyo === undefined || usados.has(suyo)) ultimo += 1;
    const renglon = suyo === undefined || usados.has(suyo) ? ultimo : suyo;
    usados.add(renglon);
    return { ...linea, renglon };
  });
}

function esLaMisma(una: LineaPedido, otra: LineaPedido): boolean {
  return (
    enCentavos(una.precio) === enCentavos(otra.precio) &&
    (una.descuento ?? 0) === (otra.descuento ?? 0) &&
    (una.oferta_aplicada_id ?? "") === (otra.oferta_aplicada_id ?? "") &&
    esKit(una) === esKit(otra)
  );
}

/** Whether a line is sold as it was, in all that decides about its price now or later. */
function sigueIgual(guardada: LineaPedido, linea: LineaPedido): boolean {
  return (
    esLaMisma(guardada, linea) &&
    descuentoManual(guardada) === descuentoManual(linea) &&
    empaqueDe(guardada) === empaqueDe(linea)
  );
}

/**
 * What the page says of it besides doesn't count: an offer has noted on it what it gave. It keeps its own name, also
 * where another line of the same product had room for its units.
 */
function comoSeAcordo({ unidades, qty, renglon }: LineaPedido, acordada: LineaPedido): LineaPedido {
  const { precio, descuento = 0 } = acordada;
  // The price of an older kit stands in its subtotal alone.
  const subtotal = esKit(acordada)
    ? cents((acordada.subtotal * unidades) / acordada.unidades)
    : subtotalDeLinea(precio, unidades, descuento);
  return {
    ...acordada,
    unidades,
    subtotal,
    ...(qty !== undefined && { qty }),
    ...(renglon !== undefined && { renglon }),
  };
}

/**
 * A line without offers: the price of the list, and no discount, but for those who may give others. `acordada` is the
 * stored line that it stands for: what that one cost may stay.
 */
function precioPropio(
  linea: LineaPedido,
  contexto: ContextoVentas,
  acordada: LineaPedido | null,
): LineaPedido {
  const { puedeEditarPrecios, puedeEditarDescuentos, productos } = contexto;
  if (linea.esBonificacion || esKit(linea)) {
    // Only an offer grants these; whoever may set prices may also grant what an offer would.
    if (!puedeEditarPrecios) throw new RuleFailure(OFERTA_NO_VIGENTE);
    return esKit(linea) ? conjuntoAMano(linea) : conPrecio(linea, linea.precio, linea.descuento ?? 0);
  }
  const descuento = descuentoManual(linea);
  const sigueElDescuento = acordada !== null && descuento === descuentoManual(acordada);
  exigir(linea.precio >= 0 && (puedeEditarDescuentos || descuento === 0 || sigueElDescuento));
  if (esEmpaqueObsequio(linea.empaque)) {
    exigir(puedeEditarDescuentos || acordada !== null, motivoDeObsequio(linea, contexto));
    return conPrecio(linea, 0, descuento);
  }
  const producto = productos.get(claveSku(linea.sku));
  exigir(producto !== undefined);
  const sigueElPrecio = acordada !== null && enCentavos(acordada.precio) === enCentavos(linea.precio);
  if (!sigueElPrecio) {
    if (!puedeEditarPrecios) {
      const base = listPriceFor(producto, contexto.listaPrecios, contexto.listas);
      const deLista = packagingPrice(base, linea.empaque, contexto.empaques);
      exigir(enCentavos(linea.precio) === enCentavos(deLista));
    }
    if (faltaPrecio(linea)) {
      throw new RuleFailure(motivoSinPrecio(producto.nombre || linea.sku, { puedeEditarPrecios }));
    }
  }
  return conPrecio(linea, linea.precio, descuento);
}

function motivoDeObsequio({ sku }: LineaPedido, { anteriores = [], productos }: ContextoVentas): string {
  const dado = anteriores.find((una) => isGiftLine(una) && claveSku(una.sku) === claveSku(sku));
  if (!dado) return REVISA_LINEAS;
  const nombre = productos.get(claveSku(sku))?.nombre ?? sku;
  return `De "${nombre}" se regalan ${enCifras(dado.unidades)} como máximo. Más solo los da quien puede editar descuentos.`;
}

function conPrecio(linea: LineaPedido, precio: number, descuento: number): LineaPedido {
  return { ...linea, precio, descuento, subtotal: subtotalDeLinea(precio, linea.unidades, descuento) };
}

function conjuntoAMano(linea: LineaPedido): LineaPedido {
  const maximo = subtotalDeLinea(linea.precio, linea.unidades, 0);
  exigir(linea.subtotal >= 0 && linea.subtotal <= maximo);
  return linea;
}

const OFERTA_NO_VIGENTE = "Una oferta de la factura ya no está vigente. Actualiza la factura.";

/** Names the offer of a line that doesn't hold: an order may have several, and the page shows them all alike. */
function ofertaNoVigente(linea: LineaPedido, ofertas: readonly EstrategiaComercial[]): RuleFailure {
  const suyas = new Set(ofertasDeLinea(linea));
  const nombres = ofertas.flatMap(({ id = "", nombre }) => (suyas.has(id) && nombre ? [`"${nombre}"`] : []));
  if (nombres.length === 0) return new RuleFailure(OFERTA_NO_VIGENTE);
  return new RuleFailure(
    `${nombres.join(" o ")} ya no está vigente como la tiene la factura. Quítala y, si todavía se ofrece, agrégala de nuevo.`,
  );
}

interface Revision {
  acuerdo: Acuerdo;
  /** For each line the stored one that it stands for. */
  parejas: readonly (LineaPedido | null)[];
  contexto: ContextoVentas;
}

/** The lines as the engine makes them; an order that shows anything else rests on offers that don't hold. */
function preciarConOfertas(
  ventas: readonly LineaPedido[],
  conPrecioPropio: readonly LineaPedido[],
  { acuerdo, parejas, contexto }: Revision,
): VentasPreciadas {
  const { ofertas, productos, listaPrecios, venta } = contexto;
  const esDelMotor = (linea: LineaPedido) => esDeOferta(linea) || !esRegaladaOConjunto(linea);
  const propias = conPrecioPropio
    .filter(esDelMotor)
    .map((linea) => ({ ...linea, sku: productos.get(claveSku(linea.sku))?.sku ?? linea.sku }));
  const { lineas, contadas, excedidas } = aplicarOfertasAlPedido(propias, ofertasDe(ventas), ofertas, {
    ...venta,
    acuerdo,
    catalogo: [...productos].map(([sku, producto]) => ({ ...producto, sku: producto.sku ?? sku })),
    listaPrecioId: venta.cliente?.lista_precios ?? "",
    listaPrecioNombre: listaPrecios,
  });
  for (const { nombre, unidades } of excedidas) {
    throw new RuleFailure(
      `"${nombre}" ya no se ofrece. Deja las ${enCifras(unidades)} unidades que tenía el pedido, o menos.`,
    );
  }

  const porRepartir = lineas.map((hecha, posicion) => ({ hecha, contada: contadas[posicion] ?? [] }));
  const preciadas = ventas.map((linea, i) => {
    if (!esDelMotor(linea)) return { linea: conPrecioPropio[i] ?? linea, contada: [] };
    const posicion = porRepartir.findIndex(
      ({ hecha }) =>
        claveSku(hecha.sku) === claveSku(linea.sku) &&
        hecha.unidades === linea.unidades &&
        esLaMisma(hecha, linea),
    );
    const [suya] = posicion < 0 ? [] : porRepartir.splice(posicion, 1);
    if (!suya) throw ofertaNoVigente(linea, ofertas);
    return { linea: conBodega({ ...suya.hecha, sku: linea.sku }, acuerdo.lineas), contada: suya.contada };
  });
  const [sobra] = porRepartir;
  if (sobra) throw ofertaNoVigente(sobra.hecha, ofertas);
  return comoQuedan(
    preciadas.map(({ linea }) => linea),
    parejas,
    preciadas.map(({ contada }) => contada),
  );
}

function esRegaladaOConjunto(linea: LineaPedido): boolean {
  return linea.esBonificacion === true || esKit(linea);
}

function ofertasDe(lineas: readonly LineaPedido[]): string[] {
  return lineas.flatMap(ofertasDeLinea);
}
