import { aNumero } from "../numero";
import { isGiftLine } from "../pedidos/lineas";
import { aTexto, plegarCodigo } from "../texto";
import type { Dia } from "../tiempo";
import { esEstrategiaBlindaje } from "./blindaje";
import { type ContextoOferta, diaDeVenta, estaAcordada } from "./contexto";
import { comoLista } from "./lectura";
import {
  esAgrupada,
  type IndiceCatalogo,
  idDeEstrategia,
  type LineaOferta,
  reiniciarLineaOferta,
} from "./lineaOferta";
import {
  aplicarBonificacionDocena,
  blindaje,
  pasaporte,
  planSemilla,
  tiraDeImpulso,
} from "./mecanicasBonificacion";
import { combo, kit } from "./mecanicasConjunto";
import {
  condicionesDe,
  descuentoDeProducto,
  escaleraDeVolumen,
  liderYComplemento,
  madrugon,
  reactivacion,
  remate,
} from "./mecanicasDescuento";
import { esEstrategiaPasaporte } from "./pasaporte";
import { esEstrategiaPlanSemilla } from "./planSemilla";
import { aplicaEnFactura } from "./politicas";
import type { EstrategiaComercial } from "./registros";
import { cumpleReglasActivacion } from "./reglasActivacion";
import type { Mecanica, Turno } from "./turno";
import { beneficioDe, validarEstrategia } from "./validacion";

export type { ContextoOferta } from "./contexto";
export type { LineaOferta } from "./lineaOferta";

export interface ResultadoOfertas {
  lineas: LineaOferta[];
  /** Ids of the strategies that stand on some line. */
  ofertasAplicadas: string[];
  /** Ids of the selected ones that don't. */
  ofertasRetiradas: string[];
}

/**
 * Prices a cart with the strategies that were chosen: the highest priority first, and on every line the best
 * discount stays. It can be run again on its own lines, and changes nothing that it is given.
 */
export function aplicarOfertas(
  entrada: readonly LineaOferta[],
  seleccionadas: readonly string[],
  estrategias: readonly EstrategiaComercial[],
  contexto: ContextoOferta,
): ResultadoOfertas {
  const elegidas = [...new Set(seleccionadas)].filter((id) => id !== "");
  const { conocidos, enVenta } = indiceDe(contexto.catalogo);
  const agrupadas = unidadesPorOferta(entrada);

  let lineas = entrada.filter((linea) => !isGiftLine(linea) && !esDelMotor(linea)).map(reiniciarLineaOferta);
  const aplicadas: EstrategiaComercial[] = [];
  for (const estrategia of porPrioridad(elegidas, estrategias)) {
    if (
      !puedeAplicarse(estrategia, contexto) ||
      !aplicadas.every((otra) => sonCompatibles(estrategia, otra))
    ) {
      continue;
    }
    const unidades = agrupadas.get(idDeEstrategia(estrategia)) ?? 1;
    // What an order was given stays, also when one of its products isn't sold any more.
    const indice = estaAcordada(contexto, estrategia) ? conocidos : enVenta;
    const resultado = aplicarEstrategia(lineas, estrategia, contexto, indice, unidades);
    lineas = resultado.lineas;
    if (resultado.aplicada) aplicadas.push(estrategia);
  }

  const finales = conObsequios(lineas, entrada);
  const ofertasAplicadas = [
    ...new Set(finales.map((linea) => aTexto(linea.oferta_aplicada_id).trim())),
  ].filter((id) => id !== "");
  return {
    lineas: finales,
    ofertasAplicadas,
    ofertasRetiradas: elegidas.filter((id) => !ofertasAplicadas.includes(id)),
  };
}

interface Indices {
  conocidos: IndiceCatalogo;
  /** Without the products that are switched off: no offer sells or gives them. */
  enVenta: IndiceCatalogo;
}

const indices = new WeakMap<ContextoOferta["catalogo"], Indices>();

/** A screen that offers many strategies asks for each of them with the same catalogue of thousands. */
function indiceDe(catalogo: ContextoOferta["catalogo"]): Indices {
  const conocido = indices.get(catalogo);
  if (conocido) return conocido;
  const indexar = (productos: ContextoOferta["catalogo"]) =>
    new Map(productos.map((producto) => [aTexto(producto.sku), producto]));
  const indice = {
    conocidos: indexar(catalogo),
    enVenta: indexar(catalogo.filter(({ activo }) => activo !== false)),
  };
  indices.set(catalogo, indice);
  return indice;
}

/** What an earlier run added; what still applies is added again. */
function esDelMotor(linea: LineaOferta): boolean {
  return linea.esBonificacion === true || esAgrupada(linea);
}

/** How many of each combo or kit the order holds. */
function unidadesPorOferta(lineas: readonly LineaOferta[]): Map<string, number> {
  const unidades = new Map<string, number>();
  for (const linea of lineas) {
    const { oferta_aplicada_id: oferta = "" } = linea;
    if (!esAgrupada(linea) || linea.esBonificacion === true) continue;
    unidades.set(oferta, (unidades.get(oferta) ?? 0) + Math.max(0, aNumero(linea.unidades)));
  }
  return unidades;
}

/** The chosen strategies that exist, the highest priority first and otherwise as they were chosen. */
function porPrioridad(
  elegidas: readonly string[],
  estrategias: readonly EstrategiaComercial[],
): EstrategiaComercial[] {
  const porId = new Map(estrategias.map((estrategia) => [idDeEstrategia(estrategia), estrategia]));
  const prioridad = (estrategia: EstrategiaComercial) => aNumero(estrategia.prioridad) || 100;
  return elegidas.flatMap((id) => porId.get(id) ?? []).sort((una, otra) => prioridad(otra) - prioridad(una));
}

/** Whether a strategy can be applied at all: it is in use, fit for an invoice and set up completely. */
function puedeAplicarse(estrategia: EstrategiaComercial, contexto: ContextoOferta): boolean {
  return (
    (estaAcordada(contexto, estrategia) || estaEnUso(estrategia, diaDeVenta(contexto))) &&
    sirveEnFactura(estrategia)
  );
}

function sirveEnFactura(estrategia: EstrategiaComercial): boolean {
  return aplicaEnFactura(estrategia) && sonListas(estrategia) && validarEstrategia(estrategia).valida;
}

/** Whether whoever sells may be shown a strategy on a day; what an order must hold for it is another question. */
export function seOfreceEnFactura(estrategia: EstrategiaComercial, dia: Dia): boolean {
  return estaEnUso(estrategia, dia) && sirveEnFactura(estrategia);
}

/** Whether it is switched on, approved and in force. */
function estaEnUso(estrategia: EstrategiaComercial, dia: Dia): boolean {
  const { activo, publicada, estado, requiere_aprobacion, aprobacion_estado } = estrategia;
  const { fecha_inicio: inicio, fecha_fin: fin } = estrategia;
  return (
    Boolean(activo) &&
    publicada !== false &&
    estado !== "PAUSADO" &&
    estado !== "BORRADOR" &&
    (requiere_aprobacion !== true || aprobacion_estado === "APROBADA") &&
    (!inicio || inicio <= dia) &&
    (!fin || fin >= dia)
  );
}

/** Conditions that can't be read are not the same as none. */
function sonListas({ regla_activacion, limite_uso, ofertasIncompatibles }: EstrategiaComercial): boolean {
  return [regla_activacion, limite_uso, ofertasIncompatibles].every(
    (lista) => !lista || Array.isArray(lista),
  );
}

/** It is enough that one of the two excludes the other. */
function sonCompatibles(una: EstrategiaComercial, otra: EstrategiaComercial): boolean {
  const excluye = (quien: EstrategiaComercial, aQuien: EstrategiaComercial) =>
    quien.combinable === false || comoLista(quien.ofertasIncompatibles).includes(idDeEstrategia(aQuien));
  return !excluye(una, otra) && !excluye(otra, una);
}

/** What a person gives away is invisible to every offer and keeps its place. */
function conObsequios(lineas: readonly LineaOferta[], entrada: readonly LineaOferta[]): LineaOferta[] {
  const finales = [...lineas];
  for (const [posicion, linea] of entrada.entries()) {
    if (isGiftLine(linea)) finales.splice(posicion, 0, reiniciarLineaOferta({ ...linea, precio: 0 }));
  }
  return finales;
}

export interface ResultadoEstrategia {
  lineas: LineaOferta[];
  aplicada: boolean;
}

/** One strategy on the lines as they stand. */
export function aplicarEstrategia(
  lineas: readonly LineaOferta[],
  estrategia: EstrategiaComercial,
  contexto: ContextoOferta,
  indice: IndiceCatalogo,
  unidadesAgrupadas: number,
): ResultadoEstrategia {
  const turno = {
    lineas,
    estrategia,
    beneficio: beneficioDe(estrategia),
    contexto,
    indice,
    unidadesAgrupadas,
  };
  const cumple = cumpleReglasActivacion(estrategia, lineas, contexto, indice);
  const con = cumple ? mecanicaDe(turno)?.(turno) : null;
  return con ? { lineas: con, aplicada: true } : { lineas: [...lineas], aplicada: false };
}

/**
 * How a strategy works. Its key decides, but older documents carry the settings of another mechanic under a key of
 * their own: the first that fits holds.
 */
function mecanicaDe(turno: Turno): Mecanica | undefined {
  const { estrategia, beneficio } = turno;
  const clave = plegarCodigo(estrategia.estrategia_id || estrategia.tipo);
  const mecanicas: readonly (readonly [boolean, Mecanica])[] = [
    [clave.includes("DOCENA"), aplicarBonificacionDocena],
    [esEstrategiaBlindaje(estrategia), blindaje],
    [esEstrategiaPasaporte(estrategia), pasaporte],
    [esEstrategiaPlanSemilla(estrategia), planSemilla],
    [clave === "TIRA_IMPULSO", tiraDeImpulso],
    [clave.includes("COMBO"), combo],
    [clave.includes("KIT"), kit],
    [estrategia.tipo === "DESCUENTO_PRODUCTO" && Boolean(condicionesDe(estrategia).sku), descuentoDeProducto],
    [Array.isArray(beneficio.tiers), escaleraDeVolumen],
    [aNumero(beneficio.descuento_agresivo) > 0, remate],
    [
      Boolean(beneficio.sku_lider) && Boolean(beneficio.sku_hueso) && aNumero(beneficio.descuento_combo) > 0,
      liderYComplemento,
    ],
    [clave.includes("MADRUGON") && aNumero(beneficio.beneficio_porcentaje) > 0, madrugon],
    [clave.includes("BARRIDO") && aNumero(beneficio.descuento_reactivacion) > 0, reactivacion],
  ];
  return mecanicas.find(([esSuya]) => esSuya)?.[1];
}
