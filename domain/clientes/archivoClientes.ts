import { escribirTabla } from "../cargue/tabla";
import { aTexto } from "../texto";
import type { Cliente } from "./cliente";

/** The columns of the clients' file, under the names that his record has for them. */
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
  "ruta",
] as const satisfies readonly (keyof Cliente)[];

/** The clients as a file that can be loaded again: a line of names, then one line a client. */
export function clientesEnCsv(clientes: readonly Cliente[]): string {
  const filas = clientes.map((cliente) => COLUMNAS.map((columna) => ({ texto: aTexto(cliente[columna]) })));
  return escribirTabla([COLUMNAS, ...filas]);
}
