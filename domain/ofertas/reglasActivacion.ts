/*
 * Decides whether a cart and its client fulfil the activation rules of a strategy. Each rule goes,
 * by its folded criterion, down one of four roads: purchase goals, chosen clients, membership of a
 * list, or comparison of a figure. The last two are driven by the tables PERTENENCIAS and MEDIDAS,
 * and a criterion that no road knows makes its rule fail. The results are then joined with AND or
 * OR. Category checks share a cache of folded names that is tied to the product objects.
 */
import type { Cliente } from "../clientes/cliente";
import { aNumero, sumaDe } from "../numero";
import type { Producto } from "../productos/producto";
import { aTexto, plegarCodigo, primerPresente, primerTexto } from "../texto";
import { aMilisegundos, DIA_MS } from "../tiempo";
import { type ContextoOferta, diaDeVenta } from "./contexto";
import { comoLista, esTextoLleno, leer, leerLista, type PorLeer } from "./lectura";
import { type IndiceCatalogo, type LineaOferta, valorLinea } from "./lineaOferta";
import { esCriterioMetaCompras, evaluarMetaCompras } from "./metasCompras";
import { condicionesPedido } from "./politicas";
import type { EstrategiaComercial, ReglaActivacion } from "./registros";

type Regla = PorLeer<ReglaActivacion>;

/** Whether a cart and its client fulfil what a strategy asks. */
export function cumpleReglasActivacion(
  estrategia: EstrategiaComercial,
  lineas: readonly LineaOferta[],
  contexto: ContextoOferta,
  indice: IndiceCatalogo,
): boolean {
  const reglas = leerLista<ReglaActivacion>(estrategia.regla_activacion);
  // A strategy without rules asks nothing and passes. This must come before the OR case, because
  // `some` on an empty list gives false.
  if (reglas.length === 0) return true;
  // The strategy travels in a copy of the context, as cumpleMeta has to hand it on; the caller's
  // object stays as it was.
  const conOferta = { ...contexto, ofertaEvaluacion: estrategia };
  // On an agreed order a CLIENTE_RUTA rule counts as fulfilled without being looked at, while
  // SKU_MIN_QTY is still measured on the present lines.
  const cumple = (regla: Regla) =>
    // What was asked of the client and the day was fulfilled when the order was made.
    (contexto.esAcordada === true && !condicionesPedido.includes(plegarCodigo(regla.criterio))) ||
    evaluarReglaActivacion(regla, lineas, conOferta, indice);
  // Anything but exactly "OR", absence included, requires all the rules.
  return estrategia.operadorRegla === "OR" ? reglas.some(cumple) : reglas.every(cumple);
}

function evaluarReglaActivacion(
  regla: Regla,
  lineas: readonly LineaOferta[],
  contexto: ContextoOferta,
  indice: IndiceCatalogo,
): boolean {
  const criterio = plegarCodigo(regla.criterio);
  if (esCriterioMetaCompras(criterio)) return cumpleMeta(regla, lineas, contexto);
  if (criterio === "CLIENTE_CODIGO") return esClienteElegido(regla, contexto.cliente);

  const pertenencia = PERTENENCIAS[criterio];
  if (pertenencia) {
    // A single value is treated as a list of one. Both sides are folded before they are compared,
    // so differences such as "Tienda" and "tienda" don't matter.
    const valores = Array.isArray(regla.valor) ? regla.valor : [regla.valor];
    return valores.map(plegarCodigo).includes(plegarCodigo(pertenencia(contexto)));
  }
  // An unknown criterion and a measure that returns null end alike: the rule isn't fulfilled,
  // whatever its operator.
  const medida = MEDIDAS[criterio]?.({ lineas, contexto, indice, valor: regla.valor });
  if (!medida) return false;
  return compararCriterio(medida.valor, regla.operador ?? ">=", medida.meta);
}

/**
 * Any operator other than "<=" and "=" compares as ">=". With 12 units against 10, ">=" holds
 * while "=" and "<=" fail.
 */
function compararCriterio(valor: unknown, operador: unknown, meta: unknown): boolean {
  if (operador === "<=") return aNumero(valor) <= aNumero(meta);
  if (operador === "=") return aNumero(valor) === aNumero(meta);
  return aNumero(valor) >= aNumero(meta);
}

/** The purchase that is being made stands beside the earlier ones as an invoice. */
function cumpleMeta(regla: Regla, lineas: readonly LineaOferta[], contexto: ContextoOferta): boolean {
  const fecha = diaDeVenta(contexto);
  // Cart lines are given `qty` and `subtotal` beside their own fields, so that they can be read
  // like the lines of a stored purchase.
  const items = lineas.map((linea) => ({ ...linea, qty: linea.unidades, subtotal: valorLinea(linea) }));
  const actual = {
    id: "CARRITO-ACTUAL",
    fecha,
    estado: "FACTURADO",
    total: sumaDe(lineas.map(valorLinea)),
    items,
  };
  // An empty cart is left out, so that it doesn't go in as a purchase of 0 pesos; the history then
  // decides alone.
  return evaluarMetaCompras(regla, {
    pedidos: contexto.historialComprasCliente,
    fecha,
    oferta: contexto.ofertaEvaluacion,
    ...(lineas.length > 0 ? { actual } : {}),
  }).cumple;
}

/**
 * Codes are trimmed but not folded, so "a1" doesn't match "A1". The operator must be "="
 * explicitly: the ">=" default of the compared figures doesn't reach this road. A client without a
 * code is not chosen.
 */
function esClienteElegido({ operador, valor }: Regla, cliente: Cliente | null | undefined): boolean {
  const codigo = aTexto(cliente?.codigo).trim();
  const elegidos = comoLista(valor).filter(esTextoLleno);
  return codigo !== "" && operador === "=" && elegidos.some((elegido) => elegido.trim() === codigo);
}

/**
 * Sunday comes first because getUTCDay counts from 0 for Sunday; the order can't change.
 */
const DIAS = ["DOMINGO", "LUNES", "MARTES", "MIERCOLES", "JUEVES", "VIERNES", "SABADO"];

/** Rules that name a list of values: what must be among them. */
const PERTENENCIAS: { readonly [criterio: string]: ((contexto: ContextoOferta) => unknown) | undefined } = {
  CLIENTE_SEGMENTO: ({ cliente }) => cliente?.segmento,
  CLIENTE_CANAL: ({ cliente }) => cliente?.canal,
  CLIENTE_RUTA: ({ cliente }) => cliente?.ruta,
  CLIENTE_CIUDAD: ({ cliente }) => cliente?.ciudad,
  CLIENTE_ZONA: ({ cliente }) => cliente?.zona,
  // The client's own list goes before the one in the context, and there the id goes before the
  // name.
  CLIENTE_LISTA_PRECIO: ({ cliente, listaPrecioId, listaPrecioNombre }) =>
    cliente?.lista_precios || listaPrecioId || listaPrecioNombre,
  CONDICION_PAGO: ({ cliente }) => cliente?.forma_de_pago_id,
  // Read in UTC because JavaScript takes a date without an hour as midnight UTC; the local weekday
  // would be the day before in zones west of it.
  DIA_SEMANA: (contexto) => DIAS[new Date(diaDeVenta(contexto)).getUTCDay()],
};

interface Pregunta {
  lineas: readonly LineaOferta[];
  contexto: ContextoOferta;
  indice: IndiceCatalogo;
  /** What the rule asks for. */
  valor: unknown;
}

/** A figure and what it must reach; none when there is nothing to measure. */
type Medir = (pregunta: Pregunta) => { valor: unknown; meta: unknown } | null;

/** Rules that compare a figure. */
const MEDIDAS: { readonly [criterio: string]: Medir | undefined } = {
  PEDIDO_MIN_VAL: ({ lineas, valor }) => ({ valor: sumaDe(lineas.map(valorLinea)), meta: valor }),
  // Counts different products, not lines: three lines with two skus between them measure 2.
  PEDIDO_MIN_ITEMS: ({ lineas, valor }) => ({
    valor: new Set(lineas.map(({ sku }) => sku)).size,
    meta: valor,
  }),
  PEDIDO_MIN_UNIDADES: ({ lineas, valor }) => ({ valor: sumaDe(lineas.map(unidadesDe)), meta: valor }),
  PEDIDO_MIN_CATEGORIAS: ({ lineas, indice, valor }) => {
    // Products that the index doesn't know contribute no category.
    const productos = lineas.flatMap(({ sku }) => indice.get(sku) ?? []);
    const categorias = new Set(productos.map((producto) => categoriasPlegadas(producto)[0]));
    // Products whose category name folds to nothing would otherwise count together as one category
    // more.
    categorias.delete("");
    return { valor: categorias.size, meta: valor };
  },
  // Units are added over all lines of the sku: lines of 4 and 3 measure 7. The rule's sku is
  // trimmed and must then equal that of the line exactly; a blank one gives nothing to measure.
  SKU_MIN_QTY: ({ lineas, valor }) => {
    const { sku: pedido, cantidad } = leer<{ sku: string; cantidad: number }>(valor);
    const sku = aTexto(pedido).trim();
    if (sku === "") return null;
    return {
      valor: sumaDe(lineas.filter((linea) => linea.sku === sku).map(unidadesDe)),
      meta: cantidad,
    };
  },
  CATEGORIA_MIN_QTY: (pregunta) => {
    // Null means that the rule names no category, and it fails. An empty array is truthy, so a
    // named category that is absent from the cart measures 0 and is still compared.
    const lineas = lineasDeCategoria(pregunta);
    return (
      lineas && {
        valor: sumaDe(lineas.map(unidadesDe)),
        meta: leer<{ cantidad: number }>(pregunta.valor).cantidad,
      }
    );
  },
  CATEGORIA_MIN_MONTO: (pregunta) => {
    const lineas = lineasDeCategoria(pregunta);
    const { monto, cantidad } = leer<{ monto: number; cantidad: number }>(pregunta.valor);
    // The amount may stand in `cantidad`; it is used where `monto` is absent or 0.
    return lineas && { valor: sumaDe(lineas.map(valorLinea)), meta: monto || cantidad };
  },
  CLIENTE_INACTIVO: ({ contexto, valor }) => diasDesde(contexto.cliente?.last_order_date, contexto, valor),
  CLIENTE_NUEVO: ({ contexto, valor }) => diasDesde(contexto.cliente?.createdAt, contexto, valor),
  // The context's count wins even when it is 0; the client's own is read just where the context
  // has none.
  CLIENTE_NUM_FACTURAS: ({ contexto, valor }) => ({
    valor: contexto.numeroFacturasCliente ?? contexto.cliente?.numeroFacturas,
    meta: valor,
  }),
  CLIENTE_TICKET_PROMEDIO: ({ contexto, valor }) => ({
    valor: primerPresente(contexto.cliente, ["ticket_promedio", "ticket_medio"]),
    meta: valor,
  }),
  CLIENTE_ULTIMA_COMPRA_MONTO: ({ contexto, valor }) => ({
    valor: contexto.cliente?.last_order_total,
    meta: valor,
  }),
};

function unidadesDe({ unidades }: LineaOferta): number {
  return aNumero(unidades);
}

function lineasDeCategoria({ lineas, indice, valor }: Pregunta): LineaOferta[] | null {
  const categoria = primerTexto(leer(valor), ["categoriaId", "categoria"]);
  return categoria === "" ? null : lineas.filter(({ sku }) => productoEnCategoria(sku, categoria, indice));
}

/** Whether a product is of a category, which people name by its id or its name. */
export function productoEnCategoria(sku: string, categoria: string, indice: IndiceCatalogo): boolean {
  const producto = indice.get(sku);
  return producto !== undefined && categoriasPlegadas(producto).includes(plegarCodigo(categoria));
}

/**
 * Keyed by the object itself, so entries go when the product is no longer held. A product whose
 * category is changed in place would keep its old folded names: put a new object in its stead.
 */
const plegadas = new WeakMap<Producto, readonly [nombre: string, id: string]>();

/** Every offer asks for them with every key that is pressed, and folding costs more than all the rest. */
function categoriasPlegadas(producto: Producto): readonly [nombre: string, id: string] {
  const conocidas = plegadas.get(producto);
  if (conocidas) return conocidas;
  const categorias = [plegarCodigo(producto.categoria), plegarCodigo(producto.categoria_id)] as const;
  plegadas.set(producto, categorias);
  return categorias;
}

function diasDesde(fecha: unknown, { fechaHora }: ContextoOferta, valor: unknown): ReturnType<Medir> {
  const dias = diasCompletosDesde(fecha, fechaHora);
  // The days asked for may come as { dias: 30 } or as a plain 30. A client without the date has no
  // measure, so the rule fails even with "<=".
  return dias === null ? null : { valor: dias, meta: leer<{ dias: number }>(valor).dias ?? valor };
}

/** Whole days since a stored moment; null when there is none. */
export function diasCompletosDesde(fecha: unknown, fechaHora: number): number | null {
  const desde = aMilisegundos(fecha);
  // Rounded down: 36 hours are 1 day. A moment 12 hours ahead gives -1, not 0.
  return desde === 0 ? null : Math.floor((fechaHora - desde) / DIA_MS);
}
