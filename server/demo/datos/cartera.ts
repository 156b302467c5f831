/*
 * Lists, as a table, the payments, reports, follow-ups and credit balances that give the demo
 * clients a history of debt. The field que decides which other fields a step has, and hace counts
 * days back from today. The rows are grouped by kind and not by date, so whoever plays them must
 * choose by hace and not by position. Clients are named by their codes in CLIENTES, and since
 * these are plain strings, the compiler does not notice a code that no longer exists there.
 */
import type { TipoGestion } from "#domain/cartera/registros";
import type { MetodoDeCobro as Metodo } from "#domain/tesoreria/medios";

/**
 * What happens to a client's debt on a day. Payments are parts of what his oldest invoice can still take, in percent,
 * so that the table holds whatever he has bought.
 */
export type PasoCartera = { hace: number; cliente: string } & (
  | { que: "abono"; parte: number; metodo: Metodo; despues?: "editar" | "anular" }
  /** One payment over all his open invoices; `promesa` names the one that it keeps. */
  | { que: "grupo"; parte: number; metodo: Metodo; promesa?: string; anularUno?: boolean }
  /** A seller says that he was paid. */
  | { que: "reporte"; parte: number; metodo: Metodo; despues?: "CONFIRMAR" | "RECHAZAR" }
  | {
      /**
       * The next step falls on hace minus dentroDe, and a result below zero lies in the future. So
       * "vencida" (12 and 8) was due four days ago, "hoy" (3 and 3) is due today, and "a medias"
       * (8 and 12) is due in four days. Changing one of the two numbers alone can turn an overdue
       * promise into an open one.
       */
      que: "gestion";
      /**
       * A "grupo" step points here through its promesa, so both texts must be equal to the letter
       * and belong to the same client. The promise must also be the older of the two: "cumplida"
       * is made by C022 ten days ago, due after two, and the payment that names it comes eight
       * days ago, on the very day. No payment names "vencida".
       */
      nombre: string;
      /**
       * The type does not tie prometido to a kind of follow-up: the three PROMESA rows fill it in,
       * while the call, the visit and the dispute leave it out.
       */
      tipo: TipoGestion;
      detalle: string;
      /** Days from then to the next step. */
      dentroDe: number;
      /** The part of his whole debt, in percent, that he promises to pay. */
      prometido?: number;
    }
  | { que: "saldo"; importe: number; motivoTipo: string; explicacion: string; anular?: boolean }
);

// biome-ignore format: a table
export const CARTERA: readonly PasoCartera[] = [
  { hace: 58, cliente: "C005", que: "abono", parte: 15, metodo: "TRANSFERENCIA" },
  { hace: 55, cliente: "C022", que: "abono", parte: 10, metodo: "EFECTIVO" },
  { hace: 52, cliente: "C021", que: "abono", parte: 20, metodo: "EFECTIVO" },
  { hace: 49, cliente: "C003", que: "abono", parte: 15, metodo: "TRANSFERENCIA", despues: "editar" },
  { hace: 45, cliente: "C026", que: "abono", parte: 20, metodo: "EFECTIVO" },
  { hace: 41, cliente: "C005", que: "abono", parte: 10, metodo: "EFECTIVO" },
  { hace: 36, cliente: "C014", que: "abono", parte: 25, metodo: "TRANSFERENCIA" },
  { hace: 33, cliente: "C004", que: "abono", parte: 10, metodo: "EFECTIVO", despues: "anular" },
  { hace: 30, cliente: "C022", que: "abono", parte: 10, metodo: "TRANSFERENCIA" },
  { hace: 27, cliente: "C042", que: "abono", parte: 20, metodo: "EFECTIVO" },
  { hace: 22, cliente: "C021", que: "abono", parte: 15, metodo: "TRANSFERENCIA" },
  { hace: 17, cliente: "C008", que: "abono", parte: 30, metodo: "EFECTIVO" },
  { hace: 13, cliente: "C003", que: "grupo", parte: 12, metodo: "TRANSFERENCIA" },
  { hace: 11, cliente: "C001", que: "abono", parte: 25, metodo: "EFECTIVO" },
  { hace: 9, cliente: "C021", que: "grupo", parte: 10, metodo: "EFECTIVO", anularUno: true },
  { hace: 8, cliente: "C022", que: "grupo", parte: 8, metodo: "TRANSFERENCIA", promesa: "cumplida" },
  { hace: 6, cliente: "C042", que: "grupo", parte: 15, metodo: "EFECTIVO", promesa: "a medias" },
  { hace: 4, cliente: "C026", que: "abono", parte: 15, metodo: "TRANSFERENCIA" },
  { hace: 2, cliente: "C014", que: "abono", parte: 20, metodo: "EFECTIVO" },
  { hace: 1, cliente: "C008", que: "abono", parte: 20, metodo: "TRANSFERENCIA" },

  { hace: 12, cliente: "C004", que: "reporte", parte: 15, metodo: "EFECTIVO", despues: "CONFIRMAR" },
  { hace: 7, cliente: "C014", que: "reporte", parte: 40, metodo: "TRANSFERENCIA", despues: "RECHAZAR" },
  { hace: 1, cliente: "C001", que: "reporte", parte: 100, metodo: "EFECTIVO" },
  { hace: 1, cliente: "C005", que: "reporte", parte: 30, metodo: "TRANSFERENCIA" },
  { hace: 0, cliente: "C026", que: "reporte", parte: 25, metodo: "EFECTIVO" },

  { hace: 10, cliente: "C022", que: "gestion", nombre: "cumplida", tipo: "PROMESA", dentroDe: 2, prometido: 5, detalle: "Promete abonar en la próxima visita del vendedor." },
  { hace: 8, cliente: "C042", que: "gestion", nombre: "a medias", tipo: "PROMESA", dentroDe: 12, prometido: 80, detalle: "Paga una parte ahora y el resto con la venta de fin de mes." },
  { hace: 12, cliente: "C003", que: "gestion", nombre: "vencida", tipo: "PROMESA", dentroDe: 8, prometido: 40, detalle: "Dijo que consignaba el viernes y que enviaba el comprobante." },
  { hace: 5, cliente: "C005", que: "gestion", nombre: "llamada", tipo: "LLAMADA", dentroDe: 2, detalle: "No contestó. Volver a llamar y pedir fecha de pago." },
  { hace: 3, cliente: "C008", que: "gestion", nombre: "hoy", tipo: "VISITA", dentroDe: 3, detalle: "Pasar por el abono: deja el dinero con la administradora." },
  { hace: 4, cliente: "C014", que: "gestion", nombre: "disputa", tipo: "DISPUTA", dentroDe: 6, detalle: "Reclama dos cajas que llegaron averiadas y no quiere pagar esa parte." },

  { hace: 21, cliente: "C010", que: "saldo", importe: 50_000, motivoTipo: "ANTICIPO", explicacion: "Dejó dinero para el próximo pedido." },
  { hace: 18, cliente: "C019", que: "saldo", importe: 32_000, motivoTipo: "PRODUCTO_DANADO", explicacion: "Registrado en el cliente equivocado.", anular: true },
];
