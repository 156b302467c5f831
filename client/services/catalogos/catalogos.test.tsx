// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { backendDb, failure, fake, resetFake } from "../../testing/fakeSession";
import { useCatalogosAdministracion } from "./useCatalogosAdministracion";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

beforeEach(() => {
  resetFake();
  vi.restoreAllMocks();
  vi.spyOn(console, "error").mockReturnValue();
  fake.documents.configuracion = {
    maestroCategorias: { items: ["Granos", "Aseo"] },
    maestroPresentaciones: { items: ["Caja"] },
  };
});

const abrir = (claveSesion: string) =>
  renderHook(() => useCatalogosAdministracion({ habilitado: true, claveSesion })).result;

test("a list that failed to load is not saved over the stored one, which shows then", async () => {
  vi.spyOn(backendDb, "get").mockRejectedValueOnce(failure("unavailable"));
  const result = await act(async () => abrir("ana:1"));
  expect(result.current).toMatchObject({ categorias: [], cargandoCatalogos: false });
  await act(() =>
    expect(result.current.guardarCategorias(["Dulces"])).rejects.toThrow("Revísala y repite el cambio."),
  );
  expect(fake.writes).toEqual([]);
  expect(result.current).toMatchObject({ categorias: ["Granos", "Aseo"], presentaciones: ["Caja"] });

  await act(() => result.current.guardarCategorias(["Granos", "Aseo", "Dulces"]));
  expect(result.current).toMatchObject({
    categorias: ["Granos", "Aseo", "Dulces"],
    presentaciones: ["Caja"],
  });
});

test("what is saved while the lists are loaded stays", async () => {
  fake.documents.configuracion = { maestroPresentaciones: { items: ["Caja"] } };
  const result = abrir("ana:2");
  await act(() => result.current.guardarCategorias(["Dulces"]));
  expect(result.current).toMatchObject({ categorias: ["Dulces"], presentaciones: ["Caja"] });
  expect(fake.writes).toHaveLength(1);
});
