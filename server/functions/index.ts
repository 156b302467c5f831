import { consultarIdentificacionRues } from "./clientes/consultarIdentificacionRues";
import type { NamedFunction } from "./function";
import { reservedFunctions } from "./reserved";
import { listarDestinosTesoreria } from "./tesoreria/listarDestinosTesoreria";

/** Every function that a device may call: one line each. */
const FUNCTIONS: readonly NamedFunction[] = [
  consultarIdentificacionRues,
  listarDestinosTesoreria,
  ...reservedFunctions,
];

export const serverFunctions: ReadonlyMap<string, NamedFunction> = new Map(
  FUNCTIONS.map((defined) => [defined.name, defined]),
);
