/*
 * Checks the sales file that ventasEnCsv writes: its exact text once, and otherwise single columns
 * read back with leerTabla. The orders are variations of one base order, and enCsv supplies the
 * same small lists of clients, users and forms of payment, so that codes turn into a NIT, a name
 * and a label. Only the numbering prefixes change from test to test, since they decide the order
 * of the lines.
 */
import { expect, test } from "vitest";
import { leerTabla } from "../cargue/tabla";
import type { RegistroEntrega } from "../entregas/registros";
import { ventasEnCsv } from "./archivoVentas";
import type { Pedido } from "./pedido";

/**
 * The client's name holds the separator ";" on purpose: unless it is quoted, the columns after it
 * would shift.
 */
const pedido = { fecha: "2026-03-05", clienteId: "C1", clienteNombre: "Tienda; El Sol", vendedorId: "vera" };

function enCsv(pedidos: readonly Pedido[], prefijos = ["FV"]): string {
  return ventasEnCsv(pedidos, {
    clientes: [{ codigo: "C1", nit: "900123456-1" }],
    usuarios: [{ id: "vera", displayName: "Vera Cruz" }],
    formasDePago: [{ id: "contado", nombre: "Contado" }],
    numeraciones: prefijos.map((prefijo) => ({ prefijo })),
  });
}

/** The cells under one title. */
function columna(titulo: string, pedidos: readonly Pedido[], prefijos?: string[]): (string | undefined)[] {
  // Reading the file back takes the quoting off, so the tests expect plain texts such as "-8400".
  const { titulos, filas } = leerTabla(enCsv(pedidos, prefijos));
  return filas.map(({ celdas }) => celdas[titulos.indexOf(titulo)]);
}

test("each invoice is a line, with its client's NIT, its seller's name and its amount as spreadsheets read it", () => {
  const csv = enCsv([
    { ...pedido, facturaNum: "00124", estado: "FACTURADO", total: -2000.25, creditoUsar: true },
    { ...pedido, facturaNum: "FV-1", estado: "Entregado", total: 12_500.5, forma_de_pago_id: "contado" },
  ]);
  // The number 00124 is written as a formula, ="00124", so that a spreadsheet keeps its zeros.
  // Decimals take a comma, and the last empty text means that the file ends with a line break.
  expect(csv.split("\n")).toEqual([
    "Fecha;Factura;Cliente;NIT;Vendedor;Estado;Total;Recompensa;Saldo a favor;Forma de pago",
    '2026-03-05;"=""00124""";"Tienda; El Sol";900123456-1;Vera Cruz;FACTURADO;"-2000,25";0;0;Crédito',
    '2026-03-05;FV-1;"Tienda; El Sol";900123456-1;Vera Cruz;ENTREGADO;"12500,5";0;0;Contado',
    "",
  ]);
});

test("the totals add up to the sales: a return counts once, and what was voided is worth nothing", () => {
  const pedidos = [
    { ...pedido, facturaNum: "FV1", estado: "ENTREGADO", total: -8400, totalAntesSaldo: 0 },
    {
      ...pedido,
      facturaNum: "FV2",
      estado: "ENTREGADO",
      total: 21_000,
      totalAntesSaldo: 20_000,
      descuentoFidelizacion: 1000,
      saldoFavorAplicado: 8400,
    },
    { ...pedido, facturaNum: "FV3", estado: "ANULADO", total: 99_000 },
  ];
  // The return of 8400 is already a negative total, so the sum is 12600. Taking the balance used
  // on FV2 off its total as well would give 4200.
  expect(columna("Total", pedidos)).toEqual(["-8400", "21000", "0"]);
  expect(columna("Recompensa", pedidos)).toEqual(["0", "1000", "0"]);
  expect(columna("Saldo a favor", pedidos)).toEqual(["0", "8400", "0"]);
});

test("invoices follow their numbers, those of each till by themselves", () => {
  const numeros = ["POS110", "FV10", "POS21", "FV9", "POS12", "SETT-2"];
  const pedidos = numeros.map((facturaNum) => ({ ...pedido, facturaNum }));
  // With the prefixes POS1 and POS2, POS12 is number 2 and POS110 number 10 of the first till, and
  // POS21 is number 1 of the second. SETT-2 has no registered prefix and goes last.
  expect(columna("Factura", pedidos, ["FV", "POS1", "POS2"])).toEqual([
    ...["FV9", "FV10", "POS12", "POS110", "POS21", "SETT-2"],
  ]);
});

test.each([
  ["still on its way, as agreed", { estado: "FACTURADO" }, { montoEfectivo: 5000 }, "Contado"],
  ["whatever had been agreed", {}, { montoEfectivo: 5000 }, "Efectivo"],
  ["by two means", {}, { montoEfectivo: 2000, montoTransferencia: 3000 }, "Mixto"],
  ["with what he had left", { saldoFavorAplicado: 5000 }, {}, "Saldo a favor"],
  ["a part at the door, the rest later", { creditoUsar: true }, { montoEfectivo: 2000 }, "Crédito"],
  ["on credit, and paid at the door", { creditoUsar: true }, { montoTransferencia: 5000 }, "Transferencia"],
])("the form of payment says how it was paid: %s", (_caso, cambios, recaudo, forma) => {
  // The changes are spread last, so the first case can put the order back to FACTURADO, where the
  // collected cash doesn't count yet.
  const entregado = {
    ...pedido,
    facturaNum: "FV1",
    estado: "ENTREGADO",
    total: 5000,
    forma_de_pago_id: "contado",
    registroEntrega: { recaudo } as RegistroEntrega,
    ...cambios,
  };
  expect(columna("Forma de pago", [entregado])).toEqual([forma]);
});
