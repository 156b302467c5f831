/*
 * Puts odd values into stored records and runs the same till requests on them, expecting no
 * failures. One shop is set up for the whole file, with an open shift that the sales need. CAMPOS
 * says which fields of which records to spoil, PASOS which requests to make, and fallasCon gets
 * both with each value.
 */
import { expect, test } from "vitest";
import { forThisFile } from "../../testing/forThisFile";
import { enEfectivo, openMostrador, unaVenta } from "../../testing/mostrador";
import { DESCUIDOS, fallasCon } from "../../testing/registrosDescuidados";

/**
 * What people have entered oddly may keep a till from selling, with a sentence for the cashier, but never make it fail:
 * she would take a failure for a lost answer, and the till would wait for it for ever.
 */

const tienda = await forThisFile(openMostrador);
const cajaId = await tienda.configurar();
await tienda.operar(tienda.cajera, { accion: "ABRIR", cajaId, base: 0, aceptarRelevo: false });
await tienda.write("configuracion", "incentivosLista", { items: [{ id: "i", metricType: "POS_TARGET" }] });

/**
 * Each key is a collection and a document id, joined by a slash.
 */
const CAMPOS: { [registro: string]: string[] } = {
  "clientes/C1": [
    "nombre",
    "activo",
    "lista_precios",
    "canal",
    "tipo_contacto",
    "last_order_date",
    "numeroFacturas",
  ],
  "clientes/MOSTRADOR": ["nombre", "activo", "lista_precios"],
  "productos/ARROZ": [
    "nombre",
    "sku",
    "categoria",
    "precios",
    "costo",
    "activo",
    "validar_stock",
    "stock_disponible",
    "stock_bodegas",
    "bodegas_asignadas",
    "presentacion",
  ],
  "configuracion/maestroNumeraciones": ["numeraciones"],
  "configuracion/listasPrecios": ["items"],
  "configuracion/incentivosLista": ["items"],
  "tesoreria_cuentas/1110": ["nombre", "tipo", "activa"],
  "usuarios/caro": ["displayName", "accesoPos"],
};

/**
 * These are functions, so no request is sent until one is called. The first sale names a customer
 * and the second names none, which sends it to the till's default customer, with a price list of
 * its own. Both pay 2,000 a unit: 4,000 for two, 2,000 for one.
 */
const PASOS = [
  () =>
    tienda.operar(tienda.cajera, {
      accion: "VENDER",
      cajaId,
      clienteId: "C1",
      items: [unaVenta("ARROZ", 2)],
      pago: enEfectivo(4_000),
    }),
  () =>
    tienda.operar(tienda.cajera, {
      accion: "VENDER",
      cajaId,
      listaPrecioId: "lista-1",
      items: [unaVenta("ARROZ", 1)],
      pago: enEfectivo(2_000),
    }),
  () => tienda.operar(tienda.cajera, { accion: "ESTADO", cajaId }),
  () => tienda.operar(tienda.cajera, { accion: "CONSULTAR_METAS", cajaId, clienteId: "C1" }),
  () => tienda.operar(tienda.supervisora, { accion: "CONSULTAR_ACCESOS" }),
];

// An empty list means that no step failed with this value.
test.each(DESCUIDOS)("records that hold %j in place of what they should", async (valor) => {
  expect(await fallasCon(valor, tienda, CAMPOS, PASOS)).toEqual([]);
});
