// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { cambiar, raiz, reiniciarRaiz } from "../estado/raiz";
import { disposicionDe } from "../marco/disposicion";
import { planDeBase } from "./basesDeVista";

// The root is one state for the whole module, so figures marked as resolved or a till access given
// in one test would reach the next without this.
beforeEach(reiniciarRaiz);

/**
 * Sets only the session and the view. The figures and the background requests stay as the reset
 * leaves them, so a test that needs them sets them itself.
 */
const abrir = (role: string, vista = "DASHBOARD" as const) => {
  cambiar("sesion", { sesion: { user: "u1", role }, rolListo: true });
  cambiar("vistas", { vistaAdministrativa: vista });
};

// The figures aren't resolved here. That holds back only the office on its first view; the seller
// gets both lists by his category, and the delivery person gets the clients by a clause that names
// that list alone.
test.each([
  ["entregador", true, false],
  ["vendedor", true, true],
  ["supervisor", false, false],
  ["admin", false, false],
])("on the first view of a %s the clients are followed: %s, the products: %s", (rol, clientes, productos) => {
  abrir(rol);
  expect(planDeBase(raiz(), "clientes").seguir).toBe(clientes);
  expect(planDeBase(raiz(), "productos").seguir).toBe(productos);
});

test("the office's first view has its figures first; what is asked for in the background comes then", () => {
  abrir("admin");
  // The request makes the list necessary, but on this view `seguir` is `true && (false || false)`
  // until `kpis.resuelto` turns true.
  cambiar("carga", { solicitudesCore: { clientes: true, productos: false } });
  expect(planDeBase(raiz(), "clientes").seguir).toBe(false);
  cambiar("kpis", { resuelto: true });
  // A list that was asked for is loaded in full, so `soloProyeccion` is false whatever the view
  // could do with the published records.
  expect(planDeBase(raiz(), "clientes")).toEqual({ seguir: true, soloProyeccion: false });
});

test("the till needs both lists, whoever opened it", () => {
  abrir("admin");
  cambiar("sesion", { accesoOperativo: { usuario: "u1", destino: "POS" } });
  // The view is still the office's first one, so without resolved figures even the till's lists
  // would be held back.
  cambiar("kpis", { resuelto: true });
  expect([planDeBase(raiz(), "clientes").seguir, planDeBase(raiz(), "productos").seguir]).toEqual([
    true,
    true,
  ]);
});

test.each([
  ["admin", false, { conEncabezado: false, portadaMovil: false, vistaMovilVendedor: false }],
  ["admin", true, { conEncabezado: true, portadaMovil: true, vistaMovilVendedor: false }],
  ["entregador", true, { conEncabezado: true, portadaMovil: true, vistaMovilVendedor: false }],
  ["vendedor", true, { conEncabezado: false, portadaMovil: false, vistaMovilVendedor: true }],
])("the frame of a %s on his first view (narrow: %s)", (rol, estrecha, disposicion) => {
  // The width isn't part of the root: it is handed to `disposicionDe` beside it, so the same state
  // gives both admin rows.
  abrir(rol);
  expect(disposicionDe(raiz(), { estrecha })).toEqual(disposicion);
});
