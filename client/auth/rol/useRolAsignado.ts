import { useCallback, useEffect, useState } from "react";
import { normalizeRole, type Rol } from "#domain/permisos/roles";
import { backendDb, waitForAuthReady } from "../../data";
import { cacheRole, clearCachedRole, readCachedRole } from "./roleCache";

export const TIEMPO_ROL_ASIGNADO_MS = 10_000;

export interface RolAsignado {
  /** Whose the rest is. Until a new role is known, that of the old one. */
  idRol: string;
  rolAsignado: Rol | null;
  /** Whether the server has answered, or isn't waited for any longer. */
  resuelto: boolean;
  /** Nobody can say what the person may do: the server is silent, and this device has seen no role lately. */
  sinConfirmar: boolean;
  /** For whoever has just loaded the role and need not wait for the listener. */
  establecerRolAsignado: (rol: Rol | null) => void;
}

interface Estado {
  /** A role of an earlier session must not show for a moment in the next one. */
  usuario: string;
  idRol: string;
  rolAsignado: Rol | null;
  resuelto: boolean;
  sinConfirmar?: boolean;
}

/**
 * Follows the role of the session, so that a right that is given or taken counts at once. While the server can't be
 * asked, the role is the one that this device saw last, or none. Nobody's work is interrupted by another role: the one
 * that he had stays in force until that is known. Without a session the user is the empty text.
 */
export function useRolAsignado({ usuario, idRol }: { usuario: string; idRol: string }): RolAsignado {
  const seguido = usuario && idRol;
  const [estado, setEstado] = useState(() => estadoInicial(usuario, seguido));
  if (estado.usuario !== usuario || (estado.idRol !== seguido && !estado.rolAsignado)) {
    setEstado(estadoInicial(usuario, seguido));
  }

  useEffect(() => {
    if (!seguido) return;
    let open = true;
    let stop: () => void = () => undefined;
    const settle = (rolAsignado: Rol | null, sinConfirmar = false) => {
      clearTimeout(timer);
      if (open) setEstado({ usuario, idRol: seguido, rolAsignado, resuelto: true, sinConfirmar });
    };
    const settleForLastSeen = () => settle(readCachedRole(seguido));
    const timer = setTimeout(() => {
      console.warn("[Docstore] assigned role listener timed out; using cached restrictive state.");
      const lastSeen = readCachedRole(seguido);
      settle(lastSeen, lastSeen === null);
    }, TIEMPO_ROL_ASIGNADO_MS);

    const start = async () => {
      await waitForAuthReady();
      if (!open) return;
      stop = backendDb.listenDocument(
        "roles",
        seguido,
        ({ data }) => {
          if (!open) return;
          const rol = data && normalizeRole({ ...data, id: seguido });
          if (rol) cacheRole(rol);
          else clearCachedRole(seguido);
          settle(rol);
        },
        (failure) => {
          console.error("[Docstore] assigned role listener failed:", failure);
          settleForLastSeen();
        },
      );
    };
    start().catch((error: unknown) => {
      console.error("[Docstore] get assigned role failed:", error);
      settleForLastSeen();
    });
    return () => {
      open = false;
      clearTimeout(timer);
      stop();
    };
  }, [usuario, seguido]);

  const establecerRolAsignado = useCallback((rolAsignado: Rol | null) => {
    if (rolAsignado) cacheRole(rolAsignado);
    setEstado((actual) => {
      // The person may have got another role while this one was loaded.
      const esDeAntes = rolAsignado !== null && rolAsignado.id !== actual.idRol;
      return esDeAntes ? actual : { ...actual, rolAsignado, resuelto: true, sinConfirmar: false };
    });
  }, []);

  const { usuario: _usuario, sinConfirmar = false, ...rol } = estado;
  return { ...rol, sinConfirmar, establecerRolAsignado };
}

/** Without a session there is nothing to wait for. */
function estadoInicial(usuario: string, idRol: string): Estado {
  return { usuario, idRol, rolAsignado: idRol ? readCachedRole(idRol) : null, resuelto: usuario === "" };
}
