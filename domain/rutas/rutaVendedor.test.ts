/*
 * Follows a seller's routes from the stored lists to the visits of his day: which are his, which
 * one counts for today or yesterday, how repeat routes merge, and how clients' records fill in the
 * route's entries. The helpers build active routes of one day that name the same seller by id, and
 * each test changes just the fields it is about.
 */
import { expect, test } from "vitest";
import type { ClienteDeRuta } from "./rutaDelDia";
import {
  combinarRutasRepaso,
  conClientesActuales,
  indiceDeVisitas,
  type RutaConId,
  rutasDeVendedor,
  visitasDeRuta,
} from "./rutaVendedor";

const DIA = "2026-03-01";
const AYER = "2026-02-28";
const ana = { ids: new Set(["ana", "uid-1"]), nombres: new Set(["ana", "Ana Ruiz"]) };
const ruta = (id: string, campos: Partial<RutaConId> = {}): RutaConId => ({
  id,
  fecha: DIA,
  estado: "ACTIVA",
  vendedor_id: "ana",
  clientes_ordenados: [{ codigo: "C1" }],
  ...campos,
});
const ids = ({ optimizadas = [], manuales = [] }: { optimizadas?: RutaConId[]; manuales?: RutaConId[] }) => {
  const { delDia, repaso, anterior } = rutasDeVendedor({ optimizadas, manuales }, ana, DIA);
  return [delDia?.id, repaso?.id, anterior?.id];
};

test("a planned route that names the seller comes before an active one kept by hand", () => {
  // ASIGNADA doesn't count as in use, so this route is admitted because it is optimized, names the
  // seller by id and has the day in fecha_vigencia. It then ranks 2 against 1.
  const optimizadas = [ruta("plan", { fecha_vigencia: DIA, estado: "ASIGNADA" })];
  expect(ids({ optimizadas, manuales: [ruta("mano", { activa: true })] })).toEqual([
    "plan",
    undefined,
    undefined,
  ]);
});

test("a route finds its seller by any of his names, and nobody else", () => {
  const porNombre = ruta("nombre", { vendedor_id: "", vendedor_asignado: " Ana Ruiz " });
  expect(ids({ manuales: [porNombre, ruta("otra", { vendedor_id: "otto" })] })[0]).toBe("nombre");
  expect(ids({ manuales: [ruta("cuenta", { vendedor_id: "uid-1" })] })[0]).toBe("cuenta");
  // Matched by name alone, a finished route kept by hand isn't valid for today, so it drops out
  // before any choice is made.
  expect(ids({ manuales: [{ ...porNombre, estado: "completada" }] })[0]).toBeUndefined();
});

test("yesterday's route has clients, and the first of a month has a yesterday", () => {
  // The empty route would win by state and updatedAt, but yesterday's route must have clients. A
  // finished one still qualifies, as yesterday's state isn't checked.
  const manuales = [
    ruta("vacia", { fecha: AYER, updatedAt: 9, clientes_ordenados: [] }),
    ruta("ayer", { fecha: AYER, estado: "COMPLETADA" }),
    ruta("anteayer", { fecha: "2026-02-27" }),
  ];
  expect(ids({ manuales })).toEqual([undefined, undefined, "ayer"]);
});

test("clients to be gone over again are one route, each of them once", () => {
  const repaso = (id: string, updatedAt: number, ...codigos: string[]) =>
    ruta(id, {
      tipo_ruta: "repaso",
      updatedAt,
      metricas: { km_totales: 2, tiempo_estimado: 30 },
      venta_proyectada: 100,
      clientes_ordenados: codigos.map((codigo): ClienteDeRuta => (codigo ? { codigo } : {})),
    });
  const una = repaso("a", 3, "C1", "");
  // A single repeat route is returned as the same object, without a combined id or new metrics.
  expect(combinarRutasRepaso([una], DIA)).toBe(una);
  // The routes are taken as a, b, c by updatedAt. C1 counts once in either case, while the
  // nameless clients are keyed by route and place, "a:1" and "c:1", so both stay: four clients.
  expect(combinarRutasRepaso([repaso("c", 1, "c1", ""), una, repaso("b", 2, "C2", "C1")], DIA)).toMatchObject(
    {
      id: `REPASO_COMBINADO:${DIA}:a,b,c`,
      nombre_ruta: "Ruta Repaso · 3 rutas",
      clientes_ordenados: [{ codigo: "C1" }, {}, { codigo: "C2" }, {}],
      metricas: { total_clientes: 4, km_totales: 6, tiempo_estimado: 90 },
      venta_proyectada: 300,
    },
  );
});

test("visits follow the route's order and the clients' records", () => {
  const clientes = indiceDeVisitas([
    { id: "C1", codigo: "C1", nombre_negocio: "La Esquina", ciudad: "Ibagué", ticket_promedio: 5000 },
    { id: "x2", codigo: "C2", nombre: "Rosa", activo: false },
  ]);
  // Places sort as numbers, "2" included, giving c2, c1, C9. The first is found by code under the
  // record x2, which is inactive, so two visits remain. C9 has no record and keeps what the route
  // says.
  const conOrden = ruta("a", {
    vendedor_asignado: "Ana Ruiz",
    clientes_ordenados: [
      { codigo: "C9", orden: 3, celular: "310" },
      { codigo: "c2", orden: 1 },
      { codigo: "c1", orden: "2", nombre_negocio: "Antes", barrio: "Centro" },
    ],
  });
  const visitas = visitasDeRuta(conOrden, clientes, DIA);
  expect(visitas).toMatchObject([
    {
      cliente_id: "c1",
      cliente: "La Esquina",
      barrio: "Centro",
      motivo: "Ruta del Día",
      vendedor: "Ana Ruiz",
    },
    { cliente_id: "C9", cliente: "Cliente", celular: "310", ticket_promedio: 0 },
  ]);
  // Refreshing keeps the list's own order, so c1 is still third. Its name comes from the record,
  // while orden stays the route's.
  expect(conClientesActuales(conOrden, clientes).clientes_ordenados?.[2]).toMatchObject({
    codigo: "c1",
    orden: "2",
    nombre_negocio: "La Esquina",
    ticket_promedio: 5000,
  });
});
