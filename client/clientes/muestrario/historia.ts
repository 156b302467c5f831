/** What happened with the second sample client. */

export const PERSONAS = [
  { id: "u-ana", username: "Ana Lucía Rondón" },
  { id: "u-eva", username: "Eva Sanabria" },
  { id: "u-luis", username: "Luis Ospina" },
];

const DE_LA_TIENDA = { clienteCodigo: "C0002", clienteNombre: "Tienda La Economía" };

export const COMENTARIOS = [
  {
    ...DE_LA_TIENDA,
    id: "cmt-1",
    fecha: "2026-03-09T20:14:00Z",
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
