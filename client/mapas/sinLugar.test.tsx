// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { cambiar, raiz } from "../app/estado/raiz";
import { manejadoresMapa } from "../app/manejadores/mapa";
import { ClientesView } from "../clientes/editor/ClientesView";
import { unPedidoDeRuta } from "../entregas/panel/ejemplos";
import { abrirMapaCliente } from "../entregas/panel/mapa";
import { crearPanel } from "../entregas/panel/panel";
import { abrirOficina } from "../testing/oficina";

// Vitest lifts these mocks above the imports, so the views already load with the replacements.
vi.mock("../data/backendSession", () => import("../testing/fakeSession"));
vi.mock("../clientes/useRutaAsignada", () => ({ useRutaAsignada: () => null }));
// A bare figure replaces the map; the form's case below recognises an open map by that role.
vi.mock("./Mapa", () => ({ Mapa: () => <figure>mapa</figure> }));

/**
 * A link but no coordinates of its own: this client must be refused, although `gps_url` is filled.
 */
const SIN_LUGAR = { id: "C1", codigo: "C1", nombre: "Tienda", gps_url: "https://maps.app.goo.gl/Xy12Ab" };
/** Somebody noted it when no link was kept. */
const CON_LUGAR = { ...SIN_LUGAR, gps_url: "", lat: 4.43, lng: -75.23 };

/**
 * Taken anew before each test, so that warnings of one case don't count in the next.
 */
let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
});

/** Each answers whether a map has opened. */
const QUIENES: Record<string, [motivo: string, abrir: (cliente: typeof SIN_LUGAR) => boolean]> = {
  "whoever looks at a client, a seller or somebody in the office": [
    "Este cliente no tiene una ubicación GPS guardada.",
    (cliente) => {
      cambiar("bases", { clientes: [cliente] });
      // Each test opens twice. Without this reset the client from the successful first call would
      // still be there and make the refusal look like an opened map.
      cambiar("mapa", { cliente: null });
      manejadoresMapa.handleOpenClientMap(null, "C1");
      return raiz().mapa.cliente !== null;
    },
  ],
  "the driver before the door": [
    "Sin ubicación GPS registrada para este cliente.",
    (cliente) => {
      // A new panel for each call, so there is no earlier client to clear.
      const panel = crearPanel();
      panel.despachar({ tipo: "clientesRecibidos", clientes: new Map([["C1", cliente]]) });
      abrirMapaCliente(panel, { ...unPedidoDeRuta("a"), clienteId: "C1" } as never);
      return panel.estado().clienteEnMapa !== null;
    },
  ],
  "whoever may only read the form": [
    "Este cliente no tiene una ubicación GPS guardada.",
    (cliente) => {
      const { unmount } = render(
        <ClientesView cliente={cliente} isViewing onSave={vi.fn()} onClose={vi.fn()} />,
      );
      fireEvent.click(screen.getByRole("button", { name: "Abrir Maps" }));
      // `queryByRole` answers null when there is no figure, where `getByRole` would throw; a
      // refusal is an expected result here.
      const abierto = screen.queryByRole("figure") !== null;
      // The form has to go before the second call: two buttons named "Abrir Maps" would make
      // `getByRole` throw.
      unmount();
      return abierto;
    },
  ],
};

test.each(Object.entries(QUIENES))(
  "%s is led to a place that somebody has noted, and to no other",
  (_quien, [motivo, abrir]) => {
    // The good client goes first: the list must still be empty after it, and the refusal then adds
    // exactly one warning, worded for that user.
    expect(abrir(CON_LUGAR)).toBe(true);
    expect(avisos).toEqual([]);
    expect(abrir(SIN_LUGAR)).toBe(false);
    expect(avisos).toEqual([`warning: ${motivo}`]);
  },
);
