// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, test } from "vitest";
import { type OfertaPosEditada, ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { CatalogoElegible } from "../../../productos/catalogoElegible";
import { MecanicaOferta } from "./MecanicaOferta";

/**
 * The name doubles as the SKU, so the text clicked in a menu is also the value expected in the
 * offer.
 */
const CATALOGO = ["Aceite 900 ml", "Aceite 3.000 ml", "Sal"].map((nombre) => ({ sku: nombre, nombre }));
/**
 * Each render of `Editor` leaves its copy here, which lets the test read the offer directly
 * instead of through the screen.
 */
let oferta: OfertaPosEditada;

function Editor() {
  const [copia, setCopia] = useState<OfertaPosEditada>({ ...ofertaPosNueva(0), clase: "BONIFICACION" });
  oferta = copia;
  return (
    <CatalogoElegible value={CATALOGO}>
      <MecanicaOferta oferta={copia} cambiar={(cambios) => setCopia((antes) => ({ ...antes, ...cambios }))} />
    </CatalogoElegible>
  );
}

function elegir(campo: string, producto: string) {
  fireEvent.click(screen.getByRole("button", { name: campo }));
  fireEvent.click(screen.getByRole("menuitemradio", { name: producto }));
}

test("what is bought is given away, also when it is corrected, until somebody chooses another gift", () => {
  render(<Editor />);
  fireEvent.click(screen.getByRole("button", { name: "2 × 1" }));
  elegir("Producto que se compra", "Aceite 3.000 ml");
  // The first choice has already set the gift, so this one shows that a gift equal to the purchase
  // follows a correction.
  elegir("Producto que se compra", "Aceite 900 ml");
  expect(oferta).toMatchObject({ sku: "Aceite 900 ml", skuRegalo: "Aceite 900 ml", cadaUnidades: 1 });
  // From here on the gift differs from the purchase, and changing the purchase again must leave
  // "Sal" in place.
  elegir("Producto bonificado", "Sal");
  elegir("Producto que se compra", "Aceite 3.000 ml");
  expect(oferta).toMatchObject({ sku: "Aceite 3.000 ml", skuRegalo: "Sal" });
});
