/*
 * Pins down the texts that the two functions give for one client: a table of orders and visits
 * with the exact value and hint, and a mixed list of comments of which just one may win.
 */
import { expect, test } from "vitest";
import { ultimaInteraccion, ultimoComentario } from "./contactoConCliente";

/**
 * It has no total and still reads as a sale, because only an amount below zero makes a return.
 */
const venta = { estado: "FACTURADO", fecha: "2026-03-05" };

test.each([
  ["a sale", [venta], [], "Venta", "05/03/2026 00:00"],
  ["an order that was voided", [{ ...venta, estado: "ANULADO" }], [], "Pedido Anulado", "05/03/2026 00:00"],
  ["goods that came back", [{ ...venta, total: -5000 }], [], "Devolución", "05/03/2026 00:00"],
  [
    "a visit on the evening of that day, which is the next one in UTC",
    [venta],
    [{ createdAt: "2026-03-06T01:30:00Z", motivo: "Local cerrado" }],
    "No Venta: Local cerrado",
    "05/03/2026 20:30",
  ],
  ["no merchandiser", [venta], [{ tipo: "Mercaderista", fecha: "2026-03-09" }], "Venta", "05/03/2026 00:00"],
  ["nothing", [], [{}], "Sin interacciones registradas", ""],
])("the last contact is %s", (_caso, pedidos, visitas, value, hint) => {
  expect(ultimaInteraccion(pedidos, visitas)).toEqual({ value, hint });
});

test("the office's newest comment counts, not what comes from the road", () => {
  const usuarios = [
    { id: "u1", username: "eva", roleId: "administrador" },
    { id: "u2", username: "ana", roleId: "vendedor_norte" },
    { id: "u3", username: "jose.perez", displayName: "José Pérez", roleId: "vendedor" },
  ];
  // Ana and José wrote later than Eva but have sellers' roles, the visit is told by its origin,
  // and the last text is a placeholder, so the oldest line wins. "U1" also checks that ids match
  // in either case.
  const comentarios = [
    { comentario: "Paga los lunes", usuario: "U1", fecha: "2026-03-02" },
    { comentario: "Pidió más", usuario: "ana", fecha: "2026-03-08" },
    { comentario: "Está de viaje", usuario: "José Pérez", fecha: "2026-03-08" },
    { comentario: "Visita hecha", origen: "VISITA", fecha: "2026-03-09" },
    { comentario: "Sin texto", fecha: "2026-03-09" },
  ];
  expect(ultimoComentario(comentarios, usuarios)).toEqual({
    value: "Paga los lunes",
    hint: "eva • 2/3/2026",
  });
  // A writer who is not in the directory keeps the name as written, and a missing date does not
  // hide the comment.
  expect(ultimoComentario([{ comentario: "Ojo", usuario: "Luis" }], usuarios).hint).toBe(
    "Luis • Fecha no disponible",
  );
  expect(ultimoComentario([], usuarios).value).toBe("Sin comentarios administrativos en el periodo");
});
