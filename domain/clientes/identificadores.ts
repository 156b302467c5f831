import { aTexto } from "../texto";
import { type Cliente, claveDeCodigo as clave } from "./cliente";
import { type ClienteConId, type ClientIndex, clientNameKey } from "./kardex/indice";

/** What people type where a NIT is missing. */
const NIT_PLACEHOLDERS: ReadonlySet<string> = new Set([
  "N/A",
  "NA",
  "S/N",
  "SN",
  "SIN NIT",
  "SIN DOCUMENTO",
  "NO APLICA",
  "NULL",
  "UNDEFINED",
]);

export function isMeaningfulNit(valor: unknown): boolean {
  const nit = clave(valor);
  const signos = nit.replace(/[^A-Z0-9]/g, "");
  return !NIT_PLACEHOLDERS.has(nit) && /[^0]/.test(signos);
}

function clientPrimaryKey(cliente: Cliente & { id?: string }): string {
  return clave(cliente.codigo) || clave(cliente.id);
}

/** Whether a NIT stands for this client alone, also against codes and ids of others. */
export function isNitUniqueToClient(
  nit: unknown,
  cliente: ClienteConId,
  clientes: readonly ClienteConId[],
): boolean {
  if (!isMeaningfulNit(nit)) return false;
  const buscado = clave(nit);
  const duenos = clientes.filter((otro) =>
    [otro.codigo, otro.id, otro.nit].some((valor) => clave(valor) === buscado),
  );
  const claves = new Set(duenos.map(clientPrimaryKey));
  return claves.size === 1 && claves.has(clientPrimaryKey(cliente));
}

/** What orders, visits and comments may call a client: his code and ids, and his NIT when it is his alone. */
export function identificadoresDeCliente(
  cliente: ClienteConId & { cliente_id?: string; clienteId?: string },
  indice: ClientIndex,
): string[] {
  const nitPropio = indice.byNit.get(clientNameKey(cliente.nit))?.client === cliente;
  const valores = [
    cliente.codigo,
    cliente.id,
    cliente.cliente_id,
    cliente.clienteId,
    nitPropio ? cliente.nit : "",
  ].map((valor) => aTexto(valor).trim());
  return [...new Set(valores)].filter((valor) => valor !== "");
}
