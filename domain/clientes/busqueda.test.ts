/*
 * Checks how client records become search options, how a query narrows them, and when a NIT may
 * stand for one client. The search tests share one option list, made once from three records; the
 * NIT tests go back to the records themselves and add a rival client where a clash is wanted.
 */
import { describe, expect, test } from "vitest";
import { buscarClientes, opcionesDeClientes } from "./busqueda";
import { identificadoresDeCliente, isMeaningfulNit, isNitUniqueToClient } from "./identificadores";
import { buildClientIndex } from "./kardex/indice";

/**
 * The second has no id, so his code takes its place in the option. The third is only a contact and
 * yields no option, which leaves two.
 */
const clientes = [
  {
    id: "1",
    codigo: "C1",
    nombre: "José Peña",
    nombre_negocio: "Tienda Ñandú",
    nit: "900123",
    ciudad: "Ibagué",
  },
  { codigo: "C2", nombre: "Tienda Sol", nit: "800" },
  { codigo: "P1", nombre: "Proveedor", tipo_contacto: "BENEFICIARIO_PROVEEDOR" },
];
const opciones = opcionesDeClientes(clientes);

test("an option names the business and tells the person beside it", () => {
  expect(opciones).toEqual([
    expect.objectContaining({ id: "1", name: "Tienda Ñandú", code: "C1", detail: "José Peña · Ibagué" }),
    expect.objectContaining({ id: "C2", name: "Tienda Sol", detail: "" }),
  ]);
});

// Each word must occur somewhere in the joined text: "0012" lies inside the NIT 900123, while
// "tienda nadie" fails on its second word.
test.each([
  ["nandu", ["C1"]],
  ["PEÑ tien", ["C1"]],
  ["0012", ["C1"]],
  ["tienda", ["C1", "C2"]],
  ["tienda nadie", []],
  ["proveedor", []],
])("%s finds %o", (consulta, codigos) => {
  expect(buscarClientes(opciones, consulta, { incluirTodos: true }).map(({ code }) => code)).toEqual(codigos);
});

test("a query of blanks shows everybody, led by all together where that may be chosen", () => {
  expect(buscarClientes(opciones, " ", { incluirTodos: true })[0]?.name).toBe("Todos los clientes");
  expect(buscarClientes(opciones, " ", { incluirTodos: false })).toHaveLength(2);
});

describe("who a NIT stands for", () => {
  test.each([
    ["900123456-7", true],
    [" s/n ", false],
    ["sin nit", false],
    ["000-0", false],
    ["--", false],
  ])("%s means something: %s", (nit, esperado) => {
    expect(isMeaningfulNit(nit)).toBe(esperado);
  });

  test("not for a client when another one's code is the same", () => {
    const [jose = {}] = clientes;
    expect(isNitUniqueToClient("900123", jose, clientes)).toBe(true);
    expect(isNitUniqueToClient("900123", jose, [...clientes, { codigo: "900123" }])).toBe(false);
    expect(isNitUniqueToClient("900123", jose, [])).toBe(false);
  });

  test("it joins a client's names only when it is his alone", () => {
    const [jose = {}] = clientes;
    expect(identificadoresDeCliente(jose, buildClientIndex(clientes))).toEqual(["C1", "1", "900123"]);
    // C9 brings the same NIT, so it drops out of José's names; his code and id remain.
    const compartido = buildClientIndex([...clientes, { codigo: "C9", nit: "900123" }]);
    expect(identificadoresDeCliente(jose, compartido)).toEqual(["C1", "1"]);
  });
});
