/**
 * The means by which the counter takes money: one row each, in the order of every screen and paper. All that is sold,
 * returned, counted, reviewed and printed by means goes through these rows, so that another means is another row.
 */
interface FilaDeMedio {
  /** Names it in payments and counts, and its sales in a shift. */
  medio: string;
  /** Of one payment. */
  nombre: string;
  /** Of all payments of a shift. */
  enTotal: string;
  /** As a register may take it or not. */
  opcion: string;
  ayuda: string;
  permiso: string;
  nombreDelPermiso: string;
  /** The register's account that receives it, and the kind of account that it has to be. */
  cuenta: string;
  nombreDeLaCuenta: string;
  tipoDeCuenta: string;
  /** Where a sale stores its part, and a shift what it gave back. */
  monto: string;
  devoluciones: string;
}

/** What doesn't lie in the drawer: the cashier has to see that it has arrived, and the close may verify it. */
interface FilaPorBanco extends FilaDeMedio {
  verificado: string;
  /** "Verifiqué …" */
  comprobacion: string;
}

const EFECTIVO = {
  medio: "efectivo",
  nombre: "Efectivo",
  enTotal: "Efectivo",
  opcion: "Efectivo",
  ayuda: "Permite cobrar en efectivo a cajeros que tengan ese permiso en su perfil.",
  permiso: "pos:efectivo",
  nombreDelPermiso: "Cobrar en efectivo",
  cuenta: "cuentaEfectivo",
  nombreDeLaCuenta: "Cuenta de efectivo",
  tipoDeCuenta: "CAJA",
  monto: "montoEfectivo",
  devoluciones: "devolucionesEfectivo",
} as const satisfies FilaDeMedio;

export const MEDIOS_POR_BANCO = [
  {
    medio: "transferencia",
    nombre: "Transferencia",
    enTotal: "Transferencias",
    opcion: "Transferencias",
    ayuda:
      "Requiere un banco seleccionado en Caja y el permiso del cajero. Al cobrar se registra una referencia confirmada.",
    permiso: "pos:transferencia",
    nombreDelPermiso: "Cobrar por transferencia",
    cuenta: "cuentaTransferencia",
    nombreDeLaCuenta: "Banco para transferencias",
    tipoDeCuenta: "BANCO",
    monto: "montoTransferencia",
    devoluciones: "devolucionesTransferencia",
    verificado: "Transferencias verificadas",
    comprobacion: "la transferencia",
  },
  {
    medio: "tarjeta",
    nombre: "Datáfono",
    enTotal: "Datáfono",
    opcion: "Tarjeta / datáfono",
    ayuda:
      "Requiere una cuenta de cobros pendientes en Caja y el permiso del cajero. Se registra la referencia del pago aprobado.",
    permiso: "pos:tarjeta",
    nombreDelPermiso: "Cobrar con datáfono",
    cuenta: "cuentaTarjeta",
    nombreDeLaCuenta: "Cobros pendientes del datáfono",
    tipoDeCuenta: "TARJETA",
    monto: "montoTarjeta",
    devoluciones: "devolucionesTarjeta",
    verificado: "Datáfono verificado",
    comprobacion: "la aprobación del datáfono",
  },
] as const satisfies readonly FilaPorBanco[];

export const MEDIOS_DE_PAGO = [EFECTIVO, ...MEDIOS_POR_BANCO] as const;

export type MedioDePago = (typeof MEDIOS_DE_PAGO)[number];
export type MedioPagoPos = MedioDePago["medio"];
export type MedioPorBanco = (typeof MEDIOS_POR_BANCO)[number]["medio"];

/** One value for each means, under the name that `campo` has for it. */
export function porMedio<
  Fila extends MedioDePago,
  Campo extends "medio" | "cuenta" | "monto" | "devoluciones",
  Valor,
>(medios: readonly Fila[], campo: Campo, valor: (fila: Fila) => Valor): Record<Fila[Campo], Valor> {
  const valores = medios.map((fila) => [fila[campo], valor(fila)]);
  // Every row has given its entry, which the compiler can't count.
  return Object.fromEntries(valores) as Record<Fila[Campo], Valor>;
}

/** No money by any means. */
export const NADA: Readonly<Record<MedioPagoPos, number>> = porMedio(MEDIOS_DE_PAGO, "medio", () => 0);
