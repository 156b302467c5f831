import { SIN_CREDITO } from "#domain/cartera/configuracionCredito";
import { type Cliente, claveDeCodigo, PONE_PRECIOS, tieneListaFija } from "#domain/clientes/cliente";
import type { Fields } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import type { Call } from "../functions/function";
import type { Actor } from "../identity/actor";

interface ClienteGuardado {
  clienteId: string;
  /** The client as he stands; null: he is new. */
  guardado: Fields | null;
  cambios: Fields;
  creado: boolean;
  requestId: string;
}

/** Whether the client's price list stays, whatever this person's page or file says. */
export function conservaSuLista(actor: Actor, guardado: Fields | null): boolean {
  return (
    guardado !== null && tieneListaFija(comoRegistro<Cliente>("", guardado)) && !actor.holds(PONE_PRECIOS)
  );
}

/** Stores a client under his code, with the stamp by which a lost answer can be proven. */
export function registrarCliente(call: Call, cliente: ClienteGuardado): void {
  const { clienteId, guardado, cambios, creado, requestId } = cliente;
  const { userId, roleId, nombre } = call.actor;
  call.merge("clientes", clienteId, {
    ...(guardado ? {} : CLIENTE_NUEVO),
    ...cambios,
    codigo: guardado?.codigo ?? clienteId,
    codigoClave: claveDeCodigo(clienteId),
    clientSaveRequestId: requestId.trim(),
    clientSaveRequestActorId: userId,
    clientSaveWasCreated: creado,
    updatedById: userId,
    updatedByRole: roleId,
    updatedByName: nombre,
  });
}

/** What nobody enters on a client, as it begins. */
export const CLIENTE_NUEVO = {
  creditoConfiguracion: SIN_CREDITO,
  creditoComprometido: 0,
  saldoFavorDisponible: 0,
  fidelizacionProgramas: [],
} satisfies Cliente;
