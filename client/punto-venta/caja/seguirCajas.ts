import { aNumero } from "#domain/numero";
import { type ChangeRecord, subscribeSyncEvents } from "../../data";
import { cargarEstadoCaja } from "./carga";
import { type EstadoMostrador, estaOcupada, turnoActual } from "./estado";
import type { Mostrador } from "./mostrador";

/**
 * Whoever waits for a register sees by itself that its shift was closed, handed over or reviewed, and that there is a
 * new register. In a shift of one's own only the own register counts: what others do must not hold up a sale. What they
 * take out of its drawer, or give back, does count.
 */
export function seguirCajas(mostrador: Mostrador, onError: (error: unknown) => void): () => void {
  const vistas = new Map<string, number>();
  return subscribeSyncEvents(
    ["posMetas"],
    (_feed, cambios) => {
      const nuevos = cambios.filter(
        (cambio) => revisionDe(cambio) > (vistas.get(cambio.id) ?? 0) || seMovioElTurno(mostrador, cambio),
      );
      for (const cambio of nuevos) vistas.set(cambio.id, revisionDe(cambio));
      void ponerAlDia(mostrador, nuevos);
    },
    onError,
  );
}

/** An answer that was on its way already may be older than what was told: then the register is asked for once more. */
async function ponerAlDia(mostrador: Mostrador, cambios: readonly ChangeRecord[]): Promise<void> {
  for (let veces = 0; veces < 2; veces += 1) {
    if (!cambios.some((cambio) => falta(mostrador.estado(), cambio) || seMovioElTurno(mostrador, cambio)))
      return;
    await cargarEstadoCaja(mostrador, { forzar: true });
  }
}

function falta(estado: EstadoMostrador, cambio: ChangeRecord): boolean {
  const atiende = turnoActual(estado)?.estado === "ABIERTA" && !estaOcupada(estado);
  if (atiende && cambio.id !== estado.cajaId) return false;
  const conocida = estado.registro?.cajas.find(({ id }) => id === cambio.id);
  return revisionDe(cambio) > (conocida?.revision ?? 0);
}

/** Somebody else has sold, returned or moved cash in the shift that is shown here. */
function seMovioElTurno({ estado, enVuelo }: Mostrador, { data }: ChangeRecord): boolean {
  const turno = turnoActual(estado());
  // After an operation of its own the till loads the register anyway.
  if (!turno || enVuelo || data.turnoId !== turno.id) return false;
  return aNumero(data.turnoRevision) > turno.revision;
}

function revisionDe({ data }: ChangeRecord): number {
  return aNumero(data.cajaRevision);
}
