import { aNumero, enCifras, sumaDe } from "../numero";
import { aTexto } from "../texto";
import { beneficioAdicionalDe, productosKit } from "./beneficioAdicional";
import { leerLista } from "./lectura";
import { aplicarDescuentoOferta, crearLineaAgrupada, type LineaOferta, REGALADA } from "./lineaOferta";
import { precioBaseEnLista, precioSegunLista } from "./preciosOferta";
import type { ProductoCantidad } from "./registros";
import { type Mecanica, regalar, type Turno } from "./turno";

/** Strategies that sell several products as one line. */

export const combo: Mecanica = (turno) => {
  const { estrategia, beneficio, contexto, indice, unidadesAgrupadas } = turno;
  const componentes = leerLista<ProductoCantidad>(beneficio.productos_combo).map(({ sku, cantidad }) => ({
    sku: aTexto(sku),
    cantidad: aNumero(cantidad) || 1,
  }));
  if (componentes.length < 2) return null;
  const precio =
    turno.precioAgrupada ??
    (beneficio.modo_combo === "descuento"
      ? precioRebajado(turno, componentes)
      : precioSegunLista(beneficio.precio_combo, contexto));
  const linea = crearLineaAgrupada(estrategia, componentes, precio, indice, "COMBO", unidadesAgrupadas);
  return linea && aplicarBeneficioAdicional(turno, linea, "COMBO_CANDADO");
};

/** A percentage off what the products cost by themselves; 0 when one of them has no price. */
function precioRebajado(
  { beneficio, contexto, indice }: Turno,
  componentes: readonly ProductoCantidad[],
): number {
  const precios = componentes.map(({ sku, cantidad }) => {
    const producto = indice.get(sku);
    return producto ? precioBaseEnLista(producto, contexto) * cantidad : 0;
  });
  if (precios.some((precio) => precio <= 0)) return 0;
  return sumaDe(precios) * (1 - aNumero(beneficio.descuento_combo) / 100);
}

export const kit: Mecanica = (turno) => {
  const { estrategia, beneficio, contexto, indice, unidadesAgrupadas } = turno;
  if (!Number.isSafeInteger(unidadesAgrupadas)) return null;
  const precio = turno.precioAgrupada ?? precioSegunLista(beneficio.precio_kit, contexto);
  const linea = crearLineaAgrupada(
    estrategia,
    productosKit(beneficio),
    precio,
    indice,
    "KIT",
    unidadesAgrupadas,
  );
  return linea && aplicarBeneficioAdicional(turno, linea, "KIT_PRO");
};

/** The combo or kit with what comes on top of it. When that can't be given whole, the offer isn't sold at all. */
function aplicarBeneficioAdicional(turno: Turno, agrupada: LineaOferta, clave: string): LineaOferta[] | null {
  const { lineas, estrategia, beneficio } = turno;
  const adicional = beneficioAdicionalDe(beneficio, clave);
  if (!adicional) return [...lineas, agrupada];
  const { precio, unidades } = agrupada;
  if (!Number.isSafeInteger(unidades)) return null;
  if (adicional.tipo === "PAGUE_LLEVE") {
    const gratis = pagueYLleve(agrupada, adicional, aTexto(estrategia.id));
    return gratis && [...lineas, agrupada, ...gratis];
  }

  const productos = adicional.tipo === "DESCUENTO" ? [] : leerLista<ProductoCantidad>(adicional.productos);
  const regalos = regalar(
    turno,
    productos.map(({ sku, cantidad }, posicion) => ({
      sku: aTexto(sku),
      unidades: aNumero(cantidad) * unidades,
      grupo: `${aTexto(estrategia.id)}:regalo:${posicion}`,
      ganadaCon: [agrupada],
    })),
  );
  const rebaja = adicional.tipo === "PRODUCTOS" ? 0 : aNumero(adicional.descuento);
  if (!regalos || rebaja >= precio) return null;
  const rebajada =
    rebaja > 0
      ? aplicarDescuentoOferta(agrupada, estrategia, (rebaja / precio) * 100, textoRebaja(rebaja))
      : agrupada;
  return [...lineas, rebajada, ...regalos];
}

function textoRebaja(rebaja: number): string {
  return `${enCifras(rebaja)} COP de descuento adicional`;
}

/** The units that come free; null when their number makes no sense. */
function pagueYLleve(
  agrupada: LineaOferta,
  adicional: { readonly pague?: unknown; readonly lleve?: unknown },
  id: string,
): LineaOferta[] | null {
  const pague = aNumero(adicional.pague);
  const lleve = aNumero(adicional.lleve);
  const unidades = Math.floor(agrupada.unidades / pague) * (lleve - pague);
  if (!Number.isSafeInteger(unidades) || unidades < 0) return null;
  if (unidades === 0) return [];
  return [
    {
      ...agrupada,
      ...REGALADA,
      nombre: `${agrupada.nombre} · Bonificación`,
      unidades,
      oferta_grupo_id: `${id}:pague-lleve`,
      oferta_detalle: `Pague ${pague} y lleve ${lleve}`,
      ganadaCon: [agrupada.sku],
    },
  ];
}
