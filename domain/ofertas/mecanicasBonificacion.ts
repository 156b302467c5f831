import { aNumero, redondearUnidades, sumaDe } from "../numero";
import { claseDeLinea, esKit } from "../pedidos/lineas";
import type { CiclosOferta } from "../pedidos/pedido";
import { aTexto } from "../texto";
import { evaluarBlindaje } from "./blindaje";
import { diaDeVenta } from "./contexto";
import { leerLista, leerTextos, type PorLeer } from "./lectura";
import { acotar, aplicarDescuentoOferta, idDeEstrategia, type LineaOferta, type Regalo } from "./lineaOferta";
import { evaluarPasaporte } from "./pasaporte";
import { esCompraDelCarrito, partesDe } from "./patronesCompra";
import { cuentaParaExhibidor, evaluarPlanSemilla } from "./planSemilla";
import type { BeneficioComercial, ProductoCantidad } from "./registros";
import { descontarLineas, type Mecanica, regalar, type Turno } from "./turno";

/** Strategies that give products for what was bought. */

/** So many units of one product for every so many of others. */
export const aplicarBonificacionDocena: Mecanica = (turno) => {
  const { lineas, estrategia, beneficio } = turno;
  const id = aTexto(estrategia.id);
  const parejas = leerLista<BeneficioComercial>(beneficio.productos_config);
  if (beneficio.modo_aplicacion === "independiente" && parejas.length > 0) {
    // Each pair stands alone: what one of them lacks doesn't take the others' bonus away.
    const regalos = parejas.flatMap((pareja, posicion) =>
      regalarBonificado(turno, pareja, [aTexto(pareja.sku_lider)], `${id}:${posicion}`),
    );
    return regalos.length > 0 ? [...lineas, ...regalos] : null;
  }
  const lideres =
    beneficio.modo_aplicacion === "suma"
      ? leerTextos(beneficio.skus_lider)
      : leerTextos([beneficio.sku_lider]);
  const regalos = regalarBonificado(turno, beneficio, lideres, `${id}:principal`);
  return regalos.length > 0 ? [...lineas, ...regalos] : null;
};

function regalarBonificado(
  turno: Turno,
  relacion: PorLeer<BeneficioComercial>,
  lideres: readonly string[],
  grupo: string,
): LineaOferta[] {
  const ganadaCon = turno.lineas.filter(({ sku }) => lideres.includes(sku));
  const compradas = sumaDe(ganadaCon.map((linea) => aNumero(linea.unidades)));
  const unidades = unidadesBonificadas(compradas, relacion);
  if (!(unidades > 0)) return [];
  return regalar(turno, [{ sku: aTexto(relacion.sku_bonificado), unidades, grupo, ganadaCon }]) ?? [];
}

function unidadesBonificadas(compradas: number, relacion: PorLeer<BeneficioComercial>): number {
  const cada = aNumero(relacion.cada_unidades);
  if (!(cada > 0)) return 0;
  // Three hundred grams are three times a hundred, which fractions miss by a hair.
  const veces = Math.floor(redondearUnidades(compradas / cada));
  return redondearUnidades(veces * aNumero(relacion.bonificacion_cantidad));
}

/** For small things that are bought on the way: a discount on them, or units of a product. */
export const tiraDeImpulso: Mecanica = (turno) => {
  const { lineas, estrategia, beneficio } = turno;
  const skus = leerTextos(beneficio.skus_lider);
  const cuenta = (linea: LineaOferta) => esLineaImpulso(linea, skus);
  const ganadaCon = lineas.filter(cuenta);
  const compradas = sumaDe(ganadaCon.map(({ unidades }) => aNumero(unidades)));
  const cada = aNumero(beneficio.cada_unidades);
  if (!(cada > 0) || compradas < cada) return null;
  if (beneficio.tipo_beneficio_impulso === "DESCUENTO") {
    return descontarLineas(turno, cuenta, beneficio.descuento_impulso, "por compra de impulso");
  }
  const unidades = unidadesBonificadas(compradas, beneficio);
  if (!Number.isSafeInteger(unidades) || unidades <= 0) return null;
  const sku = aTexto(beneficio.sku_bonificado);
  return conRegalos(turno, [{ sku, unidades, grupo: `${aTexto(estrategia.id)}:impulso`, ganadaCon }]);
};

function esLineaImpulso(linea: LineaOferta, skus: readonly string[]): boolean {
  const manual = linea.descuento_manual ?? (linea.oferta_aplicada_id ? 0 : linea.descuento);
  return (
    skus.includes(linea.sku) &&
    linea.esBonificacion !== true &&
    !esKit(linea) &&
    aNumero(linea.precio) > 0 &&
    aNumero(linea.unidades) > 0 &&
    acotar(manual) < 100 &&
    claseDeLinea(linea) === "venta"
  );
}

function conRegalos(
  turno: Turno,
  regalos: readonly Regalo[],
  marca: Partial<LineaOferta> = {},
): LineaOferta[] | null {
  const lineas = regalar(turno, regalos);
  return lineas && [...turno.lineas, ...lineas.map((linea) => ({ ...linea, ...marca }))];
}

function regalosDe(
  productos: readonly ProductoCantidad[],
  grupo: string,
  ganadaCon: readonly LineaOferta[] = [],
): Regalo[] {
  return productos.map(({ sku, cantidad }) => ({
    sku,
    unidades: cantidad,
    grupo: `${grupo}:${sku}`,
    ganadaCon,
  }));
}

/** The lines of the order that hold one of these products, also in a combo. */
function lineasCon({ lineas }: Turno, cuenta: (sku: string) => boolean): LineaOferta[] {
  return lineas.filter(
    (linea) => esCompraDelCarrito(linea) && partesDe(linea).some(({ sku }) => cuenta(sku)),
  );
}

/** What other purchases have earned stays earned: of an agreed offer only the order itself is asked again. */
function datosDe({ lineas, contexto }: Turno) {
  const { historialComprasCliente, esAcordada, catalogo } = contexto;
  const historial = esAcordada ? [] : historialComprasCliente;
  return { historial, actual: lineas, catalogo, fecha: diaDeVenta(contexto) };
}

/** The gifts that the order had of an agreed offer, which rest on nothing that it sells. */
function comoSeDieron({ lineas, estrategia, contexto }: Turno): LineaOferta[] | null {
  const id = idDeEstrategia(estrategia);
  const dadas = contexto.acuerdo?.lineas.filter(
    (linea) => linea.esBonificacion === true && linea.oferta_aplicada_id === id,
  );
  return dadas?.length ? [...lineas, ...dadas] : null;
}

/** What rests on a client's purchases needs a client. */
function tieneCliente({ contexto }: Turno): boolean {
  return aTexto(contexto.cliente?.codigo).trim() !== "";
}

export const blindaje: Mecanica = (turno) => {
  const { lineas, estrategia, contexto } = turno;
  const ajustes = estrategia.beneficio?.blindaje;
  if (!ajustes || !tieneCliente(turno)) return null;
  const yaCumplio = contexto.esAcordada === true && ajustes.periodo === "VIGENCIA";
  const cumple = yaCumplio
    ? lineas.some((linea) => esCompraDelCarrito(linea) && ajustes.skus.includes(linea.sku))
    : evaluarBlindaje(estrategia, datosDe(turno)).cumple;
  if (!cumple) return null;
  if (ajustes.tipo === "PRODUCTOS") {
    const estrategicas = lineasCon(turno, (sku) => ajustes.skus.includes(sku));
    const regalos = regalosDe(
      ajustes.productos ?? [],
      `${aTexto(estrategia.id)}:blindaje`,
      ajustes.periodo === "FACTURA" ? estrategicas : [],
    );
    return conRegalos(turno, regalos, { blindaje_aplicado: { ciclos: 1, bodegaId: ajustes.bodegaId } });
  }
  const marca: CiclosOferta = { ciclos: 1, bodegaId: "principal" };
  const detalle = `${ajustes.descuento}% por concentración de compra`;
  return lineas.map((linea) => {
    const cuenta =
      linea.esBonificacion !== true &&
      ajustes.skus.includes(linea.sku) &&
      aNumero(linea.unidades) > 0 &&
      claseDeLinea(linea) === "venta";
    if (!cuenta) return linea;
    // The mark says that the client had his benefit, also where a better discount stands on the line.
    return {
      ...aplicarDescuentoOferta(linea, estrategia, ajustes.descuento, detalle),
      blindaje_aplicado: marca,
    };
  });
};

export const pasaporte: Mecanica = (turno) => {
  const { estrategia, contexto } = turno;
  const ajustes = estrategia.beneficio?.pasaporte;
  if (!ajustes || !tieneCliente(turno)) return null;
  if (contexto.esAcordada) return comoSeDieron(turno);
  const { ciclos, premios } = evaluarPasaporte(estrategia, datosDe(turno));
  if (ciclos === 0) return null;
  const regalos = regalosDe(premios, `${aTexto(estrategia.id)}:pasaporte`);
  return conRegalos(turno, regalos, { premio_pasaporte: { ciclos, bodegaId: ajustes.bodegaId } });
};

export const planSemilla: Mecanica = (turno) => {
  const { estrategia, contexto } = turno;
  const ajustes = estrategia.beneficio?.micro_exhibidor;
  if (!ajustes || !tieneCliente(turno)) return null;
  if (contexto.esAcordada && ajustes.periodo === "VIGENCIA") return comoSeDieron(turno);
  const { ciclos, cantidad } = evaluarPlanSemilla(estrategia, datosDe(turno));
  if (cantidad === 0) return null;
  const grupo = `${aTexto(estrategia.id)}:exhibidor`;
  const ganadaCon =
    ajustes.periodo === "FACTURA" ? lineasCon(turno, cuentaParaExhibidor(ajustes, contexto.catalogo)) : [];
  const exhibidor = { sku: ajustes.sku, unidades: cantidad, grupo, ganadaCon };
  return conRegalos(turno, [exhibidor], { micro_exhibidor: { ciclos, bodegaId: ajustes.bodegaId } });
};
