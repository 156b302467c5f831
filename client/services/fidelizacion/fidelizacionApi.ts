/*
 * Answers the loyalty screens' questions from the device's copies and sends their changes to named
 * server functions. A query reads the whole collections it needs, then leaves filtering, paging
 * and the choice of what to show to the page functions of the domain, which get the cursor and,
 * where it matters, today's date. Changes go through `callServer`, and its failures reach the
 * caller untouched. Saving a programme also writes the confirmed result into the local copy.
 */
import {
  type MovimientoMostrado,
  type PaginaControl,
  type PaginaProgramas,
  paginaDeControl,
  paginaDeMovimientos,
  paginaDeProgramas,
  type SeccionControl,
} from "#domain/fidelizacion/consultas";
import type { LineaFidelizable } from "#domain/fidelizacion/lineas";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import type { ServerFunctions } from "#domain/funciones";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";
import { callServer } from "../callServer";
import { mirror } from "../mirror";
import { readCommercialCollection } from "./copias";

/**
 * The loyalty programmes: read from the copies on the device, changed by the server's named functions. What a screen
 * does with a failure, and whether it asks again, is its own business.
 */

export function hoyBogota(): Dia {
  // The day in Bogotá, whatever the device's time zone: at 03:00 UTC it is still the day before
  // there, 22:00.
  return diaEnBogota(serverNow());
}

/**
 * Without a client the accounts aren't read at all, as reading a collection brings it whole to the
 * device. If either read fails, the query fails.
 */
export async function consultarProgramasFidelizacion(clienteId = "", cursor = ""): Promise<PaginaProgramas> {
  const [programas, cuentas] = await Promise.all([
    readCommercialCollection("fidelizacionProgramas"),
    clienteId === "" ? [] : readCommercialCollection("fidelizacionCuentas"),
  ]);
  return paginaDeProgramas(programas, cuentas, { clienteId, cursor, hoy: hoyBogota() });
}

export async function consultarControlPrograma<Seccion extends SeccionControl>(
  programaId: string,
  seccion: Seccion,
  cursor = "",
): Promise<PaginaControl<Seccion>> {
  // All four are read whichever section is asked for, since `paginaDeControl` takes them together.
  const [programas, cuentas, movimientos, cupones] = await Promise.all([
    readCommercialCollection("fidelizacionProgramas"),
    readCommercialCollection("fidelizacionCuentas"),
    readCommercialCollection("fidelizacionMovimientos"),
    readCommercialCollection("fidelizacionCupones"),
  ]);
  const datos = { programas, cuentas, movimientos, cupones };
  return paginaDeControl(datos, seccion, { programaId, cursor, hoy: hoyBogota() });
}

export async function consultarMovimientosFidelizacion(
  clienteId: string,
  cursor = "",
): Promise<{ movimientos: MovimientoMostrado[]; siguiente: string }> {
  const movimientos = await readCommercialCollection("fidelizacionMovimientos");
  return paginaDeMovimientos(movimientos, { clienteId, cursor });
}

/** Whoever opens it again at once finds what he saved, not what the next change event is about to replace. */
export async function guardarProgramaFidelizacion(
  programa: Partial<ProgramaFidelizacion>,
  requestId: string,
) {
  // A programme not saved before has no id and goes out as version 0.
  const { id: conocido, version = 0 } = programa;
  // The id is left out altogether when there is none, not sent empty.
  const solicitud = { ...(conocido && { id: conocido }), version, programa, requestId };
  // Must come first: a refusal throws here, and the local copy keeps what it had.
  const guardado = await callServer("guardarProgramaFidelizacion", solicitud);
  const { id, version: nueva, updatedAtMs: versionMillis } = guardado;
  // The server's id and version replace those sent. If version 3 went out and 4 came back, the
  // copy shows 4, and the next save made from it sends 4.
  const mostrado = { ...programa, id, version: nueva };
  // By now the server has saved it, so a failing local copy only warns. Throwing would make a
  // finished save look failed.
  await mirror("fidelizacion_programas", id, mostrado, { versionMillis }).catch((fallo) =>
    console.warn("[Fidelización] El programa guardado se mostrará con su evento:", fallo),
  );
  return guardado;
}

export const inscribirClienteFidelizacion = (clienteId: string, programaId: string) =>
  callServer("inscribirClienteFidelizacion", { clienteId, programaId });

export const inscribirGrupoFidelizacion = (programaId: string, clientes: string[]) =>
  callServer("inscribirGrupoFidelizacion", { programaId, clientes });

/**
 * The caller owns `requestId` and keeps it for a repeat. `isFinalRefusal` tells when this request
 * is done with: after an invalid argument, a failed precondition or a denied permission, but not
 * after "not-found".
 */
export const canjearRecompensaFidelizacion = (
  clienteId: string,
  programaId: string,
  recompensaId: string,
  requestId: string,
) => callServer("canjearRecompensaFidelizacion", { clienteId, programaId, recompensaId, requestId });

export const cancelarCanjeFidelizacion = (codigo: string) =>
  callServer("cancelarCanjeFidelizacion", { codigo });

/** What a coupon gives on an order as it stands now. */
export const verificarCuponFidelizacion = (
  clienteId: string,
  codigo: string,
  items: LineaFidelizable[],
  total: number,
  pedidoId = "",
) => callServer("consultarCuponFidelizacion", { clienteId, codigo, items, total, pedidoId });

/**
 * The request goes through unchanged, its type taken from the server function's own declaration.
 */
export const resolverDevolucionFidelizacion = (
  revision: ServerFunctions["resolverDevolucionFidelizacion"]["request"],
) => callServer("resolverDevolucionFidelizacion", revision);
