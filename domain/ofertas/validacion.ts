/*
 * Decides whether a commercial strategy can be applied, and collects a sentence for what is wrong
 * with it. validarEstrategia looks up the policy first, because the checks of the benefit and of
 * the permitted rules depend on it. It then joins the messages on the benefit, the general
 * settings, the rules, the limits and the dates, in that order. Nothing is kept between calls, and
 * malformed fields go through the reading helpers instead of being trusted to have their declared
 * shape.
 */
import { aTexto } from "../texto";
import { esEstrategiaBlindaje } from "./blindaje";
import { type Control, mensajesDe } from "./controles";
import { comoLista, esPositivo, esTextoLleno, estaLleno, leer, leerLista, type PorLeer } from "./lectura";
import { idDeEstrategia } from "./lineaOferta";
import { esCriterioMetaCompras, validarMetaCompras } from "./metasCompras";
import { esEstrategiaPasaporte } from "./pasaporte";
import { tieneVigencia } from "./patronesCompra";
import { esEstrategiaPlanSemilla } from "./planSemilla";
import {
  condicionesCliente,
  condicionesPedido,
  criteriosLimiteUso,
  type PoliticaComercial,
  politicaDeEstrategia,
} from "./politicas";
import type { BeneficioComercial, EstrategiaComercial, LimiteUso, ReglaActivacion } from "./registros";

/**
 * What validarEstrategia answers: valida is true exactly when errores is empty, and politica comes
 * along even when there are errors.
 */
export interface ValidacionEstrategia {
  valida: boolean;
  errores: string[];
  /** Absent when the strategy is none that is known. */
  politica?: PoliticaComercial;
}

/** The settings of a strategy's benefit, under either name. */
export function beneficioDe(estrategia: EstrategiaComercial): PorLeer<BeneficioComercial> {
  // Only null or undefined makes it turn to parametros_mecanica: an empty beneficio still wins
  // over it.
  return leer<BeneficioComercial>(estrategia.beneficio ?? estrategia.parametros_mecanica);
}

/** Everything that keeps a strategy from being applied, in sentences for whoever sets it up. */
export function validarEstrategia(estrategia: EstrategiaComercial): ValidacionEstrategia {
  const politica = politicaDeEstrategia(estrategia);
  if (!politica) {
    return { valida: false, errores: ["La estrategia no tiene una política comercial registrada."] };
  }
  // The order here is the order in which the messages are shown, and the tests compare it.
  const errores = [
    ...politica.validarBeneficio(beneficioDe(estrategia)),
    ...mensajesDe(estrategia, GENERALES),
    ...leerLista<ReglaActivacion>(estrategia.regla_activacion).flatMap((regla) =>
      validarRegla(regla, politica),
    ),
    ...leerLista<LimiteUso>(estrategia.limite_uso).flatMap(validarLimite),
    ...mensajesDe(estrategia, VIGENCIA),
  ];
  return { valida: errores.length === 0, errores, politica };
}

/**
 * Each pair holds a condition that must be true and the sentence for when it isn't. A missing
 * priority counts as 100, while 0 is kept and refused. A missing combinable counts as combinable:
 * with EXCLUSIVA it is refused, whereas combinable false without a mode passes.
 */
const GENERALES: readonly Control<EstrategiaComercial>[] = [
  [
    (estrategia) => !mideUnaMeta(estrategia) || tieneVigencia(estrategia),
    "Selecciona una vigencia válida para medir la meta.",
  ],
  [
    ({ operadorRegla, regla_activacion: reglas }) =>
      operadorRegla !== "OR" ||
      !leerLista<ReglaActivacion>(reglas).some(({ criterio }) => esCriterioMetaCompras(criterio)),
    "Las metas de compras deben cumplirse junto con el público elegido. Usa la combinación de todas las condiciones.",
  ],
  [
    ({ prioridad }) => esPositivo(prioridad ?? 100),
    "La prioridad comercial debe ser un número mayor que cero.",
  ],
  [
    ({ combinable, modo_concurrencia: modo }) => combinable !== false || !modo || modo === "EXCLUSIVA",
    "Una acción no combinable debe usar concurrencia EXCLUSIVA.",
  ],
  [
    ({ combinable, modo_concurrencia: modo }) => combinable === false || modo !== "EXCLUSIVA",
    "Una acción combinable debe usar concurrencia MEJOR_PRECIO.",
  ],
  [
    (estrategia) => {
      // A document without an id has nothing to be compared with, so it passes.
      const id = idDeEstrategia(estrategia);
      return id === "" || !comoLista(estrategia.ofertasIncompatibles).includes(id);
    },
    "Una acción no puede ser incompatible consigo misma.",
  ],
];

/**
 * Days written like "2026-03-01" sort as text in calendar order. The same day twice is valid, and
 * so is a missing start or end. Kept apart from GENERALES so that its message comes last.
 */
const VIGENCIA: readonly Control<EstrategiaComercial>[] = [
  [
    ({ fecha_inicio: inicio, fecha_fin: fin }) => !inicio || !fin || inicio <= fin,
    "La fecha final no puede ser anterior a la fecha inicial.",
  ],
];

/** Strategies that add up what happens during their validity. */
function mideUnaMeta(estrategia: EstrategiaComercial): boolean {
  // Compares the key of the policy found, not the one written in the document, so any spelling
  // that the lookup accepts counts.
  return (
    politicaDeEstrategia(estrategia)?.estrategia === "BILLETE_PREM" ||
    esEstrategiaPasaporte(estrategia) ||
    esEstrategiaBlindaje(estrategia) ||
    (esEstrategiaPlanSemilla(estrategia) && estrategia.beneficio?.micro_exhibidor?.periodo === "VIGENCIA")
  );
}

/**
 * Criteria that need at least one filled value: [""] is refused. CLIENTE_CODIGO is missing here
 * because it has a stricter check of its own.
 */
const PUBLICO = [
  "CLIENTE_RUTA",
  "CLIENTE_SEGMENTO",
  "CLIENTE_CANAL",
  "CLIENTE_LISTA_PRECIO",
  "CLIENTE_CIUDAD",
  "CLIENTE_ZONA",
  "CONDICION_PAGO",
  "DIA_SEMANA",
];

/** The first thing that is wrong with a rule; a goal tells all of it. */
function validarRegla(regla: PorLeer<ReglaActivacion>, politica: PoliticaComercial): string[] {
  // Messages quote the criterion as it was written; comparisons use upper case, so "cliente_zona"
  // is known.
  const escrito = aTexto(regla.criterio);
  const criterio = escrito.toUpperCase();
  if (!condicionesPedido.includes(criterio) && !condicionesCliente.includes(criterio)) {
    return [`La regla ${escrito} no tiene evaluador.`];
  }
  // Goals leave here, before the policy's permitted rules are asked.
  if (esCriterioMetaCompras(criterio)) return validarMetaCompras(regla);
  const valores = Array.isArray(regla.valor) ? regla.valor : [regla.valor];
  if (PUBLICO.includes(criterio) && !valores.some(estaLleno)) {
    return ["Completa el público seleccionado antes de guardar."];
  }
  if (criterio === "CLIENTE_CODIGO" && !(regla.operador === "=" && sonCodigos(regla.valor))) {
    return ["Selecciona al menos un cliente específico válido."];
  }
  // Comes last, so an unfinished rule is reported as unfinished before it is reported as out of
  // place.
  if (!politica.reglasPermitidas.has(criterio)) {
    return [`La regla ${escrito} no es coherente con ${politica.estrategia}.`];
  }
  return [];
}

function sonCodigos(valor: unknown): boolean {
  const codigos = comoLista(valor);
  // The length is asked because every() is true for an empty list. One bad code refuses them all;
  // 200 characters still pass.
  return codigos.length > 0 && codigos.every((codigo) => esTextoLleno(codigo) && codigo.length <= 200);
}

/**
 * Unlike a rule, a limit reports all its faults at once, up to three. A missing operator is
 * accepted.
 */
function validarLimite({ criterio: escrito, operador, valor }: PorLeer<LimiteUso>): string[] {
  const criterio = aTexto(escrito);
  return mensajesDe(valor, [
    [() => criteriosLimiteUso.includes(criterio.toUpperCase()), `El límite ${criterio} no tiene evaluador.`],
    [esPositivo, `El límite ${criterio} debe ser mayor que cero.`],
    [() => !operador || operador === "<=", `El límite ${criterio} debe usar el operador máximo <=.`],
  ]);
}
