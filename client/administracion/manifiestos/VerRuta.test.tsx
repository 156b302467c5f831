// @vitest-environment happy-dom
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { normalizeRole } from "#domain/permisos/roles";
import type { PropsOficina } from "../../app/modulos";
import { PermissionsProvider } from "../../auth";
import { type PedidoDeRuta, type RutaDeEntrega, usePedidosDeRuta, useRutaAlDia } from "./useRutasDeEntrega";
import { VerRuta } from "./VerRuta";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// Replaces the module's hooks with empty mocks, also for VerRuta, which imports the same module.
// They return undefined until verResumen gives them values, so it has to run before anything is
// checked.
vi.mock("./useRutasDeEntrega");

/**
 * The stored name differs from the displayName of CARLOS, so the last test can tell which one is
 * shown. The two totals are the money counted at closing, against which the orders are compared.
 */
const RUTA: RutaDeEntrega = {
  id: "ruta",
  numeroManifiesto: "MAN-000001",
  estado: "FINALIZADO",
  pedidosIds: ["P-1", "P-2"],
  entregadorId: "carlos",
  entregadorNombre: "Carlso",
  recaudoEfectivoTotal: 10_000,
  recaudoTransferenciaTotal: 5_000,
};

const CARLOS = { id: "carlos", displayName: "Carlos Ruiz" } as PropsOficina["adminUsers"][number];

/**
 * An order delivered on this very route by its own delivery person, so its money counts for the
 * route unless a test changes manifiestoId.
 */
const visitado = (id: string, montoEfectivo: number, montoTransferencia = 0) =>
  ({
    id,
    clienteNombre: id,
    manifiestoId: "ruta",
    entregadorAsignadoId: "carlos",
    estado: "ENTREGADO",
    registroEntrega: { entregadorId: "carlos", recaudo: { montoEfectivo, montoTransferencia } },
  }) as unknown as PedidoDeRuta;

function verResumen(pedidos: PedidoDeRuta[]): string {
  vi.mocked(useRutaAlDia).mockReturnValue(RUTA);
  vi.mocked(usePedidosDeRuta).mockReturnValue({
    pedidos,
    alDia: true,
    falla: false,
    reintentar: () => undefined,
    sinAcceso: false,
  });
  render(
    <PermissionsProvider roleId="oficina" roles={[normalizeRole({ id: "oficina" })]}>
      <VerRuta ruta={RUTA} adminUsers={[CARLOS]} alCerrar={() => undefined} />
    </PermissionsProvider>,
  );
  // Currency formatting may put a no-break space after the sign; turning it into a plain one lets
  // the tests write "$ 700" as usual.
  return screen.getByLabelText("Resumen de la ruta").textContent?.replaceAll("\u00a0", " ") ?? "";
}

test("a closed route says why its orders add up to other money than was counted", () => {
  // The payment of the first was corrected from 7.000 to 700; the other one's went out again, on another route.
  const resumen = verResumen([
    visitado("P-1", 700, 5_000),
    { ...visitado("P-2", 3_000), manifiestoId: "otra" },
  ]);
  // P-2 now belongs to another route, so its 3.000 drop out and the 700 of P-1 remain against
  // 10.000 counted.
  expect(resumen).toContain("Efectivo$ 10.000al cerrar; con lo corregido después, $ 700");
  // The transfers still come to 5.000, so no note follows the amount and the text runs straight on
  // into the next label.
  expect(resumen).toContain("Transferencias$ 5.000Pago");
});

test("a closed route whose payments stand as they were shows them alone", () => {
  // In cash 7.000 and 3.000 make 10.000, and the transfers 5.000, just as counted at closing.
  expect(verResumen([visitado("P-1", 7_000, 5_000), visitado("P-2", 3_000)])).not.toContain("corregido");
});

test("a route names its delivery person as he is called now", () => {
  // No orders are needed here, as the name comes from the route and the list of users.
  verResumen([]);
  expect(screen.getByText(/^Carlos Ruiz/)).toBeTruthy();
});
