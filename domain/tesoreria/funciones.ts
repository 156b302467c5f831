/*
 * Types a server function that takes a `uso` and answers with treasury accounts.
 */
import type { ServerFunction } from "../funciones";
import type { CuentaTesoreria } from "./registros";

export interface FuncionesDeTesoreria {
  listarDestinosTesoreria: ServerFunction<{ uso: string }, { cuentas: CuentaTesoreria[] }>;
}
