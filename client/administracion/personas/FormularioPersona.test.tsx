// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { QuienConcede } from "#domain/permisos/concesion";
import { normalizeRole } from "#domain/permisos/roles";
import { ContextoPedidos, type PedidosDelDispositivo } from "../../data/pedidos";
import { fake, resetFake } from "../../testing/fakeSession";
import { alertDialogRef } from "../../ui/notifier";
import { FormularioPersona } from "./FormularioPersona";

// Vitest lifts this above the imports, so the form already meets the fake session when it is
// loaded.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * Both are given the same permission. The tests still expect vendedor_2 to act as a seller's role,
 * which neither its name nor that permission tells.
 */
const ROLES = [
  normalizeRole({ id: "oficina", nombre: "Auxiliar", permissions: ["pedidos:ver"] }),
  normalizeRole({ id: "vendedor_2", nombre: "Equipo 1", permissions: ["pedidos:ver"] }),
];
const LUZ = { id: "luz", username: "luz", displayName: "Luz", roleId: "vendedor_2" };

/**
 * Full access, so that the limits on giving roles stay out of the tests that aren't about them.
 */
const JEFA = { usuario: {}, roleId: "administrador", rol: { permissions: ["admin:full_access"] } };

// The fake's documents are shared by the whole file; without this, clients or people saved by one
// test would reach the next.
beforeEach(resetFake);
function abrir(
  persona: typeof LUZ | null,
  estado: PedidosDelDispositivo["estado"] = "en-camino",
  quien: QuienConcede = JEFA,
) {
  // Any state but "no-los-ve" becomes "en-camino", and pedidos is null in both, so no test here
  // rests on loaded orders.
  const pedidos: PedidosDelDispositivo =
    estado === "no-los-ve"
      ? { estado, pedidos: null }
      : { estado: "en-camino", pedidos: null, reintentar: null };
  render(
    <ContextoPedidos value={pedidos}>
      <FormularioPersona persona={persona} quien={quien} roles={ROLES} alCerrar={() => undefined} />
    </ContextoPedidos>,
  );
}
const elegir = (rol: string) => fireEvent.change(screen.getByLabelText(/^Rol/), { target: { value: rol } });
const interruptor = () =>
  screen.getByRole<HTMLInputElement>("switch", { name: /pedidos de toda la empresa/ });

test("the orders come with a role that needs them, unless somebody decides otherwise", async () => {
  abrir(LUZ);
  expect(interruptor().checked).toBe(false);
  elegir("oficina");
  expect(interruptor().checked).toBe(true);
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Guardar" })));
  expect(fake.documents.usuarios?.luz).toMatchObject({ roleId: "oficina", puede_ver_todos_pedidos: true });

  // The form is still there after the first save, because alCerrar does nothing here. The role
  // stays the same, so the false that is stored comes from the switch alone.
  fireEvent.click(interruptor());
  expect(interruptor().checked).toBe(false);
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Guardar" })));
  expect(fake.documents.usuarios?.luz).toMatchObject({ puede_ver_todos_pedidos: false });
});

test("who switches a seller off reads how many clients he leaves, and what to do with them", async () => {
  const suyo = { vendedor_id: "luz" };
  // Two of the four count: C3 is Luz's but switched off, and C4 belongs to somebody else. Hence
  // the 2 in the message.
  fake.documents.clientes = {
    C1: suyo,
    C2: suyo,
    C3: { ...suyo, activo: false },
    C4: { vendedor_id: "ana" },
  };
  const avisos: string[] = [];
  // Stands in for the dialog on screen and collects the texts, so that the whole message can be
  // compared.
  alertDialogRef.current = { show: (texto) => avisos.push(texto), confirm: () => undefined };
  abrir(LUZ);
  fireEvent.click(screen.getByRole("switch", { name: "Puede ingresar" }));
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Guardar" })));
  expect(avisos).toEqual([
    "Persona actualizada. 2 clientes siguen a nombre de Luz. Dales otro vendedor en su ficha, o a todos con «Descargar» y «Cargar lista» en Clientes.",
  ]);
});

test("whoever doesn't see the orders can't open them to others", () => {
  abrir(null, "no-los-ve");
  elegir("oficina");
  // The same role turned the switch on in the first test; here it stays off and can't be moved.
  expect(interruptor()).toMatchObject({ checked: false, disabled: true });
});

test("nobody chooses a role that may do more than his own", () => {
  // He has what Auxiliar asks for, pedidos:ver, so that role stays open to him.
  const rol = { id: "gente", permissions: ["usuarios:crear", "pedidos:ver"] };
  abrir(null, "no-los-ve", { usuario: {}, roleId: rol.id, rol });
  const opcion = (nombre: string) => screen.getByRole<HTMLOptionElement>("option", { name: nombre });
  expect(opcion("Auxiliar").disabled).toBe(false);
  // Sellers hold all orders of the company, which he doesn't get.
  expect(opcion("Equipo 1").disabled).toBe(true);
  expect(screen.getByText("Solo puedes dar los roles que no pueden hacer más que tú.")).toBeTruthy();
});

test("a new person's name proposes how he signs in, until somebody writes it himself", () => {
  abrir(null);
  const nombre = screen.getByLabelText(/^Nombre y apellido/);
  const usuario = screen.getByLabelText<HTMLInputElement>(/^Usuario de ingreso/);
  const escribir = (campo: HTMLElement, value: string) => fireEvent.change(campo, { target: { value } });
  escribir(nombre, "José Pérez");
  // The accents go, capitals become small and the space turns into a dot.
  expect(usuario.value).toBe("jose.perez");
  escribir(usuario, "Pepe Ñ");
  escribir(nombre, "José Pérez Gil");
  // What was typed by hand stays as it is, although the name has changed since. Only the note
  // shows the form that counts for signing in.
  expect(usuario.value).toBe("Pepe Ñ");
  expect(screen.getByText(/Entra como «pepe.n»/)).toBeTruthy();
});
