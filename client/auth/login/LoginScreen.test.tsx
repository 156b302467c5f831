// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { BackendAuth } from "../../backend";
import { alertDialogRef } from "../../ui/notifier";
import { LoginScreen } from "./LoginScreen";

/**
 * Vitest moves vi.mock above the imports, so what its factory uses has to be hoisted with it. The
 * tests read the count of attempts here and call refuse to end the pending one.
 */
const backend = vi.hoisted(() => ({ attempts: 0, refuse: (_error: Error) => {} }));

// Replaces the session with the backend, while the screen, the panel and signIn run as they are.
vi.mock("../../data/backendSession", () => {
  const backendAuth: Pick<BackendAuth, "signIn" | "signOut"> = {
    signIn: () => {
      backend.attempts += 1;
      // The promise stays open until a test calls refuse, which holds the screen in its busy state
      // for as long as the test needs to look at it.
      return new Promise((_resolve, reject) => {
        backend.refuse = reject;
      });
    },
    signOut: async () => undefined,
  };
  return { backendAuth, backendDb: {}, configureAuthPersistence: async () => undefined };
});

/**
 * Messages that the screen would have shown in a dialog, in order.
 */
const shown: string[] = [];
const reload = vi.fn();

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  shown.length = 0;
  backend.attempts = 0;
  alertDialogRef.current = { show: (message) => shown.push(message), confirm: () => undefined };
  // The page can't really load again here. Tests count the calls and then play the new page with
  // cleanup and open.
  vi.spyOn(window.location, "reload").mockImplementation(reload);
});
afterEach(() => {
  // Sets the count back to zero, since the tests expect exact numbers of reloads.
  reload.mockReset();
});

/**
 * Hands back the spy, so that a test can see which tile was announced for loading.
 */
function open() {
  const onPrepareRole = vi.fn();
  render(
    <LoginScreen
      logoSrc="logo.png"
      loginLogoSrc="logo.png"
      isMobile
      onLogin={async () => undefined}
      onPrepareRole={onPrepareRole}
    />,
  );
  return onPrepareRole;
}
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
const type = (placeholder: string, value: string) =>
  fireEvent.change(screen.getByPlaceholderText(placeholder), { target: { value } });

test("pressing twice sends one attempt, and a refusal keeps what was typed", async () => {
  const onPrepareRole = open();
  press("Entregador");
  expect(onPrepareRole).toHaveBeenCalledWith("entregador");
  screen.getByRole("heading", { name: "Ingreso Entregador" });
  type("Usuario", "ana");
  type("Contraseña", "clave");
  const form = screen.getByPlaceholderText("Contraseña").closest("form");
  // The first submit makes the screen busy, and the second must be dropped because of it.
  if (form) for (const _press of [1, 2]) fireEvent.submit(form);
  screen.getByRole("status", { name: "Ingresando al ERP" });
  // signIn waits for the persistence setting before it calls the backend, so the attempt is
  // counted a moment after the submit.
  await waitFor(() => expect(backend.attempts).toBe(1));

  backend.refuse(Object.assign(new Error("no"), { code: "auth/invalid-credential" }));
  await waitFor(() => expect(shown).toEqual(["Usuario o contraseña incorrectos."]));
  expect(screen.getByPlaceholderText("Contraseña")).toHaveProperty("value", "clave");
  // Returning to the tiles unmounts the panel, which is why the name is empty under the next one.
  press("Elegir otro rol");
  press("Vendedor");
  expect(screen.getByPlaceholderText("Usuario")).toHaveProperty("value", "");
});

test("the demo is entered and left through a new page that remembers the choice", () => {
  open();
  press("Demo");
  expect(reload).toHaveBeenCalledTimes(1);

  // Stands for the reload: a fresh screen has to find the demo choice that the previous one saved.
  cleanup();
  open();
  screen.getByRole("heading", { name: "Ingreso Demo" });
  // Choosing another demo role must not leave the demo: the button pressed next is still the one
  // that leaves it.
  fireEvent.change(screen.getByLabelText("Rol de la cuenta demo"), { target: { value: "pos" } });
  press("Salir de demo");
  expect(reload).toHaveBeenCalledTimes(2);

  cleanup();
  open();
  screen.getByRole("button", { name: "Vendedor" });
});

test("an application for one role asks for nothing but the password", () => {
  // Blanks and capitals in the setting must not matter: " Entregador " has to open the tile
  // "entregador".
  vi.stubEnv("VITE_TARGET_ROLE", " Entregador ");
  open();
  screen.getByRole("heading", { name: "Ingreso Entregador" });
  expect(screen.queryByRole("button", { name: "Elegir otro rol" })).toBeNull();
});
