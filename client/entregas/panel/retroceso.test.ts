/*
 * Checks that the number of steps back counted for a screen really leads to the tabs. Each case
 * replays panel events on a route with one order, compares the count, then takes the steps through
 * the reducer until none is left and looks at where that ends.
 */
import { expect, test } from "vitest";
import { unManifiesto, unPedidoDeRuta } from "./ejemplos";
import { PANEL_INICIAL } from "./estado";
import { type EventoPanel, reducirPanel } from "./reducirPanel";
import { pasoAtras, pasosHastaPestanas } from "./retroceso";

/**
 * The manifest goes first, because received orders are matched against the ids it lists.
 */
const enRuta = [
  { tipo: "manifiestosRecibidos", manifiestos: [unManifiesto({ pedidosIds: ["a"] })], confirmados: true },
  { tipo: "pedidosRecibidos", pedidos: [unPedidoDeRuta("a")], confirmados: true },
].reduce((estado, evento) => reducirPanel(estado, evento as EventoPanel), PANEL_INICIAL);
const [pedido] = enRuta.pedidosRuta;

const abierto: EventoPanel[] = pedido ? [{ tipo: "cobroAbierto", pedido }] : [];
const conNovedad: EventoPanel = { tipo: "cobroCambiado", cambio: { tipoNovedad: "REENVIO" } };

// The reasons for not delivering are 2 steps away: one clears `tipoNovedad`, the next returns to
// the manifest. The score also takes 2, by way of `CHECKOUT_ITEMS`.
test.each<[donde: string, pasos: number, eventos: EventoPanel[]]>([
  ["the tabs", 0, []],
  ["the way through all doors on the map", 1, [{ tipo: "rutaAbiertaEnMapa", clientes: [{}] }]],
  ["a client's map", 1, [{ tipo: "mapaAbierto", cliente: {} }]],
  [
    "a client's form",
    1,
    [
      { tipo: "clienteTocado", clienteId: "c-a" },
      { tipo: "pestanaElegida", pestana: "CLIENTE" },
    ],
  ],
  ["a delivery", 1, abierto],
  ["the reasons for not delivering", 2, [...abierto, conNovedad]],
  ["the client's score", 2, [...abierto, { tipo: "vistaElegida", vista: "ENCUESTA_NPS" }]],
  ["a delivery that was left by another tab", 0, [...abierto, { tipo: "pestanaElegida", pestana: "AVANCE" }]],
])("from %s the tabs are %i steps back", (_donde, pasos, eventos) => {
  let estado = eventos.reduce(reducirPanel, enRuta);
  expect(pasosHastaPestanas(estado)).toBe(pasos);
  for (let paso = pasoAtras(estado); paso; paso = pasoAtras(estado)) estado = reducirPanel(estado, paso);
  expect(estado).toMatchObject({ vistaPanel: "MANIFIESTO_VIEW", clienteEnMapa: null, rutaEnMapa: null });
});
