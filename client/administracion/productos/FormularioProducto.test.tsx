// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { normalizeRole } from "#domain/permisos/roles";
import type { ProductoBase } from "../../app/estado/registros";
import { PermissionsProvider } from "../../auth";
import { ofrecerCatalogo } from "../../pedidos/buscador/catalogo";
import { failure } from "../../testing/fakeSession";
import { FormularioProducto } from "./FormularioProducto";

// Vitest moves this call above the imports, so whatever loads the session module below gets the
// fake one from the start.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const OFICINA = normalizeRole({ id: "oficina", permissions: ["productos:editar_precios"] });
/**
 * The form finds prices by the `nombre` of a list; the id serves it only as a React key.
 */
const LISTAS = ["Tienda a tienda", "Mayorista"].map((nombre) => ({ id: nombre, nombre }));

/**
 * The product stands in the catalogue too, because the form looks up its current state there by
 * id. `otros` are the products its barcode may clash with.
 */
function abrir(producto: ProductoBase, ...otros: ProductoBase[]) {
  render(
    <PermissionsProvider roleId="oficina" roles={[OFICINA]}>
      <FormularioProducto
        producto={producto}
        catalogo={[producto, ...otros]}
        listasDePrecios={LISTAS}
        categorias={[]}
        presentaciones={[]}
        empaques={[]}
        setCatalogo={async () => null}
        alCerrar={() => undefined}
      />
    </PermissionsProvider>,
  );
}

test("a barcode that another product has is told, for the counter could sell neither by it", () => {
  const panela = { id: "PANELA", sku: "PANELA", nombre: "Panela", codigoBarras: "7701" };
  abrir({ id: "ARROZ", sku: "ARROZ", nombre: "Arroz", codigoBarras: "7702" }, panela);
  expect(screen.queryByText(/También es de/)).toBeNull();
  // The space at the end differs from the stored «7701», and the clash must be found all the same.
  fireEvent.change(screen.getByLabelText("Código de barras"), { target: { value: "7701 " } });
  screen.getByText(/También es de Panela/);
});

test("a list without a price of its own shows at which one it sells", () => {
  abrir({ id: "ARROZ", sku: "ARROZ", nombre: "Arroz", precios: { Mayorista: { precio_base: 1_900 } } });
  const campo = (lista: string) => screen.getByLabelText<HTMLInputElement>(lista);
  expect([campo("Mayorista").value, campo("Tienda a tienda").value]).toEqual(["1.900", ""]);
  // The borrowed price is only a placeholder. The value stays empty, so it is not taken for a
  // price of this list.
  expect(campo("Tienda a tienda").placeholder).toBe("1.900");
  fireEvent.change(campo("Mayorista"), { target: { value: "2000" } });
  // The proposal follows what is typed, before anything is saved.
  expect(campo("Tienda a tienda").placeholder).toBe("2.000");
});

test("a new product whose answer was lost keeps its code, and can be corrected", async () => {
  const setCatalogo = vi.fn<Parameters<typeof FormularioProducto>[0]["setCatalogo"]>();
  // Only the first call fails. The second returns undefined, which the form takes for stored, as
  // it does null.
  setCatalogo.mockRejectedValueOnce(failure("unavailable", "No hay conexión."));
  const guardado = { id: "ARROZ", sku: "ARROZ", nombre: "Arros" };
  const formulario = (catalogo: ProductoBase[]) => (
    <FormularioProducto
      producto={null}
      catalogo={catalogo}
      listasDePrecios={[]}
      categorias={[]}
      presentaciones={[]}
      empaques={[]}
      setCatalogo={setCatalogo}
      alCerrar={() => undefined}
    />
  );
  const { rerender } = render(formulario([]));
  const codigo = screen.getByLabelText<HTMLInputElement>(/^Código \(SKU\)/);
  const nombre = screen.getByLabelText(/^Nombre/);
  const crear = () => fireEvent.click(screen.getByRole("button", { name: "Crear producto" }));
  fireEvent.change(codigo, { target: { value: "ARROZ" } });
  fireEvent.change(nombre, { target: { value: "Arros" } });
  crear();
  await screen.findByText("No hay conexión.");
  // The product may already exist under this code, so a retry with another one could create it
  // twice.
  expect(codigo.readOnly).toBe(true);
  // It had arrived.
  rerender(formulario([guardado]));
  // The code is in the catalogue by now, which would stop a product that was never sent. The
  // remembered attempt lets this one through.
  fireEvent.change(nombre, { target: { value: "Arroz" } });
  crear();
  await expect.poll(() => setCatalogo).toHaveBeenCalledTimes(2);
  // The correction travels in `datos`, and the first attempt goes along in `enviados` as it was
  // sent.
  expect(setCatalogo.mock.lastCall?.[0]).toMatchObject({
    sku: "ARROZ",
    datos: { nombre: "Arroz" },
    enviados: [{ nombre: "Arros" }],
  });
});

test.each([true, false, undefined])('"Se vende" says what sellers are offered: %j', (activo) => {
  const producto = { id: "ARROZ", sku: "ARROZ", nombre: "Arroz", validar_stock: false, activo };
  abrir(producto);
  // The switch is compared with what the seller's catalogue really offers, so both have to read a
  // missing `activo` alike.
  const seOfrece = ofrecerCatalogo([producto]).ofrecidos.length > 0;
  expect(screen.getByLabelText<HTMLInputElement>("Se vende").checked).toBe(seOfrece);
});
