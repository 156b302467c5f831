// @vitest-environment happy-dom
import { renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { catchUpSyncFeeds } from "../feeds/syncEventFeed";
import { useConciliacionMovil } from "./useConciliacionMovil";

vi.mock("../feeds/syncEventFeed", () => ({ catchUpSyncFeeds: vi.fn(async () => undefined) }));

test("a phone that was put away or without network asks at once for what it has missed", () => {
  const visible = vi.spyOn(document, "visibilityState", "get");
  const online = vi.spyOn(navigator, "onLine", "get");
  // Sets both states before the event fires, as the hook reads them when it hears it. Returns the
  // calls so far, not those of this step.
  const pasar = (estado: DocumentVisibilityState, conRed = true) => {
    visible.mockReturnValue(estado);
    online.mockReturnValue(conRed);
    document.dispatchEvent(new Event("visibilitychange"));
    return vi.mocked(catchUpSyncFeeds).mock.calls.length;
  };
  renderHook(() => useConciliacionMovil(true));
  expect(pasar("visible")).toBe(0);
  expect(pasar("hidden")).toBe(0);
  // In sight but without network still counts as away.
  expect(pasar("visible", false)).toBe(0);
  expect(pasar("visible")).toBe(1);
  // Still 1: the absence was used up by the call before.
  expect(pasar("visible")).toBe(1);
});
