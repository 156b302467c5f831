// @vitest-environment happy-dom
import { render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { normalizeRole } from "#domain/permisos/roles";
import { cacheRole } from "../auth/rol/roleCache";
import { reporteDineroPendiente } from "../services/cartera/solicitudes";
import { cambiar } from "./estado/raiz";
import { Sesion } from "./Sesion";

// Vitest hoists these mocks above the imports, so Sesion already loads with them.
vi.mock("../data/backendSession", () => import("../testing/fakeSession"));
vi.mock("./arranque/restaurar", () => ({ restaurarSesion: async () => undefined }));
vi.mock("./arranque/modulosDeRol", () => {
  const vistas = { vendedor: () => "Vende", otra: () => "Su trabajo" };
  const vistaDeModulo = (categoria: string) => vistas[categoria === "vendedor" ? "vendedor" : "otra"];
  return { DatosDeSesion: () => null, DeAntes: () => "De antes", vistaDeModulo };
});

beforeEach(() => localStorage.clear());

test("money that somebody has still to report goes from his device although he no longer sells", async () => {
  const sesion = { user: "vera", role: "bodega", roleId: "bodega", displayName: "Vera" } as const;
  sessionStorage.setItem("app_session_secure_v1", JSON.stringify(sesion));
  const medio = { metodo: "EFECTIVO", banco: "", observacion: "" } as const;
  // Kept before the render, so that Sesion finds the pending report from the start.
  await reporteDineroPendiente.keep({
    pedidoId: "P1",
    clienteId: "C1",
    importe: 20_000,
    ...medio,
    requestId: "r1",
  });
  // The role may only see the inventory, so nothing in it accounts for the seller's part being
  // there.
  cacheRole(normalizeRole({ id: "bodega", nombre: "Bodega", permisos: ["inventario:ver"] }));
  cambiar("sesion", { sesion, restaurando: false, rolListo: true });
  render(<Sesion enPortada={false} estrecha={false} />);
  // Waits for the module of her present work; getByText then looks at once and throws if "De
  // antes" is missing.
  await screen.findByText(/Su trabajo/);
  expect(screen.getByText(/De antes/)).toBeTruthy();
});
