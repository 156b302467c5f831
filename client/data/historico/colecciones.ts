import type { FeedKey } from "#domain/feeds";

/** The lists that grow without end and are kept whole on the device for histories and figures. */
export const COLECCIONES_HISTORICAS = {
  visitas: "clientes_visitas",
  facturasCompra: "facturas_compra",
  comentarios: "clientes_comentarios",
} as const satisfies Partial<Record<FeedKey, string>>;

export type ClaveHistorica = keyof typeof COLECCIONES_HISTORICAS;
