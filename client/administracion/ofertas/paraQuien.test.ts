/*
 * Checks the sentence that `condicionesEscritas` writes for one stored rule at a time, given the
 * few names of a small company.
 */
import { expect, test } from "vitest";
import type { ReglaActivacion } from "#domain/ofertas/registros";
import { condicionesEscritas } from "./paraQuien";

/**
 * `listasDePrecios` has an entry and `formasDePago` has none, so the cases can tell an id missing
 * from a filled list from one whose list is empty.
 */
const nombres = {
  listas: {
    segmentos: [],
    canales: [],
    rutas: [],
    ciudades: [],
    zonas: [],
    listasDePrecios: [{ id: "l1", nombre: "Mayorista" }],
    formasDePago: [],
    dias: [{ id: "LUNES", nombre: "Lunes" }],
  },
  clientes: [{ id: "C1", codigo: "C1", nombre: "Ana", nombre_negocio: "Tienda Sol" }],
  producto: (sku: string) => (sku === "PAN" ? "Panela" : sku),
};

// An id without a name reads differently by its kind: `l2` as removed, `fp` as an ellipsis, the
// day MARTES and the client C9 by their own codes. The amount has a non-breaking space after its
// sign, which a plain space wouldn't match.
test.each<[ReglaActivacion, string]>([
  [{ criterio: "CLIENTE_LISTA_PRECIO", valor: ["l1"] }, "Lista de precios del cliente: Mayorista"],
  [
    { criterio: "CLIENTE_LISTA_PRECIO", valor: ["l1", "l2"] },
    "Lista de precios del cliente: Mayorista, (eliminada de los ajustes)",
  ],
  [{ criterio: "CONDICION_PAGO", valor: ["fp"] }, "Forma de pago del cliente: …"],
  [{ criterio: "DIA_SEMANA", valor: ["LUNES", "MARTES"] }, "Día de la semana: Lunes, MARTES"],
  [{ criterio: "CLIENTE_CODIGO", operador: "=", valor: ["C1", "C9"] }, "Clientes elegidos: Tienda Sol, C9"],
  [{ criterio: "CLIENTE_NUM_FACTURAS", operador: "<=", valor: 3 }, "Facturas del cliente: como máximo 3"],
  [{ criterio: "SKU_MIN_QTY", valor: { sku: "PAN", cantidad: 12 } }, "Unidades de un producto: Panela, 12"],
  [
    {
      criterio: "CLIENTE_MONTO_ACUMULADO",
      operador: ">=",
      valor: {
        cantidad: 500_000,
        periodo: "FECHAS",
        inicio: "2026-01-01",
        fin: "2026-03-31",
        estado: "ENTREGADAS",
      },
    },
    "Clientes que acumulen un importe de compras: al menos $\u00a0500.000, fechas específicas, 01/01/2026, 31/03/2026, entregadas",
  ],
  [{ criterio: "DE_ANTES", valor: 1 }, "DE_ANTES"],
])("%o is read as %j", (regla, texto) => {
  expect(condicionesEscritas({ regla_activacion: [regla] }, nombres)).toEqual([texto]);
});
