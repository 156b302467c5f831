import type { EstrategiaComercial } from "#domain/comercial/registros";
import { decodeFields, encodeFields, type Fields, sameValue, versionOf } from "#domain/documents";
import { RuleFailure } from "#domain/ruleFailure";
import { backendDb } from "../data";

const OFERTAS = "ofertas";

/** An offer that is paused has no effect, whatever else it says: both fields change together. */
export async function activarOferta(id: string, activo: boolean): Promise<void> {
  await backendDb.write((batch) =>
    batch.update(OFERTAS, id, { activo, estado: activo ? "ACTIVA" : "PAUSADO" }),
  );
}

/** Stores an offer as its form leaves it. `abierta`: the offer as the form was opened with it; null for a new one. */
export async function guardarOferta(
  oferta: EstrategiaComercial & { id: string },
  abierta: object | null,
): Promise<void> {
  const { createdAt: _creada, updatedAt: _cambiada, ...campos } = camposDe(oferta);
  await backendDb.transaction(async (transaction) => {
    const guardada = await transaction.get(OFERTAS, oferta.id);
    const cambios = Object.entries(campos).filter(([campo, valor]) => !sameValue(valor, guardada?.[campo]));
    // Also when it was stored a moment ago, and the answer was lost.
    if (guardada && cambios.length === 0) return;
    if (!guardada && abierta) throw new RuleFailure("Esta oferta ya no existe.");
    if (guardada && !(abierta && versionOf(guardada) === versionOf(camposDe(abierta)))) {
      throw new RuleFailure("Otra persona cambió esta oferta. Ábrela de nuevo antes de guardar.");
    }
    if (guardada) transaction.update(OFERTAS, oferta.id, Object.fromEntries(cambios));
    else transaction.create(OFERTAS, oferta.id, campos);
  });
}

/** A record of whatever type as it is stored. */
function camposDe(registro: object): Fields {
  return decodeFields(encodeFields(Object.fromEntries(Object.entries(registro))));
}
