/*
 * Checks who may write in a client's log and who may delete from it, with a made-up reader whose
 * role and rights each case sets. Role names are given as free text, since the rules read the role
 * out of them.
 */
import { expect, test } from "vitest";
import { puedeComentar, puedeEliminarEntrada } from "./derechos";

const lector = (roleId: string, ...permisos: string[]) => ({
  userId: "ana",
  roleId,
  // Grants just the rights listed, so a case without them rests on role or authorship alone.
  permite: (permiso: string) => permisos.includes(permiso),
});

test("whoever is with clients all day writes in their log, others by their right", () => {
  expect(puedeComentar(lector("mercaderista_2"))).toBe(true);
  expect(puedeComentar(lector("Asistente de mercadeo"))).toBe(true);
  expect(puedeComentar(lector("supervisor"))).toBe(false);
  expect(puedeComentar(lector("supervisor", "visitas:finalizar"))).toBe(true);
  expect(puedeComentar(lector("supervisor", "clientes:agregar_comentarios"))).toBe(true);
});

test("people delete what they wrote, and what others wrote only if they may edit clients", () => {
  const suya = { usuarioId: "ana" };
  const ajena = { usuarioId: "luz" };
  // Ana's own entry, but its mark keeps it from being deleted, even with the right to edit
  // clients.
  const rastro = { usuarioId: "ana", origen: "CAMBIO_ESTADO_MANUAL" };
  const elimina = (...permisos: string[]) =>
    [suya, ajena, rastro].map((entrada) => puedeEliminarEntrada(entrada, lector("supervisor", ...permisos)));
  expect(elimina()).toEqual([true, false, false]);
  expect(elimina("clientes:editar")).toEqual([true, true, false]);
});
