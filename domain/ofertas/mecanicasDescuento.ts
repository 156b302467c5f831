import { aNumero, sumaDe } from "../numero";
import { aTexto } from "../texto";
import { horaEnBogota } from "../tiempo";
import { leer, leerLista, leerTextos } from "./lectura";
import type { LineaOferta } from "./lineaOferta";
import type { EstrategiaComercial } from "./registros";
import { diasCompletosDesde, productoEnCategoria } from "./reglasActivacion";
import { descontarLineas, type Mecanica, type Turno } from "./turno";

/** Strategies that make lines of the cart cheaper. */

/** The discount of one product, as older documents hold it. */
export const descuentoDeProducto: Mecanica = (turno) => {
  const { sku, descuentoPct } = condicionesDe(turno.estrategia);
  if (!(aNumero(descuentoPct) > 0)) return null;
  return descontarLineas(turno, (linea) => linea.sku === sku, descuentoPct, "de descuento");
};

export function condicionesDe({ condiciones }: EstrategiaComercial) {
  return leer<NonNullable<EstrategiaComercial["condiciones"]>>(condiciones);
}

/** The more units, the higher the discount. */
export const escaleraDeVolumen: Mecanica = (turno) => {
  const { lineas, beneficio } = turno;
  const alcanza = alcanceDeEscalera(turno);
  const unidades = sumaDe(lineas.filter(alcanza).map((linea) => aNumero(linea.unidades)));
  const niveles = leerLista<{ cantidad: number; descuento: number }>(beneficio.tiers)
    .map(({ cantidad, descuento }) => ({ cantidad: aNumero(cantidad), descuento: aNumero(descuento) }))
    .filter(({ cantidad }) => cantidad > 0 && cantidad <= unidades)
    .sort((a, b) => b.cantidad - a.cantidad);
  const [nivel] = niveles;
  if (!nivel) return null;
  const { cantidad, descuento } = nivel;
  return descontarLineas(turno, alcanza, descuento, `· nivel desde ${cantidad} unidades`);
};

/** A category that was once chosen counts also after the scope was widened again. */
function alcanceDeEscalera({ beneficio, indice }: Turno): (linea: LineaOferta) => boolean {
  const categoria = aTexto(beneficio.categoria_escalera).trim();
  if (beneficio.alcance_escalera === "PRODUCTO") {
    const sku = aTexto(beneficio.sku_escalera).trim();
    return (linea) => linea.sku === sku;
  }
  if (beneficio.alcance_escalera === "SELECCION") {
    const skus = new Set(leerTextos(beneficio.skus_escalera));
    return (linea) => skus.has(linea.sku);
  }
  if (beneficio.alcance_escalera === "CATEGORIA" || categoria !== "") {
    return ({ sku }) => productoEnCategoria(sku, categoria, indice);
  }
  return () => true;
}

export const remate: Mecanica = (turno) => {
  const skus = new Set(leerTextos(turno.beneficio.skus_remate));
  return descontarLineas(
    turno,
    (linea) => skus.has(linea.sku),
    turno.beneficio.descuento_agresivo,
    "de liquidación",
  );
};

/** A product and its complement cost less together. */
export const liderYComplemento: Mecanica = (turno) => {
  const { sku_lider: lider, sku_hueso: complemento, descuento_combo: descuento } = turno.beneficio;
  const seCompra = (sku: unknown) =>
    turno.lineas.some((linea) => linea.sku === sku && aNumero(linea.unidades) > 0);
  if (!seCompra(lider) || !seCompra(complemento)) return null;
  return descontarLineas(
    turno,
    ({ sku }) => sku === lider || sku === complemento,
    descuento,
    "por combo completo",
  );
};

/** Until an hour of the day; its own minute still counts. */
export const madrugon: Mecanica = (turno) => {
  const { contexto, beneficio } = turno;
  const limite = aTexto(beneficio.hora_limite).trim();
  const llega = contexto.esAcordada || horaEnBogota(contexto.fechaHora) <= limite;
  if (limite === "" || !llega) return null;
  return descontarLineas(turno, () => true, beneficio.beneficio_porcentaje, `antes de ${limite}`);
};

/** For clients who haven't bought for a while. */
export const reactivacion: Mecanica = (turno) => {
  const { contexto, beneficio } = turno;
  const dias = diasCompletosDesde(contexto.cliente?.last_order_date, contexto.fechaHora);
  const volvio = dias !== null && dias >= aNumero(beneficio.dias_sin_compra);
  if (!volvio && !contexto.esAcordada) return null;
  return descontarLineas(turno, () => true, beneficio.descuento_reactivacion, "de reactivación");
};
