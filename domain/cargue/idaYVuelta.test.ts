/*
 * Exports products and clients, imitates a spreadsheet that opens and saves the files, and reads
 * them again. Each sample looks like a number, date, hour or formula, or holds separators and
 * quotes, and must come back unchanged.
 */
import { expect, test } from "vitest";
import { clientesEnCsv } from "../clientes/archivoClientes";
import { productosEnCsv } from "./productos";
import { leerTabla } from "./tabla";

const MES = "(ene|mar|may|dic)[a-z]*";

/** What a Colombian spreadsheet takes for a number, a day or an hour, and shows in a form of its own. */
const ES_UN_VALOR = [
  /^[+-]?\d+([.,]\d+)?\s?%?$/,
  /^[+-]?\d{1,3}(\.\d{3})+(,\d+)?$/,
  /^\d+([.,]\d+)?e[+-]?\d+$/i,
  /^\d{1,4}[-/.]\d{1,2}([-/.]\d{1,4})?$/,
  /^\d{1,2}(:\d\d){0,2}( ?[ap]\.? ?m\.?)$|^\d{1,2}(:\d\d){1,2}$/i,
  new RegExp(`^\\d{1,2}( de |[- /])${MES}(( de |[- /])\\d+)?$`, "i"),
];

/** The file as such a program saves it after somebody has opened it and changed nothing. */
function abiertoYGuardado(archivo: string): string {
  // Takes one cell and the separator after it at a time. The quoted form is tried first, since it
  // may hold semicolons and line breaks itself.
  return archivo.replace(/("(?:[^"]|"")*"|[^;\n]*)([;\n])/g, (_, escrita: string, fin: string) => {
    const celda = escrita.startsWith('"') ? escrita.slice(1, -1).replaceAll('""', '"') : escrita;
    // A cell written as ="00123" is a formula whose result is text, so the inner text is what gets
    // saved.
    const texto = /^="(.*)"$/s.exec(celda)?.[1];
    // Plain numbers of up to eleven digits survive as they are: "8523,53" does, "00123" and
    // "12345,50" don't.
    const entero = /^(0|[1-9]\d{0,10})(,\d*[1-9])?$/.test(celda);
    const cambia = texto === undefined && !entero && ES_UN_VALOR.some((forma) => forma.test(celda));
    return `"${(texto ?? (cambia ? `${celda} en otra forma` : celda)).replaceAll('"', '""')}"${fin}`;
  });
}

test.each([
  "1/2",
  "8/12",
  "8:00",
  "8:00 am",
  "7 a. m.",
  "5 de mayo",
  "12-may-2026",
  "00123",
  "7709812345678",
  "1.012.345.678",
  "12345,50",
  "10 %",
  "1E5",
  "+573105550197",
  "900123456-7",
  "=SUMA(A1)",
  'Molido;\nla "buena"',
])("%j is still that after a spreadsheet has opened and saved its list", (texto) => {
  const producto = { sku: texto, nombre: texto, presentacion: texto, categoria: texto, descripcion: texto };
  const precios = { general: { precio_base: 8523.53 } };
  const listas = [{ id: "general", nombre: "Tienda" }];
  const cliente = { codigo: texto, nombre: texto, nit: texto, celular: texto, horario_recepcion: texto };
  const archivos = [
    productosEnCsv([{ ...producto, precios }], listas, { conCostos: true, conPrecios: true }),
    clientesEnCsv([{ ...cliente, ruta: texto }]),
  ];
  for (const archivo of archivos) expect(leerTabla(abiertoYGuardado(archivo))).toEqual(leerTabla(archivo));
  const [, clientes] = archivos.map((archivo) => leerTabla(abiertoYGuardado(archivo)));
  // Code, name, NIT, mobile, route and reception hours: six cells were given the sample.
  expect(clientes?.filas[0]?.celdas.filter((celda) => celda !== "")).toEqual(Array(6).fill(texto));
});
