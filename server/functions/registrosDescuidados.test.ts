import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { openDistribuidora, unaLinea, unPedido } from "../testing/distribuidora";
import { forThisFile } from "../testing/forThisFile";
import { DESCUIDOS, fallasCon } from "../testing/registrosDescuidados";

/**
 * The office writes some records by hand, and older systems have left theirs. Whatever they hold, a sale or a purchase
 * may be refused with a sentence for the person but never fail: a device takes a failure for a lost answer and asks
 * again for ever.
 */

const empresa = await forThisFile(openDistribuidora);

const CAMPOS: { [registro: string]: string[] } = {
  "clientes/C1": [
    "nombre",
    "activo",
    "lista_precios",
    "canal",
    "ciudad",
    "ruta",
    "tipo_contacto",
    "segmento",
  ],
  "productos/ARROZ": ["nombre", "categoria", "precios", "costo", "stock_bodegas", "bodegas_asignadas"],
  "configuracion/maestroNumeraciones": ["numeraciones"],
  "configuracion/listasPrecios": ["items"],
  "configuracion/maestroEmpaques": ["items"],
  "configuracion/esquemaTarifasEntrega": ["pagoBase", "porcentajeRecaudo", "puntoPartida"],
  "usuarios/ener": ["displayName", "accesoPos"],
};

async function vender(): Promise<void> {
  const items = [unaLinea("ARROZ", 2, { empaque: "CAJA" })];
  const { pedidoId } = await empresa.call(empresa.vendedora, "crearPedidoSeguro", unPedido(items));
  await empresa.call(empresa.admin, "crearManifiestoSeguro", {
    requestId: randomUUID(),
    entregadorId: "ener",
    fecha: "2026-05-10",
    tipoDespacho: "URBANO",
    pedidosIds: [pedidoId],
  });
}

async function comprar(): Promise<void> {
  const lineas = [{ sku: "ARROZ", cantidad: 1, precioUnitario: 100 }];
  const factura = { total: 119, mercanciaRecibida: true, bodegaId: "norte", lineas };
  const solicitud = { accion: "GUARDAR_COMPRA", requestId: randomUUID(), facturaId: randomUUID(), factura };
  await empresa.call(empresa.admin, "operarComprasInventario", solicitud);
}

test.each(DESCUIDOS)("records that hold %j in place of what they should", async (valor) => {
  expect(await fallasCon(valor, empresa, CAMPOS, [vender, comprar])).toEqual([]);
});
