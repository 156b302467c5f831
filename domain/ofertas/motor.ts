import { aNumero } from "../numero";
import { isGiftLine } from "../pedidos/lineas";
import { aTexto } from "../texto";
import type { Dia } from "../tiempo";
import { type ContextoOferta, diaDeVenta } from "./contexto";
import { comoLista } from "./lectura";
import {
  esAgrupada,
  type IndiceCatalogo,
  idDeEstrategia,
  type LineaOferta,
  ofertaDeGrupo,
  reiniciarLineaOferta,
} from "./lineaOferta";
import { mecanicaDe } from "./mecanicas";
import { aplicarConAcuerdo, comoEstaba, type Lectura, type Puesta, ponerEnMesa } from "./mesa";
import { aplicaEnFactura } from "./politicas";
import type { EstrategiaComercial } from "./registros";
import { cumpleReglasActivacion } from "./reglasActivacion";
import { esParaEste } from "./unaVez";
import { beneficioDe, validarEstrategia } from "./validacion";

export type { ContextoOferta } from "./contexto";
export type { LineaOferta } from "./lineaOferta";

export interface ResultadoOfertas {
  lineas: LineaOferta[];
  /** For each line the offers that have counted it, as they were read. */
  contadas: (readonly EstrategiaComercial[])[];
  /** Ids of the strategies that stand on some line. */
  ofertasAplicadas: string[];
  /** Ids of the selected ones that don't. */
  ofertasRetiradas: string[];
  /** The stored combos and kits that nobody can buy any more, and that the order holds more of than it did. */
  excedidas: LineaOferta[];
  /** Ids of the selected ones that another doesn't bear beside it. */
  excluidas: string[];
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
  const { acuerdo } = contexto;

  const propias = entrada.filter((linea) => !isGiftLine(linea) && !esDelMotor(linea));
  let puestas = ponerEnMesa(propias, reiniciarLineaOferta, acuerdo);
  const aplicadas: EstrategiaComercial[] = [];
  const excluidas = new Set<string>();

  function intentar({ oferta, esAcordada, cuenta, precioAgrupada }: Lectura): boolean {
    if (!esAcordada && !estaEnUso(oferta, diaDeVenta(contexto))) return false;
    if (!sirveEnFactura(oferta)) return false;
    if (!aplicadas.every((otra) => sonCompatibles(oferta, otra))) {
      excluidas.add(idDeEstrategia(oferta));
      return false;
    }
    const vistas = puestas.filter(cuenta);
    const { lineas, aplicada } = aplicarEstrategia(
      vistas.map(({ linea }) => linea),
      oferta,
      { ...contexto, esAcordada },
      // What an order was given stays, also when one of its products isn't sold any more.
      esAcordada ? conocidos : enVenta,
      agrupadas.get(idDeEstrategia(oferta)) ?? 1,
      { delPedido: puestas.map(({ linea }) => linea), precioAgrupada },
    );
    if (!aplicada) return false;
    const [ofertas, vueltas] = [[oferta], lineas.values()];
    puestas = puestas.map((puesta) => {
      if (!cuenta(puesta)) return puesta;
      return { ...puesta, linea: vueltas.next().value ?? puesta.linea, ofertas: [...puesta.ofertas, oferta] };
    });
    for (const linea of vueltas) puestas.push({ linea, ofertas, guardada: dadaAntes(linea, acuerdo) });
    aplicadas.push(oferta);
    return true;
  }

  function dejarComoEstaba(id: string, oferta: EstrategiaComercial | undefined): boolean {
    const quedan = acuerdo && comoEstaba(puestas, id, oferta, acuerdo);
    if (quedan) puestas = quedan;
    return Boolean(quedan);
  }

  const excedidas: LineaOferta[] = [];
  for (const { id, hoy } of porPrioridad(elegidas, estrategias, acuerdo)) {
    const unidades = agrupadas.get(id) ?? 1;
    if (acuerdo) {
      const excedida = aplicarConAcuerdo({ id, hoy, unidades }, acuerdo, intentar, dejarComoEstaba);
      if (excedida) excedidas.push(excedida);
    } else if (hoy) intentar({ oferta: hoy, esAcordada: false, cuenta: () => true });
  }

  const finales = conObsequios(puestas, entrada);
  const lineas = finales.map(({ linea }) => linea);
  const ofertasAplicadas = [
    ...new Set(lineas.map((linea) => aTexto(linea.oferta_aplicada_id).trim())),
  ].filter((id) => id !== "");
  return {
    lineas,
    contadas: finales.map(({ ofertas }) => ofertas),
    ofertasAplicadas,
    ofertasRetiradas: elegidas.filter((id) => !ofertasAplicadas.includes(id)),
    excedidas,
    excluidas: [...excluidas].filter((id) => !ofertasAplicadas.includes(id)),
  };
}

/** The stored line that an offer had given already. */
function dadaAntes(
  { oferta_grupo_id: grupo, sku }: LineaOferta,
  acuerdo: ContextoOferta["acuerdo"],
): LineaOferta | null {
  return acuerdo?.lineas.find((una) => una.oferta_grupo_id === grupo && una.sku === sku) ?? null;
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
    const oferta = ofertaDeGrupo(linea);
    if (!esAgrupada(linea) || linea.esBonificacion === true) continue;
    unidades.set(oferta, (unidades.get(oferta) ?? 0) + Math.max(0, aNumero(linea.unidades)));
  }
  return unidades;
}

/** The chosen strategies that exist or were agreed, the highest priority first and otherwise as they were chosen. */
function porPrioridad(
  elegidas: readonly string[],
  estrategias: readonly EstrategiaComercial[],
  acuerdo: ContextoOferta["acuerdo"],
): { id: string; hoy: EstrategiaComercial | undefined }[] {
  const porId = new Map(estrategias.map((estrategia) => [idDeEstrategia(estrategia), estrategia]));
  const acordadas = new Map(acuerdo?.ofertas.map(({ oferta }) => [idDeEstrategia(oferta), oferta]));
  const prioridad = (id: string) => aNumero((acordadas.get(id) ?? porId.get(id))?.prioridad) || 100;
  return elegidas
    .toSorted((una, otra) => prioridad(otra) - prioridad(una))
    .map((id) => ({ id, hoy: porId.get(id) }));
}

/** Whether a strategy can stand on an invoice, and is set up completely. */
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
  if (idDeEstrategia(una) === idDeEstrategia(otra)) return true;
  const excluye = (quien: EstrategiaComercial, aQuien: EstrategiaComercial) =>
    quien.combinable === false || comoLista(quien.ofertasIncompatibles).includes(idDeEstrategia(aQuien));
  return !excluye(una, otra) && !excluye(otra, una);
}

/** What a person gives away is invisible to every offer and keeps its place. */
function conObsequios(puestas: readonly Puesta[], entrada: readonly LineaOferta[]): Puesta[] {
  const finales = [...puestas];
  for (const [posicion, linea] of entrada.entries()) {
    if (!isGiftLine(linea)) continue;
    const obsequio = reiniciarLineaOferta({ ...linea, precio: 0 });
    finales.splice(posicion, 0, { linea: obsequio, guardada: null, ofertas: [] });
  }
  return finales;
}

interface ResultadoEstrategia {
  lineas: LineaOferta[];
  aplicada: boolean;
}

/** One strategy on the lines as they stand. What the order must hold for it may stand on others, too: `delPedido`. */
function aplicarEstrategia(
  lineas: readonly LineaOferta[],
  estrategia: EstrategiaComercial,
  contexto: ContextoOferta,
  indice: IndiceCatalogo,
  unidadesAgrupadas: number,
  {
    delPedido = lineas,
    precioAgrupada,
  }: { delPedido?: readonly LineaOferta[]; precioAgrupada?: number | undefined } = {},
): ResultadoEstrategia {
  const turno = {
    lineas,
    estrategia,
    beneficio: beneficioDe(estrategia),
    contexto,
    indice,
    unidadesAgrupadas,
    precioAgrupada,
  };
  const cumple =
    esParaEste(estrategia, contexto) && cumpleReglasActivacion(estrategia, delPedido, contexto, indice);
  const con = cumple ? mecanicaDe(turno)?.(turno) : null;
  return con ? { lineas: con, aplicada: true } : { lineas: [...lineas], aplicada: false };
}
