/*
 * Follows what one seller did on each day and hands it to React through a source that subscribers
 * with the same key share. The hook splits the work over two effects: the first notes the newest
 * handle and passes it to counters already running, the second subscribes, which may start them.
 * Their order matters, because the start looks up the handle that the first has noted. The last
 * state per key also outlives the source, so a later mount has figures on its first render.
 */
import { useEffect, useState } from "react";
import { subscribeSharedSource } from "../../data";
import type { LocalFirstOrders } from "../../data/pedidos";
import { aliasDe, ContadoresDeVendedor, type OperationalKpiState, type PersonaContada } from "./contadores";

export interface OperationalKpiTotalsView {
  key: string;
  /** Null until they are known. */
  days: OperationalKpiState["days"] | null;
  visits: OperationalKpiState["visits"];
  ready: boolean;
  error: unknown;
}

/** A screen that is left and opened again finds them still counting. */
const ESPERA_MS = 300_000;

/**
 * `contadores` is null while no source runs; the handle is replaced in place, so a later start
 * uses the newest.
 */
interface Seguimiento {
  contadores: ContadoresDeVendedor | null;
  handle: LocalFirstOrders;
}

const seguimientos = new Map<string, Seguimiento>();
const ultimos = new Map<string, OperationalKpiState>();

/**
 * Generation and revision are not in the key: a handle that differs only in them updates the
 * running counters instead of opening others. An empty key means there is nobody to follow.
 */
function claveDe(handle: LocalFirstOrders | null, persona: PersonaContada): string {
  return handle && persona.id ? [handle.access.scopeHash, persona.id, ...aliasDe(persona)].join(":") : "";
}

function seguir(
  clave: string,
  { id, nombre }: PersonaContada,
  onEstado: (estado: OperationalKpiState) => void,
  onError: (error: unknown) => void,
): () => void {
  return subscribeSharedSource<OperationalKpiState>(
    {
      key: `operational-kpis:${clave}`,
      initialData: { days: {}, visits: [] },
      emitInitialData: false,
      keepAliveMs: ESPERA_MS,
      start: (emitir, fallar) => {
        // Looked up at the start instead of being passed in, because a source may start again long
        // after this subscription's first render.
        const seguimiento = seguimientos.get(clave);
        if (!seguimiento) return () => {};
        const { handle } = seguimiento;
        const contadores = new ContadoresDeVendedor(
          handle.access.scopeHash,
          { id, nombre },
          (estado) => {
            // Closing the counters does not clear this entry.
            ultimos.set(clave, estado);
            emitir(estado);
          },
          fallar,
        );
        seguimiento.contadores = contadores;
        contadores.abrir(handle);
        return () => {
          contadores.cerrar();
          // From here `actualizar` is skipped, and new handles are only noted for the next start.
          seguimiento.contadores = null;
        };
      },
    },
    onEstado,
    onError,
  );
}

/** What a seller has done on each day, kept up to date with the device's orders and visits. */
export function useOperationalKpiTotals(
  handle: LocalFirstOrders | null,
  id: string,
  nombre: string,
  enabled = true,
): OperationalKpiTotalsView {
  const key = claveDe(handle, { id, nombre });
  const [propio, setPropio] = useState<{ key: string; estado?: OperationalKpiState; error: unknown } | null>(
    null,
  );

  useEffect(() => {
    if (!enabled || !handle || key === "") return;
    const seguimiento = seguimientos.get(key);
    // Only noted here; the subscription below creates the counters.
    if (!seguimiento) seguimientos.set(key, { contadores: null, handle });
    else {
      seguimiento.handle = handle;
      seguimiento.contadores?.actualizar(handle);
    }
  }, [enabled, handle, key]);

  // A boolean in place of the handle keeps the subscription alive when only the revision changes.
  const sigue = enabled && key !== "";
  useEffect(() => {
    if (!sigue) return;
    return seguir(
      key,
      { id, nombre },
      (estado) => setPropio({ key, estado, error: null }),
      (error) => setPropio((anterior) => ({ ...(anterior?.key === key ? anterior : { key }), error })),
    );
  }, [sigue, key, id, nombre]);

  // State of a former key is ignored until the present one has its own.
  const suyo = propio?.key === key ? propio : null;
  // With an error but no state yet, the last known figures still show beside it.
  const estado = suyo?.estado ?? ultimos.get(key);
  return {
    key,
    days: estado?.days ?? null,
    visits: estado?.visits ?? [],
    ready: estado !== undefined,
    error: suyo?.error ?? null,
  };
}
