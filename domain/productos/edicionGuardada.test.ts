/*
 * Checks how an edit made in a form is laid over the product as it is stored by the time of
 * saving. The edit carries what was typed and the product as the form showed it; stock movements
 * may come along to explain why the stock has changed. The result holds the fields to write and
 * the movements to record, is null when a count can't be applied, or is an error with a message.
 * Sending the same edit twice must not store it twice.
 */
import { expect, test } from "vitest";
import { aplicarEdicion, type EdicionDeProducto } from "./edicionGuardada";

const abierto = {
  sku: "ARROZ",
  nombre: "Arroz",
  costo: 1_000,
  stock_disponible: 40,
  precios: { General: { precio_base: 2_000 }, Mayorista: { precio_base: 1_800 } },
};

const edicion = (cambios: Partial<EdicionDeProducto>): EdicionDeProducto => ({
  id: "ARROZ",
  sku: "ARROZ",
  esNuevo: false,
  datos: {},
  contadas: {},
  contadoEn: 0,
  visto: abierto,
  ...cambios,
});

test("one price is saved beside what others have changed since the form was opened", () => {
  const guardado = { ...abierto, costo: 1_200, precios: { General: 2_400, Mayorista: 1_800 } };
  // Margins rest on the stored cost of 1,200, not on the 1,000 the form showed: (1,500 − 1,200) /
  // 1,500 is 20 percent. The colleague's 2,400 for General survives.
  expect(aplicarEdicion(guardado, edicion({ datos: { precios: { Mayorista: 1_500 } } }))).toEqual({
    campos: {
      precios: {
        General: { precio_base: 2_400, costo: 1_200, margen: 50 },
        Mayorista: { precio_base: 1_500, costo: 1_200, margen: 20 },
      },
    },
    movimientos: [],
  });
});

test("a count rests on the stock that was shown beside it", () => {
  const contado = edicion({ contadas: { principal: 38 } });
  expect(aplicarEdicion(abierto, contado)).toMatchObject({
    campos: { stock_disponible: 38 },
    movimientos: [{ sku: "ARROZ", bodegaId: "principal", unidades: -2, existencia: 38 }],
  });
  const vendido = { ...abierto, stock_disponible: 35 };
  // The stock went from 40 to 35 with no movement to account for it, so the count is turned down.
  // Once 35 is what was seen, the same count gives 38 − 35 = 3.
  expect(aplicarEdicion(vendido, contado)).toBeNull();
  expect(aplicarEdicion(vendido, { ...contado, visto: vendido })).toMatchObject({
    movimientos: [{ unidades: 3, existencia: 38 }],
  });
});

test("what is sold once a count is typed isn't counted back, and what a colleague has counted since isn't undone", () => {
  const contado = edicion({ contadas: { principal: 38 } });
  const venta = { sku: "ARROZ", bodegaId: "principal", unidades: -5, existencia: 35, origen: "POS" } as const;
  const deOtraBodega = { ...venta, bodegaId: "norte", unidades: -3 };
  const vendido = { ...abierto, stock_disponible: 35 };
  // The count found 2 fewer than the 40 shown, and the sale explains the drop to 35, which leaves
  // 35 − 2 = 33. The movement of the other warehouse must stay out of this sum.
  expect(aplicarEdicion(vendido, contado, [venta, deOtraBodega])).toMatchObject({
    campos: { stock_disponible: 33 },
    movimientos: [{ unidades: -2, existencia: 33 }],
  });
  // Its answer was lost.
  const guardado = { ...abierto, stock_disponible: 33 };
  const ajuste = { ...venta, unidades: -2, existencia: 38, origen: "AJUSTE" } as const;
  // The adjustment of −2 is already among the movements, and 40 − 2 − 5 is the stored 33, so
  // nothing is left to do.
  expect(aplicarEdicion(guardado, contado, [ajuste, venta])).toEqual({ campos: {}, movimientos: [] });
  const deOtro = { ...ajuste, unidades: -1 };
  // Here 40 − 1 − 5 also explains the stored 34, but an adjustment of −1 isn't this edit's −2. It
  // is someone else's count, which must stand.
  expect(aplicarEdicion({ ...abierto, stock_disponible: 34 }, contado, [deOtro, venta])).toBeNull();
});

test("what a lost answer has stored is stored once", () => {
  const nuevo = edicion({
    esNuevo: true,
    datos: { nombre: "Arroz", precios: { General: 2_000 } },
    contadas: { principal: 12 },
    visto: { stock_disponible: 0 },
  });
  const primera = aplicarEdicion(null, nuevo);
  expect(primera).toMatchObject({
    campos: { sku: "ARROZ", activo: true, validar_stock: false, stock_disponible: 12 },
    movimientos: [{ unidades: 12, existencia: 12 }],
  });
  // The edit still says the product is new, yet the stored one matches what it sent, so it is
  // taken as its own and not as a duplicate.
  expect(aplicarEdicion({ ...primera?.campos }, nuevo)).toEqual({ campos: {}, movimientos: [] });
  expect(() => aplicarEdicion({ ...primera?.campos, nombre: "Arroz de otro" }, nuevo)).toThrow(
    "Ya existe un producto con el código ARROZ: Arroz de otro.",
  );
  // Corrected since: it is the same product, and no other one is in its way.
  const corregido = { ...nuevo, datos: { ...nuevo.datos, nombre: "Arroz blanco" }, enviados: [nuevo.datos] };
  // The stored name matches the data sent earlier, kept in enviados, so only the correction is
  // written.
  expect(aplicarEdicion({ ...primera?.campos }, corregido)).toEqual({
    campos: { nombre: "Arroz blanco" },
    movimientos: [],
  });
  expect(() => aplicarEdicion({ ...primera?.campos, nombre: "Arroz de otro" }, corregido)).toThrow(
    "Ya existe",
  );
  expect(() => aplicarEdicion(null, edicion({}))).toThrow("Este producto ya no existe.");
});
