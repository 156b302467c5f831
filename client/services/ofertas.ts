import { decodeFields, encodeFields, type Fields, sameValue, type Value } from "#domain/documents";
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

export interface EdicionDeOferta {
  /** The offer as its form leaves it, and as the form would leave it untouched. */
  oferta: EstrategiaComercial & { id: string };
  sinTocar: object;
  /** The offer as its person has last seen it stored; null for a new one. */
  vista: object | null;
  /** What the form has sent before. A save whose answer was lost may have been done, and is no change of somebody else. */
  enviadas: readonly object[];
  /** Why an offer can't stand so; empty when it can. */
  revisar: (oferta: EstrategiaComercial) => string;
}

/**
 * Stores what somebody has changed in an offer; what others have changed meanwhile stays. Null when it is done. Where
 * somebody else has changed the same, nothing is stored: answers these fields as they stand now.
 */
export async function guardarOferta(edicion: EdicionDeOferta): Promise<Fields | null> {
  const { id } = edicion.oferta;
  const campos = porEscribir(edicion.oferta);
  const sinTocar = porEscribir(edicion.sinTocar);
  const conocidas = [edicion.vista ?? {}, ...edicion.enviadas].map(porEscribir);
  return backendDb.transaction(async (transaction) => {
    const leida = await transaction.get(OFERTAS, id);
    if (!leida) {
      if (edicion.vista) throw new RuleFailure("Esta oferta ya no existe.");
      transaction.create(OFERTAS, id, campos);
      return null;
    }
    const guardada = camposDe(leida);
    const esDeOtro = ([campo]: Campo) =>
      !conocidas.some((conocida) => sameValue(conocida[campo], guardada[campo]));
    const propios = Object.entries(campos).filter(([campo, valor]) => {
      if (sameValue(valor, guardada[campo])) return false;
      return !esDeOtro([campo, valor]) || !sameValue(valor, sinTocar[campo]);
    });
    const ajenos = propios.filter(esDeOtro);
    if (ajenos.length > 0) {
      return Object.fromEntries(ajenos.map(([campo]) => [campo, guardada[campo] ?? null]));
    }
    // Also when it was stored a moment ago, and the answer was lost.
    if (propios.length === 0) return null;
    const cambios = Object.fromEntries(propios);
    const motivo = edicion.revisar({ ...guardada, ...cambios, id });
    if (motivo !== "") throw new RuleFailure(motivo);
    transaction.update(OFERTAS, id, cambios);
    return null;
  });
}

type Campo = [campo: string, valor: Value];

function porEscribir(oferta: object): Fields {
  const { createdAt: _creada, updatedAt: _cambiada, ...campos } = camposDe(oferta);
  return campos;
}

/** A record of whatever type as it is stored. */
function camposDe(registro: object): Fields {
  return decodeFields(encodeFields(Object.fromEntries(Object.entries(registro))));
}
