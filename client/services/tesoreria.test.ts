// @vitest-environment happy-dom
import { renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { STORED_SESSION_KEY } from "../data";
import { fake } from "../testing/fakeSession";
import { useCuentasTesoreria } from "./tesoreria";

// Vitest lifts this above the imports, so the hook already loads with the fake session.
vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

test("accounts that come after their person has left aren't kept for whoever the device remembers", async () => {
  const entra = (user: string) => sessionStorage.setItem(STORED_SESSION_KEY, JSON.stringify({ user }));
  // Holds back the answer, so that it arrives only after the hook is gone and beto has replaced
  // ana.
  let responder: (respuesta: unknown) => void = () => undefined;
  fake.answer = () => new Promise((resolve) => (responder = resolve));
  entra("ana");
  const { unmount } = renderHook(() => useCuentasTesoreria("RECAUDO"));
  await expect.poll(() => fake.calls.length).toBe(1);
  unmount();
  entra("beto");
  responder({ cuentas: [{ id: "caja-de-ana" }] });
  // A timer runs after the promise callbacks that are waiting: by then the hook has had its chance
  // to write.
  await new Promise((pasa) => setTimeout(pasa));
  expect(Object.keys(localStorage)).toEqual([]);
});
