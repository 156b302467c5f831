/*
 * Puts one Spanish text through four encodings and expects leerArchivo to give back the same
 * string from each, without the byte-order mark. Two other kinds of file must be rejected with a
 * message that tells the user how to save the list instead.
 */
import { expect, test } from "vitest";
import { leerArchivo } from "./leerArchivo";

const texto = "Código;Año\r\nÑandú;1";

test.each([
  ["Windows", Buffer.from(texto, "latin1")],
  ["UTF-8", Buffer.from(texto)],
  ["UTF-8 with its mark", Buffer.from(`\uFEFF${texto}`)],
  ["two bytes a letter", Buffer.from(`\uFEFF${texto}`, "utf16le")],
])("a list saved in %s is read letter by letter", async (_alfabeto, bytes) => {
  expect(await leerArchivo(new Blob([new Uint8Array(bytes)]))).toBe(texto);
});

test("a list saved for MS-DOS is refused: its names would be others", async () => {
  // "Café ñandú" in the alphabet of MS-DOS.
  const bytes = [...Buffer.from("Caf\x82 \xa4and\xa3", "latin1")];
  // Byte 0x82 can't begin a character in UTF-8, so strict decoding fails; read as Windows-1252 it
  // is a low comma right after the f, which the check for swapped accents catches.
  await expect(leerArchivo(new Blob([new Uint8Array(bytes)]))).rejects.toThrow("Guárdala como CSV UTF-8.");
});

test("a workbook is refused with the way out", async () => {
  await expect(leerArchivo(new Blob(["PK\u0003\u0004"]))).rejects.toThrow("Guarda la hoja como CSV");
});
