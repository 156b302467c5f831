/*
 * Serves two lists for administrators: the movements of the registers and the progress of goals.
 * Movements are narrowed by the query itself and paged by `leerMovimientos`. Goals come from saved
 * progress, from the registers' current settings and from the challenges of offers, so they are
 * merged, filtered, sorted and paged in memory. `porPeriodo` decides both the order of that list
 * and where the next page resumes, so the cursor must hold every field it compares.
 */
import { z } from "zod";
import type { FilterOf } from "#domain/colecciones";
import type { FilaSeguimientoPos } from "#domain/punto-venta/objetivos";
import { compararTextos } from "#domain/texto";
import { type Dia, diaEnBogota, esDia, instanteEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { escribirCursor, leerCursor } from "../../steps/pagina";
import type { Call } from "../function";
import { definirAccion } from "./accion";
import { ADMINISTRAR, type CajaGuardada, leerCajas, leerRegistro } from "./caja";
import { leerMovimientos } from "./historial";
import { type AvanceGuardado, metasDeCaja, QUIEN_RETA } from "./metas";
import { leerOfertas } from "./ofertaGuardada";

const EN_PAGINA = 50;

const dia = z
  .string()
  .refine((valor) => valor === "" || esDia(valor), "Selecciona fechas válidas.")
  .default("");

const filtros = z.object({
  cajaId: z.string().default(""),
  desde: dia,
  hasta: dia,
  tipo: z.string().default(""),
  cajero: z.string().default(""),
  cursor: z.string().optional(),
});

const PERMISOS = [ADMINISTRAR, "pos:historial"];

export const consultarHistorial = definirAccion("CONSULTAR_HISTORIAL_ADMIN", {
  permisos: PERMISOS,
  solicitud: filtros,
  async ejecutar(call, { cajaId, desde, hasta, tipo, cajero, cursor }) {
    // The cashier of the request is matched against the movement's `usuarioId`; fields without a
    // value add no filter.
    const iguales = { cajaId, tipo, usuarioId: cajero };
    const filters: FilterOf<"pos_movimientos">[] = (["cajaId", "tipo", "usuarioId"] as const)
      .filter((field) => iguales[field] !== "")
      .map((field) => ({ field, operator: "==", value: iguales[field] }));
    if (desde) filters.push({ field: "fecha", operator: ">=", value: comienzo(desde) });
    // The last day is included whole: the bound is the start of the day after it, and is itself
    // excluded.
    if (hasta) filters.push({ field: "fecha", operator: "<", value: comienzo(sumarDias(hasta, 1)) });
    const [cajas, pagina] = await Promise.all([
      leerCajas(call),
      leerMovimientos(call, { filters, limit: EN_PAGINA, cursor }),
    ]);
    return { cajas: paraFiltrar(cajas), ...pagina };
  },
});

function comienzo(elDia: Dia): string {
  return instanteEnBogota(momentoEnBogota(elDia));
}

function paraFiltrar(cajas: readonly CajaGuardada[]) {
  return cajas.map(({ id, nombre, sede }) => ({ id, nombre, sede }));
}

interface Avance extends AvanceGuardado {
  id: string;
  /** The goal was changed or switched off since. */
  anterior: boolean;
}

/** The goals of registers, cashiers and clients in a range of days, today unless one is given. */
export const consultarSeguimiento = definirAccion("CONSULTAR_SEGUIMIENTO_ADMIN", {
  permisos: PERMISOS,
  solicitud: filtros.extend({ estado: z.string().default("") }),
  async ejecutar(call, { cajaId, desde, hasta, tipo, cajero, estado, cursor = "" }) {
    const hoy = diaEnBogota(call.now);
    // With only a first day the range runs until today; with only a last day it has no beginning.
    const rango = desde || hasta ? { desde, hasta: hasta || hoy } : { desde: hoy, hasta: hoy };
    const cajas = await leerCajas(call);
    const avances = [
      ...(await avancesDeCajas(call, cajas, rango, hoy)),
      ...(await avancesDeRetos(call, rango)),
    ];
    // Choosing a cashier leaves only goals of type CAJERO. The state is filtered after the rows
    // are made, because it is worked out there and not stored.
    const filas = avances
      .filter(
        (avance) =>
          (cajaId === "" || avance.cajasIds.includes(cajaId)) &&
          (tipo === "" || avance.tipo === tipo) &&
          (cajero === "" || (avance.tipo === "CAJERO" && avance.sujetoId === cajero)),
      )
      .map((avance) => filaDeSeguimiento(avance, hoy))
      .filter((fila) => estado === "" || fila.estado === estado)
      .sort(porPeriodo);
    const mostrada = leerCursor(cursor, filaMostrada);
    // Keeps what sorts strictly after the last row shown, which works even if that row is no
    // longer in the list.
    const quedan = mostrada ? filas.filter((fila) => porPeriodo(mostrada, fila) < 0) : filas;
    const objetivos = quedan.slice(0, EN_PAGINA);
    // A cursor is given only if something remains: 50 rows left end the list, 51 give a cursor at
    // the 50th.
    const ultima = quedan.length > EN_PAGINA ? objetivos.at(-1) : undefined;
    return {
      cajas: paraFiltrar(cajas),
      objetivos,
      siguiente: ultima ? cursorTrasFila(ultima) : null,
    };
  },
});

interface Rango {
  desde: Dia | "";
  hasta: Dia;
}

async function avancesDeCajas(
  call: Call,
  cajas: readonly CajaGuardada[],
  { desde, hasta }: Rango,
  hoy: Dia,
): Promise<Avance[]> {
  // The query bounds only the end of each goal; the start is compared with `hasta` at the end of
  // the function, and together they keep the goals that overlap the range.
  const guardados = await call.query({
    collection: "pos_metas_avance",
    filters: [
      { field: "tipo", operator: "==", value: "PUNTO" },
      { field: "fin", operator: ">=", value: desde },
    ],
  });
  const vigentes = new Map(
    cajas.flatMap((caja) =>
      metasDeCaja(caja, hoy).map((objetivo) => [objetivo.objetivoId, { objetivo, caja }]),
    ),
  );
  const avances = guardados.map(({ id, data }): Avance => {
    const avance = leerRegistro<AvanceGuardado>(id, data);
    // A goal that its register no longer has yields undefined here, which also differs from the
    // saved version and so marks it as earlier.
    return { ...avance, anterior: vigentes.get(avance.objetivoId)?.objetivo.version !== avance.version };
  });
  // A goal is followed from the day on which it is set, not from its first sale.
  const comenzados = new Set(avances.map(({ id }) => id));
  const sinVentas = [...vigentes.values()]
    .filter(({ objetivo }) => !comenzados.has(objetivo.id) && objetivo.fin >= desde)
    .map(({ objetivo, caja }) => ({
      ...objetivo,
      avance: 0,
      anterior: false,
      cajaNombre: caja.nombre,
      cajasIds: [caja.id],
    }));
  return [...avances, ...sinVentas].filter(({ inicio }) => inicio <= hasta);
}

/** Challenges run as long as their offer does, however its days have been moved. */
async function avancesDeRetos(call: Call, { desde, hasta }: Rango): Promise<Avance[]> {
  // An offer without a last day is treated as reaching the end of the range.
  const ofertas = (await leerOfertas(call)).filter(
    ({ fecha_inicio: inicio = "", fecha_fin: fin = "" }) => inicio <= hasta && (fin || hasta) >= desde,
  );
  const porReto = ofertas.flatMap((oferta) =>
    Object.values(QUIEN_RETA).map(async (quien) => {
      const avances = await call.query({
        collection: "pos_metas_avance",
        filters: [{ field: "objetivoId", operator: "==", value: `oferta:${oferta.id}:${quien}` }],
      });
      // A challenge that is switched off gives null, which equals no saved version number, so all
      // its progress counts as earlier. An active one without a recorded version counts as 0.
      const vigente = oferta.retos?.[quien].activo ? (oferta.versionesRetos?.[quien] ?? 0) : null;
      return avances.map(({ id, data }): Avance => {
        const avance = leerRegistro<AvanceGuardado>(id, data);
        // The offer's present days replace the saved ones, which serve only where the offer has
        // none.
        const { fecha_inicio: inicio = avance.inicio, fecha_fin: fin = avance.fin } = oferta;
        return { ...avance, inicio, fin, anterior: avance.version !== vigente };
      });
    }),
  );
  return (await Promise.all(porReto)).flat();
}

function filaDeSeguimiento(
  { anterior, avance, meta, fin, ...objetivo }: Avance,
  hoy: Dia,
): FilaSeguimientoPos {
  const { id, cajaNombre, nombre, tipo, sujetoNombre, inicio, metrica } = objetivo;
  // The order matters: an outdated goal is never shown as met, and a met one stays met after its
  // end. A goal that ends today is still running.
  const estado = anterior
    ? "ANTERIOR"
    : avance >= meta
      ? "CUMPLIDA"
      : fin !== "" && fin < hoy
        ? "NO_CUMPLIDA"
        : "EN_CURSO";
  // Rounding removes the noise of fractions: 0.7 of 1 leaves 0.3. With 1 of 3, 2 are missing and
  // the percentage is 33.33; with 12 of 10 nothing is missing and it shows 120.
  return {
    id,
    cajaNombre,
    nombre,
    tipo,
    sujetoNombre,
    inicio,
    fin: fin || hoy,
    metrica,
    meta,
    avance,
    estado,
    falta: Math.round(Math.max(0, meta - avance) * 1000) / 1000,
    porcentaje: meta > 0 ? Math.round((avance / meta) * 10_000) / 100 : 0,
  };
}

/** What the list is ordered by: the last row of a page may have left the list when the next page is asked for. */
const filaMostrada = z.object({ inicio: z.string(), cajaNombre: z.string(), id: z.string() });

type LugarDeFila = z.infer<typeof filaMostrada>;

function cursorTrasFila({ inicio, cajaNombre, id }: LugarDeFila): string {
  return escribirCursor({ inicio, cajaNombre, id });
}

/**
 * Latest start first, then by register name, then by id so that ties keep a fixed order. A row
 * compared with itself gives 1, not a negative number, so the page after it doesn't repeat it.
 */
function porPeriodo(a: LugarDeFila, b: LugarDeFila): number {
  if (a.inicio !== b.inicio) return a.inicio < b.inicio ? 1 : -1;
  return compararTextos(a.cajaNombre, b.cajaNombre) || (a.id < b.id ? -1 : 1);
}
