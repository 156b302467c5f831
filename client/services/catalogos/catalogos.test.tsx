// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { announceReturn } from "../../base/network";
import { backendDb, failure, fake, resetFake } from "../../testing/fakeSession";
import { useCatalogosAdministracion } from "./useCatalogosAdministracion";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

beforeEach(() => {
  resetFake();
  vi.restoreAllMocks();
  // A failed load is logged by the hook; this keeps the expected failures out of the test output.
  vi.spyOn(console, "error").mockReturnValue();
  fake.documents.configuracion = {
    maestroCategorias: { items: ["Granos", "Aseo"] },
    maestroPresentaciones: { items: ["Caja"] },
  };
});

/**
 * Loaded lists stay in a map of the module that no reset empties, so each test takes a session key
 * of its own and starts with nothing loaded.
 */
const abrir = (claveSesion: string) =>
  renderHook(() => useCatalogosAdministracion({ habilitado: true, claveSesion })).result;

test("what is added to a list that failed to load joins the stored one, which shows then", async () => {
  // Only the first read fails, but both lists are read together, so neither is taken over.
  vi.spyOn(backendDb, "get").mockRejectedValueOnce(failure("unavailable"));
  const result = await act(async () => abrir("ana:1"));
  expect(result.current).toMatchObject({ categorias: [], cargandoCatalogos: false });
  // This session has seen empty lists, so "Dulces" counts as added and nothing as removed: the
  // stored "Granos" and "Aseo" stay. Saving also loads the presentations.
  await act(() => result.current.guardarCategorias(["Dulces"]));
  expect(result.current).toMatchObject({
    categorias: ["Granos", "Aseo", "Dulces"],
    presentaciones: ["Caja"],
  });
});

test("lists that failed to load are asked for again when the network is back", async () => {
  vi.spyOn(backendDb, "get").mockRejectedValueOnce(failure("unavailable"));
  const result = await act(async () => abrir("ana:4"));
  expect(result.current).toMatchObject({ categorias: [], catalogosPorLlegar: true });
  // The failed load left a listener for the network's return, which raises the attempt counter and
  // so runs the effect again.
  await act(async () => announceReturn());
  expect(result.current).toMatchObject({ categorias: ["Granos", "Aseo"], catalogosPorLlegar: false });
});

test("two people who change a list at the same time both keep what they did", async () => {
  const result = await act(async () => abrir("ana:3"));
  // A colleague's "Dulces" arrives after this session has loaded its two categories.
  fake.documents.configuracion = { maestroCategorias: { items: ["Granos", "Aseo", { nombre: "Dulces" }] } };
  // Against the two that were shown, "Granos" was taken out and "dulces" and "Café" were added.
  // Names match whatever their case, so the colleague's "Dulces" stays as he wrote it and isn't
  // doubled.
  await act(() => result.current.guardarCategorias(["Aseo", { nombre: "dulces" }, { nombre: "Café" }]));
  expect(fake.documents.configuracion.maestroCategorias?.items).toEqual([
    "Aseo",
    { nombre: "Dulces" },
    { nombre: "Café" },
  ]);
  expect(result.current.categorias).toHaveLength(3);
});

test("what is saved while the lists are loaded stays", async () => {
  fake.documents.configuracion = { maestroPresentaciones: { items: ["Caja"] } };
  // Not awaited, so that the save begins while the first load is still under way. Whatever that
  // load read, the saved categories are laid over it afterwards.
  const result = abrir("ana:2");
  await act(() => result.current.guardarCategorias(["Dulces"]));
  expect(result.current).toMatchObject({ categorias: ["Dulces"], presentaciones: ["Caja"] });
  expect(fake.writes).toHaveLength(1);
});
