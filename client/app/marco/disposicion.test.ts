// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { cambiar, raiz, reiniciarRaiz } from "../estado/raiz";
import { disposicionDe } from "./disposicion";

// Vitest lifts this above the imports, so the modules under test load with the fake session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// The root state is shared by all cases; without the reset one would inherit the session of the
// one before.
beforeEach(reiniciarRaiz);

test.each([
  // Their own modules have what the header brings.
  ["vendedor_2", null, { conEncabezado: false, vistaMovilVendedor: true }],
  ["entregador", null, { conEncabezado: true, portadaMovil: true }],
  ["vendedor_2", "POS", { conEncabezado: true, portadaMovil: false, vistaMovilVendedor: false }],
  ["entregador", "POS", { conEncabezado: true, portadaMovil: false }],
  ["oficina", "CARTERA", { conEncabezado: true, portadaMovil: false }],
] as const)("the frame on a phone around %s who came in by %s", (roleId, destino, esperada) => {
  // A null destino stays null, which stands for somebody who didn't come in for one module.
  cambiar("sesion", {
    sesion: { user: "ana", role: roleId, roleId },
    accesoOperativo: destino && { usuario: "ana", destino },
  });
  // Only the fields listed in the row are compared.
  expect(disposicionDe(raiz(), { estrecha: true })).toMatchObject(esperada);
});
