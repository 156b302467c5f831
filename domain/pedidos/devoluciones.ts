import { cents, enPesosJustos, importeDeFactura, sumarPesos } from "../dinero";
import { calcularTotalACobrar, partesPagadas } from "../entregas/recaudo";
import { aNumero, redondearUnidades, sumaDe } from "../numero";
import { claveSku } from "../productos/producto";
import { aMilisegundos } from "../tiempo";
import { liberaDinero, tieneResultadoDeVisita } from "./cambios";
import { significadoDe } from "./estados";
import { claseDeLinea, conUnidades } from "./lineas";
import { loQueSale, sigueTodo, sumarMercancia } from "./mercancia";
import type { LineaPedido, Pedido } from "./pedido";
import { repartirConjunto } from "./reparto";

/**
 * What a client holds of an order, and what he paid for it. Money, stock, debts and points follow it when something
 * comes back: every unit once, and for what was paid for it.
 */

/** Units of a product that the client holds, bought at one price. */
export interface Lote {
  sku: string;
  unidades: number;
  /** Paid for one unit at the door: of what came in a combo, or free with something else, its share. */
  precio: number;
}

/** Whether the order has been at its client's: what it left there and took along is certain. */
export function haLlegado({ estado, registroEntrega }: Pedido): boolean {
  // Older records have other words for what was delivered.
  const mercancia = significadoDe(estado)?.mercancia ?? "CLIENTE";
  // Of a part that nobody has counted there is nothing to take back.
  return mercancia === "CLIENTE" || (mercancia === "EN PARTE" && registroEntrega !== undefined);
}

/** Whether the order is still to be delivered; one that is void will never be. */
export function estaPorLlegar(pedido: Pedido): boolean {
  const vendido = significadoDe(pedido.estado)?.venta !== "DEVOLUCION";
  return vendido && !haLlegado(pedido) && !liberaDinero(pedido.estado);
}

/** Whether what an order brings back is here: until its visit the client still has it, and may sell or keep it. */
export function haVuelto(pedido: Pedido): boolean {
  return !liberaDinero(pedido.estado) && !estaPorLlegar(pedido);
}

/** The units of each line that changed hands: as a visit recorded them, else all that a till or the office delivered. */
function entregadas(pedido: Pedido): { cantidadEntregada: number }[] {
  const { estado, items = [], registroEntrega: registro } = pedido;
  const llego = haLlegado(pedido);
  return items.map(({ unidades }, posicion) => {
    if (!llego) return { cantidadEntregada: 0 };
    if (!registro || !tieneResultadoDeVisita(estado)) return { cantidadEntregada: aNumero(unidades) };
    return { cantidadEntregada: aNumero(registro.items[posicion]?.cantidadEntregada) };
  });
}

/** What the client holds of an order after the documents that refer to it: returns take away, exchanges replace. */
export function lotesDePedido(origen: Pedido, documentos: readonly Pedido[]): Lote[] {
  const { quedan, devueltas } = descontarVueltas(origen, documentos);
  const valen = sumaDe(quedan.map(({ unidades, precio }) => unidades * precio));
  const queda = Math.max(0, valorPorDevolver(origen, documentos));
  // Each return may have been rounded up by a cent.
  if (valen <= queda + 0.01 * (devueltas.length + 1)) return quedan;
  // More was given back for the rest: by whoever sets prices, or by other shares, before somebody put a cost right.
  return quedan.map((lote) => ({ ...lote, precio: (lote.precio * queda) / valen }));
}

/** Whether the client has given back all that an order had left with him. */
export function volvioTodo(origen: Pedido, documentos: readonly Pedido[]): boolean {
  return lotesVendidos(origen).length > 0 && lotesDePedido(origen, documentos).length === 0;
}

/** What the delivery of an order brought in, less what was given back for it already. */
export function valorPorDevolver(origen: Pedido, documentos: readonly Pedido[]): number {
  const recibidas = entregadas(origen);
  const partes = partesPagadas(origen, recibidas);
  const vendido = (origen.items ?? []).flatMap((linea, i) => {
    if (claseDeLinea(linea) !== "venta") return [];
    const corregido = (recibidas[i]?.cantidadEntregada ?? 0) < 0 ? -Math.abs(linea.subtotal) : 0;
    return [corregido, ...(partes[i] ?? []).map(({ valor }) => valor)];
  });
  const lineas = documentos.flatMap(vueltasDe).map(({ linea }) => linea);
  return sumarPesos([...vendido, -valorDevuelto(lineas)]);
}

/** What the returns among these lines give back. */
export function valorDevuelto(lineas: readonly LineaPedido[]): number {
  const devoluciones = lineas.filter((linea) => claseDeLinea(linea) === "devolucion");
  return sumarPesos(devoluciones.map(({ subtotal }) => Math.abs(aNumero(subtotal))));
}

/**
 * What an order sells: the order without what comes back or is exchanged with it, with the total that the rest costs. Goods
 * that the client brings pay for new ones as his money does: what he buys is worth no less for it.
 */
export function loQueVende(pedido: Pedido): Pedido {
  const { totalAntesSaldo: _neto, saldoFavorAplicado: _saldo, ...resto } = pedido;
  const { items = [], registroEntrega: registro } = resto;
  const vendidas = items.map((linea) => claseDeLinea(linea) === "venta");
  if (!vendidas.includes(false)) return pedido;
  return {
    ...resto,
    items: items.filter((_, i) => vendidas[i]),
    total: sumarPesos([importeDeFactura(pedido), valorDevuelto(items)]),
    ...(registro && {
      registroEntrega: { ...registro, items: registro.items.filter((_, i) => vendidas[i]) },
    }),
  };
}

/** Units that came back of an order without having been in it: none, as long as nothing went wrong. */
export function devueltoSinVender(origen: Pedido, documentos: readonly Pedido[]): number {
  return descontarVueltas(origen, documentos).faltan;
}

/** Whether a change leaves the client with less of an order. */
export function dejaMenos(antes: Pedido, despues: Pedido): boolean {
  return !sigueTodo(sumarMercancia(lotesVendidos(despues)), sumarMercancia(lotesVendidos(antes)));
}

/**
 * What is still missing of a cash order that was delivered for less money than was due, after what came back of it has
 * made up for a part. On credit it is the invoice that says what is owed.
 */
export function faltaPorPagar(pedido: Pedido, documentos: readonly Pedido[]): number {
  const { registroEntrega: registro, creditoUsar } = pedido;
  if (!registro || creditoUsar === true || !haLlegado(pedido)) return 0;
  const cubierto = documentos.map(({ sobranteAbonado }) => -aNumero(sobranteAbonado?.deuda));
  const cobrado = -aNumero(registro.recaudo.monto);
  return Math.max(0, sumarPesos([calcularTotalACobrar(pedido, registro.items), cobrado, ...cubierto]));
}

/** What an order leaves to its client's credit: once it was delivered what was booked, until then what its lines say. */
export function quedaAFavor(pedido: Pedido): number {
  const { deuda = 0, saldo = 0 } = pedido.sobranteAbonado ?? {};
  return estaPorLlegar(pedido) ? Math.max(0, -aNumero(pedido.total)) : sumarPesos([deuda, saldo]);
}

/**
 * A returned line whose goods had cost the client another amount before their order changed: null where there is none. Not
 * only their price says that: a reward is shared out among all that he keeps.
 */
export function devueltoAOtroValor(
  antes: Pedido,
  despues: Pedido,
  documentos: readonly Pedido[],
): LineaPedido | null {
  const [habia, hay] = [descontarVueltas(antes, documentos), descontarVueltas(despues, documentos)];
  // Of goods that the client never had nobody can tell the price.
  if (hay.faltan > habia.faltan) return null;
  const cambiada = habia.devueltas.find(
    ({ valor }, i) => Math.abs(valor - (hay.devueltas[i]?.valor ?? 0)) >= 1,
  );
  return cambiada?.linea ?? null;
}

interface LineaQueVuelve {
  linea: LineaPedido;
  /** It has come already, and what goes out in an exchange is at the client's. */
  llego: boolean;
}

/** What a document brings back: until its visit all that it wants to, then what it did. */
export function vueltasDe(documento: Pedido): LineaQueVuelve[] {
  if (liberaDinero(documento.estado)) return [];
  const llego = haLlegado(documento);
  const recibidas = entregadas(documento);
  return (documento.items ?? []).flatMap((linea, i) => {
    const unidades = llego
      ? Math.abs(recibidas[i]?.cantidadEntregada ?? 0)
      : Math.abs(aNumero(linea.unidades));
    const vuelve = claseDeLinea(linea) !== "venta" && unidades > 0;
    return vuelve
      ? [{ linea: conUnidades({ ...linea, unidades: Math.abs(linea.unidades) }, unidades), llego }]
      : [];
  });
}

interface Descontado extends Pick<Vuelta, "quedan" | "faltan"> {
  /** The lines for which the client got money back, with what he had paid for their goods. */
  devueltas: { linea: LineaPedido; valor: number }[];
}

function descontarVueltas(origen: Pedido, documentos: readonly Pedido[]): Descontado {
  const vueltas = documentos
    .toSorted((uno, otro) => aMilisegundos(uno.createdAt) - aMilisegundos(otro.createdAt))
    .flatMap(vueltasDe);
  let quedan = lotesVendidos(origen);
  let faltan = 0;
  const devueltas: Descontado["devueltas"] = [];
  for (const { linea, llego } of vueltas) {
    const vuelta = devolverLinea(quedan, linea);
    if (claseDeLinea(linea) === "devolucion") devueltas.push({ linea, valor: vuelta.valor });
    const { sku, unidades } = linea;
    // What the client got instead was paid for with what he brought.
    const precio = vuelta.valor / unidades;
    const entregado =
      llego && claseDeLinea(linea) === "cambio" ? [{ sku: claveSku(sku), unidades, precio }] : [];
    quedan = [...vuelta.quedan, ...entregado];
    faltan = redondearUnidades(faltan + vuelta.faltan);
  }
  return { quedan, faltan, devueltas };
}

function lotesVendidos(pedido: Pedido): Lote[] {
  if (!haLlegado(pedido)) return [];
  const recibidas = entregadas(pedido);
  const partes = partesPagadas(pedido, recibidas);
  const ventas = (pedido.items ?? []).flatMap((linea, i) => {
    const unidades = recibidas[i]?.cantidadEntregada ?? 0;
    return claseDeLinea(linea) === "venta" ? [{ linea, unidades, pagadas: partes[i] ?? [] }] : [];
  });
  const vendidos = ventas.flatMap(({ linea, unidades, pagadas }): Lote[] => {
    if (unidades <= 0) return [];
    return pagadas.flatMap((pagada) => {
      // Older kits may not say how many of a product they hold.
      const partes = loQueSale({ ...linea, unidades: pagada.unidades }).filter((parte) => parte.unidades > 0);
      const valores = enPesosJustos(repartirConjunto(pagada.valor, partes));
      return partes.map(({ sku, unidades: suyas }, i) => ({
        sku,
        unidades: redondearUnidades(suyas),
        precio: (valores[i] ?? 0) / suyas,
      }));
    });
  });
  // The office may correct an invoice with units below zero.
  return ventas
    .filter(({ unidades }) => unidades < 0)
    .flatMap(({ linea, unidades }) =>
      loQueSale({ ...linea, unidades: -unidades }).map((suyas) => ({ ...suyas, precio: precioNeto(linea) })),
    )
    .reduce((lotes, { sku, unidades, precio }) => sacar(lotes, sku, unidades, precio).quedan, vendidos);
}

export interface Vuelta {
  quedan: Lote[];
  /** What was paid for what comes back. */
  valor: number;
  /** Units that the client never had, or has given back already. */
  faltan: number;
}

/** What a line brings back of these units; a line that sells brings nothing. */
export function devolverLinea(lotes: readonly Lote[], linea: LineaPedido): Vuelta {
  const { cambioRecibido: recibido } = linea;
  switch (claseDeLinea(linea)) {
    case "devolucion":
      return sacar(lotes, linea.sku, Math.abs(aNumero(linea.unidades)), precioNeto(linea));
    case "cambio":
      return recibido
        ? sacar(lotes, recibido.sku, aNumero(recibido.unidades))
        : { quedan: [...lotes], valor: 0, faltan: 0 };
    case "venta":
      return { quedan: [...lotes], valor: 0, faltan: 0 };
  }
}

/** What one unit costs or gives back, less its discount. */
export function precioNeto({ precio, descuento }: LineaPedido): number {
  return Math.abs(aNumero(precio)) * (1 - aNumero(descuento) / 100);
}

/** Takes units out of what the client holds: first those that cost most nearly what is named, or else the cheapest. */
function sacar(lotes: readonly Lote[], deSku: string, cuantas: number, precioNombrado = 0): Vuelta {
  const sku = claveSku(deSku);
  const distancia = ({ precio }: Lote) => Math.abs(precio - precioNombrado);
  const quedan: Lote[] = [];
  let faltan = cuantas;
  let valor = 0;
  for (const lote of lotes.toSorted((uno, otro) => distancia(uno) - distancia(otro))) {
    const salen = lote.sku === sku ? Math.min(lote.unidades, faltan) : 0;
    if (salen === 0) {
      quedan.push(lote);
      continue;
    }
    // To the cent, so that all parts of a lot are together worth what was paid for it.
    const suyo = cents(salen * lote.precio);
    valor += suyo;
    faltan = redondearUnidades(faltan - salen);
    const unidades = redondearUnidades(lote.unidades - salen);
    const precio = (lote.precio * lote.unidades - suyo) / unidades;
    if (unidades > 0) quedan.push({ ...lote, unidades, precio });
  }
  return { quedan, valor, faltan };
}
