import { useMemo, useSyncExternalStore } from "react";
import { usePermissions } from "../auth";
import { sessionScope } from "../services";
import {
  type ArgumentosConsulta,
  consultarCarteraConCache,
  leerConsultaConfirmada,
  type RespuestaConsulta,
} from "../services/cartera/consultas";
import { revisionCartera, seguirRevisionCartera } from "../services/cartera/revision";
import type { ClaseConsulta } from "../services/cartera/validez";
import { type Lectura, useLectura } from "../ui/useLectura";
import { type LecturaPaginada, useLecturaPaginada } from "../ui/useLecturaPaginada";

/**
 * What the screens show of the receivables. The page that the device has shows at once, the server's takes its place,
 * and after every payment, sale or change of a limit it is read anew behind what is on the screen.
 */

/** Rises whenever something about the receivables has changed. */
export function useRevisionCartera(): number {
  return useSyncExternalStore(seguirRevisionCartera, () => revisionCartera());
}

function usePregunta<Clase extends ClaseConsulta>(clase: Clase, args: ArgumentosConsulta<Clase> | null) {
  const { roleId } = usePermissions();
  const revision = useRevisionCartera();
  const key = args && JSON.stringify([sessionScope(), roleId, clase, args]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key holds the arguments, and each revision has pages of its own
  const confirmada = useMemo(
    () => (args ? leerConsultaConfirmada(roleId, clase, args) : undefined),
    [key, revision],
  );
  return { roleId, revision, key, confirmada };
}

export function useConsultaCartera<Clase extends ClaseConsulta>(
  clase: Clase,
  args: ArgumentosConsulta<Clase> | null,
): Lectura<RespuestaConsulta<Clase>> {
  const { roleId, revision, key, confirmada } = usePregunta(clase, args);
  const lectura = useLectura({
    key,
    revision,
    ask: async () => {
      if (!args) throw new Error("Nothing to ask");
      return consultarCarteraConCache(roleId, clase, args);
    },
  });
  return { ...lectura, data: lectura.data ?? confirmada };
}

/** A list that grows page by page. `pregunta` gets the cursor, the empty text for the first page; null asks nothing. */
export function useListaCartera<Clase extends ClaseConsulta, Fila extends { id: string }>(
  clase: Clase,
  pregunta: ((cursor: string) => ArgumentosConsulta<Clase>) | null,
  filasDe: (respuesta: RespuestaConsulta<Clase>) => { filas: readonly Fila[]; siguiente: string },
): LecturaPaginada<Fila, RespuestaConsulta<Clase>> {
  const { roleId, revision, key, confirmada } = usePregunta(clase, pregunta ? pregunta("") : null);
  const conFilas = (respuesta: RespuestaConsulta<Clase>) => ({ ...respuesta, ...filasDe(respuesta) });
  // biome-ignore lint/correctness/useExhaustiveDependencies: which rows a page has follows from its kind
  const previa = useMemo(() => confirmada && conFilas(confirmada), [confirmada]);
  return useLecturaPaginada({
    key,
    revision,
    previa,
    ask: async (cursor) => {
      if (!pregunta) throw new Error("Nothing to ask");
      return conFilas(await consultarCarteraConCache(roleId, clase, pregunta(cursor)));
    },
    idDe: ({ id }) => id,
  });
}
