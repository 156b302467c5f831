/*
 * Runs dineroQueVuelve over a table of orders, target states and open or closed routes, and
 * compares the sentences it returns. Each row holds the complete list in its order, so an extra
 * sentence fails as much as a missing one. Several rows start from the same delivered order with
 * 45,000 in cash and override only what they are about.
 */
import { expect, test } from "vitest";
import type { RegistroEntrega } from "../entregas/registros";
import { dineroQueVuelve } from "./dineroQueVuelve";
import type { Pedido } from "./pedido";

const registroEntrega = {
  entregadorId: "carlos",
  entregadorNombre: "Carlos Ramírez",
  recaudo: { montoEfectivo: 45_000, montoTransferencia: 0 },
} as RegistroEntrega;
/**
 * The assigned driver has the same id as the one on the record. The row that assigns "otto" breaks
 * that match, and the cash is then expected to leave Caja even though the route is open.
 */
const pagado: Pedido = { estado: "ENTREGADO", entregadorAsignadoId: "carlos", registroEntrega };
/**
 * Merges over the 45,000 in cash, so a row that wants a transfer alone has to set montoEfectivo to
 * 0 itself.
 */
const conRecaudo = (recaudo: object) =>
  ({ ...registroEntrega, recaudo: { ...registroEntrega.recaudo, ...recaudo } }) as RegistroEntrega;

test.each<[caso: string, pedido: Pedido, hacia: string, enRuta: boolean, frases: string[]]>([
  ["void", pagado, "ANULADO", false, ["Salen $ 45.000 de Caja. Si el cliente los pagó, devuélveselos."]],
  [
    "set back while the driver is on his way",
    pagado,
    "FACTURADO",
    true,
    ["Carlos Ramírez tiene los $ 45.000 en efectivo y sigue en ruta: pídele que los devuelva al cliente."],
  ],
  [
    "void, while the driver is on his way and the office took the money",
    { ...pagado, entregadorAsignadoId: "otto" },
    "ANULADO",
    true,
    ["Salen $ 45.000 de Caja. Si el cliente los pagó, devuélveselos."],
  ],
  [
    "on credit, with a reward and a balance used",
    {
      ...pagado,
      registroEntrega: conRecaudo({ montoEfectivo: 0, montoTransferencia: 5_000 }),
      creditoUsar: true,
      creditoSaldoPendiente: 40_000,
      saldoFavorAplicado: 3_000,
      fidelizacionCupon: "ABC",
      descuentoFidelizacion: 2_000,
    },
    "ANULADO",
    false,
    [
      "Salen $ 5.000 de Bancos. Si el cliente los pagó, devuélveselos.",
      "El cliente deja de deber $ 40.000 de esta factura.",
      "Vuelven $ 3.000 al saldo a favor del cliente.",
      "El cliente recupera su recompensa de $ 2.000.",
    ],
  ],
  [
    "set back, which keeps the balance",
    { estado: "ENTREGADO", saldoFavorAplicado: 3_000 },
    "FACTURADO",
    false,
    [],
  ],
  [
    "not delivered yet",
    { estado: "FACTURADO", creditoUsar: true, creditoSaldoPendiente: 9 },
    "ANULADO",
    false,
    [],
  ],
  ["in part, and approved", { ...pagado, estado: "PARCIAL" }, "ENTREGADO", false, []],
])("whoever changes an order hears whose money moves: %s", (_caso, pedido, hacia, enRuta, frases) => {
  // The formatted amounts may hold a no-break space, which \s matches too; turning it into a plain
  // one lets the expected sentences be typed normally.
  const sinEspaciosDuros = dineroQueVuelve(pedido, hacia, { enRuta }).map((una) => una.replace(/\s/g, " "));
  expect(sinEspaciosDuros).toEqual(frases);
});
