// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { normalizeRole } from "#domain/permisos/roles";
import { cambiar, raiz, reiniciarRaiz } from "../estado/raiz";
import { normalizarUsuario } from "../estado/registros";
import { pedidosDelDispositivo } from "./historia";

// Hoisted above the imports, so the fake session is in place before `historia` and what it imports
// are loaded.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

beforeEach(reiniciarRaiz);

interface Caso {
  roleId: string;
  /** Null: the role couldn't be had. */
  rol?: null;
  /**
   * An object is a profile that has arrived; the two strings are the ways of not having it, still
   * loading or failed.
   */
  perfil?: { puede_ver_todos_pedidos?: boolean } | "en-camino" | "no-llega";
  entrada?: "POS";
}

// The orders count as unseen only when that is certain. Whatever is still unknown, be it the role
// or the profile, stays "en-camino", so a screen doesn't say "none for you" too early.
test.each<[string, Caso, "en-camino" | "no-los-ve"]>([
  ["a seller", { roleId: "vendedor_2", perfil: "en-camino" }, "en-camino"],
  ["the office's own role", { roleId: "oficina", perfil: {} }, "no-los-ve"],
  ["the same with the switch", { roleId: "oficina", perfil: { puede_ver_todos_pedidos: true } }, "en-camino"],
  ["the same while its profile is on its way", { roleId: "oficina", perfil: "en-camino" }, "en-camino"],
  [
    "the same without a network: only the server can say",
    { roleId: "oficina", perfil: "no-llega" },
    "en-camino",
  ],
  ["a role that can't be had", { roleId: "oficina", rol: null, perfil: {} }, "en-camino"],
  ["a delivery person", { roleId: "entregador", perfil: {} }, "no-los-ve"],
  ["a seller at the till", { roleId: "vendedor", perfil: {}, entrada: "POS" }, "no-los-ve"],
])("screens know whether orders come: %s", (_quien, { roleId, rol, perfil = {}, entrada }, estado) => {
  // The till's permission is added only for the case that enters by it, so the other rows differ
  // in role and profile alone.
  const asignado = normalizeRole({
    id: roleId,
    nombre: "Equipo 1",
    permissions: ["pedidos:ver", "entregas:ver", ...(entrada ? ["pos:ver"] : [])],
  });
  // `rolListo` is true even where the role is null: the attempt is over and brought nothing, which
  // isn't the same as still waiting.
  cambiar("sesion", {
    sesion: { user: "ana", role: roleId, roleId },
    rolAsignado: rol === null ? null : asignado,
    rolListo: true,
    accesoOperativo: entrada ? { usuario: "ana", destino: entrada } : null,
  });
  // "en-camino" and "no-llega" both leave the list of users empty; only `cargandoUsuarios` tells
  // them apart.
  cambiar("personas", {
    cargandoUsuarios: perfil === "en-camino",
    usuarios: typeof perfil === "string" ? [] : [normalizarUsuario({ id: "ana", roleId, ...perfil })],
  });
  // No orders are put into the root, so "aqui" can't come out: the state is "no-los-ve" if
  // `recibePedidos` gives exactly false, and "en-camino" for any other answer.
  expect(pedidosDelDispositivo(raiz()).estado).toBe(estado);
});
