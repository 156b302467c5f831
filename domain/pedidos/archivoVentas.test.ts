import { expect, test } from "vitest";
import { ventasEnCsv } from "./archivoVentas";

test("each invoice is a line, with its client's NIT, its seller's name and its amount as spreadsheets read it", () => {
  const pedido = {
    fecha: "2026-03-05",
    clienteId: "C1",
    clienteNombre: "Tienda; El Sol",
    vendedorId: "vera",
  };
  const csv = ventasEnCsv(
    [
      { ...pedido, facturaNum: "FV-1", estado: "Entregado", total: 12_500.5, forma_de_pago_id: "contado" },
      {
        ...pedido,
        facturaNum: "00124",
        estado: "FACTURADO",
        total: -2000.25,
        totalAntesSaldo: 0,
        creditoUsar: true,
      },
    ],
    {
      clientes: [{ codigo: "C1", nit: "900123456-1" }],
      usuarios: [{ id: "vera", displayName: "Vera Cruz" }],
      formasDePago: [{ id: "contado", nombre: "Contado" }],
    },
  );
  expect(csv.split("\n")).toEqual([
    "Fecha;Factura;Cliente;NIT;Vendedor;Estado;Total;Forma de pago",
    '2026-03-05;FV-1;"Tienda; El Sol";900123456-1;Vera Cruz;ENTREGADO;"12500,5";Contado',
    '2026-03-05;"=""00124""";"Tienda; El Sol";900123456-1;Vera Cruz;FACTURADO;"-2000,25";Crédito',
    "",
  ]);
});
