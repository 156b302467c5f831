import type { CuotaPlan } from "#domain/clientes/cliente";
import type { AppSettings } from "#domain/configuracion/ajustesApp";
import type { PasoCartera } from "./cartera";
import type { FilaCliente, FilaProveedor } from "./clientes";
import type { FilaEncargo, FilaRutaDeHoy } from "./encargos";
import type { PasoFidelizacion } from "./fidelizacion";
import type { FilaTraslado } from "./inventario";
import type { FilaCaja } from "./mostrador";
import type { PersonaDemo } from "./personas";
import type { Categoria } from "./productos";

/** How many orders are made: by how many days ago. */
interface Ritmos {
  /** Days of history before today. */
  dias: number;
  hoy: number;
  ayer: number;
  /** In the last 120 days, with those two. */
  recientes: number;
  total: number;
}

/** [client, limit, term, instalments] */
export type FilaCredito = readonly [
  codigo: string,
  cupo: number,
  dias: number,
  planPagos?: readonly CuotaPlan[],
];

/** All that two demo companies differ in. */
export interface DatosEmpresa {
  ajustes: Pick<AppSettings, "companyName" | "companyNit" | "companyAddress" | "companyPhone">;
  /** By the name that they sign in with, which is also their user id. */
  personas: Readonly<Record<string, PersonaDemo>>;
  categorias: readonly Categoria[];
  clientes: readonly FilaCliente[];
  proveedores: readonly FilaProveedor[];
  creditos: readonly FilaCredito[];
  /** Payments on credit invoices, and what is done about those who don't pay. */
  cartera: readonly PasoCartera[];
  pedidos: Ritmos;
  /** Orders that must exist; they count among the others. */
  encargos: readonly FilaEncargo[];
  rutasDeHoy: readonly FilaRutaDeHoy[];
  traslados: readonly FilaTraslado[];
  /** What the last stock count found. */
  conteo: readonly (readonly [sku: string, unidades: number])[];
  /** Tills, by the way they stand today. */
  cajas: readonly FilaCaja[];
  /** Coupons and returns of the clients who collect points. */
  fidelizacion: readonly PasoFidelizacion[];
  /** Visits of the last two months. */
  visitas: number;
}
