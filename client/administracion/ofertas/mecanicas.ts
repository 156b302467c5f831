/*
 * Describes, as data, what each commercial strategy asks about its benefit. A field has the key of
 * its answer, a kind, a label and at times a condition `si`, which gets the record and tells
 * whether the field is asked now. `es` builds such conditions from a stored choice; `productos`,
 * `adicional` and `cumplimiento` build fields that several strategies share. `tiposConNombre`
 * stands apart from the fields and joins the company's own names for the strategies with the usual
 * ones.
 */
import { NOMBRES_DE_ESTRATEGIA } from "#domain/ofertas/nombres";
import { type CampoDeOferta, leerEn, type Opciones, type Registro } from "./campos";

/** A strategy with the settings of its benefit. */
export interface Mecanica {
  /**
   * A key of the table of names, so a strategy without a name there doesn't compile.
   */
  id: keyof typeof NOMBRES_DE_ESTRATEGIA;
  /**
   * The order counts for whoever answers them one after the other: a field that decides stands
   * before those whose `si` reads it, except for the common goal of BILLETE_PREM.
   */
  campos: readonly CampoDeOferta[];
}

/**
 * Makes a condition that holds when the stored answer is one of `valores`. The comparison is
 * strict: `es("dar_beneficio_cliente", true)` holds for true, but not for the text "true", for 1
 * or for a missing answer.
 */
const es = (clave: string, ...valores: readonly unknown[]) => {
  return (registro: Registro) => valores.includes(leerEn(registro, clave));
};

/**
 * One array serves every list that `productos` builds, so a change here reaches combos, kits,
 * prizes and free products together.
 */
const PRODUCTO_Y_CANTIDAD: readonly CampoDeOferta[] = [
  { clave: "sku", tipo: "producto", etiqueta: "Producto" },
  { clave: "cantidad", tipo: "unidades", etiqueta: "Cantidad", inicial: 1 },
];

/**
 * Builds a list of rows, each a product with its quantity. One row is the least unless the caller
 * says otherwise: combos and kits ask for 2. The result has no condition; a caller who needs one
 * copies the field and adds `si`, which leaves the shared parts as they are.
 */
const productos = (clave: string, etiqueta: string, minimo = 1): CampoDeOferta => ({
  clave,
  etiqueta,
  tipo: "filas",
  uno: "producto",
  minimo,
  campos: PRODUCTO_Y_CANTIDAD,
});

/**
 * Each pair has the value that is stored and then the words that are shown. BLINDAJE and
 * PLAN_SEMILLA share it, so a value changed here changes what both store, and an offer saved with
 * the old one would match no choice.
 */
const PERIODO: Opciones = [
  ["FACTURA", "En una sola factura"],
  ["VIGENCIA", "Durante la vigencia"],
];

/** What comes on top of a combo or kit. */
function adicional(encendido: string, grupo: string): CampoDeOferta[] {
  // The yes/no has a key of its own outside the group: for a combo,
  // `dar_beneficio_adicional_combo` beside `beneficio_adicional_combo.tipo`.
  const da = es(encendido, true);
  // Asks for the yes/no as well as for the type. A type chosen earlier may still be in the record
  // after the benefit is switched off, and by itself it would keep its fields open.
  const deTipo =
    (...tipos: string[]) =>
    (registro: Registro) =>
      da(registro) && es(`${grupo}.tipo`, ...tipos)(registro);
  // With the benefit on, DESCUENTO opens the amount, MIXTO the products and the amount,
  // PAGUE_LLEVE the two quantities; with it off just the yes/no remains. A new type needs its
  // value both in `opciones` and in the `deTipo` of each field that it uses, as nothing else ties
  // the two together.
  return [
    { clave: encendido, tipo: "siNo", etiqueta: "Da un beneficio adicional" },
    {
      clave: `${grupo}.tipo`,
      tipo: "opcion",
      etiqueta: "Beneficio adicional",
      si: da,
      opciones: [
        ["PRODUCTOS", "Productos gratis"],
        ["DESCUENTO", "Descuento en pesos"],
        ["MIXTO", "Productos y descuento"],
        ["PAGUE_LLEVE", "Pague y lleve"],
      ],
    },
    { ...productos(`${grupo}.productos`, "Productos gratis"), si: deTipo("PRODUCTOS", "MIXTO") },
    { clave: `${grupo}.descuento`, tipo: "pesos", etiqueta: "Descuento", si: deTipo("DESCUENTO", "MIXTO") },
    { clave: `${grupo}.pague`, tipo: "unidades", etiqueta: "Pague", si: deTipo("PAGUE_LLEVE") },
    { clave: `${grupo}.lleve`, tipo: "unidades", etiqueta: "Lleve", si: deTipo("PAGUE_LLEVE") },
  ];
}

/**
 * Used for the agreement as a whole and again in each exception, so both offer the same forms. The
 * third text of a choice is a remark on it.
 */
const FORMAS_DE_DINERO: Opciones = [
  ["SALIDA", "Salida de dinero"],
  ["FACTURA", "Descuento en factura", "El sistema no lo descuenta: ponlo tú en la factura."],
];

/** What a shop receives for keeping an agreement. */
function cumplimiento(si?: (registro: Registro) => boolean): CampoDeOferta[] {
  // Joins the caller's condition with the type. EXHIBICION and ARRIENDO_ESP pass none, so the type
  // alone decides; TOMA_BARRIO passes its yes/no, and until that is true the whole group stays
  // hidden, whatever type is stored.
  const conTipo =
    (...tipos: string[]) =>
    (registro: Registro) =>
      (si?.(registro) ?? true) && es("cumplimiento.tipo", ...tipos)(registro);
  // DINERO opens the amount, its form and the exceptions; PRODUCTOS the products and the
  // warehouse; MIXTO all five. The exceptions may be none, hence the least number of 0, and they
  // change the form of the money, not its amount. Without a condition from the caller the first
  // field gets no `si` at all and is asked in any case.
  return [
    {
      clave: "cumplimiento.tipo",
      tipo: "opcion",
      etiqueta: "El cliente recibe",
      ...(si && { si }),
      opciones: [
        ["DINERO", "Dinero"],
        ["PRODUCTOS", "Productos"],
        ["MIXTO", "Dinero y productos"],
      ],
    },
    { clave: "cumplimiento.monto", tipo: "pesos", etiqueta: "Importe", si: conTipo("DINERO", "MIXTO") },
    {
      clave: "cumplimiento.formaDinero",
      tipo: "opcion",
      etiqueta: "Cómo se entrega el dinero",
      si: conTipo("DINERO", "MIXTO"),
      opciones: FORMAS_DE_DINERO,
    },
    {
      clave: "cumplimiento.excepcionesClientes",
      tipo: "filas",
      uno: "cliente",
      minimo: 0,
      etiqueta: "Clientes que lo reciben de otra forma",
      si: conTipo("DINERO", "MIXTO"),
      campos: [
        { clave: "clienteCodigo", tipo: "cliente", etiqueta: "Cliente" },
        { clave: "formaDinero", tipo: "opcion", etiqueta: "Recibe", opciones: FORMAS_DE_DINERO },
      ],
    },
    { ...productos("cumplimiento.productos", "Productos"), si: conTipo("PRODUCTOS", "MIXTO") },
    {
      clave: "cumplimiento.bodegaId",
      tipo: "bodega",
      etiqueta: "Bodega de salida",
      si: conTipo("PRODUCTOS", "MIXTO"),
    },
  ];
}

/**
 * A goal of 0, null, an empty text and no goal at all count the same: there is none in common.
 * `metas_productos_billete` has the opposite condition, so the two must change together.
 */
const tieneMetaComun = ({ meta_unidades: meta }: Registro) => Boolean(meta);

/**
 * The ids must be those of `politicasComerciales`, each once; a test compares them. Keys and
 * choice values go into the benefit that the engine validates, so they can't be renamed here
 * alone. A key may serve several strategies: `skus_lider` is in DOCENA_13, TIRA_IMPULSO and
 * BILLETE_PREM, each with its own label. Where a choice changes the shape of the answers, each
 * shape has its own fields: DOCENA_13 asks four things once with `suma`, but with `independiente`
 * asks them in every row of `productos_config`.
 */
export const MECANICAS: readonly Mecanica[] = [
  {
    id: "REMATAZO",
    campos: [
      { clave: "skus_remate", tipo: "productos", etiqueta: "Agregar producto *" },
      { clave: "descuento_agresivo", tipo: "porcentaje", etiqueta: "Descuento (%) *" },
      { clave: "motivo_remate", tipo: "texto", etiqueta: "Motivo del remate *" },
    ],
  },
  {
    id: "ESCALERA_VOL",
    campos: [
      {
        clave: "alcance_escalera",
        tipo: "opcion",
        etiqueta: "Cuentan las unidades de",
        opciones: [
          ["PRODUCTO", "Un producto"],
          ["SELECCION", "Varios productos"],
          ["CATEGORIA", "Una categoría"],
          ["PEDIDO", "Todo el pedido"],
        ],
      },
      {
        clave: "sku_escalera",
        tipo: "producto",
        etiqueta: "Producto",
        si: es("alcance_escalera", "PRODUCTO"),
      },
      {
        clave: "skus_escalera",
        tipo: "productos",
        etiqueta: "Agregar producto",
        si: es("alcance_escalera", "SELECCION"),
      },
      {
        clave: "categoria_escalera",
        tipo: "categoria",
        etiqueta: "Categoría",
        si: es("alcance_escalera", "CATEGORIA"),
      },
      {
        clave: "tiers",
        tipo: "filas",
        etiqueta: "Niveles",
        uno: "nivel",
        minimo: 1,
        campos: [
          { clave: "cantidad", tipo: "unidades", etiqueta: "Desde unidades" },
          { clave: "descuento", tipo: "porcentaje", etiqueta: "Descuento (%)" },
        ],
      },
    ],
  },
  {
    id: "DOCENA_13",
    campos: [
      {
        clave: "modo_aplicacion",
        tipo: "opcion",
        etiqueta: "Cuentan",
        opciones: [
          ["suma", "Las unidades de todos los productos juntos"],
          ["independiente", "Las de cada producto por separado"],
        ],
      },
      {
        clave: "skus_lider",
        tipo: "productos",
        etiqueta: "Agregar producto que se compra",
        si: es("modo_aplicacion", "suma"),
      },
      {
        clave: "cada_unidades",
        tipo: "unidades",
        etiqueta: "Por cada unidades compradas",
        si: es("modo_aplicacion", "suma"),
      },
      {
        clave: "sku_bonificado",
        tipo: "producto",
        etiqueta: "Producto gratis",
        si: es("modo_aplicacion", "suma"),
      },
      {
        clave: "bonificacion_cantidad",
        tipo: "unidades",
        etiqueta: "Unidades gratis",
        si: es("modo_aplicacion", "suma"),
      },
      {
        clave: "productos_config",
        tipo: "filas",
        etiqueta: "Productos",
        uno: "producto",
        minimo: 1,
        si: es("modo_aplicacion", "independiente"),
        campos: [
          { clave: "sku_lider", tipo: "producto", etiqueta: "Producto que se compra" },
          { clave: "cada_unidades", tipo: "unidades", etiqueta: "Por cada" },
          { clave: "sku_bonificado", tipo: "producto", etiqueta: "Producto gratis" },
          { clave: "bonificacion_cantidad", tipo: "unidades", etiqueta: "Gratis" },
        ],
      },
    ],
  },
  {
    id: "COMBO_CANDADO",
    campos: [
      productos("productos_combo", "Productos del combo", 2),
      {
        clave: "modo_combo",
        tipo: "opcion",
        etiqueta: "El combo cuesta",
        opciones: [
          ["precio", "Un precio fijo"],
          ["descuento", "Menos que sus productos sueltos"],
        ],
      },
      {
        clave: "precio_combo",
        tipo: "precioPorLista",
        etiqueta: "Precio del combo",
        si: (beneficio) => beneficio.modo_combo !== "descuento",
      },
      {
        clave: "descuento_combo",
        tipo: "porcentaje",
        etiqueta: "Descuento (%)",
        si: es("modo_combo", "descuento"),
      },
      ...adicional("dar_beneficio_adicional_combo", "beneficio_adicional_combo"),
    ],
  },
  {
    id: "KIT_PRO",
    campos: [
      productos("productos_kit", "Productos del kit", 2),
      { clave: "precio_kit", tipo: "precioPorLista", etiqueta: "Precio del kit" },
      { clave: "temporada", tipo: "texto", etiqueta: "Ocasión del kit" },
      ...adicional("dar_beneficio_adicional_kit", "beneficio_adicional_kit"),
    ],
  },
  {
    id: "TIRA_IMPULSO",
    campos: [
      { clave: "skus_lider", tipo: "productos", etiqueta: "Agregar producto de impulso" },
      { clave: "cada_unidades", tipo: "unidades", etiqueta: "Unidades que debe comprar" },
      {
        clave: "tipo_beneficio_impulso",
        tipo: "opcion",
        etiqueta: "El cliente recibe",
        opciones: [
          ["DESCUENTO", "Un descuento"],
          ["BONIFICACION", "Unidades gratis"],
        ],
      },
      {
        clave: "descuento_impulso",
        tipo: "porcentaje",
        etiqueta: "Descuento (%)",
        si: es("tipo_beneficio_impulso", "DESCUENTO"),
      },
      {
        clave: "sku_bonificado",
        tipo: "producto",
        etiqueta: "Producto gratis",
        si: es("tipo_beneficio_impulso", "BONIFICACION"),
      },
      {
        clave: "bonificacion_cantidad",
        tipo: "unidades",
        etiqueta: "Unidades gratis",
        si: es("tipo_beneficio_impulso", "BONIFICACION"),
      },
    ],
  },
  {
    id: "MADRUGON",
    campos: [
      { clave: "hora_limite", tipo: "hora", etiqueta: "Hasta las" },
      { clave: "beneficio_porcentaje", tipo: "porcentaje", etiqueta: "Descuento (%)" },
    ],
  },
  {
    id: "BARRIDO",
    campos: [
      { clave: "dias_sin_compra", tipo: "unidades", etiqueta: "Días sin comprar" },
      { clave: "descuento_reactivacion", tipo: "porcentaje", etiqueta: "Descuento (%)" },
      { clave: "oferta_reactivacion", tipo: "texto", etiqueta: "Qué se le dice al cliente" },
    ],
  },
  {
    id: "PASAPORTE",
    campos: [
      { clave: "compras_requeridas", tipo: "unidades", etiqueta: "Compras para completarlo" },
      { clave: "monto_minimo_compra", tipo: "pesos", etiqueta: "Importe mínimo de cada compra" },
      {
        clave: "pasaporte.compraInsuficiente",
        tipo: "opcion",
        etiqueta: "Si una compra no llega al mínimo",
        opciones: [
          ["CONSERVAR", "Conserva lo acumulado"],
          ["REINICIAR", "Empieza de nuevo"],
        ],
      },
      {
        clave: "pasaporte.frecuencia",
        tipo: "opcion",
        etiqueta: "Recibe el premio",
        opciones: [
          ["CADA_META", "Cada vez que lo completa"],
          ["UNA_VEZ", "Una sola vez"],
        ],
      },
      productos("pasaporte.productos", "Premios"),
      { clave: "pasaporte.bodegaId", tipo: "bodega", etiqueta: "Bodega de los premios" },
    ],
  },
  {
    id: "BLINDAJE",
    campos: [
      { clave: "blindaje.categoria", tipo: "categoria", etiqueta: "Categoría" },
      { clave: "blindaje.skus", tipo: "productos", etiqueta: "Agregar producto estratégico" },
      { clave: "porcentaje_objetivo", tipo: "porcentaje", etiqueta: "Participación que debe alcanzar (%)" },
      { clave: "blindaje.compraMinima", tipo: "pesos", etiqueta: "Compra mínima de la categoría" },
      { clave: "blindaje.periodo", tipo: "opcion", etiqueta: "Se mide", opciones: PERIODO },
      {
        clave: "blindaje.frecuencia",
        tipo: "opcion",
        etiqueta: "Recibe el beneficio",
        opciones: [
          ["CADA_COMPRA", "En cada compra"],
          ["UNA_VEZ", "Una sola vez"],
        ],
      },
      {
        clave: "blindaje.tipo",
        tipo: "opcion",
        etiqueta: "El cliente recibe",
        opciones: [
          ["DESCUENTO", "Un descuento"],
          ["PRODUCTOS", "Productos gratis"],
        ],
      },
      {
        clave: "blindaje.descuento",
        tipo: "porcentaje",
        etiqueta: "Descuento (%)",
        si: es("blindaje.tipo", "DESCUENTO"),
      },
      { ...productos("blindaje.productos", "Productos gratis"), si: es("blindaje.tipo", "PRODUCTOS") },
      { clave: "blindaje.bodegaId", tipo: "bodega", etiqueta: "Bodega de salida" },
    ],
  },
  {
    id: "PLAN_SEMILLA",
    campos: [
      { clave: "tipo_display", tipo: "texto", etiqueta: "Tipo de exhibidor" },
      {
        clave: "micro_exhibidor.alcance",
        tipo: "opcion",
        etiqueta: "Debe comprar",
        opciones: [
          ["PRODUCTOS", "Ciertos productos"],
          ["CATEGORIA", "Una categoría"],
        ],
      },
      {
        ...productos("micro_exhibidor.productos", "Productos que debe comprar"),
        si: es("micro_exhibidor.alcance", "PRODUCTOS"),
      },
      {
        clave: "micro_exhibidor.categoria",
        tipo: "categoria",
        etiqueta: "Categoría",
        si: es("micro_exhibidor.alcance", "CATEGORIA"),
      },
      {
        clave: "micro_exhibidor.cantidadCategoria",
        tipo: "unidades",
        etiqueta: "Unidades de la categoría",
        si: es("micro_exhibidor.alcance", "CATEGORIA"),
      },
      { clave: "micro_exhibidor.periodo", tipo: "opcion", etiqueta: "Completa la compra", opciones: PERIODO },
      {
        clave: "micro_exhibidor.frecuencia",
        tipo: "opcion",
        etiqueta: "Recibe el exhibidor",
        opciones: [
          ["UNA_VEZ", "Una sola vez"],
          ["CADA_META", "Cada vez que completa la compra"],
        ],
      },
      { clave: "micro_exhibidor.sku", tipo: "producto", etiqueta: "Exhibidor" },
      { clave: "micro_exhibidor.cantidad", tipo: "unidades", etiqueta: "Cuántos recibe" },
      { clave: "micro_exhibidor.bodegaId", tipo: "bodega", etiqueta: "Bodega de salida" },
    ],
  },
  {
    id: "EXHIBICION",
    campos: [
      { clave: "tipo_exhibicion", tipo: "texto", etiqueta: "Tipo de exhibición" },
      { clave: "metros_cuadrados", tipo: "unidades", decimales: 2, etiqueta: "Metros cuadrados" },
      ...cumplimiento(),
    ],
  },
  {
    id: "ARRIENDO_ESP",
    campos: [
      { clave: "ubicacion_requerida", tipo: "texto", etiqueta: "Ubicación negociada" },
      { clave: "periodo_exclusividad_meses", tipo: "unidades", etiqueta: "Meses de exclusividad" },
      ...cumplimiento(),
    ],
  },
  {
    id: "OP_FACHADA",
    campos: [
      { clave: "inversion_branding", tipo: "pesos", etiqueta: "Inversión" },
      { clave: "periodo_contrato_meses", tipo: "unidades", etiqueta: "Meses del contrato" },
    ],
  },
  {
    id: "TOMA_BARRIO",
    campos: [
      { clave: "tipo_activacion", tipo: "texto", etiqueta: "Tipo de actividad" },
      {
        clave: "recursos_actividad",
        tipo: "filas",
        etiqueta: "Presupuesto",
        uno: "concepto",
        minimo: 1,
        campos: [
          { clave: "concepto", tipo: "texto", etiqueta: "Concepto" },
          { clave: "valor", tipo: "pesos", etiqueta: "Valor" },
        ],
      },
      { clave: "dar_beneficio_cliente", tipo: "siNo", etiqueta: "El cliente recibe un beneficio" },
      ...cumplimiento(es("dar_beneficio_cliente", true)),
    ],
  },
  {
    id: "BILLETE_PREM",
    campos: [
      {
        ...productos("metas_productos_billete", "Meta de cada producto"),
        // The opposite of `tieneMetaComun`. With 50 in `meta_unidades` the offer asks for that
        // goal and its products, and this list is hidden; with 0 or nothing there it asks for a
        // goal for each product. The two sides are never open together.
        si: (billete) => !billete.meta_unidades,
      },
      // Older prizes have one goal for all their products.
      { clave: "skus_lider", tipo: "productos", etiqueta: "Agregar producto que cuenta", si: tieneMetaComun },
      { clave: "meta_unidades", tipo: "unidades", etiqueta: "Meta de unidades", si: tieneMetaComun },
      {
        clave: "premio_billete",
        tipo: "opcion",
        etiqueta: "Premio",
        opciones: [
          ["DINERO", "Dinero"],
          ["PRODUCTOS", "Productos"],
        ],
      },
      { clave: "monto_incentivo", tipo: "pesos", etiqueta: "Importe", si: es("premio_billete", "DINERO") },
      {
        ...productos("productos_premio_billete", "Productos del premio"),
        si: es("premio_billete", "PRODUCTOS"),
      },
      {
        clave: "bodega_premio_billete",
        tipo: "bodega",
        etiqueta: "Bodega del premio",
        si: es("premio_billete", "PRODUCTOS"),
      },
    ],
  },
];

/** All kinds of offer by their names: as the company calls them, else as they are called here. */
export function tiposConNombre(
  propios: readonly { id: string; nombre: string }[],
): readonly { id: string; nombre: string }[] {
  const usuales = Object.entries(NOMBRES_DE_ESTRATEGIA).map(([id, nombre]) => ({ id, nombre }));
  // The company's types come first, in their order, and a usual one is added only if its id isn't
  // among them. With `{ id: "MADRUGON", nombre: "Temprano" }` as the only own type, that name
  // heads the list and the usual name of MADRUGON is left out. Own ids that the table doesn't know
  // are kept, and without own types just the usual names remain.
  return [...propios, ...usuales.filter(({ id }) => !propios.some((tipo) => tipo.id === id))];
}
