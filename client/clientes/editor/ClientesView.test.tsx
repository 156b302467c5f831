// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { normalizeRole } from "#domain/permisos/roles";
import { PermissionsProvider } from "../../auth";
import { alertDialogRef } from "../../ui/notifier";
import { ClientesView, type ClientesViewProps } from "./ClientesView";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
/** By which the client is visited now. */
const plan = vi.hoisted(() => ({ ruta: null as string | null }));
// The route is read at each call, so a test can set it before it renders. plan is made by
// vi.hoisted because vi.mock is lifted above the ordinary declarations of the file.
vi.mock("../useRutaAsignada", () => ({ useRutaAsignada: () => plan.ruta }));

/**
 * Has a value for each field the form demands, so a test that needs something missing or wrong has
 * to bring it about itself.
 */
const CLIENTE = {
  id: "C1",
  codigo: "C1",
  nombre: "José Peña",
  nombre_negocio: "Tienda Sol",
  segmento: "TIENDA",
  nit: "900123",
  celular: "3105551234",
  direccion: "Carrera 3 # 10-20",
  ciudad: "Ibagué",
  barrio: "Centro",
  ruta: "Norte",
  lista_precios: "l1",
  vendedor: "Ana",
  gps_url: "https://maps.example.com?q=4.43,-75.23",
};
/**
 * A client names his route and segment by name, "Norte" and "TIENDA", but his price list by id,
 * "l1".
 */
const MAESTROS = {
  rutas: [
    { id: "r1", nombre: "Norte" },
    { id: "r2", nombre: "Sur" },
  ],
  listasDePrecios: [{ id: "l1", nombre: "Tienda" }],
  segmentos: [{ id: "s1", nombre: "TIENDA" }],
};

const avisos = vi.fn<(texto: string, tipo?: string) => void>();
const onSave = vi.fn<ClientesViewProps["onSave"]>();
const onClose = vi.fn();

// Resetting also removes answers that an earlier test had prepared, which clearing alone would
// leave in place. The storage is emptied because a half-written new client is kept there.
beforeEach(() => {
  plan.ruta = null;
  sessionStorage.clear();
  vi.resetAllMocks();
  alertDialogRef.current = { show: avisos, confirm: vi.fn() };
});
/**
 * The default permission is the one that lets the user choose a price list; the last test passes
 * another. The props come last and can replace the client list, the master data and the callbacks.
 */
const vista = (props: Partial<ClientesViewProps>, permissions = ["pedidos:editar_precios"]) => (
  <PermissionsProvider roleId="r" roles={[normalizeRole({ id: "r", permissions })]}>
    <ClientesView
      isEditing
      isAdminView
      clientes={[CLIENTE]}
      onSave={onSave}
      onClose={onClose}
      {...MAESTROS}
      {...props}
    />
  </PermissionsProvider>
);
/**
 * The patterns used with it fix only the beginning of a label, since required fields carry a star
 * after their name.
 */
const campo = (nombre: RegExp | string) => screen.getByLabelText<HTMLInputElement>(nombre);
const escribir = (nombre: RegExp | string, value: string) =>
  fireEvent.change(campo(nombre), { target: { value } });
/**
 * The awaited act lets the promise of the save settle, so the lines after it see the finished
 * state.
 */
const pulsar = (nombre: string) =>
  act(async () => fireEvent.click(screen.getByRole("button", { name: nombre })));
/**
 * Joins both arguments of each onSave call, the client and the details of the sending such as
 * requestId and anteriores, so that one object can be matched against both.
 */
const enviados = () => onSave.mock.calls.map(([cliente, envio]) => ({ ...cliente, ...envio }));

test("what is missing is named and marked, and nothing is sent", async () => {
  render(vista({}));
  await pulsar("Crear");
  expect(avisos.mock.calls[0]?.[0]).toBe(
    "Faltan datos: Código, Nombre, Negocio, NIT, Celular, Dirección, Ciudad, Ruta, Vendedor, Barrio",
  );
  expect(campo(/^Código/).getAttribute("aria-invalid")).toBe("true");
  // Filling the field removes its mark at once, without another attempt to save.
  escribir(/^Código/, "C2");
  expect(campo(/^Código/).getAttribute("aria-invalid")).toBe("false");
  expect(onSave).not.toHaveBeenCalled();
});

test("a new client never takes the code of another", async () => {
  // The other fields come filled from the contact, so the code alone stands in the way.
  render(vista({ initialContact: CLIENTE }));
  // Spaces and case don't make another code: " c1 " meets the stored C1, and the notice quotes it
  // trimmed but as typed.
  escribir(/^Código/, " c1 ");
  await pulsar("Crear");
  expect(avisos).toHaveBeenCalledWith("Ya existe un cliente con el código c1.", "warning");
  expect(onSave).not.toHaveBeenCalled();
});

test("a price list that was deleted while the form was open has to be chosen anew", async () => {
  // An answer of false leaves the form open, so that a test can go on with it. Without it the save
  // counts as done and the form closes.
  onSave.mockResolvedValue(false);
  const [tienda] = MAESTROS.listasDePrecios;
  const conListas = (...otras: object[]) =>
    vista({ clientId: "C1", listasDePrecios: [...MAESTROS.listasDePrecios, ...otras] });
  const { rerender } = render(conListas({ id: "l2", nombre: "Hoteles" }));
  escribir(/^Lista de Precios/, "l2");
  // The form still holds l2, which is no longer on offer. It counts as missing instead of being
  // sent, although the field had been filled.
  rerender(conListas());
  await pulsar("Guardar");
  expect(avisos.mock.lastCall?.[0]).toBe("Faltan datos: Lista de Precios");
  expect(onSave).not.toHaveBeenCalled();
  escribir(/^Lista de Precios/, tienda?.id ?? "");
  escribir(/^Barrio/, "Belén");
  await pulsar("Guardar");
  expect(enviados()).toMatchObject([{ lista_precios: "l1" }]);
});

test("a save whose answer was lost is repeated as the same request; another form is another one", async () => {
  // The first sending fails, the second is answered with false, and the third gets the spy's plain
  // undefined, which closes the form.
  onSave.mockRejectedValueOnce(new Error("Sin conexión.")).mockResolvedValueOnce(false);
  render(vista({ initialContact: { ...CLIENTE, codigo: "C2" } }));
  await pulsar("Crear");
  expect(avisos).toHaveBeenCalledWith("Sin conexión.", "error");
  await pulsar("Crear");
  // The second press repeated an untouched form. This change turns the next press into a request
  // of its own, with a new id.
  escribir(/^Barrio/, "Belén");
  expect(onClose).not.toHaveBeenCalled();
  await pulsar("Crear");

  const [primero, repetido, cambiado] = enviados();
  expect(primero).toMatchObject({ id: "C2", nuevo: true, tipo_contacto: "CLIENTE" });
  // Equal in everything, the request id included, so the repetition can be known as one.
  expect(repetido).toEqual(primero);
  expect(cambiado?.requestId).not.toBe(primero?.requestId);
  expect(onClose).toHaveBeenCalledOnce();
});

test("a new client who is half written outlives the page, not the way out of his form", async () => {
  const { container } = render(vista({}));
  escribir(/^Nombre/, "Marleny Ñustes");
  // The page goes without a word to anybody.
  const guardado = { ...sessionStorage };
  // Looks at the copy and not at the live storage, which is different again after the unmount.
  const entradas = () => Object.entries(guardado).filter(([clave]) => clave.includes("cliente_empezado"));
  expect(entradas()).toHaveLength(1);
  // An orderly unmount drops the draft, and so the form opened next is empty.
  cleanup();
  expect(container.childElementCount).toBe(0);
  render(vista({}));
  expect(campo(/^Nombre/).value).toBe("");
  cleanup();

  // Puts back the copy taken before the unmount: this is what a page leaves behind when it goes
  // without unmounting anything.
  for (const [clave, valor] of entradas()) sessionStorage.setItem(clave, valor);
  render(vista({}));
  expect(campo(/^Nombre/).value).toBe("Marleny Ñustes");
});

test("two quick presses save once", async () => {
  // Replaced by the promise's own resolve once onSave is called, so the test decides when the save
  // ends.
  let responder = () => {};
  onSave.mockReturnValue(
    new Promise<void>((resolve) => {
      responder = resolve;
    }),
  );
  render(vista({ clientId: "C1" }));
  const boton = screen.getByRole("button", { name: "Guardar" });
  // Both clicks fall into one act, before React has drawn the result of the first. A button that
  // is merely drawn as disabled afterwards wouldn't stop the second.
  await act(async () => {
    fireEvent.click(boton);
    fireEvent.click(boton);
  });
  expect(boton.textContent).toBe("Guardando...");
  await act(async () => responder());
  expect(onSave).toHaveBeenCalledOnce();
});

test("nothing can be typed into a form that is on its way: it would close with it, unsaved", async () => {
  let responder = (_guardado: false) => {};
  onSave.mockReturnValue(new Promise((resolve) => (responder = resolve)));
  render(vista({ clientId: "C1" }));
  escribir(/^Barrio/, "Belén");
  await pulsar("Guardar");
  // The fieldset locks the controls inside it together, so the test needs to look at only one of
  // them.
  expect(campo(/^Barrio/).closest("fieldset")?.disabled).toBe(true);
  // After false the form is open to typing again and has kept what was entered.
  await act(async () => responder(false));
  expect(campo(/^Barrio/).closest("fieldset")?.disabled).toBe(false);
  expect(campo(/^Barrio/).value).toBe("Belén");
});

test("the record's route is followed until the user chooses one", () => {
  const conRuta = (ruta: string) => vista({ clientId: "C1", clientes: [{ ...CLIENTE, ruta }] });
  const { rerender } = render(conRuta("Norte"));
  // Nobody has touched the field yet, so the new route of the record shows in it.
  rerender(conRuta("Sur"));
  expect(campo(/^Ruta/).value).toBe("Sur");
  escribir(/^Ruta/, "Norte");
  // Norte is also what the form started with, but now it was chosen by hand, and the record's next
  // route no longer replaces it.
  rerender(conRuta("Oriente"));
  expect(campo(/^Ruta/).value).toBe("Norte");
});

test("a client who is visited on another route for a day moves there only where somebody chooses it", async () => {
  plan.ruta = "Sur";
  onSave.mockResolvedValue(false);
  render(vista({ clientId: "C1" }));
  // The field shows the route of the day, while the record itself still says Norte.
  expect(campo(/^Ruta/).value).toBe("Sur");
  escribir(/^Celular/, "3201112233");
  await pulsar("Guardar");
  // Going to Norte and back makes Sur a choice of the user. The first save sent the stored Norte
  // although Sur was on view; the second sends Sur.
  escribir(/^Ruta/, "Norte");
  escribir(/^Ruta/, "Sur");
  await pulsar("Guardar");
  expect(enviados()).toMatchObject([{ celular: "3201112233", ruta: "Norte" }, { ruta: "Sur" }]);
});

test("what others change meanwhile stays, and who is second with a field reads it and decides", async () => {
  // updatedAt serves as the version of the record: each rerender with a new one is a change that
  // has arrived from elsewhere.
  const guardado = (version: string, cambios: object) =>
    vista({ clientId: "C1", clientes: [{ ...CLIENTE, ...cambios, updatedAt: version }] });
  const dicho = () => avisos.mock.lastCall?.[0];
  onSave.mockResolvedValue(false);
  const { rerender } = render(guardado("v1", {}));
  escribir(/^Celular/, "3201112233");
  // This field wasn't touched here, so the foreign value comes in without a notice and goes out
  // with the next save.
  rerender(guardado("v2", { horario_recepcion: "7-11" }));
  expect(dicho()).toBeUndefined();
  rerender(guardado("v3", { horario_recepcion: "7-11", celular: "3009998877" }));
  // Both sides have changed the number, so the first press only tells what the record says now.
  // The second, after that has been read, sends the user's own number on top of v3.
  await pulsar("Guardar");
  expect(dicho()).toContain("Celular: ahora dice 3009998877.");
  expect(onSave).not.toHaveBeenCalled();
  await pulsar("Guardar");
  // Refused, since somebody was faster once more: that is told as soon as it is here.
  rerender(guardado("v4", { horario_recepcion: "7-11", celular: "3001110000" }));
  expect(dicho()).toContain("Celular: ahora dice 3001110000.");
  await pulsar("Guardar");
  // Three presses, two sendings. Each carries the version whose value the user had been shown, v3
  // and then v4.
  expect(enviados()).toMatchObject([
    { celular: "3201112233", horario_recepcion: "7-11", updatedAt: "v3" },
    { celular: "3201112233", updatedAt: "v4" },
  ]);
});

test("a corrected link moves the client on every map, and the stored one brings him back", async () => {
  // The point is stored under two pairs of names, and a save has to write both alike, or the maps
  // would disagree.
  const guardado = { ...CLIENTE, lat: 4.43, lng: -75.23, gps_lat: 4.43, gps_lon: -75.23 };
  onSave.mockResolvedValue(false);
  render(vista({ clientId: "C1", clientes: [guardado] }));
  const enlace = /^Ubicación GPS/;
  escribir(enlace, "https://maps.example.com/@4.5,-75.1,17z");
  await pulsar("Guardar");
  // A short link names no place: he stays where he is stored, not where the link before it had put him.
  escribir(enlace, "https://maps.example.com/tienda");
  screen.getByText("Este enlace no dice dónde está: el cliente sigue en el punto que ya tenía.");
  await pulsar("Guardar");
  // An emptied field takes the place away, unlike a link that names none: all four numbers are
  // sent as null.
  escribir(enlace, "");
  await pulsar("Guardar");
  // The original link brings back the stored point, 4.43 and -75.23, even after the saves in
  // between had sent others.
  escribir(enlace, CLIENTE.gps_url);
  await pulsar("Guardar");
  const lugares = enviados().map(({ lat, lng, gps_lat, gps_lon }) => [lat, lng, gps_lat, gps_lon]);
  // One row for each save, in order: a link with coordinates, one without, no link, and the stored
  // one.
  expect(lugares).toEqual([
    [4.5, -75.1, 4.5, -75.1],
    [4.43, -75.23, 4.43, -75.23],
    [null, null, null, null],
    [4.43, -75.23, 4.43, -75.23],
  ]);
});

test("what this form has stored itself, without hearing of it, is nobody else's change", async () => {
  const guardado = (version: string, celular: string) =>
    vista({ clientId: "C1", clientes: [{ ...CLIENTE, celular, updatedAt: version }] });
  // The form is never told that its data was stored; it can learn that only from the record that
  // comes back.
  onSave.mockResolvedValue(false);
  const { rerender } = render(guardado("v1", "3101112233"));
  escribir(/^Celular/, "3201112233");
  await pulsar("Guardar");
  // v2 carries the very number this form has sent, so it isn't reported as a conflict, and the
  // next press sends at once.
  rerender(guardado("v2", "3201112233"));
  await pulsar("Guardar");
  escribir(/^Celular/, "3301112233");
  await pulsar("Guardar");
  const [primero, segundo, tercero] = enviados();
  // anteriores gathers the ids of this form's earlier requests: none, then the first, then the
  // first two.
  expect([primero, segundo, tercero]).toMatchObject([
    { updatedAt: "v1", anteriores: [] },
    { updatedAt: "v2", anteriores: [primero?.requestId] },
    { updatedAt: "v2", celular: "3301112233", anteriores: [primero?.requestId, segundo?.requestId] },
  ]);
});

test("a new client who was stored without an answer can be sent again once he is in the list", async () => {
  const nuevo = { ...CLIENTE, id: "C2", codigo: "C2" };
  onSave.mockResolvedValueOnce(false);
  const { rerender } = render(vista({ initialContact: nuevo }));
  await pulsar("Crear");
  // The list now holds C2, which would normally be refused as a code already taken. The form knows
  // the code as one it has sent itself.
  rerender(vista({ initialContact: nuevo, clientes: [CLIENTE, nuevo] }));
  await pulsar("Crear");
  // Nothing was changed in between, so the request keeps its id. This time the answer isn't false,
  // and the form closes.
  expect(enviados()[1]?.requestId).toBe(enviados()[0]?.requestId);
  expect(onClose).toHaveBeenCalledOnce();
});

test("a contact becomes a client once the client's fields are there", async () => {
  const contacto = { codigo: "CONTACTO-9", nombre: "Eva", nit: "9", tipo_contacto: "BENEFICIARIO_PROVEEDOR" };
  render(vista({ cliente: contacto, formMode: "CONTACT" }));
  // Switches the open form to the client's fields; nothing is saved by it.
  await pulsar("Cambiar a cliente");
  expect(screen.getByRole("heading").textContent).toBe("Editar Cliente");
  // The price list is checked ahead of the other fields and has a notice of its own. Only once it
  // is chosen does the next press list what else is missing, beginning with the business, since
  // name and identification came with the contact.
  await pulsar("Guardar");
  expect(avisos).toHaveBeenLastCalledWith(
    "Selecciona una lista de precios válida para este cliente.",
    "warning",
  );
  escribir(/^Lista de Precios/, "l1");
  await pulsar("Guardar");
  expect(avisos.mock.lastCall?.[0]).toMatch(/^Faltan datos: Negocio/);
});

/**
 * Two lists, so that the fallback l1 can be told from a client's own l2; with a single one the
 * cases would prove nothing.
 */
const LISTAS = [
  { id: "l1", nombre: "Tienda" },
  { id: "l2", nombre: "Mayorista" },
];
test.each<[string, Partial<typeof CLIENTE> | null, string]>([
  ["a client's own list", { lista_precios: "l2" }, "l2"],
  ["a client without a list", { lista_precios: "" }, "l1"],
  ["a new client", null, "l1"],
])("%s (%j) has %s where only others set prices, and none can be chosen", async (_caso, cambios, lista) => {
  // null stands for a new client, who isn't in the list yet.
  const guardado = cambios && { ...CLIENTE, ...cambios };
  // The new client brings l2 along, yet l1 is expected: without the right to set prices the list
  // handed over doesn't count.
  const quien = guardado
    ? { clientId: guardado.id, clientes: [guardado] }
    : { initialContact: { ...CLIENTE, codigo: "C2", lista_precios: "l2" } };
  // The role may edit clients but lacks the permission for prices, so the field is locked and
  // still has to be sent with its value.
  const { rerender } = render(vista({ ...quien, listasDePrecios: LISTAS }, ["clientes:editar"]));
  const campoDeLista = () => campo(/^Lista de Precios/);
  expect([campoDeLista().disabled, campoDeLista().value]).toEqual([true, lista]);
  await pulsar(guardado ? "Guardar" : "Crear");
  expect(enviados()).toMatchObject([{ lista_precios: lista }]);
  // The same open form with the default permission again: the field unlocks without being mounted
  // anew.
  rerender(vista({ ...quien, listasDePrecios: LISTAS }));
  expect(campoDeLista().disabled).toBe(false);
});
