/*
 * Builds one delivery route from invoiced orders and answers a sentence about it. The oldest order
 * fixes the city, others of that city fill the route, and the eligible person with the fewest open
 * manifests takes it. Orders and people are read straight from the store, while the manifest
 * itself is made by a server function, called as a user who holds the permission for it. Having no
 * orders or nobody to drive ends in a refusal before that call.
 */
import { randomUUID } from "node:crypto";
import { puedeRecibir } from "#domain/identidad/encargos";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import { callFunction } from "../functions/dispatcher";
import { serverFunctions } from "../functions/index";
import { readCaller } from "../identity/readCaller";
import type { ProjectHost } from "../project";
import { Refusal } from "../refusal";
import { serverTime } from "../serverClock";
import { personalCon } from "../steps/notificar";
import { destinoDe } from "./ruta";

/**
 * Upper limit of orders in one route; a city with fewer gives a shorter route.
 */
const PARADAS = 8;

/** Gives the delivery person with the fewest open routes a new one; answers what to tell. */
export async function asignarRuta({ store, settings }: ProjectHost): Promise<string> {
  const pedidos = await pedidosLibres(store);
  const primero = pedidos[0];
  if (!primero) throw new Refusal("failed-precondition", "No hay pedidos facturados por despachar.");
  // The query's order survives the filter, so the oldest orders go first: of eleven in that city
  // eight leave now and three stay for a later route. Orders without a city match each other here.
  const suyos = pedidos.filter(({ ciudad }) => ciudad === primero.ciudad).slice(0, PARADAS);
  const entregador = await entregadorLibre(store);
  const caller = await readCaller(
    store,
    { uid: await cuentaCon(store, "entregas:crear_manifiesto") },
    settings.page.loginDomain,
  );
  const ruta = await callFunction(
    { store, settings, functions: serverFunctions },
    caller,
    "crearManifiestoSeguro",
    {
      requestId: randomUUID(),
      entregadorId: entregador.id,
      pedidosIds: suyos.map(({ id }) => id),
      fecha: diaEnBogota(serverTime()),
      ...destinoDe(primero.ciudad ?? "", suyos),
    },
  );
  // The function's result has no known shape, so it is narrowed before reading. Without a number
  // the message just shows a gap.
  const numero = typeof ruta === "object" && ruta && "numeroManifiesto" in ruta ? ruta.numeroManifiesto : "";
  return `Ruta ${numero} con ${suyos.length} pedidos para ${resolveUserDisplayName(entregador)}.`;
}

type Store = ProjectHost["store"];

async function pedidosLibres(store: Store): Promise<(Pedido & { id: string })[]> {
  const facturados = await store.query({
    collection: "pedidos",
    filters: [{ field: "estado", operator: "==", value: "FACTURADO" }],
    orderBy: { field: "createdAt", direction: "asc" },
  });
  return facturados.map(({ id, data }) => comoRegistro<Pedido>(id, data));
}

async function entregadorLibre(store: Store): Promise<Persona> {
  const abiertas = await store.query({
    collection: "manifiestos_entrega",
    filters: [{ field: "estado", operator: "in", value: ["ASIGNADO", "EN_CURSO"] }],
  });
  // Counts by scanning the manifests loaded above, so sorting needs no further queries.
  const rutas = ({ id }: Persona) => abiertas.filter(({ data }) => data.entregadorId === id).length;
  const usuarios = await store.query({ collection: "usuarios" });
  // Counts of 2, 0 and 1 put the second person first. The sort is stable: equal counts keep the
  // order of the query.
  const [libre] = usuarios
    .map(({ id, data }) => comoRegistro<Usuario>(id, data))
    .filter((persona) => puedeRecibir(persona, "RUTAS"))
    .sort((a, b) => rutas(a) - rutas(b));
  if (!libre) throw new Refusal("failed-precondition", "No hay entregadores activos.");
  return libre;
}

type Persona = Usuario & { id: string };

async function cuentaCon(store: Store, permiso: string): Promise<string> {
  const [alguien = ""] = await personalCon(store, [permiso]);
  // The login uid is kept apart from the user, under the same id; with nobody found the read is
  // skipped.
  const secreto = alguien ? await store.get("usuarios_secretos", alguien) : null;
  return aTexto(secreto?.authUid);
}
