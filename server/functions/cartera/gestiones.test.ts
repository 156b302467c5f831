import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { GestionCartera, Pagina } from "#domain/cartera/consultas";
import { actividadDeGestion } from "#domain/cartera/gestiones";
import { aMilisegundos, diaEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { applyDirectWrites } from "../../access/directWrites";
import { readCaller } from "../../identity/readCaller";
import { recordarCobros } from "../../jobs/recordarCobros";
import { type Cartera, conCartera } from "../../testing/cartera";
import { openDistribuidora } from "../../testing/distribuidora";
import type { Person } from "../../testing/testCompany";

let empresa: Cartera;
beforeAll(async () => {
  empresa = await conCartera(await openDistribuidora());
});
afterAll(() => empresa.stop());

const llamar = (nombre: string, solicitud: object) => empresa.call(empresa.contadora, nombre, solicitud);

const unaGestion = (campos: object = {}) => ({
  version: 0,
  clienteId: "CREDITO",
  pedidoId: "",
  tipo: "LLAMADA",
  estado: "PENDIENTE",
  detalle: "No contesta",
  responsable: "vera",
  proximaFecha: "2026-05-10",
  proximaHora: "15:30",
  importe: 9,
  requestId: randomUUID(),
  ...campos,
});

async function gestiones(campos: object = {}): Promise<GestionCartera[]> {
  const pagina = await llamar("consultarGestionesCartera", { clienteId: "CREDITO", ...campos });
  return (pagina as unknown as Pagina<"gestiones", GestionCartera>).gestiones;
}

async function escribirComo(quien: Person, id: string, data: { [campo: string]: string | boolean }) {
  const { loginDomain } = empresa.settings.page;
  const caller = await readCaller(empresa.store, { uid: quien.uid }, loginDomain);
  const batch = [{ type: "update" as const, collection: "crm_actividades", id, data }];
  await empresa.store.commit((tx) => applyDirectWrites({ caller, tx, loginDomain, batch }));
}

test("whoever follows up finds it in his calendar, and the office reads what came of it", async () => {
  const { id } = await llamar("guardarGestionCartera", unaGestion());
  const actividadId = actividadDeGestion(String(id));
  const actividad = await empresa.read("crm_actividades", actividadId);
  expect(actividad).toMatchObject({
    tipo: "COBRANZA",
    cliente_id: "CREDITO",
    owner_id: "vera",
    completada: false,
    horario: "15:30",
    titulo: "Llamada de cobranza: Tienda CREDITO",
    descripcion: "No contesta",
    createdById: "conta",
  });
  expect(aMilisegundos(actividad.fecha)).toBe(momentoEnBogota("2026-05-10", "15:30"));

  await escribirComo(empresa.admin, actividadId, { completada: true, resultado: "Paga mañana" });
  const [gestion] = await gestiones();
  expect(gestion).toMatchObject({ id, estado: "RESUELTO", version: 2, resultado: "Paga mañana", importe: 0 });
  const { movimientos } = await llamar("consultarHistorialCreditoCliente", {
    clienteId: "CREDITO",
    limite: 2,
  });
  expect(movimientos).toMatchObject([{ tipo: "GESTION_CRM" }, { tipo: "GESTION", motivo: "No contesta" }]);
  await expect(llamar("guardarGestionCartera", unaGestion({ id, version: 1 }))).rejects.toThrow(
    "La gestión cambió. Actualiza la lista.",
  );
});

test("an action that is asked for comes first, and no other in its place", async () => {
  const { id } = await llamar("guardarGestionCartera", unaGestion({ detalle: "La primera" }));
  await llamar("guardarGestionCartera", unaGestion({ detalle: "La última" }));
  const lista = await gestiones({ gestionId: id });
  expect(lista[0]?.id).toBe(id);
  expect(lista.filter((una) => una.id === id)).toHaveLength(1);
  await expect(gestiones({ gestionId: "borrada" })).rejects.toMatchObject({ code: "not-found" });
  expect(await gestiones({ pendientes: true })).toHaveLength(2);
});

test.each([
  [{ detalle: "Ay" }, "invalid-argument"],
  [{ proximaFecha: "2025-02-30" }, "invalid-argument"],
  [{ responsable: "nadie-así" }, "invalid-argument"],
  [{ tipo: "PROMESA", importe: 0 }, "invalid-argument"],
  [{ pedidoId: "de otro" }, "invalid-argument"],
  [{ clienteId: "NADIE" }, "not-found"],
])("%o is refused", async (campos, code) => {
  await expect(llamar("guardarGestionCartera", unaGestion(campos))).rejects.toMatchObject({ code });
});

test("somebody is reminded once of an invoice that is overdue by so many days", async () => {
  const pedidoId = await empresa.vender(10);
  const hoy = diaEnBogota(Date.now());
  const vencimiento = sumarDias(hoy, -7);
  await empresa.store.commit(async (tx) => tx.update("cartera_facturas", pedidoId, { vencimiento }));
  const guardar = (version: number, hora: string) =>
    llamar("guardarAutomatizacionCartera", {
      activa: true,
      dias: [7, 1],
      responsable: "vera",
      hora,
      version,
    });
  const tarea = () => empresa.store.get("crm_actividades", `cobranza_${pedidoId}_${vencimiento}_7`);

  await guardar(0, "09:00");
  // The answer was lost, and he pressed again; another hour is another person's wish.
  await guardar(0, "09:00");
  await expect(guardar(0, "10:00")).rejects.toThrow("Los recordatorios cambiaron.");
  await recordarCobros(empresa.store, momentoEnBogota(hoy, "08:59"));
  expect(await tarea()).toBeNull();
  await recordarCobros(empresa.store, momentoEnBogota(hoy, "09:00"));
  expect(await tarea()).toMatchObject({ tipo: "COBRANZA", owner_id: "vera", cliente_id: "CREDITO" });
  await empresa.store.commit(async (tx) =>
    tx.delete("crm_actividades", `cobranza_${pedidoId}_${vencimiento}_7`),
  );
  await recordarCobros(empresa.store, momentoEnBogota(hoy, "18:00"));
  expect(await tarea()).toBeNull();
});
