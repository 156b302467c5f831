import { aNumero } from "../numero";
import { plegarCodigo } from "../texto";
import { esEstrategiaBlindaje } from "./blindaje";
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
import type { Mecanica, Turno } from "./turno";

/**
 * How a strategy works. Its key decides, but older documents carry the settings of another mechanic under a key of
 * their own: the first that fits holds.
 */
export function mecanicaDe(turno: Turno): Mecanica | undefined {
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
