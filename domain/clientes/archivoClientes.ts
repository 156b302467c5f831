import { escribirTabla } from "../cargue/tabla";
import { aTexto } from "../texto";
import type { Cliente } from "./cliente";

/** The columns of the clients file, in the order in which other programs expect them. */
const COLUMNAS = [
  "codigo",
  "nombre",
  "nombre_negocio",
  "nit",
  "encargado_compras",
  "direccion",
  "celular",
  "correo",
  "vendedor",
  "ciudad",
  "segmento",
  "lista_precios",
  "forma_de_pago_id",
  "horario_recepcion",
  "exige",
  "gps_url",
] as const satisfies readonly (keyof Cliente)[];

/** The clients as comma-separated text: a line of names, then one line a client. */
export function clientesEnCsv(clientes: readonly Cliente[]): string {
  const filas = clientes.map((cliente) => COLUMNAS.map((columna) => aTexto(cliente[columna])));
  return escribirTabla([COLUMNAS, ...filas], ",");
}
