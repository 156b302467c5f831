/*
 * Takes work from people who have it in hand and checks who is told, and when that message goes
 * away again. A table of kinds of work is crossed with the ways to lose each kind. Every case runs
 * the same path: lose it, be refused new visits and routes, have a colleague told once, get it
 * back, have the message withdrawn. One test company serves these cases and the two tests after
 * them; the last test opens a store of its own.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { WriteFields } from "#domain/documents";
import type { Encargo } from "#domain/identidad/encargos";
import { diaEnBogota } from "#domain/tiempo";
import { keepingPeopleInStep } from "../identity/alignedStore";
import { ensureEncargos } from "../start/peopleFromBefore";
import { openDistribuidora } from "../testing/distribuidora";
import { forThisFile } from "../testing/forThisFile";
import { porLeer } from "../testing/porLeer";
import type { Person } from "../testing/testCompany";
import { openTestStore } from "../testing/testDatabase";

const empresa = await forThisFile(openDistribuidora);
/** Sets up the tills, and may close none. */
const nunca = await empresa.addPerson({ permissions: ["clientes:ver", "pos:administrar"] });

/**
 * One row of the table: rol is written with derecho as its single permission, and lee is the exact
 * message that a colleague with the permissions in sigue must get.
 */
interface Trabajo {
  encargo: Encargo;
  rol: string;
  derecho: string;
  /** What she has in hand, by collection and id. */
  tiene: readonly (readonly [collection: string, id: string, data: WriteFields])[];
  /** Whoever holds this can go on with it. */
  sigue: readonly string[];
  lee: string;
}

/**
 * Routes are looked up by entregadorId and shifts by usuarioId, so the same fields can be spread
 * into whatever she has in hand.
 */
const suyo = { usuarioId: "paola", entregadorId: "paola", owner_id: "paola" };
const visita = { ...suyo, visitaId: "v", completada: false };

/**
 * The visits show what counts as open: v1 and v2 do, the cancelled v3 doesn't, so the message says
 * 2 and not 3.
 */
const TRABAJOS: readonly Trabajo[] = [
  {
    encargo: "VISITAS",
    rol: "mercaderista_3",
    derecho: "visitas:ver",
    tiene: [
      ["crm_actividades", "v1", visita],
      ["crm_actividades", "v2", { ...visita, visitaId: "v2" }],
      ["crm_actividades", "v3", { ...visita, visitaId: "v3", estado_visita: "Cancelada" }],
    ],
    sigue: ["visitas:editar"],
    lee: "Paola ya no hace visitas y tiene 2 por hacer. Asígnalas a otra persona.",
  },
  {
    encargo: "RUTAS",
    rol: "entregador_3",
    derecho: "entregas:registrar",
    tiene: [["manifiestos_entrega", "m1", { ...suyo, estado: "EN_CURSO", numeroManifiesto: "MAN-7" }]],
    sigue: ["entregas:asignar"],
    lee: "Paola ya no entrega y tiene la ruta MAN-7 sin terminar. Dásela a otra persona o ciérrala.",
  },
  {
    encargo: "TURNOS",
    rol: "cajero_3",
    derecho: "pos:cerrar",
    tiene: [["pos_sesiones", "t1", { ...suyo, estado: "ABIERTA", cajaId: "k1", cajaNombre: "Caja 1" }]],
    sigue: ["pos:administrar", "pos:cerrar"],
    lee: "Paola ya no atiende y dejó abierto su turno en Caja 1. Cuenta el efectivo y ciérralo.",
  },
  {
    encargo: "ACTIVIDADES",
    rol: "asistente_3",
    derecho: "pedidos:ver",
    tiene: [["crm_actividades", "a1", { ...suyo, titulo: "Llamar a Lucho", completada: false }]],
    sigue: ["crm:ver"],
    lee: "Paola ya no está y deja 1 actividad por hacer.",
  },
];

type Cambio = readonly [collection: string, id: string, data: { [campo: string]: WriteFields[string] }];

/** Each way to lose a kind of work, and to get it back. */
function perdidas({ encargo, rol, derecho }: Trabajo): [como: string, quita: Cambio, devuelve: Cambio][] {
  // Both directions change the same fields, so devuelve undoes quita. The cases of a kind share
  // one setup and each needs her able to do the work when it starts.
  const persona = (data: Cambio[2]): Cambio => ["usuarios", "paola", data];
  const apagada: ReturnType<typeof perdidas>[number] = [
    "switched off",
    persona({ activo: false }),
    persona({ activo: true }),
  ];
  // Activities are lost here just by being switched off, as their message says that she is gone
  // altogether.
  if (encargo === "ACTIVIDADES") return [apagada];
  return [
    apagada,
    ["with another role", persona({ roleId: "consulta" }), persona({ roleId: rol })],
    [
      "in a role that loses the right",
      ["roles", rol, { permissions: ["clientes:ver"] }],
      ["roles", rol, { permissions: [derecho] }],
    ],
    ...(encargo === "TURNOS"
      ? ([
          [
            "without access to the tills",
            persona({ accesoPos: { activo: false } }),
            persona({ accesoPos: { activo: true } }),
          ],
        ] satisfies ReturnType<typeof perdidas>)
      : []),
  ];
}

/**
 * Keeps the texts alone, so that one toEqual checks both what somebody is told and how often.
 */
const loQueLee = async ({ userId }: Person) =>
  (await porLeer(empresa.store, { userId })).map(({ mensaje }) => mensaje);

const encargos = async () => (await empresa.read("usuarios", "paola")).encargos;

/**
 * The administrator writes it, so a refusal is about paola and not about the rights of the writer.
 * The new id makes each try a new visit.
 */
const darVisita = () =>
  empresa.writeAs(empresa.admin, {
    type: "merge",
    collection: "clientes_visitas",
    id: randomUUID(),
    data: { clienteCodigo: "C1", mercaderistaId: "paola", fecha: "2026-03-05", hora: "08:00" },
  });
const darRuta = () =>
  empresa.call(empresa.admin, "crearManifiestoSeguro", {
    requestId: randomUUID(),
    entregadorId: "paola",
    pedidosIds: ["p"],
    fecha: diaEnBogota(Date.now()),
    tipoDespacho: "URBANO",
    zona: "Centro",
  });

describe.each(TRABAJOS)("$encargo", (trabajo) => {
  const { encargo, rol, derecho, tiene, sigue, lee } = trabajo;
  let relevo: Person;
  beforeAll(async () => {
    // Somebody new for each kind starts without messages from the kinds before.
    relevo = await empresa.addPerson({ permissions: sigue });
    await empresa.write("roles", rol, { nombre: rol, permissions: [derecho] });
    await empresa.write("usuarios", "paola", { displayName: "Paola", roleId: rol, activo: true });
    for (const [collection, id, data] of tiene) await empresa.write(collection, id, data);
  });
  // Visits and activities share crm_actividades and belong to the same paola, so what stayed
  // behind would be counted in the next kind.
  afterAll(async () => {
    await empresa.store.commit(async (tx) => {
      for (const [collection, id] of tiene) tx.delete(collection, id);
    });
  });

  test.each(perdidas(trabajo))(
    "passes to who can go on with it when its person is %s",
    async (_como, quita, devuelve) => {
      const escribir = ([collection, id, data]: Cambio) =>
        empresa.store.commit(async (tx) => tx.update(collection, id, data));
      // Without this the check after the loss would also pass for somebody who never had the work.
      expect(await encargos()).toContain(encargo);
      await escribir(quita);
      expect(await encargos()).not.toContain(encargo);
      await expect(darVisita()).rejects.toThrow("no puede hacer visitas");
      // Matches part of the refusal that nombreDeEntregador throws when puedeRecibir says no.
      await expect(darRuta()).rejects.toThrow("no puede llevar rutas");
      expect(await loQueLee(relevo)).toEqual([lee]);
      // Another change of her profile tells nobody again.
      await escribir(["usuarios", "paola", { salesQuota: 1 }]);
      // The quota leaves her encargos equal, so anotarEncargosDe stops before it reports a change.
      expect(await loQueLee(relevo)).toEqual([lee]);
      // pos:administrar alone isn't enough for a shift: quienesCierranTurnos also wants somebody
      // who can receive TURNOS.
      expect(await loQueLee(nunca)).toEqual([]);
      await escribir(devuelve);
      expect(await encargos()).toContain(encargo);
      // Exactly the empty list: the message is withdrawn, and no other takes its place.
      expect(await loQueLee(relevo)).toEqual([]);
    },
  );
});

test("who loses a right together with a colleague isn't asked to go on for him", async () => {
  const releva = await empresa.addPerson({ permissions: ["pos:administrar", "pos:cerrar"] });
  await empresa.write("roles", "cajero_jefe", { permissions: ["pos:administrar", "pos:cerrar"] });
  for (const id of ["jefe1", "jefe2"]) await empresa.write("usuarios", id, { roleId: "cajero_jefe" });
  await empresa.write("pos_sesiones", "t2", { usuarioId: "jefe1", estado: "ABIERTA", cajaId: "k2" });
  // One write of the role takes pos:cerrar from both. If jefe1 were handled to the end first,
  // jefe2 would still be noted as able to close shifts and be told. anotarEncargos therefore notes
  // everybody before it tells anybody.
  await empresa.store.commit(async (tx) =>
    tx.update("roles", "cajero_jefe", { permissions: ["pos:administrar"] }),
  );
  expect(await loQueLee(releva)).toHaveLength(1);
  expect(await porLeer(empresa.store, { userId: "jefe2" })).toEqual([]);
});

test("nobody looks for who makes somebody's visits once others have them all", async () => {
  const planea = await empresa.addPerson({ permissions: ["visitas:editar", "visitas:crear"] });
  const visitas = ["w1", "w2"];
  // Moves the visit and its activity in one write, so both name the same person.
  const mover = (id: string, mercaderistaId: string) =>
    empresa.writeAs(
      planea,
      {
        type: "merge",
        collection: "clientes_visitas",
        id,
        data: {
          clienteCodigo: "C1",
          mercaderistaId,
          estado: "Pendiente",
          fecha: "2026-03-05",
          hora: "08:00",
        },
      },
      {
        type: "merge",
        collection: "crm_actividades",
        id: `a-${id}`,
        data: { visitaId: id, owner_id: mercaderistaId, completada: false },
      },
    );
  for (const id of visitas) await mover(id, "mia");
  await empresa.store.commit(async (tx) => tx.update("usuarios", "mia", { activo: false }));
  const aviso = "mia ya no hace visitas y tiene 2 por hacer. Asígnalas a otra persona.";
  expect(await loQueLee(planea)).toEqual([aviso]);
  await mover("w1", "mera");
  // One message stands for all her visits. With w1 gone and w2 left it stays, still saying 2, and
  // goes only with the last one.
  expect(await loQueLee(planea)).toEqual([aviso]);
  await mover("w2", "mera");
  expect(await loQueLee(planea)).toEqual([]);
});

test("who was there before profiles said what they can be given is noted, and nobody is told", async () => {
  // This store is opened bare and wrapped only for ensureEncargos, so the profiles are created
  // without encargos, like old ones.
  const { store, stop } = await openTestStore();
  await store.commit(async (tx) => {
    tx.create("roles", "asistente", { permissions: ["entregas:asignar"] });
    tx.create("usuarios", "ana", { roleId: "asistente" });
    tx.create("usuarios", "ido", { roleId: "entregador", activo: false });
    tx.create("manifiestos_entrega", "m", { entregadorId: "ido", estado: "EN_CURSO" });
  });
  await ensureEncargos(keepingPeopleInStep(store, "usuarios.talvo.local"));
  const notados = await store.getMany("usuarios", ["ana", "ido"]);
  // ido is switched off and can be given nothing, which is noted as an empty list rather than left
  // out.
  expect([...notados.values()].map(({ encargos }) => encargos)).toEqual([["ACTIVIDADES"], []]);
  // His route is still open, yet a profile without earlier encargos gives nothing to compare with,
  // so no loss is reported.
  expect(await store.count("crm_notificaciones")).toBe(0);
  await stop();
});
