import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { readScopedJson } from "../../data";
import { deviceKeeper, type RequestKeeper } from "../../services";

/** A redemption that was sent and whose answer may have been lost. One at a time for a session, whatever the client. */
export interface SolicitudCanje {
  clienteId: string;
  /** Where another client's order is open nobody else knows how he is called; empty for none. */
  clienteNombre: string;
  programaId: string;
  recompensaId: string;
  requestId: string;
}

const GLOBAL = { scope: "global" } as const;

function claveCanjePendiente(sesion: string): string {
  return `${sesion}:fidelizacion_canje_pendiente_v1`;
}

export function leerCanjePendiente(sesion: string): SolicitudCanje | null {
  return sesion === "" ? null : leerSolicitud(readScopedJson(claveCanjePendiente(sesion), GLOBAL));
}

export function guardaDeCanje(sesion: string): RequestKeeper<SolicitudCanje> {
  return deviceKeeper(
    claveCanjePendiente(sesion),
    GLOBAL,
    leerSolicitud,
    "El canje no se envió: el dispositivo no pudo guardar su confirmación.",
  );
}

function leerSolicitud(guardada: unknown): SolicitudCanje | null {
  if (!esRegistro(guardada)) return null;
  const solicitud = {
    clienteId: aTexto(guardada.clienteId),
    programaId: aTexto(guardada.programaId),
    recompensaId: aTexto(guardada.recompensaId),
    requestId: aTexto(guardada.requestId),
  };
  if (Object.values(solicitud).includes("")) return null;
  return { ...solicitud, clienteNombre: aTexto(guardada.clienteNombre) };
}
