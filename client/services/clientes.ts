import type { CreditoEnviado } from "#domain/cartera/configuracionCredito";
import { type Cliente, type CreditoConfiguracion, sinCamposProtegidos } from "#domain/clientes/cliente";
import type { ClienteGuardado, OpcionesGuardadoCliente } from "#domain/clientes/funciones";
import { versionOf } from "#domain/documents";
import type { ServerFunctions } from "#domain/funciones";
import { RuleFailure } from "#domain/ruleFailure";
import { aMilisegundos, aTextoIso } from "#domain/tiempo";
import { backendDb } from "../data";
import { callServer } from "./callServer";
import { esErrorTransitorioFunciones } from "./failures";
import { inBackground, mirror } from "./mirror";
import { newClientRequestId } from "./newClientRequestId";
import { sessionScope } from "./sessionScope";

/** How many of the clients who are sold to have this person as their seller, without bringing them here. */
export async function contarClientesDe(vendedorId: string): Promise<number> {
  const suyos = { field: "vendedor_id", operator: "==", value: vendedorId } as const;
  const apagados = { field: "activo", operator: "==", value: false } as const;
  const [todos, sinVentas] = await Promise.all([
    backendDb.count("clientes", [suyos]),
    backendDb.count("clientes", [suyos, apagados]),
  ]);
  return todos - sinVentas;
}

const RETRY_AFTER_MS = 250;

type SolicitudCliente = ServerFunctions["guardarClienteSeguro"]["request"];

/** Without an id the save is one of its own. */
export type OpcionesCliente = Partial<OpcionesGuardadoCliente>;

export async function guardarClienteSeguro(
  clienteId: string,
  cliente: Cliente,
  opciones: OpcionesCliente = {},
  enviar = enviarCliente,
): Promise<ClienteGuardado> {
  const id = clienteId.trim();
  if (id === "") throw new RuleFailure("El cliente no tiene un identificador válido.", "invalid-argument");
  const campos = {
    ...sinCamposProtegidos(cliente),
    ...(cliente.codigo && { codigo: cliente.codigo.trim() }),
  };
  const guardado = await enviar({
    clienteId: id,
    cliente: campos,
    opciones: { requestId: newClientRequestId(), ...opciones },
  });
  const { updatedAtMs, clienteId: suId } = guardado;
  const confirmado = {
    ...campos,
    id: suId,
    ...(suId !== id && { codigo: suId }),
    updatedAt: aTextoIso(updatedAtMs),
  };
  inBackground(
    mirror("clientes", suId, confirmado, { versionMillis: updatedAtMs }),
    "[guardarClienteSeguro] No se pudo actualizar la caché del cliente confirmado.",
  );
  return guardado;
}

/**
 * Creates a client who waits on the device when no answer comes. Nobody stands before the shop meanwhile: he is asked for
 * once, and later again. He may have been stored the first time, under the code that the answer names.
 */
export function crearCliente(
  cliente: Cliente & { codigo: string },
  solicitud: Pick<OpcionesGuardadoCliente, "requestId" | "anteriores">,
): Promise<ClienteGuardado> {
  const enviar = (creado: SolicitudCliente) => callServer("guardarClienteSeguro", creado);
  return guardarClienteSeguro(cliente.codigo, cliente, { ...solicitud, createOnly: true }, enviar);
}

/** Asks once more when the answer was lost, and then looks whether the client bears the stamp of this save. */
async function enviarCliente(solicitud: SolicitudCliente): Promise<ClienteGuardado> {
  try {
    return await callServer("guardarClienteSeguro", solicitud);
  } catch (failure) {
    if (!esErrorTransitorioFunciones(failure)) throw failure;
  }
  await new Promise((resolve) => setTimeout(resolve, RETRY_AFTER_MS));
  try {
    return await callServer("guardarClienteSeguro", solicitud);
  } catch (failure) {
    const guardado = await comprobarGuardado(solicitud);
    if (!guardado) throw failure;
    return guardado;
  }
}

async function comprobarGuardado({ clienteId, opciones }: SolicitudCliente): Promise<ClienteGuardado | null> {
  const cliente = await backendDb.get("clientes", clienteId).catch(() => null);
  if (cliente?.clientSaveRequestId !== opciones.requestId) return null;
  return {
    clienteId,
    creado: cliente.clientSaveWasCreated === true,
    repetido: true,
    updatedAtMs: versionOf(cliente),
  };
}

export async function configurarCreditoCliente(
  clienteId: string,
  credito: CreditoEnviado,
): Promise<CreditoConfiguracion> {
  const sesion = sessionScope();
  const { configuracion, updatedAt } = await callServer("configurarCreditoCliente", {
    ...credito,
    clienteId,
  });
  // Somebody else may have signed in meanwhile: his copies are no place for this answer.
  if (sesion === sessionScope()) {
    const versionMillis = aMilisegundos(updatedAt) || aMilisegundos(configuracion.updatedAt);
    const cambio = { creditoConfiguracion: configuracion, creditoUpdatedAt: updatedAt };
    inBackground(
      mirror("clientes", clienteId, cambio, versionMillis > 0 ? { versionMillis } : {}),
      "El cupo se guardó; su caché local se actualizará al sincronizar.",
    );
  }
  return configuracion;
}
