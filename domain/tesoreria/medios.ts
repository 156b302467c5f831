import { CUENTA_BANCOS, CUENTA_CAJA_GENERAL } from "./registros";

/**
 * The means by which clients pay at their door and in receivables: one row each, in the order of every screen. All that
 * is collected, booked, summed up and handed back goes through these rows, so that another means is another row. The
 * counter has a table of its own, because every till has its own accounts.
 */
interface FilaDeMedio {
  /** Names it in a payment. */
  metodo: string;
  /** Names it where amounts stand side by side. */
  clave: string;
  /** Of one payment, and of many. */
  nombre: string;
  enTotal: string;
  /** The treasury's account that receives it, and whether that has to be one for cash. */
  cuenta: string;
  nombreDeLaCuenta: string;
  enCaja: boolean;
  /** Whoever enters it says where it went. */
  pideBanco: boolean;
  /** Its amount and its account in the record of a visit, its sum in a closed route. */
  monto: string;
  cuentaUsada: string;
  alCerrar: string;
  /** Its amount in an order as the delivery person sees it, its sum in his day. */
  enPedidoRuta: string;
  enJornada: string;
}

export const MEDIOS_DE_RECAUDO = [
  {
    metodo: "EFECTIVO",
    clave: "efectivo",
    nombre: "Efectivo",
    enTotal: "Efectivo",
    cuenta: CUENTA_CAJA_GENERAL,
    nombreDeLaCuenta: "Caja",
    enCaja: true,
    pideBanco: false,
    monto: "montoEfectivo",
    cuentaUsada: "cuentaEfectivo",
    alCerrar: "recaudoEfectivoTotal",
    enPedidoRuta: "montoRecaudadoEfectivo",
    enJornada: "recaudoEfectivo",
  },
  {
    metodo: "TRANSFERENCIA",
    clave: "transferencia",
    nombre: "Transferencia",
    enTotal: "Transferencias",
    cuenta: CUENTA_BANCOS,
    nombreDeLaCuenta: "Bancos",
    enCaja: false,
    pideBanco: true,
    monto: "montoTransferencia",
    cuentaUsada: "cuentaTransferencia",
    alCerrar: "recaudoTransferenciaTotal",
    enPedidoRuta: "montoRecaudadoTransferencia",
    enJornada: "recaudoTransferencia",
  },
] as const satisfies readonly FilaDeMedio[];

export type MedioDeRecaudo = (typeof MEDIOS_DE_RECAUDO)[number];
export type MetodoDeCobro = MedioDeRecaudo["metodo"];

export const METODOS_DE_COBRO: readonly MetodoDeCobro[] = MEDIOS_DE_RECAUDO.map(({ metodo }) => metodo);

/** Every account that some means pays into, once. */
export const CUENTAS_DE_RECAUDO: readonly string[] = [
  ...new Set(MEDIOS_DE_RECAUDO.map(({ cuenta }) => cuenta)),
];

const porMetodo = new Map(MEDIOS_DE_RECAUDO.map((medio) => [medio.metodo, medio]));

export function medioDe(metodo: MetodoDeCobro): MedioDeRecaudo {
  return porMetodo.get(metodo) ?? MEDIOS_DE_RECAUDO[0];
}

/** An amount for each means. */
export type ImportesRecaudo = Record<MedioDeRecaudo["clave"], number>;

type NombreDeMedio = "metodo" | "clave" | "monto" | "cuentaUsada" | "alCerrar" | "enPedidoRuta" | "enJornada";

/** One value for each means, under the name that `campo` has for it. */
export function porMedio<Campo extends NombreDeMedio, Valor>(
  campo: Campo,
  valor: (medio: MedioDeRecaudo) => Valor,
): Record<MedioDeRecaudo[Campo], Valor> {
  const valores = MEDIOS_DE_RECAUDO.map((medio) => [medio[campo], valor(medio)]);
  // Every row has given its entry, which the compiler can't count.
  return Object.fromEntries(valores) as Record<MedioDeRecaudo[Campo], Valor>;
}

export const SIN_RECAUDO: Readonly<ImportesRecaudo> = porMedio("clave", () => 0);
