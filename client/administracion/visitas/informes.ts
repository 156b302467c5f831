import { esRegistro } from "#domain/registro";
import { DIA_MS } from "#domain/tiempo";
import { readScopedJson, writeScopedJson } from "../../data";

/**
 * What somebody has written of a visit and can't send yet: where there is no signal he goes on to his next client, and the
 * phone closes the page meanwhile.
 */
interface Informe {
  texto: string;
  escritoEn: number;
}

const CLAVE = "informes_de_visita_v1";
/** By then somebody else has seen to the visit. */
const VIGENCIA_MS = 30 * DIA_MS;

export function leerInforme(visitaId: string): string {
  return leer()[visitaId]?.texto ?? "";
}

/** The empty text takes it away. */
export function guardarInforme(visitaId: string, texto: string): void {
  const { [visitaId]: _antes, ...otros } = leer();
  writeScopedJson(CLAVE, texto ? { ...otros, [visitaId]: { texto, escritoEn: Date.now() } } : otros);
}

function leer(): Readonly<Record<string, Informe>> {
  const guardados = readScopedJson(CLAVE);
  if (!esRegistro(guardados)) return {};
  const desde = Date.now() - VIGENCIA_MS;
  return Object.fromEntries(
    Object.entries(guardados).filter((entrada): entrada is [string, Informe] => {
      const [, informe] = entrada;
      return esRegistro(informe) && typeof informe.texto === "string" && Number(informe.escritoEn) > desde;
    }),
  );
}
