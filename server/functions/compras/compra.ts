import { z } from "zod";
import { lineaActual } from "#domain/compras/costos";
import { cents, esImporte, IMPORTE_NO_VALIDO } from "#domain/dinero";
import { esCantidad } from "#domain/numero";
import { esRegistro } from "#domain/registro";
import { sinNulos } from "../payload";

const REVISA = "Revisa los productos y la bodega de la compra.";
const texto = z.string(REVISA).optional();
/** Shared out over many units, a price has more decimals than money has; it is rounded where it is used. */
const importe = z.number(IMPORTE_NO_VALIDO).refine((valor) => esImporte(cents(valor)), IMPORTE_NO_VALIDO);
const PORCENTAJE = "El descuento y el IVA van de 0 a 100 %.";
const porcentaje = z.number(PORCENTAJE).min(0, PORCENTAJE).max(100, PORCENTAJE).optional();

/** As it was stored once: an expectation may name lines of any age. */
export const lineaCompraSchema = z.preprocess(sinNulos, z.looseObject({}, REVISA));

/** The page sends back what it has read, and that may be as old as the company. */
function conNombresActuales(valor: unknown): unknown {
  return esRegistro(valor) ? lineaActual(valor) : valor;
}

const linea = z.preprocess(
  conNombresActuales,
  z.looseObject(
    {
      sku: z.string(REVISA).trim().min(1, REVISA),
      cantidad: z.number(REVISA).positive(REVISA).refine(esCantidad, REVISA),
      precioUnitario: importe,
      descuentoPorcentaje: porcentaje,
      ivaPorcentaje: porcentaje,
      descripcion: texto,
      presentacion: texto,
    },
    REVISA,
  ),
);

/**
 * A purchase invoice as the office enters it. Times, payments and authors are the server's; what is absent stays as it
 * is stored.
 */
export const facturaSchema = z.preprocess(
  sinNulos,
  z.object({
    numeroFactura: texto,
    numeroRemision: texto,
    proveedor: texto,
    proveedorContactoId: texto,
    identificacionProveedor: texto,
    telefonoProveedor: texto,
    tipoPago: texto,
    fecha: texto,
    fechaCreacion: texto,
    fechaVencimiento: texto,
    fechaRecepcion: texto,
    estado: texto,
    lineas: z.array(linea, REVISA).optional(),
    items: z.array(linea, REVISA).optional(),
    total: importe.optional(),
    bodegaId: texto,
    bodegaNombre: texto,
    mercanciaRecibida: z.union([z.boolean(), z.string(), z.number()]).optional(),
  }),
);
