// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { useSaldoFavorFactura } from "./useSaldoFavorFactura";

test("a choice about the balance holds for its own client and order only", () => {
  const { result, rerender } = renderHook(
    ({ cliente, pedido }) => useSaldoFavorFactura(cliente, pedido, 50_000, 10_000, 20_000),
    { initialProps: { cliente: "C1", pedido: "P1" } },
  );
  expect(result.current).toMatchObject({ usar: true, aplicado: 20_000, disponible: 30_000 });
  act(() => result.current.cambiarUso(true));
  // Using the balance takes all of it: 10,000 of the client and the 20,000 already recorded make
  // 30,000, which fits into the total of 50,000.
  expect(result.current.aplicado).toBe(30_000);
  act(() => result.current.cambiarUso(false));
  expect(result.current.aplicado).toBe(0);

  // Nothing resets the choice: it stays under its old key, and P2 falls back to the recorded
  // 20,000.
  rerender({ cliente: "C1", pedido: "P2" });
  expect(result.current.aplicado).toBe(20_000);
  rerender({ cliente: "", pedido: "P2" });
  expect(result.current.confirmado).toBe(false);
});
