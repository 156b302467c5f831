/*
 * Feeds raw text to `leerTabla` and compares the titles, cells and row numbers that come out. The
 * last test passes that result on to `desdeTitulos`, which looks for the row of known titles.
 */
import { expect, test } from "vitest";
import { desdeTitulos } from "./filas";
import { leerTabla } from "./tabla";

test("a table is read as the spreadsheet of anywhere saves or copies it", () => {
  const esperada = {
    titulos: ["Código", "Nombre"],
    filas: [{ linea: 2, celdas: ["1", "Café; molido, fino"] }],
  };
  expect(leerTabla('Código;Nombre\r\n1;"Café; molido, fino"\r\n')).toEqual(esperada);
  expect(leerTabla('Código,Nombre\n1,"Café; molido, fino"')).toEqual(esperada);
  // Tabs win because separators are counted in the title line alone; the semicolon inside the
  // unquoted cell plays no part.
  expect(leerTabla("Código\tNombre\r1\tCafé; molido, fino\r")).toEqual(esperada);
});

test("a row is told by its place in the spreadsheet, whatever is blank or broken before it", () => {
  const { titulos, filas } = leerTabla(
    'sep=;\n\n;;\nCódigo;Nota\n;;\n1;"dos\nlíneas y ""comillas"""\n\n 2 ;5" de largo\n',
  );
  expect(titulos).toEqual(["Código", "Nota"]);
  // The break inside the quotes does not raise the count, so the row after the blank row 7 is 8.
  // In `5" de largo` the quote comes after text and stays a plain character.
  expect(filas).toEqual([
    { linea: 6, celdas: ["1", 'dos\nlíneas y "comillas"'] },
    { linea: 8, celdas: ["2", '5" de largo'] },
  ]);
  expect(() => leerTabla('Código;Nombre\n1;"Tienda\n2;Café')).toThrow("comillas sin cerrar en la línea 2");
  expect(leerTabla("")).toEqual({ titulos: [], filas: [] });
});

test("a list begins with its titles, whatever a company has written above them", () => {
  const columnas = [{ titulo: "Código", tambien: ["SKU"] }, { titulo: "Nombre" }];
  const leer = (texto: string) => desdeTitulos(leerTabla(texto), columnas);
  const conEncabezado =
    "DISTRIBUIDORA EL OCOBO;;\nEnero de 2027;;\n;;\n;;PRECIOS\nNombre;Sku;Tienda\nPanela;P1;4.500\n";
  // Rows keep their number in the whole sheet: four rows and the titles stand above, so the first
  // is 6.
  expect(leer(conEncabezado)).toEqual({
    titulos: ["Nombre", "Sku", "Tienda"],
    filas: [{ linea: 6, celdas: ["Panela", "P1", "4.500"] }],
  });
  const sinTitulos = "Nombre;Precio\nPanela;4.500\n";
  expect(leer(sinTitulos)).toEqual(leerTabla(sinTitulos));
});
