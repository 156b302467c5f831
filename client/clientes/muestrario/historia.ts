/*
 * Supplies people, comments, visits and orders for the sample screens. Comments and visits are
 * fixed and belong to one client, tied to him by code. The orders are drawn with a seeded
 * generator but dated back from today, so their products stay the same while their dates move on
 * with the calendar.
 */
import { azarCon } from "#domain/azar";
import type { ClienteConId, PedidoKardex } from "#domain/clientes/kardex/indice";
import { diaEnBogota, sumarDias } from "#domain/tiempo";

/** What happened with the second sample client. */

export const PERSONAS = [
  { id: "u-ana", username: "Ana Lucía Rondón" },
  { id: "u-eva", username: "Eva Sanabria" },
  { id: "u-luis", username: "Luis Ospina" },
];

/**
 * Spread into each comment and visit below; the code must be one that clientesDeMuestra gives out.
 */
const DE_LA_TIENDA = { clienteCodigo: "C0002", clienteNombre: "Tienda La Economía" };

/**
 * Newest first, and of different shapes: some name their author, some have just usuarioId, to be
 * looked up in PERSONAS, and the one by Sistema has no id. The delivery comment packs state,
 * reason and remark into one text with bars between them.
 */
export const COMENTARIOS = [
  {
    ...DE_LA_TIENDA,
    id: "cmt-1",
    fecha: "2026-03-09T20:14:00Z",
    usuario: "Eva Sanabria",
    usuarioId: "u-eva",
    comentario:
      "Don José pide que el pedido llegue antes de las 10 a. m.: después atiende solo y no puede recibir. Prefiere pagar por transferencia.",
  },
  {
    ...DE_LA_TIENDA,
    id: "cmt-2",
    fecha: "2026-03-05T15:40:00Z",
    usuarioId: "u-luis",
    origen: "ENTREGA",
    pedidoId: "p-1",
    facturaNum: "FV-10482",
    comentario: "PARCIAL | Motivo: No salió de bodega | Comentario: Faltaron 2 cajas de galletas",
  },
  {
    ...DE_LA_TIENDA,
    id: "cmt-3",
    fecha: "2026-02-27T13:05:00Z",
    usuario: "Sistema",
    origen: "CAMBIO_ESTADO_MANUAL",
    comentario: "Cambio estado manual (FV-10391): ENTREGADO",
  },
  {
    ...DE_LA_TIENDA,
    id: "cmt-4",
    fecha: "2026-02-12T19:30:00Z",
    usuarioId: "u-ana",
    comentario: "Abrió una segunda nevera. Buen momento para ofrecer lácteos.",
  },
];

export const VISITAS = [
  { ...DE_LA_TIENDA, id: "v-1", fecha: "2026-03-06", motivo: "Ya hizo el pedido por teléfono" },
];

/**
 * The order counts: an order takes a run of neighbours from this list, so the last two never
 * appear in the orders with an even index.
 */
const PRODUCTOS = [
  { sku: "GA-120", nombre: "Galletas de avena", presentacion: "Caja x 12", precio: 18_900 },
  { sku: "CA-500", nombre: "Café molido tradicional", presentacion: "Libra", precio: 16_400 },
  { sku: "CH-250", nombre: "Chocolate de mesa", presentacion: "Paquete x 16", precio: 12_700 },
  { sku: "AR-050", nombre: "Arroz premium", presentacion: "Arroba", precio: 54_000 },
  { sku: "AC-900", nombre: "Aceite vegetal", presentacion: "Botella 900 ml", precio: 9_800 },
  { sku: "PA-034", nombre: "Panela pulverizada", presentacion: "Bolsa x 500 g", precio: 4_300 },
  { sku: "LE-110", nombre: "Leche entera larga vida", presentacion: "Sixpack", precio: 27_600 },
  { sku: "JA-300", nombre: "Jabón en barra", presentacion: "Paquete x 3", precio: 7_900 },
];

/** The last half year: most orders of the second client, a few of others with the same products. */
export function pedidosDeMuestra(clientes: readonly ClienteConId[]): PedidoKardex[] {
  const azar = azarCon(11);
  // Taken once, so that all the orders count back from the same day.
  const hoy = diaEnBogota(Date.now());
  return Array.from({ length: 60 }, (_, i) => {
    // Even orders go to C0002 and odd ones to the client at the same index. With the sample
    // clients index 1 is C0002 again, which makes 31 of the 60 his.
    const suyo = i % 2 === 0;
    // The run starts at a drawn place and ends before index 6 or 8: a start of 3 leaves three
    // products for an even order and five for an odd one. The price is taken out to multiply it,
    // then put back.
    const items = PRODUCTOS.slice(azar(4), suyo ? 6 : 8).map(({ precio, ...producto }) => {
      const qty = azar(9) + 1;
      return { ...producto, precio, unidades: qty, subtotal: precio * qty };
    });
    // Numbers and dates both fall as the index rises. Steps of three days, less a draw of 0 to 2,
    // keep the dates apart and in order: index 10 lies 30 to 32 days back. A state drawn past the
    // end of its list becomes EN RUTA, and ENTREGADO stands twice to come up more often.
    return {
      id: `pedido-${i}`,
      clienteId: suyo ? "C0002" : (clientes[i]?.codigo ?? ""),
      facturaNum: `FV-${10_500 - i}`,
      fecha: sumarDias(hoy, -3 * i - azar(3)),
      estado: ["ENTREGADO", "ENTREGADO", "PENDIENTE"][azar(4)] ?? "EN RUTA",
      vendedorNombre: "Ana Lucía Rondón",
      items,
      total: items.reduce((suma, { subtotal }) => suma + subtotal, 0),
    };
  });
}
