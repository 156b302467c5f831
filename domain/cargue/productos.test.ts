import { expect, test } from "vitest";
import { leerFilas } from "./filas";
import { columnasDeProductos, PRODUCTO_SIN_DATOS } from "./productos";

test("a price list has the column of its own name, whatever else people mean by that", () => {
  const preciosDe = (titulo: string, ...listas: string[]) => {
    const tabla = { titulos: ["Código", titulo], filas: [{ linea: 2, celdas: ["A1", "4.600"] }] };
    const columnas = columnasDeProductos(listas.map((nombre) => ({ id: nombre, nombre })));
    return leerFilas(tabla, columnas, PRODUCTO_SIN_DATOS).filas[0]?.datos.datos.precios;
  };
  expect(preciosDe("Precio de venta", "Tienda", "Mayorista")).toEqual({ Tienda: 4600 });
  expect(preciosDe("Precio de venta", "Tienda", "Precio de venta")).toEqual({ "Precio de venta": 4600 });
});
