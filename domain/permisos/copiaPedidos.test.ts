/*
 * Checks for which roles the order screens stay empty until a person's own switch is on, by
 * building a role from id, name and permissions and asking about somebody without that switch.
 */
import { expect, test } from "vitest";
import { necesitaVerTodos } from "./copiaPedidos";

// Staff ids are compared whole: supervisor_2 equals none, so pedidos:crear isn't enough, while
// asistente gets the orders through pedidos:ver.
test.each([
  ["oficina", "Equipo 1", ["pedidos:ver"], true],
  ["supervisor_2", "Equipo 1", ["pedidos:crear"], true],
  ["oficina", "Equipo 1", ["entregas:crear_manifiesto"], true],
  ["oficina", "Equipo 1", ["entregas:ver"], true],
  ["oficina", "Equipo 1", ["clientes:ver_kpi"], true],
  ["oficina", "Equipo 1", ["admin:full_access"], true],
  ["oficina", "Equipo 1", ["clientes:ver", "pedidos:editar_descuentos"], false],
  // These get the orders by themselves.
  ["vendedor_2", "Equipo 1", ["pedidos:ver"], false],
  ["oficina", "Auxiliar de ventas", ["pedidos:ver"], false],
  ["asistente", "Asistente", ["pedidos:ver"], false],
  // His route brings him the orders that he delivers.
  ["entregador_2", "Equipo 1", ["pedidos:ver"], false],
])(
  "people of %s, called %s, with %j need the switch for the orders: %j",
  (id, nombre, permissions, esperado) => {
    expect(necesitaVerTodos({ id, nombre, permissions })).toBe(esperado);
  },
);
