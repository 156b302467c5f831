/*
 * Checks the steps that take a route from draft to manifest: what it lacks, the shape it is sent
 * in, the orders that leave it and the search for new ones. The cases spread their changes over
 * one complete route, so whatever a case doesn't name stays valid.
 */
import { expect, test } from "vitest";
import { buscarPedidos, loQueFalta, manifiestoDe, type RutaNueva, rutaVacia, sinAusentes } from "./rutaNueva";

const pedido = (id: string, cliente = "Tienda Ñandú") => {
  const estado = { clienteId: cliente, nota: "", enCamino: false, seEntrego: false };
  return { id, factura: `FV-${id}`, cliente, ciudad: "Ibagué", fecha: "2026-03-10", total: 1000, ...estado };
};
/**
 * The blanks around the place show that manifiestoDe trims it: the manifests expected below read
 * "Centro".
 */
const completa = {
  ...rutaVacia("2026-03-10"),
  entregadorId: "u1",
  lugar: " Centro ",
  pedidosIds: ["a", "b"],
};

test.each<[Partial<RutaNueva>, string[]]>([
  [{}, []],
  [{ lugar: "", tipoDespacho: "VIAJERO" }, ["Escribe la ciudad de la ruta."]],
  [{ km: 50_000, tipoDespacho: "VIAJERO" }, ["Revisa los kilómetros de la ruta."]],
  [
    rutaVacia(""),
    [
      "Selecciona los pedidos de la ruta.",
      "Selecciona quién entrega.",
      "Escribe la zona de la ruta.",
      "Selecciona el día de la ruta.",
    ],
  ],
  [
    { pedidosIds: Array.from({ length: 151 }, (_, indice) => `p${indice}`) },
    ["Una ruta lleva máximo 150 pedidos."],
  ],
])("a route says everything that it lacks at once", (cambios, faltas) => {
  // Order counts, too: toEqual compares place by place, so the sentences must come as loQueFalta
  // lists them.
  expect(loQueFalta({ ...completa, ...cambios })).toEqual(faltas);
});

test("a route in town has a zone, a travelling one its city and distance", () => {
  const comun = { entregadorId: "u1", fecha: "2026-03-10", pedidosIds: ["a", "b"] };
  expect(manifiestoDe(completa)).toEqual({ ...comun, tipoDespacho: "URBANO", zona: "Centro" });
  expect(manifiestoDe({ ...completa, tipoDespacho: "VIAJERO", km: 12.5 })).toEqual({
    ...comun,
    tipoDespacho: "VIAJERO",
    ciudadRuta: "Centro",
    kmRuta: 12.5,
  });
});

test("what another office has sent out leaves the route", () => {
  expect(sinAusentes(completa, [pedido("b")]).pedidosIds).toEqual(["b"]);
  // toBe asks for the very same object: while nothing has left, a caller that compares by identity
  // must see no change.
  expect(sinAusentes(completa, [pedido("a"), pedido("b")])).toBe(completa);
});

test("orders are found by invoice, client or city, without accents", () => {
  const pedidos = [pedido("1"), pedido("2", "Granero Sol")];
  // Both words have to be found, each in whichever field: "nandu" in the client, "ibague" in the
  // city. The second order shares the city but not the client, so it drops out.
  expect(buscarPedidos(pedidos, "nandu ibague")).toEqual([pedidos[0]]);
  expect(buscarPedidos(pedidos, "fv-2")).toEqual([pedidos[1]]);
});
