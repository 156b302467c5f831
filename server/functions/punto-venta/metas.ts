/*
 * Finds the goals that a sale counts for, those of its register and the challenges of its offers,
 * and adds its share to the stored progress of each. A goal's id is composed of what it is about
 * and its version, so sales for the same goal meet in one record, and a new version starts
 * another. The shares are returned for the sale to keep, since its return subtracts the same
 * amounts.
 */
import { aNumero, redondearUnidades } from "#domain/numero";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { type AvanceGuardado, avanceDeLineas, periodoDeMeta } from "#domain/punto-venta/avance";
import { NOMBRES_META, PERIODOS_META } from "#domain/punto-venta/metas";
import type { PagoPuntoVenta } from "#domain/punto-venta/turno";
import type { Dia } from "#domain/tiempo";
import { idCompuesto } from "../../steps/idCompuesto";
import type { Call } from "../function";
import type { CajaGuardada } from "./caja";
import type { OfertaGuardada } from "./ofertaGuardada";

export type { AvanceGuardado };

/**
 * A goal without what only its stored progress can tell: how far it has come, and at which
 * registers.
 */
export type ObjetivoVigente = Omit<AvanceGuardado, "avance" | "cajasIds" | "cajaNombre"> & { id: string };

/** The goals of a register that are counting on a day. */
export function metasDeCaja(caja: CajaGuardada, hoy: Dia): ObjetivoVigente[] {
  // The first day of the period is part of the id, so a new period starts its own record without
  // anything having to be reset.
  return PERIODOS_META.filter((periodo) => caja.configuracion.metas[periodo].activo).map((periodo) => {
    const { metrica, meta } = caja.configuracion.metas[periodo];
    const { inicio, fin } = periodoDeMeta(periodo, hoy);
    const objetivoId = `caja:${caja.id}:${periodo}`;
    const version = caja.versionesMetas?.[periodo] ?? 0;
    return {
      id: idCompuesto(objetivoId, String(version), inicio),
      objetivoId,
      version,
      tipo: "PUNTO",
      sujetoId: caja.id,
      sujetoNombre: caja.nombre,
      nombre: NOMBRES_META[periodo],
      inicio,
      fin,
      metrica,
      meta,
    };
  });
}

/**
 * Leads from the type kept with a goal to the key under which an offer has that challenge.
 */
export const QUIEN_RETA = { CAJERO: "cajero", CLIENTE: "cliente" } as const;

/** The challenge of an offer for one cashier or client; null while it is off. */
export function retoDeOferta(
  oferta: OfertaGuardada,
  tipo: keyof typeof QUIEN_RETA,
  sujeto: { id: string; nombre: string },
): ObjetivoVigente | null {
  const quien = QUIEN_RETA[tipo];
  const reto = oferta.retos?.[quien];
  if (!reto?.activo) return null;
  const objetivoId = `oferta:${oferta.id}:${quien}`;
  const version = oferta.versionesRetos?.[quien] ?? 0;
  // The subject is part of the id: two cashiers who sell with the same offer each advance a record
  // of their own.
  return {
    // Its days may be moved without beginning anew.
    id: idCompuesto(objetivoId, String(version), sujeto.id),
    objetivoId,
    version,
    tipo,
    sujetoId: sujeto.id,
    sujetoNombre: sujeto.nombre,
    nombre: oferta.nombre ?? "",
    inicio: oferta.fecha_inicio ?? "",
    fin: oferta.fecha_fin ?? "",
    metrica: reto.metrica,
    meta: reto.meta,
  };
}

/** Where the lines stand that an offer has sold: those that it priced, and the goods that had to be bought for a gift. */
function lineasDeOferta(items: readonly LineaPedido[], { id, clase, parametros }: OfertaGuardada): number[] {
  // Without a sku in the offer this stays undefined, and the check below keeps it from matching
  // lines that have no sku either.
  const comprado = clase === "BONIFICACION" ? parametros?.sku : undefined;
  // Positions are given, not lines: if the first and third of three lines match, the answer is [0,
  // 2].
  return items.flatMap((linea, posicion) => {
    const suya = linea.oferta_aplicada_id === id || (comprado !== undefined && linea.sku === comprado);
    return suya ? [posicion] : [];
  });
}

interface VentaHecha {
  caja: CajaGuardada;
  items: readonly LineaPedido[];
  ofertas: readonly OfertaGuardada[];
  /** Null for a sale over the counter. */
  cliente: { id: string; nombre: string } | null;
  hoy: Dia;
}

/** Advances the goals that a sale counts for; answers what its return has to take back. */
export async function avanzarMetas(
  call: Call,
  { caja, items, ofertas, cliente, hoy }: VentaHecha,
): Promise<NonNullable<PagoPuntoVenta["avances"]>> {
  const cajero = { id: call.actor.userId, nombre: call.actor.nombre };
  // No list of lines means that the whole sale counts. An empty list is something else: none of it
  // does.
  const deCaja = metasDeCaja(caja, hoy).map((objetivo) => ({ objetivo, lineas: undefined }));
  // A sale over the counter has no client, so only the cashier's challenge can come of each offer.
  const deOfertas = ofertas.flatMap((oferta) =>
    [retoDeOferta(oferta, "CAJERO", cajero), cliente && retoDeOferta(oferta, "CLIENTE", cliente)].flatMap(
      (objetivo) => (objetivo ? [{ objetivo, lineas: lineasDeOferta(items, oferta) }] : []),
    ),
  );
  const aportes = [...deCaja, ...deOfertas].map(({ objetivo, lineas }) => ({
    objetivo,
    lineas,
    avance: avanceDeLineas(items.filter((_, i) => !lineas || lineas.includes(i)))[objetivo.metrica],
  }));
  // All progress is read before the loop writes any, so a goal should come up once in a sale: two
  // shares with the same id would both start from the same earlier value.
  const guardados = await call.getMany(
    "pos_metas_avance",
    aportes.map(({ objetivo }) => objetivo.id),
  );
  for (const { objetivo, avance } of aportes) {
    const { id, ...campos } = objetivo;
    const antes = guardados.get(id);
    const cajasIds = antes?.cajasIds ?? [];
    // Name, days and target are written anew with each sale and follow the latest settings. The
    // register's name stays that of the first one to add to the goal, while the list of ids
    // gathers each register once.
    call.set("pos_metas_avance", id, {
      ...campos,
      cajaNombre: antes?.cajaNombre ?? caja.nombre,
      cajasIds: [...new Set([...cajasIds, caja.id])],
      avance: redondearUnidades(aNumero(antes?.avance) + avance),
    });
  }
  // Register goals carry no list of lines here either, which again stands for the whole sale.
  return aportes.map(({ objetivo: { id, metrica }, avance, lineas }) => ({
    id,
    avance,
    metrica,
    ...(lineas && { lineas }),
  }));
}
