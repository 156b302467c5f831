/*
 * Works out how many rewards of a stamp card a client can receive now, from the purchases in the
 * history. The purchases become dated stamps, returns lower their amounts, and the stamps are laid
 * on cards one after another; the full cards less the rewards already given are what is left to
 * give. Nothing is stored between calls: the whole count is made anew from the history each time.
 * Data that can't be relied on stops the count with an error, which evaluarPasaporte turns into a
 * result with `conocido` false and the reason in `detalle`.
 */
import { enCentavos, getNetOrderTotal } from "../dinero";
import { getOrderSkuLines } from "../incentivos/lineasPorSku";
import { esRegistro } from "../registro";
import { aTexto, codigoDeEstado } from "../texto";
import { type Dia, esDia } from "../tiempo";
import { esCompraMinima } from "./blindaje";
import {
  type Compra,
  compraDeOrigen,
  diaDeCompra,
  esDevolucion,
  estaAnulada,
  estadoDeCompra,
  estaEntregada,
  idDeCompra,
} from "./compras";
import { type Control, mensajesDe } from "./controles";
import { esEnteroEntre, hayRepetidos, leer, type PorLeer } from "./lectura";
import {
  ajustesDePatron,
  bonificacionesDe,
  CANTIDAD_MAXIMA,
  type DatosDeCompra,
  enVigencia,
  esBodega,
  esDePatron,
  exigirDetalle,
  motivoDe,
  sinAnular,
  sonCiclos,
  sonProductosConCantidad,
  tieneVigencia,
} from "./patronesCompra";
import type { BeneficioComercial, ConfigPasaporte, EstrategiaComercial, ProductoCantidad } from "./registros";

/** A card of stamps: each delivered purchase that is large enough is one, and a full card earns products. */

export interface ResultadoPasaporte {
  /**
   * When false, the zeros beside it mean that nothing could be counted, not that the client has
   * earned nothing.
   */
  conocido: boolean;
  /** Full cards that are to be rewarded now. */
  ciclos: number;
  /** Stamps collected. */
  compras: number;
  /** Stamps missing to the next full card. */
  faltantes: number;
  /**
   * Already multiplied by `ciclos`. In a known result without rewards the products are still
   * listed, each with quantity 0.
   */
  premios: ProductoCantidad[];
  detalle: string;
}

type Beneficio = PorLeer<BeneficioComercial>;

export function esEstrategiaPasaporte(estrategia: EstrategiaComercial): boolean {
  return esDePatron(estrategia, "PASAPORTE", "pasaporte");
}

/**
 * An empty list means valid. Without a readable `pasaporte` the controls of the prizes are not
 * run, and one message stands for them all.
 */
export function validarPasaporte(beneficio: Beneficio = {}): string[] {
  const tarjeta = mensajesDe(beneficio, TARJETA);
  if (!esRegistro(beneficio.pasaporte))
    return [...tarjeta, "Selecciona los premios del inventario y sus cantidades."];
  return [...tarjeta, ...mensajesDe(leer<ConfigPasaporte>(beneficio.pasaporte), PREMIOS)];
}

const TARJETA: readonly Control<Beneficio>[] = [
  [
    ({ compras_requeridas: compras }) => esEnteroEntre(compras, 1, CANTIDAD_MAXIMA),
    "Define entre 1 y 100.000 compras para completar el pasaporte.",
  ],
  [({ monto_minimo_compra: monto }) => esCompraMinima(monto), "Define el importe mínimo por compra."],
];

/**
 * CONSERVAR leaves the stamps of the open card when a purchase is too small, REINICIAR takes them
 * away. UNA_VEZ allows one reward in all, CADA_META one for each full card.
 */
const PREMIOS: readonly Control<PorLeer<ConfigPasaporte>>[] = [
  [
    ({ compraInsuficiente: efecto }) => efecto === "CONSERVAR" || efecto === "REINICIAR",
    "Elige qué sucede si una compra no alcanza el mínimo.",
  ],
  [
    ({ frecuencia }) => frecuencia === "UNA_VEZ" || frecuencia === "CADA_META",
    "Elige cuántas veces puede recibir el premio.",
  ],
  [
    ({ productos }) => sonProductosConCantidad(productos, 30, codigoDeEstado),
    "Selecciona los premios y sus cantidades, sin repetir productos.",
  ],
  [({ bodegaId }) => esBodega(bodegaId), "Selecciona la bodega de los premios."],
];

/**
 * Doesn't pass on the errors of the count: on failure no reward is offered, and the card is shown
 * as if all its stamps were missing.
 */
export function evaluarPasaporte(
  estrategia: EstrategiaComercial,
  datos: Pick<DatosDeCompra, "historial" | "fecha">,
): ResultadoPasaporte {
  try {
    return contarSellos(estrategia, datos);
  } catch (error) {
    const { compras_requeridas: requeridas } = ajustesDePatron(estrategia);
    return {
      conocido: false,
      ciclos: 0,
      compras: 0,
      faltantes: typeof requeridas === "number" ? requeridas : 0,
      premios: [],
      detalle: motivoDe(error, "Revisa el historial de compras."),
    };
  }
}

function contarSellos(
  estrategia: EstrategiaComercial,
  { historial, fecha }: Pick<DatosDeCompra, "historial" | "fecha">,
): ResultadoPasaporte {
  const ajustes = ajustesDePatron(estrategia);
  const { pasaporte, compras_requeridas: requeridas = 0, monto_minimo_compra: minimo = 0 } = ajustes;
  exigirDetalle(
    pasaporte !== undefined &&
      validarPasaporte(ajustes).length === 0 &&
      esDia(fecha) &&
      tieneVigencia(estrategia),
    "Completa la configuración y la vigencia del pasaporte.",
  );
  // A history that hasn't arrived is an error, while an empty one is a valid answer with no
  // stamps.
  exigirDetalle(Array.isArray(historial), "El historial de compras todavía no está disponible.");
  const ids = historial.map(idDeCompra);
  // Stamps are kept by id and returns find their purchase by it, so a missing or repeated id would
  // mix up purchases.
  exigirDetalle(
    !ids.includes("") && !hayRepetidos(ids),
    "Hay compras sin identificar o repetidas en el historial.",
  );

  const compras = historial.filter((compra) => !estaAnulada(compra));
  const entregados = sinAnular(historial).reduce(
    (suma, compra) => suma + premiosDados(estrategia, compra),
    0,
  );
  // With 5 required, 12 stamps make 2 full cards and leave 2 on the open one. If 1 reward was
  // given, CADA_META leaves 1 to give and UNA_VEZ none.
  const { llenas, sellos } = llenarTarjetas(sellosDe(estrategia, compras, { historial, fecha }), {
    requeridas,
    minimo,
    reinicia: pasaporte.compraInsuficiente === "REINICIAR",
  });

  const unaVez = pasaporte.frecuencia === "UNA_VEZ";
  const porUnaVez = entregados > 0 ? 0 : Math.min(1, llenas);
  // A later return or annulment can leave fewer full cards than rewards given; that must not
  // become a negative quantity.
  const ciclos = unaVez ? porUnaVez : Math.max(0, llenas - entregados);
  const premios = pasaporte.productos.map(({ sku, cantidad }) => ({ sku, cantidad: cantidad * ciclos }));
  // Too large a reward is refused as a whole and not cut down to the maximum.
  exigirDetalle(
    ciclos <= CANTIDAD_MAXIMA && premios.every(({ cantidad }) => cantidad <= CANTIDAD_MAXIMA),
    "La cantidad de premios supera el máximo permitido por factura.",
  );
  // `compras` counts the stamps that still stand, 2 × 5 + 2 = 12 in the example, so those lost by
  // a restart are not in it. `faltantes` is 0 while a reward waits, even if the next card has been
  // begun.
  return {
    conocido: true,
    ciclos,
    compras: llenas * requeridas + sellos,
    faltantes: ciclos > 0 ? 0 : requeridas - sellos,
    premios,
    detalle: textoDePasaporte({ ciclos, yaRecibido: unaVez && entregados > 0, sellos, requeridas }),
  };
}

/**
 * The rewards that one purchase carried, in full cards and not in units. Each prize line repeats
 * the number of the whole purchase, so it is read once: two products for one card count as 1.
 * Lines that disagree on the number or the warehouse stop the count.
 */
function premiosDados(estrategia: EstrategiaComercial, compra: Compra): number {
  if (esDevolucion(compra)) return 0;
  const premios = bonificacionesDe(estrategia, compra).map((linea) => linea.premio_pasaporte);
  if (premios.length === 0) return 0;
  const [premio] = premios;
  exigirDetalle(
    sonCiclos(premio) &&
      premios.every((otro) => otro?.ciclos === premio.ciclos && otro.bodegaId === premio.bodegaId),
    "Hay premios anteriores del pasaporte que requieren revisión.",
  );
  return premio.ciclos;
}

interface Sello {
  id: string;
  dia: Dia;
  hora: string;
  /**
   * Falls with each return, and is compared with the minimum only when all returns are taken off.
   */
  importe: number;
}

/** The purchases that can be stamps, in the order in which they were made, less what came back of them. */
function sellosDe(
  estrategia: EstrategiaComercial,
  compras: readonly Compra[],
  { historial, fecha }: { historial: readonly Compra[]; fecha: Dia },
): Sello[] {
  // Taken from the whole history, annulled purchases included: a return of one that gives no stamp
  // is passed over below, and only one whose purchase is nowhere to be found is an error.
  const conocidas = new Set(historial.map(idDeCompra));
  const sellos = new Map<string, Sello>();
  // Set aside until all purchases are read, since a return may come before its purchase in the
  // history.
  const devoluciones: Compra[] = [];
  for (const compra of compras) {
    const devuelve = esDevolucion(compra);
    if (!devuelve && !estaEntregada(compra)) continue;
    const dia = diaDeCompra(compra);
    exigirDetalle(esDia(dia), "Una compra tiene la fecha incompleta.");
    if (dia > fecha) continue;
    if (devuelve) devoluciones.push(compra);
    else if (enVigencia(estrategia, dia)) {
      const sello = {
        id: idDeCompra(compra),
        dia,
        hora: aTexto(compra.hora).trim(),
        importe: importeDe(compra),
      };
      // A purchase in which no product has an amount above 0 is no stamp, and it doesn't restart a
      // card either, as it never reaches llenarTarjetas.
      if (getOrderSkuLines(compra).some(({ amount }) => amount > 0)) sellos.set(sello.id, sello);
    }
  }
  for (const devolucion of devoluciones) {
    const origen = compraDeOrigen(devolucion);
    exigirDetalle(conocidas.has(origen), "Falta vincular una devolución con su compra original.");
    const sello = sellos.get(origen);
    if (!sello) continue;
    exigirDetalle(Boolean(devolucion.items?.length), "Falta el detalle de una devolución.");
    getOrderSkuLines(devolucion);
    // The sign with which a return is stored doesn't matter. A purchase returned in full stays in
    // the list with 0, so below a higher minimum it can still restart the card.
    sello.importe -= Math.abs(getNetOrderTotal(devolucion));
  }
  // The order decides which stamps a restart takes away. The id settles equal days and hours, so
  // the result doesn't depend on how the history was sorted.
  return [...sellos.values()].sort(
    (a, b) => a.dia.localeCompare(b.dia) || a.hora.localeCompare(b.hora) || a.id.localeCompare(b.id),
  );
}

function importeDe(compra: Compra): number {
  exigirDetalle(Boolean(compra.items?.length), "Falta el detalle de una compra del pasaporte.");
  // The net total of the order is used once it is ENTREGADO or its `novedadGestionada` is set;
  // until then the amounts of its product lines are added up.
  const enParte = estadoDeCompra(compra) !== "ENTREGADO" && compra.novedadGestionada !== true;
  return enParte
    ? getOrderSkuLines(compra).reduce((suma, { amount }) => suma + amount, 0)
    : getNetOrderTotal(compra);
}

/**
 * With 3 required, two good purchases, a small one and two good ones give 1 full card and 1 stamp
 * if stamps are kept, but no full card and 2 stamps with `reinicia`. Cards that are already full
 * are never lost. `requeridas` must be at least 1, or even a purchase that is too small would fill
 * a card.
 */
function llenarTarjetas(
  sellos: readonly Sello[],
  { requeridas, minimo, reinicia }: { requeridas: number; minimo: number; reinicia: boolean },
): { llenas: number; sellos: number } {
  let llenas = 0;
  let enTarjeta = 0;
  for (const { importe } of sellos) {
    if (enCentavos(importe) >= enCentavos(minimo)) enTarjeta += 1;
    else if (reinicia) enTarjeta = 0;
    if (enTarjeta < requeridas) continue;
    llenas += 1;
    enTarjeta = 0;
  }
  return { llenas, sellos: enTarjeta };
}

/**
 * Waiting rewards are told first; the progress, such as 2 of 5 with 3 missing, is told only when
 * there is none and the single reward wasn't received before.
 */
function textoDePasaporte(avance: {
  ciclos: number;
  yaRecibido: boolean;
  sellos: number;
  requeridas: number;
}): string {
  const { ciclos, yaRecibido, sellos, requeridas } = avance;
  if (ciclos === 1) return "1 premio del pasaporte disponible.";
  if (ciclos > 1) return `${ciclos} premios del pasaporte disponibles.`;
  if (yaRecibido) return "El cliente ya recibió el premio del pasaporte.";
  return `Pasaporte: ${sellos} de ${requeridas} compras; faltan ${requeridas - sellos}.`;
}
