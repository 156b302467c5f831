import { expect, test } from "vitest";
import { roleFromName } from "./categoriaRol";
import { conPermisos, idDeRolNuevo, motivoDeNombreDeRol, permisosElegidos } from "./edicionRol";
import { normalizeRole } from "./roles";

test("a new role has an id of the same kind of work as its name, and one of its own", () => {
  const id = idDeRolNuevo("Impulsadora de Góndola", []);
  expect(id).toBe("impulsadora_de_gondola");
  expect(roleFromName(id)).toBe("mercaderista");
  expect(idDeRolNuevo("Cajero", ["cajero", "cajero_2"])).toBe("cajero_3");
});

const cajero = normalizeRole({ id: "cajero", nombre: "Cajero" });
const conductor = normalizeRole({ id: "r1", nombre: "Conductor" });

test.each([
  ["", null, /Escribe/],
  ["CAJÉRO", null, /Ya existe/],
  ["Repartidor", conductor, /^$/],
  ["Vendedor de ruta", conductor, /otro módulo/],
  ["Cajero", cajero, /^$/],
])("the name %s for %o: %s", (nombre, rol, motivo) => {
  expect(motivoDeNombreDeRol(nombre, rol, [cajero, conductor])).toMatch(motivo);
});

test("a change takes a permission under its old id too, and leaves what others have given meanwhile", () => {
  const guardados = ["facturacion_electronica:revisar", "clientes:ver", "gastos:cuenta:Fletes"];
  expect([...permisosElegidos({ permissions: guardados })]).toContain("buzon:revisar");
  expect(
    conPermisos(guardados, { "buzon:revisar": false, "pedidos:ver": true, "clientes:ver": true }),
  ).toEqual(["gastos:cuenta:Fletes", "pedidos:ver", "clientes:ver"]);
});
