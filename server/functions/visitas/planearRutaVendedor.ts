/*
 * Writes one list of clients as a seller's route on each of the days asked for. Seller and clients
 * are checked once, then every day is compared with the route stored for it in rutas or
 * rutas_optimizadas. The version the caller saw must match the stored one, or the whole request is
 * refused and no day is changed. Depending on the list and on what is stored, a day's route is
 * deleted, updated in its own collection, or created in rutas.
 */
import { z } from "zod";
import { type Cliente, nombreALaVista, seLeVende } from "#domain/clientes/cliente";
import type { FilterOf } from "#domain/colecciones";
import { type Fields, versionOf } from "#domain/documents";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { moduloDeRol } from "#domain/permisos/categoriaRol";
import { comoRegistro } from "#domain/registro";
import {
  cambiarClientes,
  entradasDePlan,
  idDePlan,
  MAX_CLIENTES_PLAN,
  rutaPlaneada,
  senasDeVendedor,
  type TipoDePlan,
} from "#domain/rutas/planVendedor";
import type { RutaVendedor } from "#domain/rutas/rutaDelDia";
import type { RutaConId } from "#domain/rutas/rutaVendedor";
import { DIA_LEJANO, type Dia, diaEnBogota, diaEscrito, esDia, esDiaLejano, sumarDias } from "#domain/tiempo";
import { findOwnRequests } from "../../documents/rememberedRequests";
import { Refusal } from "../../refusal";
import { type Call, defineFunction } from "../function";

const REVISA = "Revisa el vendedor, el día y los clientes de la ruta.";
/**
 * Each day costs four queries, two collections by two date fields, so a full request makes 31 × 4
 * = 124 of them.
 */
const MAX_DIAS = 31;

/** Plans whom a seller visits. A day that has a route is changed where that is stored: his phone shows one a day. */
export const planearRutaVendedor = defineFunction({
  name: "planearRutaVendedor",
  permission: ["visitas:crear"],
  permissionMessage: "No tienes permiso para planear rutas.",
  payload: z.object({
    requestId: z.string(),
    vendedorId: z.string(REVISA),
    tipo: z.enum(["NORMAL", "REPASO"], REVISA),
    dias: z
      .array(z.object({ dia: z.string().refine(esDia, REVISA), version: z.number() }), REVISA)
      .max(MAX_DIAS),
    clientes: z
      .array(z.string(), REVISA)
      .max(MAX_CLIENTES_PLAN, `Una ruta lleva máximo ${MAX_CLIENTES_PLAN} clientes.`)
      .refine((ids) => new Set(ids).size === ids.length, REVISA),
    anteriores: z.array(z.string()).default([]),
  }),
  needs: ({ clientes }) => [{ collection: "clientes", ids: clientes }],
  async run(call, { vendedorId, tipo, dias, clientes, anteriores }) {
    const vendedor = await leerVendedor(call, vendedorId);
    // An empty list of clients is valid and gives no entries, which below means that the days are
    // to be freed.
    const entradas = entradasDePlan(await leerClientes(call, clientes));
    // What the same form has stored before, while no answer came, was changed by nobody else.
    const suyas = { funcion: "planearRutaVendedor", actorId: call.actor.userId };
    // A retry still carries the version from before the lost answer. The versions its earlier
    // requests left behind are accepted as well.
    const propias = (await findOwnRequests(call, suyas, anteriores)).map(versionOf);
    for (const { dia, version } of dias) {
      exigirDiaPlaneable(dia, diaEnBogota(call.now));
      const actual = await rutaGuardada(call, vendedor, { dia, tipo });
      // A free day counts as version 0. With a route at version 5, sending 5 passes, 0 is told
      // that the day has a route, and 4 that somebody changed it. A route deleted since it was
      // opened is refused too, as 5 doesn't match 0.
      if (![version, ...propias].includes(actual?.version ?? 0)) {
        throw new Refusal(
          "failed-precondition",
          version === 0
            ? `El ${diaEscrito(dia)} ya tiene ruta. Ábrela para cambiarla.`
            : `Otra persona cambió la ruta del ${diaEscrito(dia)}. Ábrela de nuevo.`,
        );
      }
      // The order of the branches matters: an existing route with no entries must be deleted
      // before the update is considered. A free day with no entries writes nothing.
      if (actual && entradas.length === 0) call.delete(actual.coleccion, actual.ruta.id);
      else if (actual) call.update(actual.coleccion, actual.ruta.id, cambiarClientes(actual.ruta, entradas));
      else if (entradas.length > 0) {
        // The id follows from seller, day and type, so planning the same three again lands on the
        // same document.
        call.set("rutas", idDePlan(vendedorId, dia, tipo), {
          fecha: dia,
          fecha_vigencia: dia,
          tipo_ruta: tipo,
          activa: true,
          vendedor_id: vendedorId,
          vendedor_asignado: resolveUserDisplayName(vendedor),
          clientes_ordenados: entradas,
        });
      }
    }
    return { updatedAtMs: call.moment, repetido: false };
  },
});

async function leerVendedor(call: Call, id: string): Promise<Usuario & { id: string }> {
  const guardado = id ? await call.get("usuarios", id) : null;
  const usuario = guardado && comoRegistro<Usuario>(id, guardado);
  // Only an explicit false makes a user inactive; a record without the field passes.
  if (!usuario || usuario.activo === false || moduloDeRol(usuario.roleId) !== "vendedor") {
    throw new Refusal("failed-precondition", "Selecciona un vendedor activo.");
  }
  return usuario;
}

async function leerClientes(call: Call, ids: readonly string[]): Promise<(Cliente & { id: string })[]> {
  const guardados = await call.getMany("clientes", ids);
  // Going through ids and not through the map keeps the caller's order, which becomes the order of
  // the visits.
  return ids.map((id) => {
    const guardado = guardados.get(id);
    const cliente = guardado && comoRegistro<Cliente>(id, guardado);
    if (!cliente || !seLeVende(cliente)) {
      // For a client who is no longer stored the message falls back on the id, as in "A X ya no se
      // le vende".
      const nombre = nombreALaVista(cliente ?? {}, id);
      throw new Refusal("failed-precondition", `A ${nombre} ya no se le vende. Quítalo de la ruta.`);
    }
    return cliente;
  });
}

function exigirDiaPlaneable(dia: Dia, hoy: Dia): void {
  // Days are written like 2026-03-05, so comparing them as text compares them in time.
  if (dia < hoy) throw new Refusal("invalid-argument", "Una ruta se planea para hoy o para después.");
  if (esDiaLejano(dia, hoy)) throw new Refusal("invalid-argument", DIA_LEJANO);
}

/**
 * A route together with the collection it must be written back to and the version a caller has to
 * know.
 */
interface Guardada {
  coleccion: "rutas" | "rutas_optimizadas";
  ruta: RutaConId;
  version: number;
}

async function rutaGuardada(
  call: Call,
  vendedor: Usuario & { id: string },
  cual: { dia: Dia; tipo: TipoDePlan },
): Promise<Guardada | null> {
  const [optimizadas, manuales] = [
    await rutasDe(call, "rutas_optimizadas", cual.dia),
    await rutasDe(call, "rutas", cual.dia),
  ];
  const leer = (rutas: ReadonlyMap<string, Fields>) =>
    [...rutas].map(([id, data]) => comoRegistro<RutaVendedor>(id, data));
  const senas = senasDeVendedor(vendedor.id, vendedor);
  // Both collections are handed over together, since the day's route may be in either, and
  // rutaPlaneada picks the one that counts for this seller and type.
  const ruta = rutaPlaneada({ optimizadas: leer(optimizadas), manuales: leer(manuales) }, senas, cual);
  if (!ruta) return null;
  const optimizada = ruta._routeSource === "optimized";
  // The version is taken from the document as it was read, not from the converted route.
  const guardada = (optimizada ? optimizadas : manuales).get(ruta.id) ?? {};
  return { coleccion: optimizada ? "rutas_optimizadas" : "rutas", ruta, version: versionOf(guardada) };
}

/** Older routes have their day in one of two fields. */
async function rutasDe(
  call: Call,
  collection: Guardada["coleccion"],
  dia: Dia,
): Promise<ReadonlyMap<string, Fields>> {
  // Keyed by id, so a route that has the day in both fields is kept once.
  const halladas = new Map<string, Fields>();
  // For 2026-03-05 the range runs from that text up to, but not including, 2026-03-06, so
  // "2026-03-05T05:00" is found too.
  for (const field of ["fecha_vigencia", "fecha"] as const) {
    // Some with an hour.
    const filters: FilterOf<typeof collection>[] = [
      { field, operator: ">=", value: dia },
      { field, operator: "<", value: sumarDias(dia, 1) },
    ];
    for (const { id, data } of await call.query({ collection, filters })) halladas.set(id, data);
  }
  return halladas;
}
