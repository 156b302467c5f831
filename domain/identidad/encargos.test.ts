/*
 * Checks which kinds of work a person can be given, from his place of work, his role's permissions
 * and his access to the tills, and which sentence explains a kind that is kept from him. The first
 * table goes through `encargosDe`, the second through `loQueNoRecibe`, which itself compares two
 * results of `encargosDe`.
 */
import { expect, test } from "vitest";
import type { RegistroRol } from "../permisos/permisos";
import { encargosDe, loQueNoRecibe } from "./encargos";
import type { Usuario } from "./usuario";

const con = (...permissions: string[]): RegistroRol => ({ permissions });
const SIN_CAJAS = { accesoPos: { activo: false } };

// Full access alone doesn't bring visits or routes: both also ask for a fitting `roleId`, so
// "jefe" gets only the tills.
test.each<[quien: string, Usuario, RegistroRol, encargos: string[]]>([
  ["a merchandiser who finds his visits", { roleId: "mercaderista" }, con("visitas:ver"), ["VISITAS"]],
  ["one for whom no module shows them", { roleId: "mercaderista_2" }, con("visitas:eliminar"), []],
  ["somebody of the office who plans them", { roleId: "asistente" }, con("visitas:editar"), []],
  ["who delivers", { roleId: "entregador" }, con("entregas:registrar"), ["RUTAS"]],
  ["who only looks at deliveries", { roleId: "entregador_2" }, con("entregas:ver"), []],
  ["an administrator, who has no panel for them", { roleId: "jefe" }, con("admin:full_access"), ["TURNOS"]],
  ["a cashier", { roleId: "cajero" }, con("pos:cerrar"), ["TURNOS"]],
  ["one who is kept from the tills", { roleId: "cajero", ...SIN_CAJAS }, con("pos:cerrar"), []],
  [
    "who lets himself in",
    { roleId: "cajero", ...SIN_CAJAS },
    con("pos:cerrar", "pos:administrar"),
    ["TURNOS"],
  ],
])("%s can be given what he can end", (_quien, persona, rol, encargos) => {
  // ACTIVIDADES comes first in each result because its condition is always true and the filter
  // keeps the order of the table of conditions.
  expect(encargosDe(persona, rol)).toEqual(["ACTIVIDADES", ...encargos]);
  expect(encargosDe({ ...persona, activo: false }, rol)).toEqual([]);
});

// A sentence appears only for work that the same `roleId` would get with full access. "oficina"
// would get neither visits nor routes even then, so nothing is reported as missing.
test.each([
  ["mercaderista", ["clientes:ver"], "Sin «Ver Visitas» no recibe visitas."],
  ["mercaderista", ["visitas:finalizar"], ""],
  ["entregador_2", [], "Sin «Registrar Entregas» no recibe rutas."],
  ["oficina", [], ""],
  ["", [], ""],
])("people of %j with %j are told what keeps work from them: %j", (lugar, permisos, frase) => {
  expect(loQueNoRecibe(lugar, permisos)).toBe(frase);
});
