// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { type BorradorPedido, borradorVigente, usePedidosEnCurso } from "./borradores";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

test.each([
  ["as the invoice stands", { numEdiciones: 2, requestId: "" }, true],
  ["on an invoice that somebody has changed since", { numEdiciones: 1, requestId: "" }, false],
  ["which may have been that change", { numEdiciones: 1, requestId: "r" }, true],
])("a correction that was begun %s goes on: %o", (_, borrador, sigue) => {
  usePedidosEnCurso.setState({ borradores: { "pedido:P1": borrador as BorradorPedido } });
  expect(borradorVigente("pedido:P1", 2) !== undefined).toBe(sigue);
});
