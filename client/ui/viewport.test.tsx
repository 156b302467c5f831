// @vitest-environment happy-dom
import { act, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { subscribeViewport, useViewportBelow } from "./viewport";

/**
 * The new size is measured in an animation frame, so the event alone changes nothing yet; `act`
 * stays open until that frame has passed and React has rendered.
 */
async function resizeTo(width: number, height = 700): Promise<void> {
  await act(async () => {
    Object.assign(window, { innerWidth: width, innerHeight: height });
    window.dispatchEvent(new Event("resize"));
    await nextFrame();
  });
}

/**
 * The timeout lets every callback of that frame finish first, whatever order they were requested
 * in.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

function Probe({ rendered }: { rendered: () => void }) {
  const narrow = useViewportBelow();
  rendered();
  return <p>{narrow ? "narrow" : "wide"}</p>;
}

test("a component renders again only when its own answer changes", async () => {
  const rendered = vi.fn();
  render(<Probe rendered={rendered} />);
  // Exactly 768 is not below the default breakpoint of 768, so this is still wide; 767 is the
  // first narrow width.
  await resizeTo(768);
  expect(screen.getByText("wide")).toBeTruthy();
  const before = rendered.mock.calls.length;
  // Both numbers change and the store tells its listeners, but the answer stays `false`, so React
  // skips the render.
  await resizeTo(1200, 500);
  expect(rendered).toHaveBeenCalledTimes(before);
  await resizeTo(767);
  expect(screen.getByText("narrow")).toBeTruthy();
  expect(rendered).toHaveBeenCalledTimes(before + 1);
});

test("nobody listens to the window once the last component has left", async () => {
  await resizeTo(900);
  const listener = vi.fn();
  const leave = subscribeViewport(listener);
  leave();
  await resizeTo(500);
  expect(listener).not.toHaveBeenCalled();

  // The resize to 500 went unmeasured while nobody listened. Subscribing asks for a measurement,
  // which finds the difference and tells the listener once.
  const leaveAgain = subscribeViewport(listener);
  await nextFrame();
  expect(listener).toHaveBeenCalledTimes(1);
  leaveAgain();
});
