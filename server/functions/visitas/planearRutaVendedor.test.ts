/*
 * Runs planearRutaVendedor against one company whose stored routes stay from test to test. Each
 * test therefore plans on days of its own, counted from today. The helper planear sends a request
 * and planDe reads back the plan, whose version the next request may need.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { versionOf } from "#domain/documents";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { openDistribuidora } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";

const empresa = await forThisFile(openDistribuidora);
const asistente = await empresa.addPerson({ roleId: "asistente", permissions: ["visitas:crear"] });
/**
 * This contact is stored as a client, yet a route that includes it has to be refused.
 */
const contacto = { nombre: "Molino", tipo_contacto: "BENEFICIARIO_PROVEEDOR" };
await empresa.write("clientes", "PV", contacto);

const hoy = diaEnBogota(Date.now());
const dia = (dias: number) => sumarDias(hoy, dias);
/**
 * A plain date goes out with version 0, which claims that the day is free. An object carries the
 * version of the route the caller has seen.
 */
const planear = (
  fechas: readonly (string | { dia: string; version: number })[],
  clientes: string[],
  campos: object = {},
) =>
  empresa.call(asistente, "planearRutaVendedor", {
    requestId: randomUUID(),
    vendedorId: "vera",
    tipo: "NORMAL",
    dias: fechas.map((una) => (typeof una === "string" ? { dia: una, version: 0 } : una)),
    clientes,
    ...campos,
  });
/**
 * The id is built from day, type and seller, so a NORMAL and a REPASO plan of one day are separate
 * documents.
 */
const planDe = (fecha: string, tipo = "NORMAL") => empresa.read("rutas", `${fecha}_${tipo}_vera`);

test("a seller's day is planned, copied, changed and freed, and nobody writes over another's plan", async () => {
  await planear([dia(1), dia(2)], ["C2", "C1"]);
  expect(await planDe(dia(2))).toMatchObject({
    fecha: dia(2),
    fecha_vigencia: dia(2),
    activa: true,
    vendedor_id: "vera",
    clientes_ordenados: [
      { id: "C2", codigo: "C2", nombre_negocio: "Tienda C2", orden: 1 },
      { id: "C1", codigo: "C1", nombre_negocio: "Tienda C1", orden: 2 },
    ],
  });
  // Day 1 already has a NORMAL route, and a REPASO beside it is no conflict.
  await planear([dia(1)], ["C3"], { tipo: "REPASO" });
  // Day 3 is free and comes first, day 2 is taken. The refusal at day 2 must also undo what was
  // planned for day 3.
  await expect(planear([dia(3), dia(2)], ["C3"])).rejects.toThrow("ya tiene ruta");
  expect(await empresa.store.get("rutas", `${dia(3)}_NORMAL_vera`)).toBeNull();

  const vista = { dia: dia(1), version: versionOf(await planDe(dia(1))) };
  await planear([vista], ["C3", "C2"]);
  expect(await planDe(dia(1))).toMatchObject({ clientes_ordenados: [{ id: "C3" }, { id: "C2" }] });
  // vista holds the version from before the last change, so even emptying the route with it is
  // refused.
  await expect(planear([vista], [])).rejects.toThrow("Otra persona cambió la ruta");
  // An empty list with the current version deletes the route. Planning with version 0 then works
  // again, which proves the day is free.
  await planear([{ dia: dia(1), version: versionOf(await planDe(dia(1))) }], []);
  await planear([dia(1)], ["C1"]);
});

test("who heard no answer and changed his route since plans it once more, and is no other person", async () => {
  const [primera, segunda] = [randomUUID(), randomUUID()];
  await planear([dia(7), dia(8)], ["C1"], { requestId: primera });
  // Version 0 would be refused here, but the stored routes come from primera, which this request
  // names as its own.
  await planear([dia(7), dia(8)], ["C1", "C2"], { requestId: segunda, anteriores: [primera] });
  expect(await planDe(dia(8))).toMatchObject({ clientes_ordenados: [{ id: "C1" }, { id: "C2" }] });
  await planear([{ dia: dia(7), version: versionOf(await planDe(dia(7))) }], ["C3"]);
  // The change to C3 came from a request that isn't named, so neither earlier version matches the
  // stored one.
  await expect(planear([dia(7)], ["C1"], { anteriores: [primera, segunda] })).rejects.toThrow(
    "ya tiene ruta",
  );
});

test("a route that was made otherwise is changed where it is stored, with what it knows of its clients", async () => {
  await empresa.write("rutas_optimizadas", "opt", {
    fecha_vigencia: `${dia(5)}T05:00`,
    vendedor_asignado: "vera",
    estado: "ACTIVA",
    metricas: { total_clientes: 2, km_totales: 8 },
    clientes_ordenados: [{ codigo: "c1", ticket_promedio: 5_000 }, { codigo: "C2" }],
  });
  await expect(planear([dia(5)], ["C3"])).rejects.toThrow("ya tiene ruta");
  const version = versionOf(await empresa.read("rutas_optimizadas", "opt"));
  await planear([{ dia: dia(5), version }], ["C3", "C1"]);
  // The entry stored as "c1" is matched with C1 and keeps its ticket_promedio, C2 drops out, and
  // the metrics stay as they were.
  expect(await empresa.read("rutas_optimizadas", "opt")).toMatchObject({
    metricas: { total_clientes: 2, km_totales: 8 },
    clientes_ordenados: [
      { id: "C3", orden: 1 },
      { id: "C1", orden: 2, ticket_promedio: 5_000 },
    ],
  });
  expect(await empresa.store.get("rutas", `${dia(5)}_NORMAL_vera`)).toBeNull();
});

// No case before this uses day 9, so those requests are refused for the reason they name and not
// for a route in the way.
test.each<[que: string, fechas: string[], clientes: string[], campos: object, frase: string]>([
  ["yesterday", [dia(-1)], ["C1"], {}, "para hoy o para después"],
  ["a year that was mistyped", [dia(400)], ["C1"], {}, "a más de un año"],
  ["somebody who sells nothing", [dia(9)], ["C1"], { vendedorId: "ener" }, "Selecciona un vendedor activo."],
  ["a client who is gone", [dia(9)], ["C1", "X"], {}, "A X ya no se le vende."],
  ["who only sells to the company", [dia(9)], ["PV"], {}, "A Molino ya no se le vende."],
  ["a client twice", [dia(9)], ["C1", "C1"], {}, "Revisa el vendedor"],
])("a route isn't planned for %s", async (_que, fechas, clientes, campos, frase) => {
  await expect(planear(fechas, clientes, campos)).rejects.toThrow(frase);
});
