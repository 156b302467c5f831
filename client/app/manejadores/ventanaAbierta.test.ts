// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { anunciarVentana } from "./ventanaAbierta";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

test("the office opens where the browser lets no site keep anything", () => {
  // The page's name is kept in session storage, so here both reading and writing it must fail
  // quietly.
  vi.stubGlobal("sessionStorage", undefined);
  expect(anunciarVentana).not.toThrow();
});
