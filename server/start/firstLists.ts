import type { WriteFields } from "#domain/documents";

/** Ids come from the position: "mv-1", "mv-2" … */
export const opciones = (prefijo: string, nombres: readonly string[]) =>
  nombres.map((nombre, i) => ({ id: `${prefijo}-${i + 1}`, nombre }));

export const MOTIVOS_NO_VENTA = ["Tiene inventario", "Sin dinero", "Cerrado", "Compró a la competencia"];
export const MOTIVOS_VISITA = [
  "Surtir exhibición",
  "Revisar fechas de vencimiento",
  "Montar oferta",
  "Capacitar",
];

/**
 * The lists without which nobody could fill in a form, by document of `configuracion`. New clients get the segment, the
 * price list and the form of payment named here unless somebody chooses others.
 */
export const FIRST_LISTS: Readonly<Record<string, WriteFields>> = {
  maestroRutas: { items: [{ id: "ruta-1", nombre: "Principal" }] },
  listasPrecios: { items: [{ id: "PRECIO_BASE", nombre: "Precio base", activa: true }] },
  maestroSegmentos: { items: [{ id: "seg-1", nombre: "MINORISTA" }] },
  maestroFormasPago: { items: [{ id: "fp-1", nombre: "Contado" }] },
  // No "Caja": a packaging counts nothing, and one unit of it would be read as a box at the price of a bottle.
  maestroEmpaques: {
    items: [
      { id: "emp-1", nombre: "Unidad", incrementoPrecioPorcentaje: 0 },
      { id: "emp-3", nombre: "Obsequio", incrementoPrecioPorcentaje: 0 },
    ],
  },
  maestroPedidosStatuses: {
    items: [
      { id: "est-1", nombre: "PENDIENTE", action: "NONE" },
      { id: "est-2", nombre: "REVISIÓN", action: "NONE" },
      { id: "est-3", nombre: "EN ESPERA", action: "NONE" },
      { id: "est-4", nombre: "FACTURADO", action: "SUBTRACT" },
      { id: "est-5", nombre: "EN RUTA", action: "SUBTRACT" },
      { id: "est-6", nombre: "ENVIADO", action: "SUBTRACT" },
      { id: "est-7", nombre: "EN TRÁNSITO", action: "SUBTRACT" },
      { id: "est-8", nombre: "ENTREGADO", action: "SUBTRACT" },
      { id: "est-9", nombre: "ANULADO", action: "ADD" },
      { id: "est-10", nombre: "DEVOLUCIÓN", action: "NONE" },
    ],
  },
  maestroMotivosVisita: { items: opciones("mv", MOTIVOS_VISITA) },
  maestroMotivosNoVenta: { items: opciones("nv", MOTIVOS_NO_VENTA) },
  maestroNumeraciones: { numeraciones: [{ id: "num-1", prefijo: "FV", siguienteNum: 1, activa: true }] },
};
