/*
 * Reads small tables through leerFilas with the product columns, to check which column a title
 * picks and which cells count as spreadsheet errors.
 */
import { expect, test } from "vitest";
import { leerFilas } from "./filas";
import { columnasDeProductos, PRODUCTO_SIN_DATOS } from "./productos";

test("a price list has the column of its own name, whatever else people mean by that", () => {
  const preciosDe = (titulo: string, ...listas: string[]) => {
    const tabla = { titulos: ["Código", titulo], filas: [{ linea: 2, celdas: ["A1", "4.600"] }] };
    const columnas = columnasDeProductos(listas.map((nombre) => ({ id: nombre, nombre })));
    // The first datos is what the row gave, sku included; the second holds the product's own
    // fields.
    return leerFilas(tabla, columnas, PRODUCTO_SIN_DATOS).filas[0]?.datos.datos.precios;
  };
  expect(preciosDe("Precio de venta", "Tienda", "Mayorista")).toEqual({ Tienda: 4600 });
  // Titles of all columns are tried before other names, so the second list wins over the first
  // one's alias.
  expect(preciosDe("Precio de venta", "Tienda", "Precio de venta")).toEqual({ "Precio de venta": 4600 });
});

test("an error of the spreadsheet is nobody's name", () => {
  const leer = (celda: string) => {
    const tabla = { titulos: ["Código", "Nombre"], filas: [{ linea: 2, celdas: ["A1", celda] }] };
    return leerFilas(tabla, columnasDeProductos([]), PRODUCTO_SIN_DATOS);
  };
  for (const error of ["#N/D", "#N/A", "#¡REF!", "#¿NOMBRE?", "#DIV/0!", "########"]) {
    expect(leer(error).errores, error).toMatchObject([
      { motivo: expect.stringContaining("error de la hoja") },
    ]);
  }
  // A leading "#" alone is no error: the whole cell must have the form of one.
  for (const nombre of ["#1 en ventas", "Bolsa #4", "# 12"]) expect(leer(nombre).errores, nombre).toEqual([]);
});
