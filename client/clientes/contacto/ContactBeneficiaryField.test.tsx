// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { alertDialogRef } from "../../ui/notifier";
import { ContactBeneficiaryField, type ContactBeneficiaryFieldProps } from "./ContactBeneficiaryField";

// The component gets the same module from which fake is imported above, so a test can set the
// answer and read the calls that were made.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("../useRutaAsignada", () => ({ useRutaAsignada: () => null }));

/**
 * The word "eva" matches both, but only the first is a provider: with contactTypeOnly one option
 * is left, without it there are two.
 */
const CONTACTOS = [
  { codigo: "CONTACTO-52", nombre: "Eva Núñez", nit: "52", es_proveedor: true },
  { codigo: "C1", nombre: "Tienda Eva", nit: "900" },
];
const elegido = vi.fn();
const avisos = vi.fn<(texto: string, tipo?: string) => void>();

beforeEach(() => {
  vi.clearAllMocks();
  resetFake();
  // Notices end up in this spy as a text and its kind, which is how the tests read what the user
  // was told.
  alertDialogRef.current = { show: avisos, confirm: vi.fn() };
});
/**
 * The field is controlled, so this host keeps the text as a real form would. The props are spread
 * last and can replace any of the defaults.
 */
function Campo(props: Partial<ContactBeneficiaryFieldProps>) {
  const [texto, setTexto] = useState("");
  return (
    <ContactBeneficiaryField
      value={texto}
      onChange={setTexto}
      contactsSource={CONTACTOS}
      onSelectContact={elegido}
      {...props}
    />
  );
}

const campo = () => screen.getByRole<HTMLInputElement>("combobox");
const escribir = (elemento: HTMLElement, value: string) => fireEvent.change(elemento, { target: { value } });

/**
 * Goes the user's whole way: opens the form, enters the identification and sends it. The name is
 * whatever the search field holds at that moment, and the awaited act lets the save settle before
 * the test goes on.
 */
async function crear(nit: string) {
  fireEvent.click(screen.getByRole("button", { name: "Crear beneficiario o proveedor" }));
  escribir(screen.getByLabelText(/^NIT/), nit);
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Crear" })));
}

// fireEvent.keyDown returns false when the handler prevented the default, which is how the test
// sees that Enter doesn't submit the surrounding form.
test("a contact is found and chosen by keyboard", () => {
  render(<Campo contactTypeOnly requireSearch />);
  fireEvent.focus(campo());
  expect(screen.getByRole("status").textContent).toMatch(/^Escriba nombre/);
  escribir(campo(), "eva");
  expect(screen.getAllByRole("option")).toHaveLength(1);
  // Nothing is chosen yet, and the form around it isn't sent.
  expect(fireEvent.keyDown(campo(), { key: "Enter" })).toBe(false);
  // The arrow marks the only result; from then on Enter has something to choose.
  fireEvent.keyDown(campo(), { key: "ArrowDown" });
  fireEvent.keyDown(campo(), { key: "Enter" });
  expect(campo().value).toBe("Eva Núñez");
  expect(elegido).toHaveBeenCalledWith(expect.objectContaining({ id: "CONTACTO-52" }));
});

test("a missing contact is created once, also when the first answer fails", async () => {
  render(<Campo />);
  escribir(campo(), "Ferretería Sol");
  // The first sending is refused by the backend. The form stays open with its data, so the same
  // button can send it again.
  fake.answer = () => {
    throw failure("functions/permission-denied");
  };
  await crear("901-2");
  expect(avisos).toHaveBeenLastCalledWith("No se pudo crear el contacto.", "error");
  fake.answer = (_nombre, { clienteId }) => ({ clienteId, updatedAtMs: 1 });
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Crear" })));

  const [primera, segunda] = fake.calls.map(({ request }) => request);
  expect(segunda).toMatchObject({
    clienteId: "CONTACTO-901-2",
    cliente: { nombre: "Ferretería Sol", tipo_contacto: "BENEFICIARIO_PROVEEDOR" },
    opciones: { createOnly: true },
  });
  // Compares the whole request, so a retry that differed in anything would fail here.
  expect(segunda).toEqual(primera);
  expect(elegido).toHaveBeenCalledWith(expect.objectContaining({ id: "CONTACTO-901-2" }));
  expect(screen.queryByRole("dialog")).toBeNull();
});

test("who is there already is chosen and not created again", async () => {
  render(<Campo />);
  escribir(campo(), "Eva");
  // 52 is the identification of CONTACTO-52, so the save ends at the contact found and no call
  // goes out. The field takes over the full name in place of the typed "Eva".
  await crear("52");
  expect(fake.calls).toEqual([]);
  expect(campo().value).toBe("Eva Núñez");
  expect(avisos).toHaveBeenLastCalledWith("El contacto ya existe y fue seleccionado.", "warning");
});

test("a provider who has become a client is chosen under his old code, which nobody else can have", async () => {
  // Identification 77 gives the code CONTACTO-77. The form looks for that code among clients and
  // contacts alike, not just among those the field offers, and so finds him before anything is
  // sent.
  const luis = { codigo: "CONTACTO-77", nombre: "Luis Peña", nit: "77", tipo_contacto: "CLIENTE" };
  render(<Campo contactTypeOnly contactsSource={[...CONTACTOS, luis]} />);
  escribir(campo(), "Luis");
  await crear("77");
  expect(fake.calls).toEqual([]);
  expect(elegido).toHaveBeenCalledWith(expect.objectContaining({ id: "CONTACTO-77" }));
});

test("a host opens the form by a new key, but not of a locked field", () => {
  const { rerender } = render(<Campo createRequestKey={1} disabled />);
  // Key 2 arrives while the field is locked and is used up by that: unlocking with the same key
  // opens nothing, and only key 3 does.
  rerender(<Campo createRequestKey={2} disabled />);
  rerender(<Campo createRequestKey={2} />);
  expect(screen.queryByRole("dialog")).toBeNull();
  rerender(<Campo createRequestKey={3} />);
  expect(screen.getByRole("dialog", { name: "Crear beneficiario o proveedor" })).toBeTruthy();
});

test("while the contacts haven't come nobody is told that there are none, or makes one anew", () => {
  const { rerender } = render(<Campo contactsSource={[]} porLlegar />);
  // The same button is looked at before and after the contacts arrive, so it has to change from
  // disabled to enabled in place.
  const crearlo = screen.getByRole("button", { name: "Crear beneficiario o proveedor" });
  escribir(campo(), "eva");
  expect(screen.getByRole("status").textContent).toBe("Cargando los contactos…");
  expect(crearlo).toHaveProperty("disabled", true);
  // What was typed already is looked for as soon as they are there.
  rerender(<Campo />);
  expect(screen.getAllByRole("option").map(({ textContent }) => textContent)).toHaveLength(2);
  expect(crearlo).toHaveProperty("disabled", false);
});
