// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { describirOferta, hastaCuando } from "./describirOferta";
import { ListaOfertas, type ListaOfertasProps } from "./ListaOfertas";

// The limit is 70 characters: a text of exactly 70 stays whole, one of 71 is cut to 70 and gets an
// ellipsis. `beneficios_cliente` goes before `descripcion`, and a missing combo price reads as 0.
test.each<[string, EstrategiaComercial, string]>([
  ["what clients read", { beneficios_cliente: "x".repeat(70), descripcion: "no" }, "x".repeat(70)],
  ["no more of it than fits", { descripcion: "x".repeat(71) }, `${"x".repeat(70)}…`],
  ["a discount", { tipo: "DESCUENTO_PRODUCTO", condiciones: { descuentoPct: 12 } }, "12% de Descuento."],
  ["an older combo", { tipo: "COMBO", parametros_mecanica: { precio_combo: 500 } }, "Precio fijo: $500."],
  ["a combo without a price", { tipo: "COMBO" }, "Precio fijo: $0."],
  ["anything else", { tipo: "OTRO" }, "Ver detalle"],
])("an offer is described by %s", (_titulo, oferta, texto) => {
  expect(describirOferta(oferta)).toBe(texto);
});

// The last day still belongs to the offer: on 2 January only the one that ended on the 1st is
// over.
test.each([
  ["2027-01-01", "01/01/2027 · terminó"],
  ["2027-01-02", "02/01/2027"],
  ["", "Permanente"],
])("an offer until «%s» reads «%s» on 2 January", (fecha_fin, texto) => {
  expect(hastaCuando({ activo: true, fecha_fin }, "2027-01-02")).toBe(texto);
});

/**
 * Both are active and only the second has a type, so the name of that type is enough to find its
 * row.
 */
const ofertas = [
  { id: "a", nombre: "Aseo", activo: true },
  { id: "b", nombre: "Bebidas", activo: true, tipo: "T" },
];

/**
 * `props` is spread last, so a test can replace any of the defaults.
 */
function montar(props: Partial<ListaOfertasProps> = {}) {
  const onRowSelect = vi.fn();
  const onView = vi.fn();
  const tiposOfertas = [{ id: "T", nombre: "Un tipo" }];
  render(
    <ListaOfertas
      ofertas={ofertas}
      tiposOfertas={tiposOfertas}
      onRowSelect={onRowSelect}
      onView={onView}
      {...props}
    />,
  );
  return { onRowSelect, onView };
}
const boton = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });

test("while one offer is switched no other can be, and a failure frees them again", async () => {
  const fallar: ((fallo: Error) => void)[] = [];
  // The promise stays open until the test calls the `mal` that it kept, which leaves time to look
  // at the list while it is saving.
  const onToggleActive = vi.fn(() => new Promise((_bien, mal) => fallar.push(mal)));
  montar({ canToggle: true, onToggleActive });
  fireEvent.click(boton("Desactivar Aseo"));
  expect(boton("Desactivar Aseo").textContent).toBe("Guardando…");
  expect(boton("Desactivar Bebidas").disabled).toBe(true);
  fireEvent.click(boton("Desactivar Bebidas"));
  expect(onToggleActive.mock.calls).toEqual([["a"]]);
  fallar[0]?.(new Error("Sin conexión"));
  // The rejection is handled after this code goes on, so the button has to be polled.
  await expect.poll(() => boton("Desactivar Bebidas").disabled).toBe(false);
});

test("an action does what it says and doesn't choose its row as well", () => {
  const { onRowSelect, onView } = montar();
  fireEvent.click(boton("Ver Aseo"));
  expect(onView).toHaveBeenCalledWith(ofertas[0]);
  expect(onRowSelect).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText("Un tipo"));
  expect(onRowSelect).toHaveBeenCalledWith(ofertas[1]);
  // `montar` gives no handler for these actions and no `canToggle`, so none of their buttons may
  // appear.
  expect(screen.queryByRole("button", { name: /Eliminar|Editar|Desactivar/ })).toBeNull();
});

test.each([false, true])("only offers of the chosen state are shown (cards: %s)", (forceMobile) => {
  montar({ forceMobile });
  fireEvent.click(boton("Filtrar por estado"));
  fireEvent.click(screen.getByRole("menuitemradio", { name: "Inactiva" }));
  // `getByText` throws when nothing matches, so this line is a check by itself.
  screen.getByText("No hay ofertas con este estado.");
  // The name of the button now includes the chosen state, and the focus must be back on it once
  // the menu is closed.
  expect(document.activeElement).toBe(boton("Filtrar por estado: Inactiva"));
});
