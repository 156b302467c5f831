// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { MenuDashboardRail, type MenuDashboardRailProps } from "./MenuDashboardRail";

// Only performance is faked: advanceTimersByTime moves that clock, while timers and promises stay
// real, as findByRole needs them to wait for the lazily loaded dialog.
beforeEach(() => void vi.useFakeTimers({ toFake: ["performance"] }));

const entrada = (view: string) => ({ view, label: view, color: "#000" });

/**
 * The props given come last and win over the defaults, isMobile among them, so tests of the rail
 * must switch it off.
 */
function mostrar(props: Partial<MenuDashboardRailProps> = {}) {
  const onSideMenuNavigate = vi.fn();
  const onCloseMobileHeaderMenu = vi.fn();
  render(
    <MenuDashboardRail
      visibleSideButtons={["DASHBOARD", "CRM", "ENTREGAS", "LOGOUT"].map(entrada)}
      adminView="DASHBOARD"
      isMobile
      isSideButtonActive={(vista, abierta) => vista === abierta}
      onLogout={() => undefined}
      renderIcon={() => null}
      onSideMenuNavigate={onSideMenuNavigate}
      onCloseMobileHeaderMenu={onCloseMobileHeaderMenu}
      {...props}
    />,
  );
  return { onSideMenuNavigate, onCloseMobileHeaderMenu };
}

/**
 * With hidden set, the panel is found while it is closed, too.
 */
const menu = () => screen.getByRole("navigation", { hidden: true });
const tocar = (nombre: string) => fireEvent.click(screen.getByRole("button", { name: nombre, hidden: true }));

test("a finger that scrolls or taps twice opens nothing by mistake", () => {
  const { onSideMenuNavigate } = mostrar({ mobileHeaderMenuOpen: true });
  vi.advanceTimersByTime(1000);
  fireEvent.scroll(menu());
  tocar("ENTREGAS");
  expect(onSideMenuNavigate).not.toHaveBeenCalled();
  // Counted from the start, the scroll and the first tap fall at 1000 ms and that tap is dropped.
  // The one at 1220 opens ENTREGAS, and CRM at 1320 comes too soon after it.
  vi.advanceTimersByTime(220);
  tocar("ENTREGAS");
  vi.advanceTimersByTime(100);
  tocar("CRM");
  expect(onSideMenuNavigate.mock.calls).toEqual([["ENTREGAS"]]);
});

test("the phone packages open over the office, and closing them leads back to it", async () => {
  vi.spyOn(globalThis, "fetch").mockRejectedValue(new Error("Sin red"));
  const { onSideMenuNavigate } = mostrar({ isMobile: false });
  // This entry is not among the four passed in: ordenarMenu adds it to the list. It opens a dialog
  // of the menu's own, so the owner must hear of no navigation.
  tocar("APP APK");
  await screen.findByRole("dialog", { name: "Descargar aplicaciones Android" });
  fireEvent.keyDown(window, { key: "Escape" });
  expect(screen.queryByRole("dialog")).toBeNull();
  expect(onSideMenuNavigate).not.toHaveBeenCalled();
});

test("the rail says a module's name beside it at once, and says nothing once it is left or opened", () => {
  mostrar({ isMobile: false });
  const nombre = () => screen.queryByText("ENTREGAS");
  const boton = screen.getByRole("button", { name: "ENTREGAS" });
  expect(nombre()).toBeNull();
  // The name goes with the first way of leaving, so each gets a fresh hover. Leaving is fired on
  // the whole nav, the click on the button.
  for (const dejar of [() => fireEvent.pointerLeave(menu()), () => fireEvent.click(boton)]) {
    fireEvent.pointerOver(boton, { pointerType: "mouse" });
    expect(nombre()).not.toBeNull();
    dejar();
    expect(nombre()).toBeNull();
  }
});

test("the phone's menu opens by its event and closes when the phone is turned", () => {
  const { onCloseMobileHeaderMenu } = mostrar();
  expect(menu().inert).toBe(true);
  // A bare dispatchEvent isn't wrapped as fireEvent is: act applies the state change before inert
  // is read.
  act(() => void window.dispatchEvent(new Event("admin:mobile-menu-open")));
  expect(menu().inert).toBe(false);
  act(() => void window.dispatchEvent(new Event("orientationchange")));
  expect(menu().inert).toBe(true);
  expect(onCloseMobileHeaderMenu).toHaveBeenCalled();
});

test.each([
  [12, "9+"],
  [3, "3"],
])("%i unread notifications show as %s", (crmUnreadCount, texto) => {
  // The icon renders null and the rail keeps the label in aria-label, so the button's text is the
  // badge alone.
  mostrar({ crmUnreadCount, isMobile: false });
  expect(screen.getByRole("button", { name: "CRM" }).textContent).toBe(texto);
});
