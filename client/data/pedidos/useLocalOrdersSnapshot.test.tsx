// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { renderHook, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import type { LocalFirstOrders } from "./consultasCliente";
import { applyOrderDeltas } from "./deltas";
import { deltaOf, loadOrders, newCopy } from "./ejemplos";
import { useLocalOrdersSnapshot } from "./useLocalOrdersSnapshot";

test("a view keeps its figures until the next ones are there", async () => {
  const access = await newCopy();
  const { scopeHash } = access;
  await loadOrders(scopeHash, "g-1", { A: { fecha: "2026-03-01", items: [{ sku: "X" }] } });
  // Only the revision differs between the handles.
  const at = (revision: number): LocalFirstOrders => ({ access, generationId: "g-1", revision });

  const seen: string[] = [];
  const { rerender, unmount } = renderHook(
    ({ handle }) => {
      // Each render adds one entry: the number of items of each order, then how far the view has
      // come.
      const { orders, ready, headersReady, error } = useLocalOrdersSnapshot(handle);
      const items = orders?.map(({ items }) => items.length).join() ?? "none";
      seen.push(`${items} ${ready ? "ready" : headersReady ? "headers" : "waiting"}${error ? " error" : ""}`);
    },
    { initialProps: { handle: null as LocalFirstOrders | null } },
  );
  rerender({ handle: at(0) });
  await waitFor(() => expect(seen.at(-1)).toBe("1 ready"));
  // The set drops repeated renders. What remains is the order of the stages: nothing, the header
  // of A with 0 items, then A with its one item.
  expect([...new Set(seen)]).toEqual(["none waiting", "0 headers", "1 ready"]);

  // The device has moved on before the handle has: no error, the figures stay.
  await applyOrderDeltas(scopeHash, "g-1", [
    deltaOf(1, "B", { fecha: "2026-03-02", items: [] }),
    deltaOf(2, "B", { fecha: "2026-03-02", items: [{ sku: "X" }, { sku: "Y" }] }),
  ]);
  rerender({ handle: at(1) });
  // Gives the load of revision 1 time to end while the device is already at 2, so that an error on
  // display would be recorded in `seen`.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(seen.at(-1)).toBe("1 waiting");
  rerender({ handle: at(2) });
  // B now has two items and stands ahead of A, which has one.
  await waitFor(() => expect(seen.at(-1)).toBe("2,1 ready"));
  expect(seen.join()).not.toContain("error");
  unmount();
});
