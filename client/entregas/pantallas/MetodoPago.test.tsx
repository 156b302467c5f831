// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { contactoDeCliente, crearPedidoRuta } from "#domain/entregas/pedidoRuta";
import { abrirCobro, alternarPago } from "../panel/cobro";
import { unPedidoDeRuta } from "../panel/ejemplos";
import { PanelContext } from "../panel/PanelContext";
import { crearPanel } from "../panel/panel";
import { MetodoPago } from "./MetodoPago";

// Vitest hoists this above the imports, so whatever loads backendSession gets the fake session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const CAJA = { id: "caja", codigo: "1105", nombre: "Caja", tipo: "CAJA" };
const cuentasRecaudo = { cuentas: [CAJA], cargando: false, error: "", recargar: () => undefined };
const quien = { id: "carlos", nombre: "Carlos", puedeRegistrar: true };

// Each row holds the credit flag, the cash typed in and the notice expected, null for none.
// Without credit the sum must match the 50,000 due; on credit 20,000 is enough and only an excess
// is refused. The \D accepts whichever thousands separator the formatter writes.
test.each([
  [false, 500_000, /^El recaudo debe sumar 50\D000\.$/],
  [false, 50_000, null],
  [true, 500_000, /^El abono no puede superar/],
  [true, 20_000, null],
])(
  "on credit: %s, with %d in cash he reads why he can't go on: %s",
  (creditoUsar, efectivoIngresado, motivo) => {
    const pedido = crearPedidoRuta(unPedidoDeRuta("a", { creditoUsar }), contactoDeCliente(undefined));
    // This switches cash on; the amount of the row is laid over the result at render.
    const cobro = alternarPago(abrirCobro(pedido), "efectivo");
    render(
      <PanelContext value={{ panel: crearPanel(), quien }}>
        <MetodoPago cobro={{ ...cobro, efectivoIngresado }} cuentasRecaudo={cuentasRecaudo} />
      </PanelContext>,
    );
    // With no notice expected, the broad pattern catches either kind, so a wrong one fails the
    // test too.
    expect(screen.queryAllByText(motivo ?? /^El (recaudo|abono)/)).toHaveLength(motivo ? 1 : 0);
  },
);
