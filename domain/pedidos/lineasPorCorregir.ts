import { cents, esImporte } from "../dinero";
import { lineasDeEntrega } from "../entregas/registroEntrega";
import type { LineaEntrega } from "../entregas/registros";
import { aNumero, enCifras, parteContada } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { facturarLoEntregado } from "./entregaParcial";
import { conUnidades, esCasiLoMismo, seCorrige, valorPorPrecio } from "./lineas";
import type { LineaPedido, Pedido } from "./pedido";
import { subtotalDeLinea } from "./precios";

type Entregado = Required<Pick<Pedido, "registroEntrega">>;

export type LineaCorregida = {
  precio: number;
  /** What stayed with the client. */
  unidades: number;
};

export interface LineaPorCorregir {
  linea: LineaPedido;
  /** Older records lack it: then the line stays as it is. */
  entrega: LineaEntrega | undefined;
  /** What stayed with the client, as far as is known. */
  unidades: number;
  /** The most that can have stayed: what was invoiced before somebody said that it was less. */
  facturadas: number;
}

/** The lines of a delivered order, and after them those of which nothing stayed: who had miscounted finds them again. */
export function lineasPorCorregir({
  items = [],
  registroEntrega: registro,
  fidelizacionRecompensa,
}: Pedido): LineaPorCorregir[] {
  // Older records don't say what the reward was for the goods that are gone: it holds for what there is now.
  const soloLoQueHay = Boolean(fidelizacionRecompensa) && registro?.topeRecompensa === undefined;
  const quedaron = items.map((linea, i) => {
    const entrega = registro?.items[i];
    const unidades = aNumero(linea.unidades);
    const facturadas = soloLoQueHay ? unidades : Math.max(unidades, entrega?.facturadas ?? 0);
    return { linea, entrega, unidades, facturadas };
  });
  const quitadas = soloLoQueHay ? [] : (registro?.quitadas ?? []);
  const entregas = lineasDeEntrega({ items: quitadas });
  return [
    ...quedaron,
    ...quitadas.map((linea, i) => {
      const entrega = entregas[i] && { ...entregas[i], cantidadEntregada: 0 };
      return { linea, entrega, unidades: 0, facturadas: linea.unidades };
    }),
  ];
}

/** The order with these lines, one for each of `lineasPorCorregir`; the same order where none is another. */
export function corregirLineas<Uno extends Pedido & Entregado>(
  pedido: Uno,
  corregidas: readonly LineaCorregida[],
): Uno {
  const { items = [], registroEntrega: registro, fidelizacionRecompensa: premio, fidelizacionCupon } = pedido;
  const lineas = lineasPorCorregir(pedido);
  // An older page doesn't know those that were taken off.
  if (corregidas.length !== lineas.length && corregidas.length !== items.length) {
    throw new RuleFailure("Los productos no son los del pedido. Ábrelo de nuevo.", "invalid-argument");
  }
  const corregidos = lineas.map((una, i) => corregirLinea(una, corregidas[i]));
  if (corregidos.every((par, i) => par === lineas[i])) return pedido;
  // Lines begin again as they were sold, so that a gift is free or costs its new share. Not so where somebody has set another
  // price for what came with it, or the order has gone out again without what had come back.
  const siguen = corregidos.every(({ linea }, i) => {
    const { linea: antes, facturadas } = lineas[i] ?? {};
    return (
      !linea.comoSeVendio || (linea.precio === antes?.precio && linea.comoSeVendio.unidades === facturadas)
    );
  });
  const pares = corregidos.map(({ linea: { comoSeVendio: entera, ...linea }, ...par }) => {
    return { ...par, linea: entera && siguen ? enteraDe(linea, entera) : linea };
  });

  const visita = { ...registro, items: pares.flatMap(({ entrega }) => entrega ?? []) };
  // A reward that the client has back already takes nothing off, whatever the goods cost now. Any other counts as it was
  // agreed: also for goods that had been taken off by mistake.
  const tope = fidelizacionCupon ? (registro.topeRecompensa ?? premio?.tope ?? 0) : 0;
  const vigente = premio && { ...premio, tope };
  const conPrecios = {
    ...pedido,
    items: pares.map(({ linea }) => comoDiceSuPrecio(linea)),
    fidelizacionRecompensa: vigente,
  };
  const facturado = facturarLoEntregado(conPrecios, visita);
  if (facturado.items.length === 0) {
    throw new RuleFailure("Si el cliente no se quedó con nada, cambia el estado del pedido a Anulado.");
  }
  // What he had agreed to pay with was agreed for another order.
  const corregido = { ...pedido, ...facturado, pagoAcordado: undefined };
  return quedoTodo(corregido, corregidas, lineas) ? comoEntregaTotal(corregido) : corregido;
}

/** Whoever had counted too little at the door is corrected to all that was invoiced. */
function quedoTodo(
  { registroEntrega: { items, quitadas = [] } }: Entregado,
  corregidas: readonly LineaCorregida[],
  lineas: readonly LineaPorCorregir[],
): boolean {
  const eranMenos = corregidas.some(({ unidades }, i) => unidades > (lineas[i]?.unidades ?? unidades));
  return eranMenos && quitadas.length === 0 && items.every(({ facturadas }) => facturadas === undefined);
}

/** Only such a delivery was perfect. */
function comoEntregaTotal<Uno extends Pedido & Entregado>(pedido: Uno): Uno {
  const estadoFinal = "ENTREGADO_TOTAL";
  return {
    ...pedido,
    registroEntrega: { ...pedido.registroEntrega, estadoFinal },
    entregaInfo: { ...pedido.entregaInfo, status: estadoFinal },
  };
}

function corregirLinea(
  una: LineaPorCorregir,
  corregida: LineaCorregida | undefined,
): Pick<LineaPorCorregir, "linea" | "entrega"> {
  const { linea, entrega } = una;
  if (!corregida || !entrega || !seCorrige(linea) || !esOtra(una, corregida)) return una;
  exigirLineaPosible(una, corregida);
  const { precio, unidades } = corregida;
  // More than there is: to the cent as it was invoiced first, and not a multiple of what was rounded.
  const conTodas = unidades > linea.unidades ? conUnidades(linea, unidades) : linea;
  return { linea: conPrecio(conTodas, precio), entrega: { ...entrega, precio, cantidadEntregada: unidades } };
}

/** Of what the client doesn't have the price says nothing. */
export function esOtra({ linea, unidades }: LineaPorCorregir, corregida: LineaCorregida): boolean {
  if (corregida.unidades !== unidades) return true;
  return unidades > 0 && corregida.precio !== linea.precio;
}

function exigirLineaPosible(
  { linea, facturadas }: LineaPorCorregir,
  { precio, unidades }: LineaCorregida,
): void {
  const nombre = linea.nombre || linea.sku;
  if (precio !== linea.precio && !(esImporte(precio) && precio > 0)) {
    throw new RuleFailure(`Revisa el precio de ${nombre}.`, "invalid-argument");
  }
  const contadas = unidades === parteContada(unidades, facturadas) || unidades === linea.unidades;
  if (!contadas || unidades < 0 || unidades > facturadas) {
    throw new RuleFailure(
      `Revisa cuánto se quedó el cliente de ${nombre}: se facturaron ${enCifras(facturadas)}.`,
      "invalid-argument",
    );
  }
}

/** A line as it was sold, before a part of it or of its gift went back. What its goods had cost may have been corrected since. */
function enteraDe(
  { componentes, costoContableSnapshot: costo }: LineaPedido,
  entera: LineaPedido,
): LineaPedido {
  return {
    ...entera,
    ...(componentes && { componentes }),
    ...(costo !== undefined && { costoContableSnapshot: costo }),
  };
}

/**
 * A line with the subtotal that its price gives. After a delivery in part all subtotals were rounded together, and a line may
 * hold a cent of its neighbours': once their units are corrected, the total would be that cent off. A price with fractions of a
 * cent is a share of what several lines cost together: those subtotals stay exact, and are rounded together later.
 */
function comoDiceSuPrecio(linea: LineaPedido): LineaPedido {
  const exacto = valorPorPrecio(linea);
  const valor = linea.precio === cents(linea.precio) ? cents(exacto) : exacto;
  return esCasiLoMismo(valor, linea.subtotal) ? { ...linea, subtotal: valor } : linea;
}

function conPrecio(linea: LineaPedido, precio: number): LineaPedido {
  const descuento = aNumero(linea.descuento);
  return {
    ...linea,
    precio,
    subtotal: subtotalDeLinea(precio, linea.unidades, descuento),
    precio_unitario_final: precio * (1 - descuento / 100),
  };
}
