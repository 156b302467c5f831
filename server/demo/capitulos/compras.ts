/*
 * Restocks the demo company from its providers and schedules a payment run for every day. For a
 * given day jornada returns timed events; on each thirteenth day before today it adds a purchase,
 * which compares the stored stock with the desired one and saves an invoice through
 * operarComprasInventario. One of these purchases is later entered again and voided, and that
 * event finds the invoice to copy by its date, so it has to run after the purchase.
 */
import { pesosEnteros } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import { diasEntre, sumarDias } from "#domain/tiempo";
import type { CrearCapitulo } from "../capitulo";
import { articulosDe, existenciaDeseada, unidadesPorCaja } from "../datos/catalogo";
import type { FilaProveedor } from "../datos/clientes";
import type { Empresa } from "../empresa";
import { pagarVencidas } from "../pagos";

/** Each provider delivers every so many days, one after the other. */
const CADA_DIAS = 13;
const IVA = 19;
const REPETIDA = 7;

/** What is bought again from the providers when it runs out. */
export const compras: CrearCapitulo = (empresa) => ({
  jornada(dia) {
    const hace = diasEntre(dia, empresa.hoy);
    const pagos = [{ hora: "16:20", ocurrir: () => pagarVencidas(empresa, dia) }];
    // Days are counted back from today, so there is a purchase 13, 26, 39... days ago. Zero is a
    // multiple of 13 as well and has to be excluded separately.
    if (hace === 0 || hace % CADA_DIAS !== 0) return pagos;
    const turno = hace / CADA_DIAS;
    // With no providers the index is NaN and the result undefined, which the next line catches.
    const proveedor = empresa.datos.proveedores[turno % empresa.datos.proveedores.length];
    if (!proveedor) return pagos;
    const pedida = { hora: "07:15", ocurrir: () => comprar(empresa, proveedor, dia, hace) };
    // Entered twice by mistake, and voided.
    const repetida = { hora: "07:25", ocurrir: () => anularRepetida(empresa, dia) };
    // Turn 7 falls 91 days ago.
    return turno === REPETIDA ? [pedida, repetida, ...pagos] : [pedida, ...pagos];
  },
});

async function anularRepetida(empresa: Empresa, dia: string): Promise<void> {
  const [compra] = await empresa.store.query({
    collection: "facturas_compra",
    filters: [{ field: "fecha", operator: "==", value: dia }],
  });
  // Nothing was saved that day if no article was short.
  if (!compra) return;
  const { createdAt: _creada, updatedAt: _cambiada, ...factura } = compra.data;
  // The id is taken once, so that both saves concern the same invoice, while each gets a requestId
  // of its own.
  const facturaId = `FC-${empresa.historia.now}`;
  const guardar = (estado: string) =>
    empresa.llamar(empresa.usuario("administrador"), "operarComprasInventario", {
      accion: "GUARDAR_COMPRA",
      requestId: empresa.id("compra"),
      facturaId,
      factura: { ...factura, estado },
    });
  await guardar("PENDIENTE");
  await guardar("ANULADO");
}

async function comprar(
  empresa: Empresa,
  [proveedorContactoId, proveedor, , identificacionProveedor]: FilaProveedor,
  dia: string,
  hace: number,
): Promise<void> {
  const articulos = articulosDe(empresa.datos.categorias).filter(
    (articulo) => articulo.proveedor === proveedorContactoId && articulo.rotacion > 0,
  );
  const productos = await empresa.store.getMany(
    "productos",
    articulos.map(({ sku }) => sku),
  );
  // Prices have risen by half a percent a month.
  const entonces = 1 - 0.005 * Math.floor(hace / 30);
  const lineas = articulos.flatMap((articulo) => {
    const { sku, nombre, presentacion, costo } = articulo;
    const caja = unidadesPorCaja(articulo);
    // The goal is twice the desired stock: with 30 desired, 13 available and boxes of 12, 47 units
    // are missing, so 4 boxes or 48 units are bought.
    const falta = existenciaDeseada(articulo) * 2 - aNumero(productos.get(sku)?.stock_disponible);
    const cantidad = Math.ceil(falta / caja) * caja;
    // The cost counts as including VAT, which is taken out here and added again in the total:
    // 11,900 bought 65 days ago gives 11,900 × 0.99 / 1.19 = 9,900.
    const precioUnitario = Math.round((costo * entonces * 100) / (1 + IVA / 100)) / 100;
    const linea = { sku, cantidad, precioUnitario, descuentoPorcentaje: 0, ivaPorcentaje: IVA };
    // With boxes of 12, 6 missing units buy nothing and 7 buy a box. This also drops articles with
    // stock to spare, whose quantity would be zero or negative.
    return falta > caja / 2 ? [{ ...linea, descripcion: nombre, presentacion }] : [];
  });
  if (lineas.length === 0) return;
  const total = lineas.reduce(
    (suma, { cantidad, precioUnitario }) => suma + cantidad * precioUnitario * (1 + IVA / 100),
    0,
  );
  const facturaId = `FC-${empresa.historia.now}`;
  await empresa.llamar(empresa.usuario("administrador"), "operarComprasInventario", {
    accion: "GUARDAR_COMPRA",
    requestId: empresa.id("compra"),
    facturaId,
    expectedFacturaExists: false,
    factura: {
      numeroFactura: `${proveedorContactoId.slice(-1)}-${empresa.azar.entre(10_000, 99_999)}`,
      proveedor,
      proveedorContactoId,
      identificacionProveedor,
      tipoPago: "CREDITO",
      fecha: dia,
      fechaCreacion: dia,
      fechaRecepcion: dia,
      fechaVencimiento: sumarDias(dia, 30),
      lineas,
      total: pesosEnteros(total),
      bodegaId: "principal",
      bodegaNombre: "Bodega principal",
      mercanciaRecibida: true,
    },
  });
}
