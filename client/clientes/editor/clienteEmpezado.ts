import type { FormularioCliente } from "#domain/clientes/formulario";
import { esRegistro } from "#domain/registro";
import { readScopedJson, removeScopedItem, writeScopedJson } from "../../data";

/** A form as it was sent, under its own id. */
export interface Envio {
  contenido: string;
  cliente: FormularioCliente;
  requestId: string;
}

/**
 * A new client that is being written. A phone closes the page while its owner looks up a number elsewhere, and opens it
 * again with the same screen. Each window has its own: in another one it would be a second client.
 */
export interface ClienteEmpezado {
  /** With what the form opened, where that was a client who had been sent and couldn't be created. */
  contacto?: FormularioCliente;
  cambios: Partial<FormularioCliente>;
  /** What has been sent already may have arrived. */
  enviados: readonly Envio[];
}

const CLAVE = "cliente_empezado_v1";
const AQUI = { storage: "session" } as const;

export function leerClienteEmpezado(): ClienteEmpezado | null {
  const guardado = readScopedJson(CLAVE, AQUI);
  const entero = esRegistro(guardado) && esRegistro(guardado.cambios) && Array.isArray(guardado.enviados);
  return entero ? (guardado as unknown as ClienteEmpezado) : null;
}

export function guardarClienteEmpezado(empezado: ClienteEmpezado): void {
  writeScopedJson(CLAVE, empezado, AQUI);
}

export function olvidarClienteEmpezado(): void {
  removeScopedItem(CLAVE, AQUI);
}
