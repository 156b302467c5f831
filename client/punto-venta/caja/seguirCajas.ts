import { aNumero } from "#domain/numero";
import { type ChangeRecord, subscribeSyncEvents } from "../../data";
import { cargarEstadoCaja } from "./carga";
import { type EstadoMostrador, estaOcupada, turnoActual } from "./estado";
import type { Mostrador } from "./mostrador";

/**
 * Whoever waits for a register sees by itself that its shift was closed, handed over or reviewed, and that there is a
 * new register. In a shift of one's own only the own register counts: what others do must not hold up a sale.
 */
export function seguirCajas(mostrador: Mostrador, onError: (error: unknown) => void): () => void {
  const vistas = new Map<string, number>();
  return subscribeSyncEvents(
    ["posMetas"],
    (_feed, cambios) => {
      const nuevos = cambios.filter((cambio) => revisionDe(cambio) > (vistas.get(cambio.id) ?? 0));
      for (const cambio of nuevos) vistas.set(cambio.id, revisionDe(cambio));
      void ponerAlDia(mostrador, nuevos);
    },
    onError,
  );
}

/** An answer that was on its way already may be older than what was told: then the register is asked for once more. */
async function ponerAlDia(mostrador: Mostrador, cambios: readonly ChangeRecord[]): Promise<void> {
  for (let veces = 0; veces < 2; veces += 1) {
    if (!cambios.some((cambio) => falta(mostrador.estado(), cambio))) return;
    await cargarEstadoCaja(mostrador, { forzar: true });
  }
}

function falta(estado: EstadoMostrador, cambio: ChangeRecord): boolean {
  const atiende = turnoActual(estado)?.estado === "ABIERTA" && !estaOcupada(estado);
  if (atiende && cambio.id !== estado.cajaId) return false;
  const conocida = estado.registro?.cajas.find(({ id }) => id === cambio.id);
  return revisionDe(cambio) > (conocida?.revision ?? 0);
}

function revisionDe({ data }: ChangeRecord): number {
  return aNumero(data.cajaRevision);
}
