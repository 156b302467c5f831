import { getNetOrderTotal, pesosEnteros, roundToCents, sumarPesos } from "../dinero";
import { aNumero } from "../numero";
import type { Pedido } from "../pedidos/pedido";
import { aTexto, plegarCodigo } from "../texto";
import type { ManifiestoEntrega, TarifaManifiesto } from "./registros";

export interface OpcionesTarifa {
  /** The money that was really collected, once it is known; until then the declared value stands for it. */
  baseValorRecaudo?: unknown;
  costoMercancia?: number;
  costoAjustesNegativos?: number;
}

/**
 * What a delivery person earns with a route: a share of the money collected, the points where he delivers and, on a
 * travelling route, the distance. On a city route the points and the bonus are paid inside `tarifaKm`.
 */
export function calcularTarifaManifiesto(
  manifiesto: ManifiestoEntrega,
  pedidos: readonly Pedido[],
  opciones: OpcionesTarifa = {},
): TarifaManifiesto {
  const tipoDespacho = leerTipoDespacho(manifiesto.tipoDespacho);
  const pagoBase = aNumero(manifiesto.pagoBase);
  const porcentajeRecaudo = aNumero(manifiesto.porcentajeRecaudo);
  const valorKm = aNumero(manifiesto.valorKm);
  const kmRuta = aNumero(manifiesto.kmRuta);
  const bonoDispersionAplicado = aNumero(manifiesto.bonoDispersionAplicado);
  const valorPunto = aNumero(manifiesto.valorPunto ?? (tipoDespacho === "URBANO" ? valorKm : 0));

  const totalValorDeclarado = sumarPesos(pedidos.map((pedido) => Math.max(0, getNetOrderTotal(pedido))));
  const base = baseDeRecaudo(opciones.baseValorRecaudo) ?? totalValorDeclarado;
  const tarifaCantidad =
    porcentajeRecaudo > 0
      ? pesosEnteros((base * porcentajeRecaudo) / 100)
      : aNumero(manifiesto.tarifaCantidad);
  const puntosEntrega = contarPuntos(pedidos);
  const tarifaPuntos = pesosEnteros(puntosEntrega * valorPunto);
  const tarifaKm = pagoPorDistancia();
  const tarifaBase =
    tipoDespacho === "VIAJERO"
      ? tarifaCantidad + tarifaKm + tarifaPuntos + bonoDispersionAplicado
      : pagoBase + tarifaCantidad + tarifaKm;

  return {
    totalPedidosRuta: pedidos.length,
    totalValorDeclarado,
    tarifaBase,
    pagoBase,
    tarifaCantidad,
    porcentajeRecaudo,
    valorKm,
    valorPunto,
    tarifaKm,
    tarifaPuntos,
    puntosEntrega,
    bonoDispersionAplicado,
    kmRuta,
    costoRuta: aNumero(manifiesto.costoRuta),
    gastoGasolina: aNumero(manifiesto.gastoGasolina),
    costoPeajes: aNumero(manifiesto.costoPeajes),
    ciudadRuta: aTexto(manifiesto.ciudadRuta),
    tipoDespacho,
    ...costosDeMercancia(manifiesto, opciones),
  };

  function pagoPorDistancia(): number {
    if (tipoDespacho === "URBANO") return pesosEnteros(tarifaPuntos + bonoDispersionAplicado);
    if (tipoDespacho === "VIAJERO" && kmRuta > 0 && valorKm > 0) return pesosEnteros(kmRuta * valorKm);
    return aNumero(manifiesto.tarifaKm);
  }
}

/** It is paid by the kilometre. */
export function esRutaViajera({ tipoDespacho }: ManifiestoEntrega): boolean {
  return leerTipoDespacho(tipoDespacho) === "VIAJERO";
}

/** What a travelling route is paid over another distance. All the rest was earned as it stands. */
export function pagoPorOtraDistancia(
  { valorKm, tarifaKm, tarifaBase }: ManifiestoEntrega,
  kmRuta: number,
): Pick<TarifaManifiesto, "kmRuta" | "tarifaKm" | "tarifaBase"> {
  const porKm = pesosEnteros(kmRuta * aNumero(valorKm));
  return { kmRuta, tarifaKm: porKm, tarifaBase: aNumero(tarifaBase) - aNumero(tarifaKm) + porKm };
}

function leerTipoDespacho(valor: unknown): TarifaManifiesto["tipoDespacho"] {
  const tipo = plegarCodigo(valor);
  return tipo === "URBANO" || tipo === "VIAJERO" ? tipo : "";
}

/** Null counts as nothing collected; what is no number as not known. */
function baseDeRecaudo(valor: unknown): number | undefined {
  if (valor === undefined) return undefined;
  const base = Number(valor);
  return Number.isFinite(base) ? Math.max(0, base) : undefined;
}

/** Two orders of one client are delivered at one door. Older orders name no client: each is a point then. */
function contarPuntos(pedidos: readonly Pedido[]): number {
  const clientes = new Set(pedidos.map((pedido) => aTexto(pedido.clienteId).trim()));
  clientes.delete("");
  return clientes.size || pedidos.length;
}

function costosDeMercancia(
  manifiesto: ManifiestoEntrega,
  opciones: OpcionesTarifa,
): Pick<TarifaManifiesto, "costoMercancia" | "costoAjustesNegativos" | "costoMercanciaFinal"> {
  if (opciones.costoMercancia === undefined && opciones.costoAjustesNegativos === undefined) return {};
  const costoMercancia = roundToCents(aNumero(opciones.costoMercancia ?? manifiesto.costoMercancia));
  const costoAjustesNegativos = roundToCents(
    aNumero(opciones.costoAjustesNegativos ?? manifiesto.costoAjustesNegativos),
  );
  return {
    costoMercancia,
    costoAjustesNegativos,
    costoMercanciaFinal: roundToCents(costoMercancia + costoAjustesNegativos),
  };
}

/** What the expense rows of a manifest's delivery pay are booked as. */
export const CUENTA_PAGO_ENTREGADOR = {
  cuentaContable: "Entregas a clientes",
  nombreCuentaContable: "Entregas a clientes",
  codigoCuentaContable: "51355002",
} as const;

export const CATEGORIA_PAGO_ENTREGADOR = "Pago Entregador";

/** How the pay came about, for the expense that books it. Numbers are written in `idioma`, else as the device does. */
export function textoObservacionManifiesto(
  manifiestoId: string,
  tarifa: TarifaManifiesto,
  numeroManifiesto?: string,
  idioma?: string,
): string {
  const cifra = (valor: number) => valor.toLocaleString(idioma);
  const puntos = `Puntos ${tarifa.puntosEntrega}: $${cifra(tarifa.tarifaPuntos)}`;
  const recaudo = `Recaudo ${cifra(tarifa.porcentajeRecaudo)}%: $${cifra(tarifa.tarifaCantidad)}`;
  return [
    `Manifiesto ${numeroManifiesto?.trim() || manifiestoId.slice(-6)}`,
    tarifa.tipoDespacho === "VIAJERO" ? "Ruta Viajera" : "Ruta Urbana",
    ...(tarifa.tipoDespacho === "URBANO"
      ? [`Base: $${cifra(tarifa.pagoBase)}`, recaudo]
      : [recaudo, `Km: $${cifra(tarifa.tarifaKm)}`]),
    puntos,
    `Dispersión: $${cifra(tarifa.bonoDispersionAplicado)}`,
  ].join(" | ");
}
