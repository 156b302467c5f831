/*
 * Checks the plain functions behind the editor without rendering anything: what a drop-down shows
 * and offers for a stored value, and which record the form opens with when the host's own copy and
 * its list differ.
 */
import { describe, expect, test } from "vitest";
import { seleccionDeCanal, seleccionDeLista, seleccionDeRuta, seleccionDeVendedor } from "./opciones";
import { registroDelEditor } from "./registro";

const rutas = [{ id: "r1", nombre: "Centro" }];
const listas = [{ id: "l1", nombre: "Mayorista" }];

describe("what a drop-down shows", () => {
  // Each row holds a title, the finished selection, the expected value and the labels offered.
  test.each([
    ["a route by its id", seleccionDeRuta("r1", rutas), "Centro", ["Centro"]],
    ["a route that is none", seleccionDeRuta("Sin Ruta", rutas), "", ["Centro"]],
    ["a route that is gone", seleccionDeRuta("Sur", rutas), "Sur", ["Sur (ruta actual)", "Centro"]],
    [
      "a list by its name",
      seleccionDeLista("MAYORISTA", listas, { conservarActual: true }),
      "l1",
      ["Mayorista"],
    ],
    [
      "a list that is gone",
      seleccionDeLista("l9", listas, { conservarActual: true }),
      "l9",
      ["l9 (lista actual)", "Mayorista"],
    ],
    [
      "the default of a new client",
      seleccionDeLista("PRECIO_BASE", listas, { conservarActual: false }),
      "PRECIO_BASE",
      ["Mayorista"],
    ],
    ["a channel in other letters", seleccionDeCanal("tienda", [{ label: " TIENDA " }]), "TIENDA", ["TIENDA"]],
    [
      "a seller who left",
      seleccionDeVendedor("Eva", [{ id: "u1", username: "ana" }, { id: "u2" }]),
      "Eva",
      ["Eva", "ana", "u2"],
    ],
  ])("%s", (_caso, { valor, opciones }, mostrado, ofrecidos) => {
    expect(valor).toBe(mostrado);
    // The first option is skipped, so rows name only those after it, and their order counts: for
    // "Sur" the old route comes before "Centro".
    expect(opciones.slice(1).map(({ etiqueta }) => etiqueta)).toEqual(ofrecidos);
  });
});

test.each([
  ["the list's route", { ruta: "Vieja" }, "Centro", false, "Centro"],
  ["the office's own route", { ruta: "Nueva" }, "Centro", true, "Nueva"],
  ["its own where the list has none", { ruta: "Vieja" }, "SIN RUTA", false, "Vieja"],
])("a record is edited with %s", (_caso, cliente, rutaListada, isAdminView, ruta) => {
  // The price lists differ in each row, "l0" in the record and "l1" in the list, and "l1" must win
  // whichever route does.
  const clientes = [{ id: "C1", codigo: "C1", ruta: rutaListada, lista_precios: "l1" }];
  const origen = { cliente: { codigo: "C1", lista_precios: "l0", ...cliente }, clientes, isAdminView };
  expect(registroDelEditor(origen)).toMatchObject({ ruta, lista_precios: "l1" });
});

test("a client id that nobody has starts a new client", () => {
  // The result must be null and not an empty record.
  expect(registroDelEditor({ clientId: "C9", clientes: [{ codigo: "C1" }], isAdminView: true })).toBeNull();
});
