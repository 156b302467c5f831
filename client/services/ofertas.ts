import { decodeFields, encodeFields, type Fields, sameValue, versionOf } from "#domain/documents";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { RuleFailure } from "#domain/ruleFailure";
import type { Dia } from "#domain/tiempo";
import { backendDb } from "../data";

const OFERTAS = "ofertas";

/**
 * An offer that is paused has no effect, whatever else it says: both fields change together. `hasta`: the new last day of
 * one that had ended.
 */
export async function activarOferta(id: string, activo: boolean, hasta?: Dia): Promise<void> {
  const cambios = { activo, estado: activo ? "ACTIVA" : "PAUSADO", ...(hasta && { fecha_fin: hasta }) };
  await backendDb.write((batch) => batch.update(OFERTAS, id, cambios));
}

/**
 * Stores an offer as its form leaves it. `abierta`: the offer as the form was opened with it; null for a new one.
 * `enviadas`: what the form has sent before. A save whose answer was lost may have been done, and is no change of
 * somebody else.
 */
export async function guardarOferta(
  oferta: EstrategiaComercial & { id: string },
  abierta: object | null,
  enviadas: readonly object[] = [],
): Promise<void> {
  const campos = porEscribir(oferta);
  await backendDb.transaction(async (transaction) => {
    const guardada = await transaction.get(OFERTAS, oferta.id);
    const cambios = diferencias(campos, guardada);
    // Also when it was stored a moment ago, and the answer was lost.
    if (guardada && cambios.length === 0) return;
    if (!guardada && abierta) throw new RuleFailure("Esta oferta ya no existe.");
    const comoSeAbrio = abierta && guardada && versionOf(guardada) === versionOf(camposDe(abierta));
    const esPropia = enviadas.some((enviada) => diferencias(porEscribir(enviada), guardada).length === 0);
    if (guardada && !comoSeAbrio && !esPropia) {
      throw new RuleFailure("Otra persona cambió esta oferta. Ábrela de nuevo antes de guardar.");
    }
    if (guardada) transaction.update(OFERTAS, oferta.id, Object.fromEntries(cambios));
    else transaction.create(OFERTAS, oferta.id, campos);
  });
}

function diferencias(campos: Fields, guardada: Fields | null): [campo: string, valor: Fields[string]][] {
  return Object.entries(campos).filter(([campo, valor]) => !sameValue(valor, guardada?.[campo]));
}

function porEscribir(oferta: object): Fields {
  const { createdAt: _creada, updatedAt: _cambiada, ...campos } = camposDe(oferta);
  return campos;
}

/** A record of whatever type as it is stored. */
function camposDe(registro: object): Fields {
  return decodeFields(encodeFields(Object.fromEntries(Object.entries(registro))));
}
