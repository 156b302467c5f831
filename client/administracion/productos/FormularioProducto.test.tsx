// @vitest-environment happy-dom
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { ofrecerCatalogo } from "../../pedidos/buscador/catalogo";
import { FormularioProducto } from "./FormularioProducto";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

afterEach(cleanup);

test.each([true, false, undefined])('"Se vende" says what sellers are offered: %j', (activo) => {
  const producto = { id: "ARROZ", sku: "ARROZ", nombre: "Arroz", validar_stock: false, activo };
  render(
    <FormularioProducto
      producto={producto}
      catalogo={[producto]}
      listasDePrecios={[]}
      categorias={[]}
      presentaciones={[]}
      setCatalogo={async () => null}
      alCerrar={() => undefined}
    />,
  );
  const seOfrece = ofrecerCatalogo([producto]).ofrecidos.length > 0;
  expect(screen.getByLabelText<HTMLInputElement>("Se vende").checked).toBe(seOfrece);
});
