import { z } from "zod";
import { BANCO_MAXIMO } from "#domain/cartera/cobros";
import { normalizarCodigoCupon } from "#domain/fidelizacion/cupones";
import { MOTIVO_MAXIMO } from "#domain/pedidos/correccion";
import type { PedidoConfirmado } from "#domain/pedidos/funciones";
import { CLASES_DE_LINEA } from "#domain/pedidos/lineas";
import {
  type CambioRecibido,
  type ComponenteKit,
  estadoDePedido,
  type LineaPedido,
  mismoEstado,
} from "#domain/pedidos/pedido";
import { REVISA_LINEAS } from "#domain/pedidos/revisionVentas";
import { claveSku } from "#domain/productos/producto";
import { esRegistro } from "#domain/registro";
import { porMedio } from "#domain/tesoreria/medios";
import { aTexto } from "#domain/texto";
import { type Dia, diasEntre, esDia } from "#domain/tiempo";
import type { Need } from "../../documents/transaction";
import { Refusal } from "../../refusal";
import { type Call, INVALID_REQUEST, type StoredRequest } from "../function";
import { importeSchema, sinNulos } from "../payload";

/** What pages send of an order. */

const texto = z.string(REVISA_LINEAS).optional();
const numero = z.number(REVISA_LINEAS);
const marca = z.boolean(REVISA_LINEAS).optional();

/** Every field that pages say: one that isn't named here would be lost. The others the server works out. */
type CamposDe<Registro> = { [Campo in Exclude<keyof Registro, DelServidor>]-?: z.ZodType };

type DelServidor =
  | "costoContableSnapshot"
  | "precio_unitario_final"
  | "bodegaSalida"
  | "bodegaSalidaNombre"
  | "ganadaCon"
  | "pesoDeRegalo"
  | "comoSeVendio";

const componente = z.object(
  {
    sku: z.string(REVISA_LINEAS),
    nombre: texto,
    presentacion: texto,
    qty: numero.optional(),
    cantidad: numero.optional(),
  } satisfies CamposDe<ComponenteKit>,
  REVISA_LINEAS,
);

const cambioRecibido = z.object(
  {
    sku: z.string(REVISA_LINEAS),
    nombre: texto,
    presentacion: texto,
    unidades: numero.positive(REVISA_LINEAS),
    motivo: texto,
    reintegrarInventario: marca,
  } satisfies CamposDe<CambioRecibido>,
  REVISA_LINEAS,
);

const ciclos = z.object({ ciclos: numero, bodegaId: z.string(REVISA_LINEAS) }, REVISA_LINEAS).optional();

/** Whatever else a page puts on a line isn't stored: each device would load it with the order. */
const linea = z.object(
  {
    sku: z.string(REVISA_LINEAS),
    nombre: texto,
    presentacion: texto,
    empaque: texto,
    precio: numero,
    unidades: numero,
    qty: numero.optional(),
    descuento: numero.optional(),
    descuento_manual: numero.optional(),
    descuento_oferta: numero.optional(),
    subtotal: numero.default(0),
    clase: z.enum(CLASES_DE_LINEA, REVISA_LINEAS).optional(),
    tag: texto,
    tag_base: texto,
    esBonificacion: marca,
    bloqueado: marca,
    componentes: z.array(componente, REVISA_LINEAS).optional(),
    reintegrarInventario: marca,
    cambioRecibido: cambioRecibido.optional(),
    fidelizacionCategoria: texto,
    renglon: numero.optional(),
    oferta_aplicada_id: texto,
    oferta_grupo_id: texto,
    oferta_nombre: texto,
    oferta_detalle: texto,
    blindaje_aplicado: ciclos,
    premio_pasaporte: ciclos,
    micro_exhibidor: ciclos,
  } satisfies CamposDe<LineaPedido>,
  REVISA_LINEAS,
);

const campoTexto = z.string().optional();

/** What a seller may ask for, when an order is made and when it is edited. */
const camposPedido = {
  clienteId: campoTexto,
  clienteNombre: campoTexto,
  vendedorId: campoTexto,
  vendedorNombre: campoTexto,
  items: z.array(linea, REVISA_LINEAS).max(2000, REVISA_LINEAS).optional(),
  total: z.number().optional(),
  notas: campoTexto,
  comentario: campoTexto,
  fecha: campoTexto,
  hora: campoTexto,
  creditoUsar: z.boolean().optional(),
  creditoModalidad: campoTexto,
  creditoPlazoDias: z.number().optional(),
  saldoFavorUsar: z.boolean().optional(),
  saldoFavorMaximo: importeSchema.optional(),
  fidelizacionCupon: campoTexto,
  pedidoOrigenId: campoTexto,
};

export const cambiosSchema = z.preprocess(sinNulos, z.object(camposPedido));

const REVISA_CORRECCION = "Revisa los precios y las cantidades.";

export const correccionSchema = z.object({
  lineas: z.array(
    z.object({ precio: z.number(REVISA_CORRECCION), unidades: z.number(REVISA_CORRECCION) }),
    REVISA_CORRECCION,
  ),
  recaudo: z.object({
    ...porMedio("monto", () => importeSchema),
    banco: z.string().trim().max(BANCO_MAXIMO).optional(),
  }),
  quedaDebiendo: z.boolean(),
  motivo: z
    .string()
    .trim()
    .min(1, "Escribe por qué se corrige.")
    .max(MOTIVO_MAXIMO, `El motivo admite hasta ${MOTIVO_MAXIMO} caracteres.`),
});

export const pedidoSchema = z.preprocess(
  sinNulos,
  z.object({
    ...camposPedido,
    canal: campoTexto,
    ciudad: campoTexto,
    estado: campoTexto,
    formaDePago: campoTexto,
    formaDePagoNombre: campoTexto,
  }),
);

export type CambiosSolicitados = z.infer<typeof cambiosSchema>;

const DIAS_DE_UN_PEDIDO = 366;

/** A date further away is a slip of the finger: the order would be missing from every report. */
export function exigirFecha(fecha: unknown, hoy: Dia): asserts fecha is Dia {
  if (!esDia(fecha)) throw new Refusal("invalid-argument", INVALID_REQUEST);
  if (Math.abs(diasEntre(hoy, fecha)) > DIAS_DE_UN_PEDIDO) {
    throw new Refusal("invalid-argument", "Revisa la fecha del pedido: está a más de un año de hoy.");
  }
}

/** The records that an order names, as far as it can be read. */
export function registrosNombrados(pedido: unknown): Need[] {
  if (!esRegistro(pedido)) return [];
  const lineas = Array.isArray(pedido.items) ? pedido.items.filter(esRegistro) : [];
  const componentes = lineas.flatMap(({ componentes: lista }) => (Array.isArray(lista) ? lista : []));
  const cambios = lineas.map(({ cambioRecibido }) => cambioRecibido);
  const productos = [...lineas, ...componentes, ...cambios].filter(esRegistro);
  return [
    { collection: "clientes", ids: [aTexto(pedido.clienteId)] },
    { collection: "productos", ids: productos.map(({ sku }) => claveSku(sku)) },
    { collection: "fidelizacion_cupones", ids: [normalizarCodigoCupon(aTexto(pedido.fidelizacionCupon))] },
  ];
}

/**
 * What the person has entered of an order. The hour is that of each sending, and how much of the client's balance it may
 * use follows from the balance: which the first sending has spent, if it arrived.
 */
export function loEscrito(pedido: unknown): unknown {
  return esRegistro(pedido) ? { ...pedido, hora: undefined, saldoFavorMaximo: undefined } : pedido;
}

/** Pages ask whether exchanges with a returned product are understood before they send one: an empty order, so marked. */
export function esSondeoDeCambio(solicitud: unknown): boolean {
  const opciones = esRegistro(solicitud) ? solicitud.opciones : undefined;
  return esRegistro(opciones) && opciones.validarCambioRelacionado === true;
}

/**
 * Somebody may go on with an order whose answer was lost: he must hear that it was stored as it was before that, or that
 * the office has voided it meanwhile.
 */
export async function responderDeNuevo<Respuesta extends PedidoConfirmado>(
  call: Call,
  _solicitud: unknown,
  { respuesta, sameContent }: StoredRequest<Respuesta>,
): Promise<Respuesta> {
  const pedido = await call.get("pedidos", respuesta.pedidoId);
  const marcas: Partial<PedidoConfirmado> = {
    repetido: true,
    ...(pedido && !mismoEstado(estadoDePedido(pedido), "ANULADO") ? {} : { anulado: true }),
    ...(sameContent ? {} : { conOtrosDatos: true }),
  };
  return { ...respuesta, ...marcas };
}

export const VERSION_CAMBIO_RELACIONADO = 2;

/** What the question is answered: there is no order behind it. */
export const CAMBIO_RELACIONADO = {
  pedidoId: "",
  updatedAtMs: 0,
  saldoFavor: null,
  credito: null,
  fidelizacion: null,
  cambioRelacionadoVersion: VERSION_CAMBIO_RELACIONADO,
} satisfies PedidoConfirmado;
