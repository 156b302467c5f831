/*
 * Checks the rules for editing a role: its new id, which settles where its people work, the names
 * it may take, and how changes merge into the stored permissions.
 */
import { expect, test } from "vitest";
import { roleFromName } from "./categoriaRol";
import {
  conPermisos,
  idDeRolNuevo,
  LUGARES_DE_TRABAJO,
  motivoDeNombreDeRol,
  permisosElegidos,
  trabajoDeRol,
} from "./edicionRol";
import { normalizeRole } from "./roles";

test.each(Object.entries(LUGARES_DE_TRABAJO))(
  "a role made for %s keeps its people there",
  (lugar, { id, donde }) => {
    // With the plain id and _2 taken, the count goes on to 3; the suffix must leave the category
    // readable from the id.
    const nuevos = [idDeRolNuevo(id, []), idDeRolNuevo(id, [id, `${id}_2`])];
    expect(nuevos).toEqual([id, `${id}_3`]);
    for (const nuevo of nuevos) {
      expect(roleFromName(nuevo)).toBe(lugar);
      expect(trabajoDeRol({ id: nuevo })).toBe(donde);
    }
  },
);

test("a profile of the counter works there, whatever its id", () => {
  expect(trabajoDeRol({ id: "vendedor_9", tipo: "POS" })).toBe("el mostrador");
});

const cajero = normalizeRole({ id: "cajero", nombre: "Cajero" });
const conductor = normalizeRole({ id: "r1", nombre: "Conductor" });

// Names are compared folded, so CAJÉRO meets Cajero; the last row passes because a role is not
// compared with itself.
test.each([
  ["", null, /Escribe/],
  ["CAJÉRO", null, /Ya existe/],
  ["Repartidor", conductor, /^$/],
  ["Vendedor de ruta", conductor, /^$/],
  ["Cajero", cajero, /^$/],
])("the name %s for %o: %s", (nombre, rol, motivo) => {
  expect(motivoDeNombreDeRol(nombre, rol, [cajero, conductor])).toMatch(motivo);
});

test("a change takes a permission under its old id too, and leaves what others have given meanwhile", () => {
  const guardados = ["facturacion_electronica:revisar", "clientes:ver", "gastos:cuenta:Fletes"];
  expect([...permisosElegidos({ permissions: guardados })]).toContain("buzon:revisar");
  // The stored old id goes because it maps to buzon:revisar; clientes:ver is first dropped, then
  // appended, so it stands once.
  expect(
    conPermisos(guardados, { "buzon:revisar": false, "pedidos:ver": true, "clientes:ver": true }),
  ).toEqual(["gastos:cuenta:Fletes", "pedidos:ver", "clientes:ver"]);
});
