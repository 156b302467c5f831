import { sameValue } from "#domain/documents";
import { CAUSA_FALTANTE_INICIAL, type TipoNovedad } from "#domain/entregas/novedades";
import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import { type DesgloseCobro, desglosarCobro } from "#domain/entregas/recaudo";
import { lineasDeEntrega } from "#domain/entregas/registroEntrega";
import type { CausaNovedad, LineaEntrega } from "#domain/entregas/registros";
import { type CuentasRecaudo, importePropuesto, recaudoInvalido } from "#domain/entregas/revisionEntrega";
import { parteContada, sumaDe } from "#domain/numero";
import { type ImportesRecaudo, MEDIOS_DE_RECAUDO, porMedio } from "#domain/tesoreria/medios";

/** One order at its client's door: everything that the delivery person has entered for it. */
export interface Cobro {
  pedidoEnEntrega: PedidoRuta;
  lineasEntrega: readonly LineaEntrega[];
  pagoEfectivoActivo: boolean;
  pagoTransferenciaActivo: boolean;
  efectivoIngresado: number;
  transferenciaIngresada: number;
  observacionesEntrega: string;
  /** 1 to 5; 0 while the client hasn't been asked. */
  calificacionNps: number;
  /** Set while a reason is being chosen for not delivering at all. */
  tipoNovedad: TipoNovedad | null;
  motivoNovedad: string;
}

export type ClaveDeMedio = keyof ImportesRecaudo;

/** Where a checkout keeps each means: whether its button is on, and what was typed for it. */
export const PAGO_EN_COBRO = {
  efectivo: { activo: "pagoEfectivoActivo", ingresado: "efectivoIngresado" },
  transferencia: { activo: "pagoTransferenciaActivo", ingresado: "transferenciaIngresada" },
} as const satisfies Record<ClaveDeMedio, { activo: keyof Cobro; ingresado: keyof Cobro }>;

/** What the screens change as it is typed; quantities and payment buttons have rules of their own. */
export type CambioCobro = Partial<
  Pick<
    Cobro,
    | "efectivoIngresado"
    | "transferenciaIngresada"
    | "observacionesEntrega"
    | "calificacionNps"
    | "tipoNovedad"
    | "motivoNovedad"
  >
>;

export function abrirCobro(pedido: PedidoRuta): Cobro {
  return {
    pedidoEnEntrega: pedido,
    lineasEntrega: lineasDeEntrega(pedido),
    pagoEfectivoActivo: false,
    pagoTransferenciaActivo: false,
    efectivoIngresado: 0,
    transferenciaIngresada: 0,
    observacionesEntrega: "",
    calificacionNps: 0,
    tipoNovedad: null,
    motivoNovedad: "",
  };
}

/** Whether anything was entered that would be lost with the page. */
export function estaEmpezado({ lineasEntrega, observacionesEntrega, ...resto }: Cobro): boolean {
  const completo = lineasEntrega.every((linea) => linea.cantidadEntregada === linea.cantidadSolicitada);
  const pagando = MEDIOS_DE_RECAUDO.some(({ clave }) => resto[PAGO_EN_COBRO[clave].activo]);
  const conNovedad = resto.tipoNovedad !== null && resto.motivoNovedad !== "";
  return !completo || observacionesEntrega !== "" || pagando || conNovedad;
}

/**
 * The checkout of an order as it stands now. When the office has changed what is delivered or what it costs, goods and
 * money are entered anew: the server would refuse the old ones after the client has paid.
 */
export function cobroAlDia(cobro: Cobro, pedido: PedidoRuta): Cobro {
  const antes = cobro.pedidoEnEntrega;
  if (ACORDADO.every((campo) => sameValue(pedido[campo] ?? null, antes[campo] ?? null))) return cobro;
  const { observacionesEntrega, tipoNovedad, motivoNovedad } = cobro;
  return { ...abrirCobro(pedido), observacionesEntrega, tipoNovedad, motivoNovedad };
}

/** What the client was told before he paid. */
const ACORDADO = [
  "items",
  "descuento",
  "saldoFavorAplicado",
  "creditoUsar",
  "fidelizacionRecompensa",
] as const satisfies readonly (keyof PedidoRuta)[];

export function importesDeCobro(cobro: Cobro): ImportesRecaudo {
  return porMedio("clave", ({ clave }) => Math.max(0, cobro[PAGO_EN_COBRO[clave].ingresado]));
}

export function totalDeCobro({ pedidoEnEntrega, lineasEntrega }: Cobro): number {
  return desglosarCobro(pedidoEnEntrega, lineasEntrega).total;
}

export function desgloseDeCobro({ pedidoEnEntrega, lineasEntrega }: Cobro): DesgloseCobro {
  return desglosarCobro(pedidoEnEntrega, lineasEntrega);
}

/** Credit is granted with the order: the delivery may then be paid in part or not at all. */
export function esACredito({ pedidoEnEntrega }: Cobro): boolean {
  return pedidoEnEntrega.creditoUsar === true;
}

/** Whether the amounts can't be right as they stand, so that the way on stays shut. */
export function cobroInvalido(cobro: Cobro, cuentasRecaudo: CuentasRecaudo): boolean {
  return recaudoInvalido({
    importes: importesDeCobro(cobro),
    totalACobrar: totalDeCobro(cobro),
    aCredito: esACredito(cobro),
    cuentasRecaudo,
  });
}

/** Whoever lowers a line has to say why, and is offered a first answer. */
export function cambiarCantidad(cobro: Cobro, posicion: number, cantidad: number): Cobro {
  return cambiarLinea(cobro, posicion, (linea) => {
    const { cantidadSolicitada } = linea;
    const unidades = cantidad < cantidadSolicitada ? parteContada(cantidad, cantidadSolicitada) : cantidad;
    const cantidadEntregada = Math.min(Math.max(0, unidades), cantidadSolicitada);
    const completa = cantidadEntregada === cantidadSolicitada;
    const causaFaltante = linea.causaNovedad === "OK" ? CAUSA_FALTANTE_INICIAL : linea.causaNovedad;
    return { ...linea, cantidadEntregada, causaNovedad: completa ? "OK" : causaFaltante };
  });
}

export function cambiarCausa(cobro: Cobro, posicion: number, causaNovedad: CausaNovedad): Cobro {
  return cambiarLinea(cobro, posicion, (linea) => ({ ...linea, causaNovedad }));
}

function cambiarLinea(cobro: Cobro, posicion: number, cambio: (linea: LineaEntrega) => LineaEntrega): Cobro {
  const lineasEntrega = cobro.lineasEntrega.map((linea, i) => (i === posicion ? cambio(linea) : linea));
  return { ...cobro, lineasEntrega };
}

export function alternarPago(cobro: Cobro, medio: ClaveDeMedio): Cobro {
  const { activo, ingresado } = PAGO_EN_COBRO[medio];
  const seActiva = !cobro[activo];
  return { ...cobro, [activo]: seActiva, [ingresado]: seActiva ? propuestaDe(cobro, medio) : 0 };
}

/** The first means is proposed the whole amount, the next what the others leave. */
export function propuestaDe(cobro: Cobro, medio: ClaveDeMedio): number {
  const importes = importesDeCobro(cobro);
  const otros = MEDIOS_DE_RECAUDO.filter(
    ({ clave }) => clave !== medio && cobro[PAGO_EN_COBRO[clave].activo],
  );
  return importePropuesto(totalDeCobro(cobro), sumaDe(otros.map(({ clave }) => importes[clave])));
}
