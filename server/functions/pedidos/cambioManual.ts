/*
 * Checks the extra fields that may come with a manual change of state and turns them into a patch
 * for the order. An absent field leaves what is stored; a text or moment sent as null is emptied.
 */
import { z } from "zod";
import { Timestamp } from "#domain/documents";
import type { Pedido } from "#domain/pedidos/pedido";

/** Null empties a text. */
const texto = z
  .string()
  .nullable()
  .transform((valor) => valor ?? "")
  .optional();

/** What a manual change of state may set besides. Some names hold a dot: they mean the member of a record. */
export const camposSchema = z.object({
  comentarioCambioEstadoManual: texto,
  novedadObservacion: texto,
  novedadGestionada: z.boolean().optional(),
  novedadGestionadaAt: z.literal(true).nullable().optional(),
  manifiestoId: texto,
  "entregaInfo.status": texto,
  "entregaInfo.reprogramado": z.boolean().optional(),
});

export type CamposAdicionales = z.infer<typeof camposSchema>;

/**
 * manifiestoId is taken out and is not in the result: a caller that wants it must read it from
 * campos.
 */
export function camposDeEstado(pedido: Pedido, campos: CamposAdicionales, ahora: number): Partial<Pedido> {
  const {
    "entregaInfo.status": status,
    "entregaInfo.reprogramado": reprogramado,
    novedadGestionadaAt: gestionadaAt,
    manifiestoId: _aparte,
    ...directos
  } = campos;
  // Starts from the stored record, so that setting status alone keeps its other members.
  const entregaInfo = {
    ...pedido.entregaInfo,
    ...(status === undefined ? {} : { status }),
    ...(reprogramado === undefined ? {} : { reprogramado }),
  };
  // The sender can't choose the moment: true becomes ahora.
  return {
    ...directos,
    ...(Object.keys(entregaInfo).length > 0 ? { entregaInfo } : {}),
    ...(gestionadaAt === undefined
      ? {}
      : { novedadGestionadaAt: gestionadaAt ? Timestamp.fromMillis(ahora) : null }),
  };
}
