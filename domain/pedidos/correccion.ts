import { type DiferenciaEnCuenta, diferenciasPorCuenta } from "../cartera/dineroRecibido";
import { CLIENTE_DE_MOSTRADOR } from "../clientes/cliente";
import { formatCopExacto, sumarPesos } from "../dinero";
import {
  type DesgloseCobro,
  desglosarCobro,
  importesDeRecaudo,
  metodoDeRecaudo,
  motivoRecaudoInvalido,
  recaudoConImportes,
  sumarRecaudo,
} from "../entregas/recaudo";
import type { MovimientoDeProducto } from "../inventario/movimiento";
import { aNumero, enCifras } from "../numero";
import { claveSku } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import {
  type ImportesRecaudo,
  MEDIOS_DE_RECAUDO,
  type MedioDeRecaudo,
  SIN_RECAUDO,
} from "../tesoreria/medios";
import { motivoParaNoEditar } from "./cambios";
import { significadoDe } from "./estados";
import { inventarioFueraDePedido, inventarioYaFuera, movimientoDeInventario } from "./inventarioFuera";
import { seCorrige } from "./lineas";
import { corregirLineas, esOtra, type LineaCorregida, lineasPorCorregir } from "./lineasPorCorregir";
import type { Pedido } from "./pedido";

/**
 * A delivered order is put right where it is: what it cost, how much of it stayed, and how it was paid. Its visit, its
 * route and its day remain, and only the differences are booked: whatever has happened to it since stands.
 */
export type Correccion = {
  /** One for each of `lineasPorCorregir`. Lines that aren't plainly sold stay as they are. */
  lineas: readonly LineaCorregida[];
  /** How it was paid at the door. What a client on credit paid later is corrected in the receivables. */
  recaudo: Record<MedioDeRecaudo["monto"], number> & { banco?: string };
  /** The client owes what he hasn't paid. Without it one on credit has paid as it is noted: older pages don't ask. */
  quedaDebiendo: boolean;
  motivo: string;
};

export const MOTIVO_MAXIMO = 500;

type Entregado = Required<Pick<Pedido, "registroEntrega">>;

export interface EntregaCorregida<Uno extends Pedido = Pedido> {
  pedido: Uno & Entregado;
  /** What was due at the door, and what is by now. */
  antes: DesgloseCobro;
  despues: DesgloseCobro;
  dinero: readonly DiferenciaEnCuenta[];
  /** Where the transfer had gone, if it was noted under another bank. */
  banco?: string;
  /** What the client owes for it; absent where that hasn't changed. */
  debe?: number;
  /** What comes back into stock, or below 0 leaves it. */
  mercancia: readonly MovimientoDeProducto[];
  /** Products that cost something else now. */
  conOtroPrecio: ReadonlySet<string>;
}

/** Why an order can't be corrected where it is; empty where it can. */
export function motivoParaNoCorregir(pedido: Pedido): string {
  if (pedido.puntoVenta) return motivoParaNoEditar(pedido);
  switch (significadoDe(pedido.estado)?.mercancia) {
    case "CLIENTE":
      return pedido.registroEntrega ? "" : "Este pedido no tiene el registro de su entrega.";
    case "EN PARTE":
      return "Aprueba primero la entrega parcial: cambia su estado a Entregado.";
    default:
      return "Solo se corrige un pedido que ya se entregó.";
  }
}

/** Works out a correction with all that is booked for it. Refuses one that can't be right, or that changes nothing. */
export function corregirEntrega<Uno extends Pedido>(
  pedido: Uno,
  correccion: Omit<Correccion, "motivo">,
): EntregaCorregida<Uno> {
  const { registroEntrega: registro } = pedido;
  const motivo = motivoParaNoCorregir(pedido);
  if (motivo || !registro) throw new RuleFailure(motivo);
  const entregado = { ...pedido, registroEntrega: registro };

  const antes = desglosarCobro(pedido, registro.items);
  const conLineas = corregirLineas(entregado, correccion.lineas);
  const despues = desglosarCobro(conLineas, conLineas.registroEntrega.items);
  const pagado = corregirPago(conLineas, despues.total, correccion);
  const dinero = diferenciasPorCuenta(recibidos(registro.recaudo), recibidos(pagado.registroEntrega.recaudo));
  const banco = bancoDe(pagado);
  const otroBanco = bancoDe(pedido) !== "" && banco !== "" && banco !== bancoDe(pedido);
  const mismoPago = dinero.length === 0 && !otroBanco && pagado.creditoUsar === pedido.creditoUsar;
  if (conLineas === entregado && mismoPago) throw new RuleFailure("No has corregido nada.");
  const debe = loQueDebe(pedido, pagado, { antes: antes.total, despues: despues.total });
  return {
    pedido: pagado,
    antes,
    despues,
    dinero,
    ...(otroBanco && { banco }),
    ...(debe === undefined ? {} : { debe }),
    mercancia: movimientoDeInventario(inventarioYaFuera(pedido), inventarioFueraDePedido(pagado)),
    conOtroPrecio: new Set(
      lineasPorCorregir(pedido).flatMap((una, i) => {
        const { linea } = una;
        const corregida = correccion.lineas[i];
        const otroPrecio = corregida && esOtra(una, corregida) && corregida.precio !== linea.precio;
        return otroPrecio && seCorrige(linea) ? [claveSku(linea.sku)] : [];
      }),
    ),
  };
}

/** What is due for an order with these lines: whoever corrects it says how that was paid. */
export function porCobrarCorregido(pedido: Pedido, lineas: readonly LineaCorregida[]): number {
  const { registroEntrega } = pedido;
  if (!registroEntrega) throw new RuleFailure(motivoParaNoCorregir(pedido));
  const corregido = corregirLineas({ ...pedido, registroEntrega }, lineas);
  return desglosarCobro(corregido, corregido.registroEntrega.items).total;
}

/**
 * The payment that the dialog proposes: as it was recorded; where that was by one means only, all that is due by this one
 * (`porCobrar`, null where nobody can tell). Who is now to owe an order that was for cash has paid nothing of it.
 */
export function pagoPropuesto(
  { registroEntrega, creditoUsar }: Pedido,
  { porCobrar, quedaDebiendo }: { porCobrar: number | null; quedaDebiendo: boolean },
): ImportesRecaudo {
  if (!registroEntrega || (quedaDebiendo && creditoUsar !== true)) return SIN_RECAUDO;
  const pagado = importesDeRecaudo(registroEntrega.recaudo);
  const usados = MEDIOS_DE_RECAUDO.filter(({ clave }) => pagado[clave] > 0);
  const [unico = MEDIOS_DE_RECAUDO[0]] = usados;
  return quedaDebiendo || porCobrar === null || usados.length > 1
    ? pagado
    : { ...SIN_RECAUDO, [unico.clave]: porCobrar };
}

/** What the client paid, and whether he owes the rest. */
function corregirPago<Uno extends Pedido & Entregado>(
  pedido: Uno,
  porCobrar: number,
  { recaudo, quedaDebiendo }: Pick<Correccion, "recaudo" | "quedaDebiendo">,
): Uno {
  const aCredito = pedido.creditoUsar === true;
  if (aCredito && !quedaDebiendo) return pedido;
  const importes = importesDeRecaudo(recaudo);
  const recibido = sumarRecaudo(importes);
  const debe = aCredito || (quedaDebiendo && recibido < porCobrar);
  if (debe && pedido.clienteId === CLIENTE_DE_MOSTRADOR) {
    throw new RuleFailure("Este pedido no tiene el nombre de su cliente: nadie puede quedar debiéndolo.");
  }
  const acuerdo = { totalACobrar: porCobrar, aCredito: debe };
  const motivo = motivoRecaudoInvalido(recibido, acuerdo, { format: formatCopExacto });
  if (motivo) throw new RuleFailure(motivo);
  const { registroEntrega: registro } = pedido;
  return {
    ...pedido,
    ...(debe && { creditoUsar: true }),
    registroEntrega: {
      ...registro,
      ...(debe && !aCredito && { quedoDebiendo: true as const }),
      recaudo: {
        ...registro.recaudo,
        ...recaudoConImportes(importes),
        metodo: metodoDeRecaudo(importes, { totalACobrar: 0, aCredito: true }) ?? "NO_PAGO",
        banco: recaudo.banco || registro.recaudo.banco,
      },
    },
  };
}

/** Of a transfer; empty where there was none. */
function bancoDe({ registroEntrega: registro }: Pedido): string {
  const importes = importesDeRecaudo(registro?.recaudo);
  const conBanco = MEDIOS_DE_RECAUDO.some(({ clave, pideBanco }) => pideBanco && importes[clave] > 0);
  return conBanco ? (registro?.recaudo.banco ?? "") : "";
}

function recibidos(recaudo: Entregado["registroEntrega"]["recaudo"]) {
  const importes = importesDeRecaudo(recaudo);
  return MEDIOS_DE_RECAUDO.map(({ metodo, clave }) => ({ metodo, importe: importes[clave] }));
}

/** An invoice changes by what is due or was paid otherwise: what came back may have lowered it already. */
function loQueDebe(
  pedido: Pedido,
  corregido: Pedido & Entregado,
  porCobrar: { antes: number; despues: number },
): number | undefined {
  if (corregido.creditoUsar !== true) return undefined;
  if (pedido.creditoUsar !== true) {
    return sumarPesos([porCobrar.despues, -corregido.registroEntrega.recaudo.monto]);
  }
  const [pagaba, paga] = [pedido, corregido].map(pagadoAlRecibir);
  if (porCobrar.despues === porCobrar.antes && paga === pagaba) return undefined;
  const debia = aNumero(pedido.creditoSaldoPendiente);
  const debe = sumarPesos([debia, porCobrar.despues, -porCobrar.antes, pagaba ?? 0, -(paga ?? 0)]);
  if (debe < 0) throw new RuleFailure(YA_PAGO);
  return debe;
}

function pagadoAlRecibir({ registroEntrega }: Pedido): number {
  return sumarRecaudo(importesDeRecaudo(registroEntrega?.recaudo));
}

export const YA_PAGO =
  "El cliente ya pagó o devolvió más de lo que quedaría por cobrar. Si le devuelves dinero, corrige antes su abono en Cartera. " +
  "Si lo deja para otra compra, no cambies el precio: regístrale un saldo a favor.";

/**
 * Whether a lower price takes money out that its client had paid: somebody has to hand it to him. Who owes the order had
 * never paid it.
 */
export function devuelveDinero({ dinero, conOtroPrecio, debe }: EntregaCorregida): boolean {
  return debe === undefined && conOtroPrecio.size > 0 && sumarPesos(dinero.map(({ importe }) => importe)) < 0;
}

/** All that a correction books, a sentence each: whoever makes it reads them before, and the client's log keeps them. */
export function loQueSeAsienta(pedido: Pedido, corregida: EntregaCorregida): string[] {
  const { antes, despues, dinero, banco, debe, mercancia } = corregida;
  const lineas = lineasPorCorregir(pedido).map(({ linea }) => linea);
  const productos = lineas.flatMap((linea) => [...(linea.componentes ?? []), linea]);
  const nombres = new Map(productos.map(({ sku, nombre }) => [claveSku(sku), nombre || sku]));
  const frases = dinero.map(({ cuenta, importe }) => `${nombreDeCuenta(cuenta)}: ${conSigno(importe)}`);
  if (banco) frases.push(`La transferencia fue a ${banco}`);
  if (debe !== undefined) {
    frases.push(debe > 0 ? `El cliente debe ${formatCopExacto(debe)}` : "El cliente no debe nada");
  }
  const recompensa = aNumero(pedido.descuentoFidelizacion);
  if (pedido.fidelizacionCupon && despues.recompensa === 0) {
    frases.push(`El cliente recupera su recompensa de ${formatCopExacto(recompensa)}`);
  }
  const saldo = aNumero(pedido.saldoFavorAplicado);
  if (saldo > 0 && despues.saldoFavor === 0) {
    frases.push(`Vuelven ${formatCopExacto(saldo)} al saldo a favor del cliente`);
  }
  if (despues.aFavor !== antes.aFavor) {
    frases.push(
      `Lo que devolvió le deja ${formatCopExacto(despues.aFavor)}, no ${formatCopExacto(antes.aFavor)}`,
    );
  }
  for (const { sku, unidades } of mercancia) {
    const hacia = unidades > 0 ? "Vuelven al" : "Salen del";
    frases.push(`${hacia} inventario ${enCifras(Math.abs(unidades))} de ${nombres.get(sku) ?? sku}`);
  }
  return frases;
}

function nombreDeCuenta(codigo: string): string {
  return MEDIOS_DE_RECAUDO.find(({ cuenta }) => cuenta === codigo)?.nombreDeLaCuenta ?? codigo;
}

function conSigno(importe: number): string {
  return `${importe > 0 ? "+" : "−"} ${formatCopExacto(Math.abs(importe))}`;
}
