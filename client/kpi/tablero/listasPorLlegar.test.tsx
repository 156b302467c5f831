// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { render, screen } from "@testing-library/react";
import { test, vi } from "vitest";
import { ContextoPedidos } from "../../data/pedidos";
import { KpiDashboard } from "./KpiDashboard";

// The module is replaced by the fake session, so neither dashboard here needs a real sign-in.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// No summary has been published yet.
vi.mock("../resumenes", async (original) => ({
  ...(await original<object>()),
  // Subscribing does nothing and never calls back, so no revision is ever announced.
  subscribeMaterializedRevision: () => () => undefined,
}));

// Old web views can't move anything either.
Object.defineProperty(Element.prototype, "animate", { value: undefined });
// The catalogue is empty in both drawings. Only `productos` changes, so it alone has to tell a
// list on its way from an empty one.
test("a card of products counts none as soon as the company is known to have none, and not before", async () => {
  const tarjeta = { id: "a", fieldKey: "inv_stock_critico", label: "Por agotarse", type: "NUMBER" };
  const tablero = (productos: boolean) => (
    <KpiDashboard
      kpis={[{ ...tarjeta, showInVentasView: true }]}
      filterMode="VENTAS"
      currentUserId="ana"
      clientes={[]}
      catalogo={[]}
      porLlegar={{ indicadores: false, productos }}
      adminUsers={[]}
      achievements={[]}
      achievementsReady
    />
  );
  const { rerender } = render(tablero(true));
  await screen.findByRole("status", { name: "Cargando indicador" });
  // The same tree is drawn again, so the mounted card itself has to go from loading to 0.
  rerender(tablero(false));
  await screen.findByText("0", { exact: true });
});

// The orders stay on their way with nothing to read during the whole test, and the card has to end
// with its error message.
test("a seller's visits don't load for ever on a phone that has no room for his orders", async () => {
  const visitas = { id: "v", fieldKey: "op_visitas_total", label: "Visitas", type: "NUMBER" };
  render(
    <ContextoPedidos value={{ estado: "en-camino", pedidos: null, reintentar: () => undefined }}>
      <KpiDashboard
        kpis={[{ ...visitas, showInVendedorProfile: true }]}
        forcedContextType="USER"
        forcedContextId="ana"
        forcedViewScope="PERSONAL"
        currentUserId="ana"
        clientes={[]}
        catalogo={[]}
        porLlegar={{ indicadores: false, productos: false }}
        adminUsers={[{ id: "ana", username: "ana", roleId: "vendedor" }]}
        achievements={[]}
        achievementsReady
      />
    </ContextoPedidos>,
  );
  // The search waits for the text and fails when its time is up, which is what catches a card that
  // goes on loading.
  await screen.findByText("No fue posible cargar la información real de este indicador.");
});
