// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import type { ReactElement } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { CuentaFidelizacion, ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { PermissionsProvider } from "../../auth";
import * as copias from "../../services/fidelizacion/copias";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import ControlProgramaFidelizacion from "./ControlProgramaFidelizacion";
import SeguimientoFidelizacion from "./SeguimientoFidelizacion";

// Vitest lifts this call above the imports, so the components already load the fake session, the
// same module whose answers the tests set through fake.answer.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("../../services/fidelizacion/copias");

/**
 * The wide dates keep the programme running on whatever day the tests run. The rewards of 50 and
 * 200 points lie on either side of the 100 points that an account holds, so an account in an
 * active programme gives one row that is reached and one in progress.
 */
const programa = (id: string, estado = "ACTIVO") =>
  ({
    id,
    nombre: `Club ${id}`,
    estado,
    fechaInicio: "2020-01-01",
    fechaFin: "2999-12-31",
    periodoNivel: "HISTORICO",
    niveles: [],
    recompensas: [50, 200].map((puntos) => ({ id: `r${puntos}`, nombre: `Premio ${puntos}`, puntos })),
  }) as unknown as ProgramaFidelizacion;
/**
 * The id joins programme and client, so C1 can hold one account in programme a and another in b.
 * Its single lot expires in 9999, which leaves the 100 points valid.
 */
const cuenta = (clienteId: string, programaId = "a") =>
  ({
    id: `${programaId}_${clienteId}`,
    clienteId,
    programaId,
    clienteNombre: clienteId,
    ajustePendiente: 0,
    lotes: [{ vence: "9999-12-31", puntos: 100 }],
  }) as unknown as CuentaFidelizacion;

let datos: { fidelizacionProgramas: ProgramaFidelizacion[]; fidelizacionCuentas: CuentaFidelizacion[] };
let avisar: () => void;
beforeEach(() => {
  resetFake();
  datos = {
    fidelizacionProgramas: [programa("a"), programa("b", "PAUSADO")],
    fidelizacionCuentas: [cuenta("C1"), cuenta("C2"), cuenta("C1", "b")],
  };
  // Looks into datos at the moment of each call, so a test that replaces a list there changes what
  // the next reading finds. A collection that datos doesn't hold reads as empty.
  vi.mocked(copias.readCommercialCollection).mockImplementation(
    async (clave) => (Reflect.get(datos, clave) ?? []) as never,
  );
  // Keeps the callback of the latest subscription; a test calls avisar to announce a change.
  vi.mocked(copias.suscribirCambiosFidelizacion).mockImplementation((alCambiar) => {
    avisar = alCambiar;
    return () => undefined;
  });
});
/**
 * Both roles may do the same and differ in id and name, so a switch tests the change of role and
 * not a loss of permission.
 */
const roles = ["jefe", "otro"].map((id) => ({
  id,
  nombre: id,
  permissions: ["fidelizacion:ver"],
  expenseAccounts: [],
}));
const conRol = (contenido: ReactElement, roleId = "jefe") => (
  <PermissionsProvider roleId={roleId} roles={roles}>
    {contenido}
  </PermissionsProvider>
);
const clientes = [
  { codigo: "C1", nombre: "María" },
  { codigo: "C2", nombre: "Pedro" },
];
/**
 * The mocked readings answer through promises; an empty async act lets them settle and React draw
 * the result before anything is checked.
 */
const asentar = () => act(async () => undefined);
/**
 * Skips the heading row and joins client, reward and state of the others. With no row at all
 * getAllByRole throws, so an empty result is checked by its message instead.
 */
const filas = () =>
  screen
    .getAllByRole("row")
    .slice(1)
    .map((fila) =>
      [0, 4, 5].map((celda) => (fila as HTMLTableRowElement).cells[celda]?.textContent).join(" "),
    );

test("clients are found by any words, and another programme forgets the state but not the search", async () => {
  const seguimiento = <SeguimientoFidelizacion clientes={clientes} catalogo={[]} />;
  const { rerender } = render(conRol(seguimiento));
  await asentar();
  // Two accounts in programme a times two rewards; the account in b would make it six.
  expect(filas()).toHaveLength(4);
  // The words match without accent or capitals and in different columns: maria in the name, META
  // in the state. The reward of 200 is out of reach with 100 points, so its row drops out.
  fireEvent.change(screen.getByRole("searchbox"), { target: { value: "maria META" } });
  expect(filas()).toEqual(["María Premio 50 Meta alcanzada"]);
  fireEvent.click(screen.getByRole("button", { name: "Filtrar por estado" }));
  fireEvent.click(screen.getByRole("menuitemradio", { name: "En progreso" }));
  screen.getByText("No hay registros con los filtros aplicados.");
  fireEvent.change(screen.getByRole("searchbox"), { target: { value: "maria" } });
  fireEvent.change(screen.getByRole("combobox"), { target: { value: "b" } });
  await asentar();
  // Rows in state Pausado could not pass the filter "En progreso", so their presence shows that
  // the filter was dropped with the change of programme.
  expect(filas()).toEqual(["María Premio 50 Pausado", "María Premio 200 Pausado"]);

  rerender(conRol(seguimiento, "otro"));
  await asentar();
  expect(screen.queryByText("Cargando fidelización…")).toBeNull();
});

test("a change that comes while the last one is read is read as well", async () => {
  render(conRol(<SeguimientoFidelizacion clientes={clientes} catalogo={[]} />));
  await asentar();
  let terminar: (() => void) | undefined;
  // Holds back just the next reading until terminar is called; later ones answer from datos again.
  vi.mocked(copias.readCommercialCollection).mockImplementationOnce(
    () => new Promise((resolver) => (terminar = () => resolver([] as never))),
  );
  act(() => avisar());
  datos.fidelizacionCuentas = [cuenta("C2")];
  // This second notice arrives while the first reading still hangs. Were it lost, the held reading
  // would end with its empty list and Pedro's new rows would not appear.
  await act(async () => avisar());
  await act(async () => terminar?.());
  expect(filas()).toEqual(["Pedro Premio 50 Meta alcanzada", "Pedro Premio 200 En progreso"]);
});

async function abrirControl(estado = "ACTIVO") {
  const onMutation = vi.fn(async () => undefined);
  const permisos = { canManage: true, canRedeem: true, onClose: () => undefined };
  render(
    conRol(
      <ControlProgramaFidelizacion
        programa={programa("a", estado)}
        clientes={clientes}
        onMutation={onMutation}
        {...permisos}
      />,
    ),
  );
  await asentar();
  return onMutation;
}
/**
 * The async act also waits for what the click sets off, so the message can be looked up right
 * after.
 */
const pulsar = (nombre: string) =>
  act(async () => {
    fireEvent.click(screen.getByRole("button", { name: nombre }));
  });

test("of a group that joins each is told who couldn't; after a failure the choice is still there", async () => {
  const onMutation = await abrirControl();
  fireEvent.focus(screen.getByLabelText("Clientes para inscribir", { selector: "input" }));
  for (const casilla of screen.getAllByRole("checkbox")) fireEvent.click(casilla);
  fake.answer = () => {
    throw failure("functions/unavailable");
  };
  await pulsar("Inscribir seleccionados (2)");
  screen.getByText(/^No pudimos confirmar la respuesta/);
  const resultados = ["C1", "C2"].map((clienteId, lugar) => ({
    clienteId,
    confirmado: lugar === 0,
    motivo: lugar === 0 ? "" : "Ya está inscrito.",
  }));
  fake.answer = () => ({ resultados });
  // The same label with (2) is found again, which proves that the failed attempt left both clients
  // chosen.
  await pulsar("Inscribir seleccionados (2)");
  screen.getByText("1 inscripciones confirmadas.");
  screen.getByText("Pedro: Ya está inscrito.");
  // An answer empties the choice, also of Pedro, who was refused.
  screen.getByRole("button", { name: "Inscribir seleccionados (0)" });
  expect(onMutation).toHaveBeenCalledTimes(1);
});

test("nobody joins a paused programme, and its sections say when they are empty", async () => {
  await abrirControl("PAUSADO");
  expect(screen.queryByText("Inscripción por lote")).toBeNull();
  await pulsar("Cupones");
  screen.getByText("Sin registros en esta sección.");
});
