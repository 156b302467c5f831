import type { Cliente } from "../clientes/cliente";
import { cents, sumarPesos } from "../dinero";
import { aNumero, redondearUnidades } from "../numero";
import { ofertaDeGrupo } from "../ofertas/lineaOferta";
import { aplicarOfertas, type LineaOferta, type ResultadoOfertas } from "../ofertas/motor";
import { politicaDeEstrategia } from "../ofertas/politicas";
import type { EstrategiaComercial } from "../ofertas/registros";
import { esKit } from "../pedidos/lineas";
import type { Producto } from "../productos/producto";
import { aMilisegundosExactos, DIA_MS, diaEnBogota, momentoEnBogota } from "../tiempo";

/** What a cashier has put into a sale; prices, discounts of offers and gifts are worked out of it each time. */
export interface LineaCarritoPos {
  sku: string;
  nombre: string;
  qty: number;
  /** Of one unit, as the price list had it when the line was made. */
  precio: number;
  /** Percent, given by hand. */
  descuento: number;
}

export interface VentaPorValorar {
  lineas: readonly LineaCarritoPos[];
  /** Ids in the order in which they were chosen. */
  ofertasElegidas: readonly string[];
  ofertas: readonly EstrategiaComercial[];
  /** What the till can sell, each product with its stock in the till's warehouse as the stock at hand. */
  catalogo: readonly Producto[];
  cliente: ClienteDeVenta;
  /** The list of a counter sale; a registered client brings his own. */
  lista?: { id: string; nombre: string } | undefined;
  /** How many units of each combo or kit are sold, by the offer's id; one where it isn't named. */
  unidadesDeCombo: Readonly<Record<string, number>>;
  /** Epoch milliseconds. */
  ahora: number;
}

export interface ClienteDeVenta {
  /** Null for a sale over the counter. */
  registrado: Cliente | null;
  /** Whom the till bills counter sales to. */
  mostrador: Cliente | null;
}

/**
 * Prices a sale at a till. The screen shows the result and the server works it out again before it charges, so
 * both must come here: a client or a moment prepared otherwise would make prices differ and refuse sales.
 */
export function valorarVenta(venta: VentaPorValorar): ResultadoOfertas {
  const { lista, cliente, unidadesDeCombo, ahora } = venta;
  const listaDelCliente = cliente.registrado?.lista_precios ?? "";
  const elegidas = conjuntosAlFinal(venta.ofertasElegidas, venta.ofertas);
  const resultado = aplicarOfertas(venta.lineas.map(lineaParaMotor), elegidas, venta.ofertas, {
    catalogo: venta.catalogo,
    cliente: clienteParaMotor(cliente, ahora),
    fechaHora: ahora,
    listaPrecioId: lista?.id ?? listaDelCliente,
    listaPrecioNombre: lista?.nombre ?? listaDelCliente,
  });
  return {
    ...resultado,
    lineas: resultado.lineas.map((linea) => {
      if (!esKit(linea)) return { ...linea, subtotal: cents(linea.subtotal) };
      // The engine sees one unit: the cart holds no combos.
      const unidades = unidadesDeCombo[ofertaDeGrupo(linea)] ?? 1;
      return { ...linea, unidades, subtotal: cents(linea.precio * unidades) };
    }),
  };
}

/**
 * Combos and kits cost what they cost. Chosen before a discount on the whole sale, they would be taken for goods of that
 * offer, and the sale be held up for want of their own.
 */
function conjuntosAlFinal(
  elegidas: readonly string[],
  ofertas: readonly EstrategiaComercial[],
): readonly string[] {
  const suyas = ofertas.filter(({ id = "" }) => elegidas.includes(id));
  // Of those that stand alone the first one holds.
  if (suyas.some(({ combinable }) => combinable === false)) return elegidas;
  const conjuntos = suyas
    .filter((oferta) => politicaDeEstrategia(oferta)?.ejecucion === "FACTURA_COMBO")
    .map(({ id }) => id);
  return elegidas.toSorted((una, otra) => Number(conjuntos.includes(una)) - Number(conjuntos.includes(otra)));
}

function lineaParaMotor({ sku, nombre, qty, precio, descuento }: LineaCarritoPos): LineaOferta {
  return {
    sku,
    nombre,
    precio,
    descuento,
    unidades: qty,
    descuento_manual: descuento,
    empaque: "UNIDAD",
    subtotal: subtotalManual({ qty, precio, descuento }),
  };
}

/** A line without any offer. */
export function subtotalManual({
  qty,
  precio,
  descuento,
}: Pick<LineaCarritoPos, "qty" | "precio" | "descuento">): number {
  return cents(qty * precio * (1 - descuento / 100));
}

/**
 * The engine counts days from the moment of the last purchase, a shop counts the days of its calendar. So it gets a
 * purchase that lies whole days back, counted to noon in Bogotá.
 */
function clienteParaMotor({ registrado, mostrador }: ClienteDeVenta, ahora: number): Cliente | null {
  const cliente = registrado ?? (mostrador && sinLista(mostrador));
  const ultimaCompra = aMilisegundosExactos(cliente?.last_order_date);
  if (!cliente || ultimaCompra === 0) return cliente;
  const mediodia = momentoEnBogota(diaEnBogota(ahora), "12:00");
  const dias = Math.floor((mediodia - ultimaCompra) / DIA_MS);
  const last_order_date = new Date(ahora - dias * DIA_MS).toISOString();
  return { ...cliente, last_order_date };
}

/** Who buys over the counter pays by the list that was chosen there. */
function sinLista({ lista_precios: _lista, ...cliente }: Cliente): Cliente {
  return cliente;
}

export function totalDeVenta(lineas: readonly Pick<LineaOferta, "subtotal">[]): number {
  return sumarPesos(lineas.map(({ subtotal }) => cents(subtotal)));
}

export interface UnidadesDeSku {
  sku: string;
  /** Gifts and what lies in combos included: all that leaves the warehouse. */
  todas: number;
  /** Without gifts: what a minimum applies to. */
  vendidas: number;
}

/** How much of each product a sale takes, in the order in which they appear. */
export function unidadesPorSku(lineas: readonly LineaOferta[]): UnidadesDeSku[] {
  const porSku = new Map<string, UnidadesDeSku>();
  const sumar = (sku: string, unidades: number, regalo: boolean) => {
    const suma = porSku.get(sku) ?? { sku, todas: 0, vendidas: 0 };
    // Goods are sold by weight: 0.1 and 0.2 must not be more than the 0.3 that there are.
    suma.todas = redondearUnidades(suma.todas + unidades);
    if (!regalo) suma.vendidas = redondearUnidades(suma.vendidas + unidades);
    porSku.set(sku, suma);
  };
  for (const linea of lineas) {
    const regalo = linea.esBonificacion === true;
    if (!esKit(linea)) sumar(linea.sku, linea.unidades, regalo);
    for (const { sku, qty, cantidad } of linea.componentes ?? []) {
      sumar(sku, linea.unidades * aNumero(qty ?? cantidad), regalo);
    }
  }
  return [...porSku.values()];
}
