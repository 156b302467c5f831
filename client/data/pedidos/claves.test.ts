/*
 * Checks how the raw fields of a stored order become its header, its lines and the keys it is
 * indexed by. The helpers send plain data through splitOrderDocument and then deriveHeaderKeys, so
 * each table row exercises both steps. The last case takes the same header to orderClientAliases.
 * No database is involved.
 */
import { expect, test } from "vitest";
import type { Fields } from "#domain/documents";
import { orderClientAliases } from "#domain/pedidos/aliasCliente";
import { deriveHeaderKeys } from "./claves";
import { splitOrderDocument } from "./documento";

const headerOf = (data: Fields) => splitOrderDocument("PED-1", data, { seconds: 1, nanoseconds: 0 }).header;
const keysOf = (data: Fields) => deriveHeaderKeys(headerOf(data));

test("an order is split into its header and its lines, in order", () => {
  const version = { seconds: 1, nanoseconds: 0 };
  const order: Fields = { clienteId: "C1", fecha: "2026-03-05", status: "Facturado", total: 5 };
  const written: Fields = { ...order, items: [{ sku: "A" }, "?"] };
  const { header, lines } = splitOrderDocument("PED-1", written, version);
  expect(header).toEqual({
    id: "PED-1",
    clientId: "C1",
    date: "2026-03-05",
    sellerId: "",
    status: "Facturado",
    invoice: "",
    sourceVersion: version,
    data: order,
  });
  expect(lines.map(({ id, sku, data }) => ({ id, sku, data }))).toEqual([
    { id: "PED-1:0", sku: "A", data: { sku: "A" } },
    { id: "PED-1:1", sku: "", data: { sku: "", precio: 0, unidades: 0, subtotal: 0 } },
  ]);
});

// Dots are dropped before matching, and 12 counts as 0 before the afternoon adds its twelve hours:
// 12:30 am gives 00:30, 12:30 PM gives 12:30. 13:00 pm fits neither pattern, so it falls to
// midnight.
test.each([
  ["3:05 p. m.", "15:05:00"],
  ["12:30 am", "00:30:00"],
  ["12:30 PM", "12:30:00"],
  ["9:07:08", "09:07:08"],
  ["13:00 pm", "00:00:00"],
  ["24:00", "00:00:00"],
  [undefined, "00:00:00"],
])("an order written at %j is ordered by %s of its day", (hora, time) => {
  const data: Fields = { fecha: "2026-03-05T10:00:00Z", ...(hora === undefined ? {} : { hora }) };
  // Without a zone suffix both sides are read in local time, so the case holds in any time zone.
  expect(keysOf(data).createdKey).toBe(new Date(`2026-03-05T${time}`).getTime());
});

// The second moment is already 15 November in UTC, but the key takes the day in Bogotá. A written
// day wins over createdAt, 2,999,999 nanoseconds floor to 2 ms, and a moment beyond the range of
// Date counts as none.
test.each<[Fields, string, number]>([
  [{ createdAt: { seconds: 1_700_000_000 } }, "2023-11-14", 1_700_000_000_000],
  // 10:46 p. m. in Bogotá
  [{ createdAt: { seconds: 1_700_020_000 } }, "2023-11-14", 1_700_020_000_000],
  [
    { fechaPedido: "2026-01-02", createdAt: { seconds: 1_700_000_000, nanoseconds: 2_999_999 } },
    "2026-01-02",
    1_700_000_000_002,
  ],
  [{ createdAt: { seconds: 1e300 } }, "", 0],
  [{ fecha: "pronto" }, "pronto", 0],
  [{}, "", 0],
])("the day and moment of %j", (data, date, createdKey) => {
  expect(keysOf(data)).toMatchObject({ date, createdKey });
});

test("codes are upper case, and an order without state counts as invoiced", () => {
  expect(keysOf({ vendedorId: " v-1 ", facturaNum: "fv-12", cliente_id: 7 })).toMatchObject({
    clientId: "7",
    sellerKey: "V-1",
    invoiceKey: "FV-12",
    statusKey: "FACTURADO",
  });
});

// A status inside entregaInfo outranks estadoEntrega, so ENTREGADO hides PARCIAL. Flags count only
// as a real true, not as text.
test.each<[Fields, "Y" | "N"]>([
  [{ estado: "Facturado" }, "N"],
  [{ estado: "no_entregado" }, "Y"],
  [{ status: "Anulado" }, "Y"],
  [{ estado: "Facturado", estadoEntrega: "entregado-parcial" }, "Y"],
  [{ estado: "Facturado", estadoEntrega: "PARCIAL", entregaInfo: { status: "ENTREGADO" } }, "N"],
  [{ entregaInfo: { reprogramado: true } }, "Y"],
  [{ novedadGestionada: true }, "Y"],
  [{ novedadGestionada: "true" }, "N"],
])("%j needs attention: %s", (data, flag) => {
  expect(keysOf(data).attentionKey).toBe(flag);
});

test("a client is found by the code as written and without its accents and signs", () => {
  // The code in cliente equals the stripped form of clienteId, so it is listed once, and false
  // adds no alias.
  const header = headerOf({ clienteId: "ñu-01", nit: "900.1", cliente: { codigo: "NU01", id: false } });
  expect(orderClientAliases(header)).toEqual(["ÑU-01", "NU01", "900.1", "9001"]);
});
