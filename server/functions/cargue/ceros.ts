import type { AvisoDeCargue } from "#domain/cargue/avisos";
import type { Reader } from "../../documents/transaction";

/** Codes of one length are filled up with so many at most. */
const CEROS = ["0", "00", "000", "0000", "00000", "000000"];

/**
 * A spreadsheet takes a code like 00123 for a number, and saves 123. Of the codes that nothing stands under, those that are
 * such a rest of exactly one that exists, each with that one: a file would else bring all that it holds a second time.
 */
export async function codigosSinCeros(
  reader: Reader,
  coleccion: "productos" | "clientes",
  desconocidos: readonly string[],
): Promise<Map<string, string>> {
  const cifras = new Set(desconocidos.filter((codigo) => /^[1-9]\d*$/.test(codigo)));
  if (cifras.size === 0) return new Map();
  const posibles = [...cifras].flatMap((codigo) => CEROS.map((ceros) => ceros + codigo));
  const hallados = await reader.getMany(coleccion, posibles);
  const enteros = new Map<string, string[]>();
  for (const codigo of hallados.keys()) {
    const resto = codigo.replace(/^0+/, "");
    enteros.set(resto, [...(enteros.get(resto) ?? []), codigo]);
  }
  return new Map(
    [...enteros].flatMap(([resto, [codigo = "", ...otros]]) => (otros.length > 0 ? [] : [[resto, codigo]])),
  );
}

export function avisoDeCeros(codigos: ReadonlyMap<string, string>): AvisoDeCargue[] {
  const [ejemplo] = codigos;
  if (!ejemplo) return [];
  const [escrito, codigo] = ejemplo;
  return [{ sobre: "CEROS", cuantos: codigos.size, ejemplo: { escrito, codigo } }];
}
