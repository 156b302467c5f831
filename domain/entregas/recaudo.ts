import type { AbonoCartera } from "../cartera/registros";
import { cents, enCentavosJustos, sumarPesos } from "../dinero";
import {
  desglosarEntregaConRecompensa,
  type EntregaConRecompensa,
} from "../fidelizacion/beneficioFidelizacion";
import { aNumero, redondearUnidades, sumaDe } from "../numero";
import type { Pedido } from "../pedidos/pedido";
import { comoSeCobran, enProporcion, type PartePagada, repartirRegalos } from "../pedidos/reparto";
import { RuleFailure } from "../ruleFailure";
import { type ImportesRecaudo, MEDIOS_DE_RECAUDO, medioDe, porMedio } from "../tesoreria/medios";
import type { CuentaTesoreria } from "../tesoreria/registros";
import type { LineaEntrega, MetodoRecaudo, RecaudoEntrega } from "./registros";

/** As `cents`, for what people type: a missing amount is 0. */
export function redondearCentavos(valor: unknown): number {
  return cents(aNumero(valor));
}

type LineaEntregada = Pick<LineaEntrega, "cantidadEntregada">;

/** How the amount to collect comes about: the lines less what is taken off are the total, to the cent. */
export interface DesgloseCobro {
  lineas: number[];
  rebajas: { nombre: string; valor: number }[];
  /** What a reward took off, and what was paid with the credit balance. */
  recompensa: number;
  saldoFavor: number;
  /** What was to be paid with it, and stays the client's for another purchase. */
  saldoSinUsar: number;
  total: number;
  /** Where more came back than went out: what is left over for the client. The total is 0 then. */
  aFavor: number;
}

/**
 * What the client pays at the door for what was delivered. Panel and server ask this one rule: any difference
 * between them would refuse the right amount. Delivered lines pair with the order's by their position.
 */
export function desglosarCobro(pedido: Pedido, entregadas: readonly LineaEntregada[]): DesgloseCobro {
  const { valores, descuento, recompensa, neto } = valorarEntrega(pedido, entregadas);
  // A balance larger than what is left to pay isn't used up in part: it goes back to the client whole.
  const saldoFavor = aNumero(pedido.saldoFavorAplicado);
  const saldo = usaSaldoFavor(neto, saldoFavor) ? saldoFavor : 0;
  const premio = pedido.fidelizacionRecompensa?.nombre;
  return {
    lineas: enCentavosJustos(valores),
    rebajas: [
      { nombre: "Descuento", valor: descuento },
      { nombre: premio ? `Cupón: ${premio}` : "Cupón", valor: recompensa },
      { nombre: "Saldo a favor", valor: saldo },
    ].filter(({ valor }) => valor > 0),
    recompensa,
    saldoFavor: saldo,
    saldoSinUsar: saldoFavor - saldo,
    total: Math.max(0, cents(neto - saldo)),
    aFavor: Math.max(0, -cents(sumaDe(valores) - descuento)),
  };
}

export function calcularTotalACobrar(pedido: Pedido, entregadas: readonly LineaEntregada[]): number {
  return desglosarCobro(pedido, entregadas).total;
}

function usaSaldoFavor(neto: number, saldo: number): boolean {
  return saldo > 0 && neto >= saldo;
}

/**
 * What was paid for the delivered units of each line: together what was due at the door before the credit balance.
 * Units that a reward was for (a gift, the cheapest one) are a part of their own.
 */
export function partesPagadas(pedido: Pedido, entregadas: readonly LineaEntregada[]): PartePagada[][] {
  const { valores, premiados, descuento, recompensa } = valorarEntrega(pedido, entregadas);
  const cobrados = enCentavosJustos(valores).map((valor) => Math.max(0, valor));
  const descuentos = repartir(descuento, cobrados, cobrados);
  const rebajados = cobrados.map((valor, i) => valor - (descuentos[i] ?? 0));
  const premios = repartir(recompensa, premiados, rebajados);
  const partes = rebajados.map((valor, i): PartePagada[] => {
    const unidades = aNumero(entregadas[i]?.cantidadEntregada);
    const premio = premios[i] ?? 0;
    const entero = cobrados[i] ?? 0;
    const premiadas = entero > 0 ? redondearUnidades(((premiados[i] ?? 0) * unidades) / entero) : 0;
    const suyo = (valor * premiadas) / unidades;
    if (premiadas <= 0 || premiadas >= unidades || suyo < premio)
      return [{ unidades, valor: valor - premio }];
    return [
      { unidades: redondearUnidades(unidades - premiadas), valor: valor - suyo },
      { unidades: premiadas, valor: suyo - premio },
    ];
  });
  const conRegalos = repartirRegalos(comoSeCobran(pedido.items ?? [], entregadas), partes);
  const justos = enCentavosJustos(conRegalos.flat().map(({ valor }) => valor)).values();
  return conRegalos.map((deLinea) => deLinea.map((parte) => ({ ...parte, valor: justos.next().value ?? 0 })));
}

/** Shares an amount out by weight. No share passes its limit: what it leaves over goes to the others. */
function repartir(importe: number, pesos: readonly number[], topes: readonly number[]): number[] {
  const porPeso = enProporcion(importe, pesos).map((parte, i) => Math.min(parte, topes[i] ?? 0));
  const libres = topes.map((tope, i) => tope - (porPeso[i] ?? 0));
  const resto = enProporcion(importe - sumaDe(porPeso), libres);
  return porPeso.map((parte, i) => parte + (resto[i] ?? 0));
}

function valorarEntrega(pedido: Pedido, entregadas: readonly LineaEntregada[]): EntregaConRecompensa {
  const cobrado = { ...pedido, items: comoSeCobran(pedido.items ?? [], entregadas) };
  return pedido.fidelizacionRecompensa
    ? entregaConRecompensa(cobrado, entregadas)
    : entregaSinRecompensa(cobrado, entregadas);
}

/** A line is worth its share of the order line's subtotal, so that its discount counts at the door as well. */
function entregaSinRecompensa(pedido: Pedido, entregadas: readonly LineaEntregada[]): EntregaConRecompensa {
  const valores = entregadas.map(({ cantidadEntregada }, posicion) => {
    const linea = pedido.items?.[posicion];
    const unidades = aNumero(linea?.unidades) || aNumero(linea?.qty);
    const subtotal = aNumero(linea?.subtotal, Number.NaN);
    if (Number.isNaN(subtotal) || unidades === 0) return aNumero(cantidadEntregada) * aNumero(linea?.precio);
    return (subtotal * aNumero(cantidadEntregada)) / unidades;
  });
  return { valores, premiados: [], descuento: 0, recompensa: 0, neto: cents(sumaDe(valores)) };
}

function entregaConRecompensa(pedido: Pedido, entregadas: readonly LineaEntregada[]): EntregaConRecompensa {
  try {
    return desglosarEntregaConRecompensa(pedido, entregadas);
  } catch (fallo) {
    // An offer on the lines excludes the reward. The goods are at the door: they are paid without it.
    if (!(fallo instanceof RuleFailure)) throw fallo;
    return desglosarEntregaConRecompensa({ ...pedido, fidelizacionRecompensa: null }, entregadas);
  }
}

export function sumarRecaudo(importes: ImportesRecaudo): number {
  return redondearCentavos(sumaDe(MEDIOS_DE_RECAUDO.map(({ clave }) => Math.max(0, importes[clave]))));
}

/** What a record of a visit tells of each means. Older ones say it in other ways. */
export function importesDeRecaudo(recaudo: Partial<RecaudoEntrega> | undefined): ImportesRecaudo {
  return porMedio("clave", ({ metodo, clave, monto }) =>
    aNumero(
      recaudo?.[monto] ?? recaudo?.desglose?.[clave] ?? (recaudo?.metodo === metodo ? recaudo.monto : 0),
    ),
  );
}

/** The money as the record of a visit keeps it: what each means brought, and where it went. */
export function recaudoConImportes(
  importes: ImportesRecaudo,
): Omit<RecaudoEntrega, "metodo" | "banco"> & Required<Pick<RecaudoEntrega, "desglose">> {
  const recibido = porMedio("clave", ({ clave }) => Math.max(0, importes[clave]));
  return {
    monto: sumarRecaudo(recibido),
    ...porMedio("monto", ({ clave }) => recibido[clave]),
    ...porMedio("cuentaUsada", ({ clave, cuenta }) => (recibido[clave] > 0 ? cuenta : "")),
    desglose: recibido,
  };
}

/** How money was paid; null when none was although some is due. */
export function metodoDeRecaudo(
  importes: ImportesRecaudo,
  { totalACobrar, aCredito }: { totalACobrar: number; aCredito: boolean },
): MetodoRecaudo | null {
  const [usado, otro] = MEDIOS_DE_RECAUDO.filter(({ clave }) => importes[clave] > 0);
  if (usado) return otro ? "MIXTO" : usado.metodo;
  return totalACobrar === 0 || aCredito ? "NO_PAGO" : null;
}

/** What was collected at a door, as it stands after its payments were corrected or voided. */
export function recaudoEnVigor(
  recaudo: RecaudoEntrega,
  abonos: readonly Pick<AbonoCartera, "metodo" | "importe" | "banco">[],
): RecaudoEntrega {
  const importes = porMedio("clave", ({ metodo }) =>
    sumarPesos(abonos.filter((abono) => abono.metodo === metodo).map(({ importe }) => importe)),
  );
  return {
    ...recaudo,
    ...recaudoConImportes(importes),
    metodo: metodoDeRecaudo(importes, { totalACobrar: 0, aCredito: true }) ?? "NO_PAGO",
    banco: abonos.find(({ metodo }) => medioDe(metodo).pideBanco)?.banco ?? recaudo.banco,
  };
}

export const CUENTAS_RECAUDO_INACTIVAS =
  "Las cuentas generales Caja y Bancos deben estar activas para recibir los importes correspondientes.";

/** Whether the accounts exist into which these amounts go: cash into a till, all else into another one. */
export function cuentasRecibenRecaudo(
  cuentas: readonly CuentaTesoreria[],
  importes: ImportesRecaudo,
): boolean {
  const usados = MEDIOS_DE_RECAUDO.filter(({ clave }) => importes[clave] > 0);
  return usados.every((medio) =>
    cuentas.some(({ codigo, tipo }) => codigo === medio.cuenta && (tipo === "CAJA") === medio.enCaja),
  );
}

/**
 * What is wrong with the amount collected; null when it is right. On credit any part may be paid, otherwise the
 * whole. `formato` writes the amount due as its reader is used to.
 */
export function motivoRecaudoInvalido(
  recaudado: number,
  { totalACobrar, aCredito }: { totalACobrar: number; aCredito: boolean },
  formato: Pick<Intl.NumberFormat, "format">,
): string | null {
  if (aCredito) return recaudado > totalACobrar ? "El abono no puede superar el valor entregado." : null;
  return recaudado === totalACobrar ? null : `El recaudo debe sumar ${formato.format(totalACobrar)}.`;
}
