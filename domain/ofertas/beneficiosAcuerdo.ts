/*
 * Validates the settings of display, rental, façade, neighbourhood activity and sales prize
 * strategies, and brings older activity budgets and prizes into their present form. Each exported
 * validator returns its messages, an empty list meaning that nothing was found. What a shop
 * receives and what a prize gives in products run through the same table, CUMPLIMIENTO, so a
 * change there reaches all of them. Older shapes are converted before they are checked, by
 * recursosActividad and normalizarBilletePremio.
 */
import { cents, enCentavos } from "../dinero";
import { aNumero } from "../numero";
import { claveSku } from "../productos/producto";
import { aTexto } from "../texto";
import { type Control, esListaDeProductos, mensajesDe, primerMensaje } from "./controles";
import {
  algunoLleno,
  comoLista,
  esEnteroEntre,
  esPositivo,
  esTextoLleno,
  estaLleno,
  hayRepetidos,
  leer,
  leerLista,
  type PorLeer,
} from "./lectura";
import type {
  BeneficioComercial,
  CumplimientoCliente,
  ProductoCantidad,
  RecursoActividad,
} from "./registros";

/** The strategies that are agreed with a shop or pay the sales team: nothing of them stands on an invoice. */

type Beneficio = PorLeer<BeneficioComercial>;
type Cumplimiento = PorLeer<CumplimientoCliente>;

/**
 * Bounds a single budget entry, the sum of a budget and the money of a prize.
 */
const IMPORTE_MAXIMO = 1_000_000_000_000;

/**
 * A missing benefit gives no message here. Whether one is required is for the caller to decide, as
 * validarPago and validarTomaBarrio do.
 */
function validarCumplimiento({ cumplimiento }: Beneficio): string[] {
  return cumplimiento ? mensajesDe(leer<CumplimientoCliente>(cumplimiento), CUMPLIMIENTO) : [];
}

/**
 * Each control lets the kinds pass that it does not concern: DINERO needs neither products nor a
 * warehouse, PRODUCTOS neither an amount nor a form of payment, and MIXTO needs all of them. The
 * exceptions by client are checked whatever the kind.
 */
const CUMPLIMIENTO: readonly Control<Cumplimiento>[] = [
  [
    ({ tipo }) => tipo === "PRODUCTOS" || tipo === "DINERO" || tipo === "MIXTO",
    "Selecciona el beneficio que recibirá el cliente.",
  ],
  [
    ({ tipo, productos }) => tipo === "DINERO" || sonProductosAcordados(productos),
    "Selecciona los productos bonificados y sus cantidades sin repetir productos.",
  ],
  [
    ({ tipo, monto }) => tipo === "PRODUCTOS" || esPositivo(monto),
    "Indica el importe del beneficio monetario.",
  ],
  [
    ({ tipo, formaDinero }) => tipo === "PRODUCTOS" || esFormaDinero(formaDinero),
    "Elige salida de dinero o descuento en factura para el beneficio monetario.",
  ],
  [
    ({ excepcionesClientes }) => sonExcepciones(excepcionesClientes),
    "Selecciona los clientes y su forma de cumplimiento sin repetirlos.",
  ],
  [({ tipo, bodegaId }) => tipo === "DINERO" || estaLleno(bodegaId), "Selecciona la bodega de salida."],
];

function sonProductosAcordados(productos: unknown): boolean {
  return esListaDeProductos(productos, {
    productos: 30,
    unidades: Number.MAX_SAFE_INTEGER,
    clave: (sku) => sku,
  });
}

function esFormaDinero(forma: unknown): boolean {
  return forma === "SALIDA" || forma === "FACTURA";
}

/**
 * Exceptions are optional, so an absent value passes. Otherwise the raw value must itself be an
 * array, with at most 100 entries.
 */
function sonExcepciones(valor: unknown): boolean {
  if (valor === undefined || valor === null) return true;
  const excepciones = leerLista<{ clienteCodigo: string; formaDinero: string }>(valor);
  // Codes that are not filled texts drop out here, and the comparison of lengths below then
  // reveals them. It also makes sure that trim meets nothing but texts. Codes are compared
  // trimmed, so «C1» and «C1 » are a repetition.
  const codigos = excepciones.map(({ clienteCodigo }) => clienteCodigo).filter(esTextoLleno);
  return (
    Array.isArray(valor) &&
    excepciones.length <= 100 &&
    codigos.length === excepciones.length &&
    codigos.every((codigo) => codigo.trim().length <= 200) &&
    excepciones.every(({ formaDinero }) => esFormaDinero(formaDinero)) &&
    !hayRepetidos(codigos.map((codigo) => codigo.trim()))
  );
}

/** What the shop receives: a benefit for keeping the agreement, or on older agreements a plain amount. */
function validarPago(beneficio: Beneficio, monto: unknown, mensaje: string): string[] {
  // The detailed benefit takes precedence: once it is there, the older plain amount is not looked
  // at any more.
  if (beneficio.cumplimiento) return validarCumplimiento(beneficio);
  return esPositivo(monto) ? [] : [mensaje];
}

export function validarExhibicion(beneficio: Beneficio): string[] {
  return [
    ...mensajesDe(beneficio, [
      [({ tipo_exhibicion: tipo }) => estaLleno(tipo), "Selecciona el tipo de exhibición."],
      [
        ({ metros_cuadrados: metros }) => esPositivo(metros),
        "Define el espacio requerido para la exhibición.",
      ],
    ]),
    ...validarPago(
      beneficio,
      beneficio.bonificacion_exhibicion,
      "Define la bonificación acordada por exhibición.",
    ),
  ];
}

/**
 * The controls are split in two calls around the payment so that the messages come in the order of
 * place, payment and exclusivity.
 */
export function validarArriendoEsp(beneficio: Beneficio): string[] {
  return [
    ...mensajesDe(beneficio, [
      [({ ubicacion_requerida: lugar }) => estaLleno(lugar), "Selecciona la ubicación negociada."],
    ]),
    ...validarPago(beneficio, beneficio.bonificacion_mensual, "Define la bonificación mensual."),
    ...mensajesDe(beneficio, [
      [({ periodo_exclusividad_meses: meses }) => esPositivo(meses), "Define el periodo de exclusividad."],
    ]),
  ];
}

export function validarOpFachada(beneficio: Beneficio): string[] {
  return mensajesDe(beneficio, [
    [({ inversion_branding: inversion }) => esPositivo(inversion), "Define la inversión de branding."],
    [({ periodo_contrato_meses: meses }) => esPositivo(meses), "Define la duración del contrato."],
  ]);
}

/** The concepts of an activity's budget. */
export function recursosActividad(beneficio: Beneficio): unknown {
  const {
    recursos_actividad: recursos,
    recursos_necesarios: concepto,
    presupuesto_actividad: valor,
  } = beneficio;
  // A present list wins even if it is empty. Failing that, the older pair of concept and value
  // becomes a single entry: a concept alone gets the value 0, a value alone gets the general
  // concept. With neither there is no entry, and PRESUPUESTO then refuses the empty list.
  if (recursos !== undefined && recursos !== null) return recursos;
  if (!estaLleno(concepto) && !valor) return [];
  return [{ concepto: estaLleno(concepto) ? concepto : "Presupuesto de la actividad", valor: valor ?? 0 }];
}

export function validarTomaBarrio(beneficio: Beneficio): string[] {
  const { tipo_activacion: actividad, dar_beneficio_cliente: conBeneficio, cumplimiento } = beneficio;
  // Where the switch was never set, a benefit that is there counts as switched on; false keeps it
  // off even so. beneficioActual fills in dar_beneficio_cliente by the same rule, so the two must
  // stay in step.
  const daBeneficio = conBeneficio === true || ((conBeneficio ?? null) === null && Boolean(cumplimiento));
  return [
    ...mensajesDe(actividad, [
      [
        (tipo) => estaLleno(tipo) && aTexto(tipo).trim().length <= 120,
        "Selecciona o escribe el tipo de actividad (máximo 120 caracteres).",
      ],
    ]),
    ...primerMensaje(leerLista<RecursoActividad>(recursosActividad(beneficio)), PRESUPUESTO),
    ...(daBeneficio && !cumplimiento ? ["Selecciona el beneficio para el cliente."] : []),
    ...(daBeneficio ? validarCumplimiento(beneficio) : []),
  ];
}

const PRESUPUESTO: readonly Control<PorLeer<RecursoActividad>[]>[] = [
  [
    (recursos) => recursos.length >= 1 && recursos.length <= 100 && recursos.every(esRecurso),
    "Completa cada concepto y su valor, desde cero, sin superar 100 conceptos.",
  ],
  [
    (recursos) =>
      recursos.reduce((suma, { valor }) => suma + enCentavos(cents(aNumero(valor))), 0) <=
      enCentavos(IMPORTE_MAXIMO),
    "El presupuesto total supera el importe permitido.",
  ],
];

/**
 * Zero is a valid value, but a number written as text is not, although aNumero could read it. NaN
 * fails the comparison with zero.
 */
function esRecurso({ concepto, valor }: PorLeer<RecursoActividad>): boolean {
  return (
    esTextoLleno(concepto) &&
    concepto.trim().length <= 300 &&
    typeof valor === "number" &&
    valor >= 0 &&
    valor <= IMPORTE_MAXIMO
  );
}

/** A prize for the sales team in its present form; older ones lack the kind of prize and the goals by product. */
export function normalizarBilletePremio(beneficio: Beneficio): Beneficio {
  const {
    metas_productos_billete: metas,
    meta_unidades,
    monto_incentivo,
    productos_premio_billete,
  } = beneficio;
  // A kind that is named wins. Without one, a positive incentive can only have meant money;
  // otherwise the kind stays undefined and validarPremio asks for it.
  const premio = beneficio.premio_billete || (esPositivo(monto_incentivo) ? "DINERO" : undefined);
  const conMetas = metas !== undefined && metas !== null;
  const skus = leerLista<ProductoCantidad>(metas).map(({ sku }) => aTexto(sku));
  const enProductos = premio === "PRODUCTOS";
  // Fields that contradict the chosen form are emptied. With goals of 10 for A and an old
  // meta_unidades of 50, skus_lider becomes ["A"] and meta_unidades undefined. A prize in products
  // loses its amount and gets the warehouse "principal" if none is named. The given object is not
  // altered, and a second pass changes nothing more.
  return {
    ...beneficio,
    premio_billete: premio,
    skus_lider: conMetas ? skus : beneficio.skus_lider,
    meta_unidades: conMetas ? undefined : meta_unidades,
    monto_incentivo: enProductos ? undefined : monto_incentivo,
    productos_premio_billete: enProductos ? productos_premio_billete : [],
    bodega_premio_billete: enProductos ? beneficio.bodega_premio_billete || "principal" : undefined,
  };
}

export function validarBilletePrem(beneficio: Beneficio): string[] {
  // Both checks get the converted prize, so that they need not know the older forms.
  const billete = normalizarBilletePremio(beneficio);
  return [...mensajesDe(billete, METAS_BILLETE), ...validarPremio(billete)];
}

/**
 * Of the two controls on quantities just one applies: the common goal where there are no goals by
 * product, else the goals themselves. An empty list counts as goals by product and is refused by
 * sonMetas.
 */
const METAS_BILLETE: readonly Control<Beneficio>[] = [
  [({ skus_lider: skus }) => sonSkusDistintos(skus), "Selecciona los productos que cuentan para la meta."],
  [
    ({ metas_productos_billete: metas, meta_unidades: unidades }) =>
      (metas ?? null) !== null || esEnteroEntre(unidades, 1, 1_000_000),
    "Define una meta entera de unidades, entre 1 y 1.000.000.",
  ],
  [
    ({ metas_productos_billete: metas }) => (metas ?? null) === null || sonMetas(metas),
    "Define la cantidad de cada producto, entre 1 y 1.000.000 unidades.",
  ],
];

function sonMetas(valor: unknown): boolean {
  const metas = leerLista<ProductoCantidad>(valor);
  return (
    metas.length >= 1 &&
    metas.length <= 100 &&
    metas.every(({ cantidad }) => esEnteroEntre(cantidad, 1, 1_000_000))
  );
}

function validarPremio({
  premio_billete: premio,
  monto_incentivo: monto,
  productos_premio_billete: productos,
  bodega_premio_billete: bodegaId,
}: Beneficio): string[] {
  if (premio === "DINERO") {
    return esPositivo(monto) && aNumero(monto) <= IMPORTE_MAXIMO ? [] : ["Define el importe del premio."];
  }
  if (premio !== "PRODUCTOS") return ["Selecciona el premio en dinero o productos."];
  // A prize in products is dressed up as a shop's benefit so that CUMPLIMIENTO can judge its
  // products and warehouse. For this kind the amount and the form of payment are not checked, so
  // their values here have no effect on the result.
  const cumplimiento = {
    tipo: "PRODUCTOS",
    productos: productos ?? [],
    monto: 0,
    formaDinero: "SALIDA",
    bodegaId,
  };
  return validarCumplimiento({ cumplimiento });
}

/** Whether a value lists SKUs, each of them once however it is written. */
export function sonSkusDistintos(valor: unknown): boolean {
  const skus = comoLista(valor);
  // every alone would accept an empty list, hence algunoLleno. The keys are built only after each
  // entry has proved to be a filled text.
  return algunoLleno(skus) && skus.every(esTextoLleno) && !hayRepetidos(skus.map(claveSku));
}
