import { VALIDEZ_MS } from "#domain/kpi/resumenes/cacheDePromesas";
import {
  materializedRequestKey,
  normalizeKpiValueRequest,
  valeEnOtroDia,
} from "#domain/kpi/resumenes/claveDePeticion";
import type { KpiValueRequest, ValorPublicado } from "#domain/kpi/resumenes/peticion";
import { resolveMaterializedKpiValue } from "#domain/kpi/resumenes/valores";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";
import { consultasVigentes, epocaDeResumenes } from "./consultasVigentes";

/** Figures from the published summaries. Equal questions share one answer, which is kept until there are new figures. */

interface Respuesta {
  value: ValorPublicado;
  updatedAt: number;
  /** The business day on which it was worked out. */
  dia: Dia;
}

const respuestas = new Map<string, Respuesta>();
const enCurso = new Map<string, Promise<ValorPublicado>>();

function hoy(): Dia {
  return diaEnBogota(serverNow());
}

function preparar(peticion: KpiValueRequest) {
  const normalizada = normalizeKpiValueRequest(peticion, hoy());
  const epoca = epocaDeResumenes();
  // The answers of an earlier edition are never asked for again.
  if (epoca !== epocaDeRespuestas) respuestas.clear();
  epocaDeRespuestas = epoca;
  return { normalizada, clave: materializedRequestKey(normalizada, epoca) };
}

let epocaDeRespuestas = 0;

/** Null: the summaries don't answer this, the device has to. Fails while there are none. */
export function requestMaterializedKpiValue(peticion: KpiValueRequest): Promise<ValorPublicado> {
  const { normalizada, clave } = preparar(peticion);
  const conocida = vigente(clave, normalizada);
  if (conocida) return Promise.resolve(conocida.value);
  const pendiente = enCurso.get(clave);
  if (pendiente) return pendiente;
  const epoca = epocaDeResumenes();
  const resolucion = consultasVigentes()
    .then((consultas) => resolveMaterializedKpiValue(normalizada, consultas, hoy()))
    .then((value) => {
      if (epoca === epocaDeResumenes()) respuestas.set(clave, { value, updatedAt: serverNow(), dia: hoy() });
      return value;
    })
    .finally(() => enCurso.delete(clave));
  enCurso.set(clave, resolucion);
  return resolucion;
}

function vigente(clave: string, { fieldKey }: KpiValueRequest): Respuesta | null {
  const respuesta = respuestas.get(clave);
  if (!respuesta || serverNow() >= respuesta.updatedAt + VALIDEZ_MS) return null;
  return respuesta.dia === hoy() || valeEnOtroDia(fieldKey) ? respuesta : null;
}
