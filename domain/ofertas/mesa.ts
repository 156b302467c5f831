import { sameValue } from "../documents";
import { aNumero } from "../numero";
import { type Acuerdo, emparejar, esPropia, seVendeLoMismo } from "../pedidos/acuerdo";
import { isGiftLine } from "../pedidos/lineas";
import { aTexto } from "../texto";
import { seGanaComprando } from "./comprasDeCliente";
import {
  aplicarDescuentoOferta,
  esAgrupada,
  idDeEstrategia,
  type LineaOferta,
  ofertaDeGrupo,
  ofertasDeLinea,
} from "./lineaOferta";
import type { EstrategiaComercial, OfertaAcordada } from "./registros";

/**
 * The lines of a cart while offers are tried on them one after another. Of a stored order each offer has two readings:
 * as it was agreed, for what the order held then, and as it is today, for all the rest.
 */

export interface Puesta {
  linea: LineaOferta;
  /** The stored line that it stands for, as far as it is within what was agreed. */
  guardada: LineaOferta | null;
  /** The offers that have counted it, as they were read. */
  ofertas: readonly EstrategiaComercial[];
}

export interface Lectura {
  oferta: EstrategiaComercial;
  esAcordada: boolean;
  /** Whether it is about a line at all. */
  cuenta: (puesta: Puesta) => boolean;
  /** What one of its combos or kits costs, where that was agreed. */
  precioAgrupada?: number;
}

export function ponerEnMesa(
  lineas: readonly LineaOferta[],
  comoQuedan: (linea: LineaOferta) => LineaOferta,
  acuerdo: Acuerdo | undefined,
): Puesta[] {
  const guardadas = acuerdo && emparejar(lineas, acuerdo.lineas);
  return lineas.map((linea, i) => ({
    linea: comoQuedan(linea),
    guardada: guardadas?.[i] ?? null,
    ofertas: [],
  }));
}

interface Eleccion {
  id: string;
  /** As it reads now; absent when it was deleted. */
  hoy: EstrategiaComercial | undefined;
  /** How many of its combo or kit the order holds. */
  unidades: number;
}

/**
 * Tries one chosen offer on an order that was sold under offers. `intentar` answers whether a reading gave anything.
 * Answers the combo or kit that the order holds more of than was agreed, although nobody can buy it any more.
 */
export function aplicarConAcuerdo(
  { id, hoy, unidades }: Eleccion,
  acuerdo: Acuerdo,
  intentar: (lectura: Lectura) => boolean,
  dejarComoEstaba: (id: string, oferta: EstrategiaComercial | undefined) => boolean,
): LineaOferta | null {
  const acordadas = acuerdo.ofertas.filter(({ oferta }) => idDeEstrategia(oferta) === id);
  const comoEsHoy = (cuenta: Lectura["cuenta"] = () => true) =>
    hoy !== undefined && intentar({ oferta: hoy, esAcordada: false, cuenta });
  const estaba = acuerdo.lineas.some((linea) => ofertasDeLinea(linea).includes(id));
  if (!estaba && acordadas.length === 0) {
    comoEsHoy();
    return null;
  }

  const conjunto = acuerdo.lineas.find(
    (linea) => esAgrupada(linea) && ofertaDeGrupo(linea) === id && linea.esBonificacion !== true,
  );
  if (conjunto) {
    const oferta = acordadas.at(-1)?.oferta;
    const comoSeAcordo = () =>
      oferta
        ? intentar({ oferta, esAcordada: true, cuenta: () => true, precioAgrupada: conjunto.precio })
        : dejarComoEstaba(id, undefined);
    if (unidades <= conjunto.unidades) {
      if (!comoSeAcordo()) comoEsHoy();
      return null;
    }
    return !comoEsHoy() && comoSeAcordo() ? conjunto : null;
  }

  const iguales = acordadas.filter(
    ({ oferta }) => hoy && !seGanaComprando(oferta) && diceLoMismo(oferta, hoy),
  );
  const distintas = acordadas.filter((una) => !iguales.includes(una));
  const dioProductos = acuerdo.lineas.some(
    (linea) => linea.oferta_aplicada_id === id && linea.esBonificacion === true,
  );
  const contadas = new Set<EstrategiaComercial>();
  for (const acordada of distintas) {
    const { oferta } = acordada;
    if (!seGanaComprando(oferta)) {
      if (intentar({ oferta, esAcordada: true, cuenta: laConto(acordada) })) contadas.add(oferta);
      continue;
    }
    // What rests on a client's purchases was earned once. While the order sells all that it did, nobody asks for it again.
    const sigue =
      dejarComoEstaba(id, oferta) || intentar({ oferta, esAcordada: true, cuenta: laConto(acordada) });
    if (!sigue) continue;
    // His purchases would earn the same prize again. Of a discount, today's reading gives only what was added.
    if (dioProductos) return null;
    contadas.add(oferta);
  }
  if (acordadas.length === 0 && dejarComoEstaba(id, undefined)) return null;
  if (comoEsHoy(({ ofertas }) => !ofertas.some((una) => contadas.has(una)))) return null;
  for (const acordada of iguales) {
    intentar({ oferta: acordada.oferta, esAcordada: true, cuenta: laConto(acordada) });
  }
  return null;
}

function laConto(acordada: OfertaAcordada): Lectura["cuenta"] {
  return ({ guardada }) => guardada !== null && conto(acordada, guardada);
}

/** Whether an offer had counted a stored line. */
export function conto({ renglones }: OfertaAcordada, { renglon = Number.NaN }: LineaOferta): boolean {
  return !renglones || renglones.includes(renglon);
}

/** What an offer had given stays as it was stored, while the order sells all that it did; null when it doesn't. */
export function comoEstaba(
  puestas: readonly Puesta[],
  id: string,
  oferta: EstrategiaComercial | undefined,
  { lineas }: Acuerdo,
): Puesta[] | null {
  const propias = puestas.map(({ linea }) => linea).filter(esPropia);
  // What a person gives away isn't on the table.
  const vendidas = lineas.filter((linea) => esPropia(linea) && !isGiftLine(linea));
  if (!seVendeLoMismo(propias, vendidas)) return null;
  const ofertas = oferta ? [oferta] : [];
  const dadas = lineas.filter((linea) => !esPropia(linea) && ofertaDeGrupo(linea) === id);
  return [
    ...puestas.map((puesta) => {
      const { guardada, linea } = puesta;
      if (!guardada || guardada.oferta_aplicada_id !== id) return puesta;
      return { guardada, linea: conLoGuardado(linea, guardada), ofertas: [...puesta.ofertas, ...ofertas] };
    }),
    ...dadas.map((linea) => ({ linea, guardada: linea, ofertas })),
  ];
}

function conLoGuardado(linea: LineaOferta, guardada: LineaOferta): LineaOferta {
  const { oferta_aplicada_id: id, oferta_nombre: nombre, tag: etiqueta, blindaje_aplicado: marca } = guardada;
  const oferta = { id: aTexto(id), nombre: aTexto(nombre), etiqueta: aTexto(etiqueta) };
  const descuento = guardada.descuento_oferta ?? aNumero(guardada.descuento);
  return {
    ...aplicarDescuentoOferta(linea, oferta, descuento, aTexto(guardada.oferta_detalle)),
    ...(marca && { blindaje_aplicado: marca }),
  };
}

/** Whether two readings of an offer give the same for the same; when it holds is another question. */
function diceLoMismo(una: EstrategiaComercial, otra: EstrategiaComercial): boolean {
  return sameValue(terminosDe(una), terminosDe(otra));
}

/** What an offer gives, and for what. */
const TERMINOS = [
  "estrategia_id",
  "tipo",
  "beneficio",
  "parametros_mecanica",
  "condiciones",
  "regla_activacion",
  "operadorRegla",
  "prioridad",
  "combinable",
  "modo_concurrencia",
  "ofertasIncompatibles",
] as const satisfies readonly (keyof EstrategiaComercial)[];

const terminosDe = (oferta: EstrategiaComercial) => conCampos(oferta, TERMINOS);

/** An offer as an order keeps it, without its pictures and its history. */
export function comoSeLee(oferta: EstrategiaComercial): EstrategiaComercial {
  return conCampos(oferta, [
    ...(["id", "nombre", "etiqueta", "fecha_inicio", "fecha_fin", "limite_uso"] as const),
    ...TERMINOS,
  ]);
}

function conCampos(
  oferta: EstrategiaComercial,
  campos: readonly (keyof EstrategiaComercial)[],
): EstrategiaComercial {
  return Object.fromEntries(
    campos.flatMap((campo) => (oferta[campo] === undefined ? [] : [[campo, oferta[campo]]])),
  );
}
