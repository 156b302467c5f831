// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { Suspense } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { ErrorBoundary } from "./ErrorBoundary";
import { lazyView } from "./lazyView";

/**
 * Worded as a browser words a failed dynamic import. The boundary has to tell it from other
 * errors: it leads to MODULO-NO-DISPONIBLE instead of ERROR-DE-VISTA.
 */
const moduleFailure = () =>
  new TypeError("Failed to fetch dynamically imported module: https://talvo.co/assets/ruta-1.js");

beforeEach(() => {
  // React also reports errors that a boundary catches to the console; the expected ones would
  // clutter the output.
  vi.spyOn(console, "error").mockImplementation(() => {});
});

function Broken({ error }: { error: unknown }): never {
  throw error;
}

/**
 * Lives outside React, so changing it renders nothing: the view recovers only when the retry
 * button renders it again.
 */
let sound: boolean;
function Route() {
  return sound ? <p>Ruta de hoy</p> : <Broken error={new Error("sin datos")} />;
}

test("a view that fails is replaced by what happened and can be tried again", () => {
  sound = false;
  render(
    <ErrorBoundary name="Ruta">
      <Route />
    </ErrorBoundary>,
  );
  expect(screen.getByRole("alert").textContent).toContain("sin datos");
  expect(screen.getByText("Código: ERROR-DE-VISTA")).toBeTruthy();
  sound = true;
  fireEvent.click(screen.getByRole("button", { name: "Reintentar vista" }));
  expect(screen.getByText("Ruta de hoy")).toBeTruthy();
});

test("a view that fails while the page starts is seen, not the splash over it", () => {
  const hideSplash = vi.fn();
  // The boundary finds this function as a global, so the stub has to stand before the first
  // render, which already fails.
  vi.stubGlobal("hideSplash", hideSplash);
  render(
    <ErrorBoundary name="Aplicación">
      <Broken error={moduleFailure()} />
    </ErrorBoundary>,
  );
  expect(hideSplash).toHaveBeenCalledOnce();
});

test("another view in its place begins without the failure", () => {
  const broken = <Broken error={new Error("sin datos")} />;
  const { rerender } = render(<ErrorBoundary name="Ruta">{broken}</ErrorBoundary>);
  // Sound content under the same name doesn't clear the failure; the new name two lines on does.
  // Going back to the broken view then shows that a boundary which was cleared can catch again.
  rerender(<ErrorBoundary name="Ruta">{"Clientes"}</ErrorBoundary>);
  expect(screen.getByRole("alert").textContent).toContain("sin datos");
  rerender(<ErrorBoundary name="Clientes">{"Clientes"}</ErrorBoundary>);
  expect(screen.getByText("Clientes")).toBeTruthy();
  rerender(<ErrorBoundary name="Ruta">{broken}</ErrorBoundary>);
  expect(screen.getByRole("alert").textContent).toContain("sin datos");
});

test("a view whose file could not be loaded is loaded anew", async () => {
  const load = vi
    .fn<() => Promise<{ default: () => string }>>()
    .mockRejectedValueOnce(moduleFailure())
    .mockResolvedValue({ default: () => "Ruta de hoy" });
  // React's own `lazy` keeps a rejected load for good, so a retry succeeds only if `load` is
  // called a second time.
  const View = lazyView(load);
  render(
    <ErrorBoundary name="Ruta">
      <Suspense fallback="Cargando">
        <View />
      </Suspense>
    </ErrorBoundary>,
  );
  await screen.findByText("Comprobando nueva versión…");
  // `void` hides the boolean of `dispatchEvent`, so that `act` gets a callback without a result.
  act(() => void window.dispatchEvent(new CustomEvent("talvo:runtime-update-unavailable")));
  expect(screen.getByText("Código: MODULO-NO-DISPONIBLE")).toBeTruthy();
  // Up to here nothing has loaded again by itself: the second call comes from the button.
  expect(load).toHaveBeenCalledOnce();
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Reintentar vista" })));
  expect(await screen.findByText("Ruta de hoy")).toBeTruthy();
});

test("a newer version explains a missing module; no answer within ten seconds ends the question", () => {
  // Before the render, or the boundary would start its ten seconds on the real clock.
  vi.useFakeTimers();
  const asked = vi.fn();
  window.addEventListener("talvo:runtime-update-needed", asked);
  render(
    <>
      <ErrorBoundary name="Ruta">
        <Broken error={moduleFailure()} />
      </ErrorBoundary>
      <ErrorBoundary name="Menú">Menú</ErrorBoundary>
    </>,
  );
  expect(asked).toHaveBeenCalledOnce();
  // 9,999 ms still shows the question, and one more makes 10,000 and ends it: both sides of the
  // limit are tested.
  act(() => void vi.advanceTimersByTime(9_999));
  expect(screen.getByRole("status").textContent).toContain("Comprobando nueva versión…");
  act(() => void vi.advanceTimersByTime(1));
  expect(screen.getByRole("alert")).toBeTruthy();
  // The answer comes after the time has run out and still counts: the alert gives way to the
  // notice, without a retry button.
  act(() => void window.dispatchEvent(new CustomEvent("talvo:runtime-update-available")));
  expect(screen.getByRole("status").textContent).toContain("Nueva versión lista");
  expect(screen.queryByRole("button")).toBeNull();
  // The event reaches the whole window, but a boundary without a failure goes on showing its
  // content.
  expect(screen.getByText("Menú")).toBeTruthy();
  window.removeEventListener("talvo:runtime-update-needed", asked);
});
