import { expect, test } from "vitest";
import { buscarPedidos, loQueFalta, manifiestoDe, rutaVacia, sinAusentes } from "./rutaNueva";

const pedido = (id: string, cliente = "Tienda Ñandú") => {
  return { id, factura: `FV-${id}`, cliente, ciudad: "Ibagué", fecha: "2026-03-10", total: 1000 };
};
const completa = {
  ...rutaVacia("2026-03-10"),
  entregadorId: "u1",
  lugar: " Centro ",
  pedidosIds: ["a", "b"],
};

test.each([
  [{ pedidosIds: [] }, "Selecciona los pedidos de la ruta."],
  [{ entregadorId: "" }, "Selecciona quién entrega."],
  [{ lugar: "  " }, "Escribe la zona de la ruta."],
  [{ lugar: "", tipoDespacho: "VIAJERO" as const }, "Escribe la ciudad de la ruta."],
  [{ tipoDespacho: "VIAJERO" as const, km: "lejos" }, "Revisa los kilómetros."],
  [{ fecha: "" }, "Selecciona el día de la ruta."],
  [{}, null],
])("a route with %o is missing: %s", (cambios, falta) => {
  expect(loQueFalta({ ...completa, ...cambios })).toBe(falta);
});

test("a route has an end", () => {
  const pedidosIds = Array.from({ length: 151 }, (_, indice) => `p${indice}`);
  expect(loQueFalta({ ...completa, pedidosIds })).toBe("Una ruta lleva máximo 150 pedidos.");
});

test("a route in town has a zone, a travelling one its city and distance", () => {
  const comun = { entregadorId: "u1", fecha: "2026-03-10", pedidosIds: ["a", "b"] };
  expect(manifiestoDe(completa)).toEqual({ ...comun, tipoDespacho: "URBANO", zona: "Centro" });
  expect(manifiestoDe({ ...completa, tipoDespacho: "VIAJERO", km: "12,5" })).toEqual({
    ...comun,
    tipoDespacho: "VIAJERO",
    ciudadRuta: "Centro",
    kmRuta: 12.5,
  });
});

test("what another office has sent out leaves the route", () => {
  expect(sinAusentes(completa, [pedido("b")]).pedidosIds).toEqual(["b"]);
  expect(sinAusentes(completa, [pedido("a"), pedido("b")])).toBe(completa);
});

test("orders are found by invoice, client or city, without accents", () => {
  const pedidos = [pedido("1"), pedido("2", "Granero Sol")];
  expect(buscarPedidos(pedidos, "nandu ibague")).toEqual([pedidos[0]]);
  expect(buscarPedidos(pedidos, "fv-2")).toEqual([pedidos[1]]);
});
