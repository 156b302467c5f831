import { RuleFailure } from "#domain/ruleFailure";

/**
 * What é, í, ó, ú and ñ become when a file of MS-DOS is read as one of Windows. In a proper text none of these signs
 * stands after a letter.
 */
const LETRAS_DE_MSDOS = /\p{L}[‚¡¢£¤]/u;

/**
 * The text of a file as a spreadsheet saves it. Those of Colombia write in the alphabet of their Windows unless they
 * are told otherwise, and some in two bytes a letter.
 */
export async function leerArchivo(archivo: Blob): Promise<string> {
  const bytes = new Uint8Array(await archivo.arrayBuffer());
  const empieza = (...signos: number[]) => signos.every((signo, lugar) => bytes[lugar] === signo);
  if (empieza(0x50, 0x4b) || empieza(0xd0, 0xcf)) {
    throw new RuleFailure(
      "Este es un libro de Excel. Guarda la hoja como CSV, o copia sus celdas y pégalas aquí.",
    );
  }
  if (empieza(0xff, 0xfe)) return new TextDecoder("utf-16le").decode(bytes);
  if (empieza(0xfe, 0xff)) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    const texto = new TextDecoder("windows-1252").decode(bytes);
    if (LETRAS_DE_MSDOS.test(texto)) {
      throw new RuleFailure("Esta lista tiene las tildes y las eñes cambiadas. Guárdala como CSV UTF-8.");
    }
    return texto;
  }
}
