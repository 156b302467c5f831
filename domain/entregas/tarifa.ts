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
  const totalValorDeclarado = sumarPesos(pedidos.map((pedido) => Math.max(0, getNetOrderTotal(pedido))));
  const base = baseDeRecaudo(opciones.baseValorRecaudo) ?? totalValorDeclarado;
  const hecho = {
    totalPedidosRuta: pedidos.length,
    totalValorDeclarado,
    puntosEntrega: contarPuntos(pedidos),
  };
  return { ...tarifaPorLoHecho(manifiesto, hecho, base), ...costosDeMercancia(manifiesto, opciones) };
}

/** What a route is paid for: its orders, its doors and the money. */
type LoHecho = Pick<TarifaManifiesto, "totalPedidosRuta" | "totalValorDeclarado" | "puntosEntrega">;

function tarifaPorLoHecho(manifiesto: ManifiestoEntrega, hecho: LoHecho, base: number): TarifaManifiesto {
  const tipoDespacho = leerTipoDespacho(manifiesto.tipoDespacho);
  const pagoBase = aNumero(manifiesto.pagoBase);
  const porcentajeRecaudo = aNumero(manifiesto.porcentajeRecaudo);
  const valorKm = aNumero(manifiesto.valorKm);
  const kmRuta = aNumero(manifiesto.kmRuta);
  const bonoDispersionAplicado = aNumero(manifiesto.bonoDispersionAplicado);
  const valorPunto = aNumero(manifiesto.valorPunto ?? (tipoDespacho === "URBANO" ? valorKm : 0));

  const tarifaCantidad =
    porcentajeRecaudo > 0
      ? pesosEnteros((base * porcentajeRecaudo) / 100)
      : aNumero(manifiesto.tarifaCantidad);
  const tarifaPuntos = pesosEnteros(hecho.puntosEntrega * valorPunto);
  const tarifaKm = pagoPorDistancia();
  const tarifaBase =
    tipoDespacho === "VIAJERO"
      ? tarifaCantidad + tarifaKm + tarifaPuntos + bonoDispersionAplicado
      : pagoBase + tarifaCantidad + tarifaKm;

  return {
    ...hecho,
    tarifaBase,
    pagoBase,
    tarifaCantidad,
    porcentajeRecaudo,
    valorKm,
    valorPunto,
    tarifaKm,
    tarifaPuntos,
    bonoDispersionAplicado,
    kmRuta,
    costoRuta: aNumero(manifiesto.costoRuta),
    gastoGasolina: aNumero(manifiesto.gastoGasolina),
    costoPeajes: aNumero(manifiesto.costoPeajes),
    ciudadRuta: aTexto(manifiesto.ciudadRuta),
    tipoDespacho,
  };

  function pagoPorDistancia(): number {
    if (tipoDespacho === "URBANO") return pesosEnteros(tarifaPuntos + bonoDispersionAplicado);
    if (tipoDespacho === "VIAJERO" && kmRuta > 0 && valorKm > 0) return pesosEnteros(kmRuta * valorKm);
    return aNumero(manifiesto.tarifaKm);
  }
}

type Tarifas = Required<
  Pick<
    ManifiestoEntrega,
    "pagoBase" | "porcentajeRecaudo" | "valorKm" | "valorPunto" | "bonoDispersionAplicado"
  >
>;

/**
 * The rates of a route that is given out now. `vigentes` are the company's settings for its kind of route. A travelling one
 * is paid by distance and by what it collects, and by nothing else: so its delivery person sees the pay that the office books.
 */
export function tarifasDeRuta(
  ruta: Pick<ManifiestoEntrega, "tipoDespacho" | "sinPagoBase">,
  vigentes: TarifasVigentes | null | undefined,
): Tarifas {
  const urbana = !esRutaViajera(ruta);
  const conBase = urbana && ruta.sinPagoBase !== true;
  return {
    pagoBase: conBase ? aNumero(vigentes?.pagoBase) : 0,
    porcentajeRecaudo: aNumero(vigentes?.porcentajeRecaudo),
    valorKm: aNumero(vigentes?.valorKm),
    valorPunto: urbana ? aNumero(vigentes?.valorPunto) : 0,
    bonoDispersionAplicado: conBase ? aNumero(vigentes?.bonoDispersion) : 0,
  };
}

/** The rates as they stand in the company's settings. */
export type TarifasVigentes = Partial<
  Record<"pagoBase" | "porcentajeRecaudo" | "valorKm" | "valorPunto" | "bonoDispersion", unknown>
>;

/** The settings by which routes of a kind are paid, and where they start. */
export function esquemaDeTarifas(ruta: Pick<ManifiestoEntrega, "tipoDespacho">) {
  return esRutaViajera(ruta) ? "esquemaTarifasViajero" : "esquemaTarifasEntrega";
}

/**
 * What a route would be paid by today's rates: a closed one for the money that it brought, an open one for what it carries.
 * Null where the route doesn't say what its pay was worked out from, as those of an earlier system.
 */
export function pagoConTarifasDeHoy(
  ruta: ManifiestoEntrega & { recaudoTotal?: number },
  vigentes: TarifasVigentes | null | undefined,
): Omit<TarifaManifiesto, "tipoDespacho"> | null {
  const { estado, recaudoTotal, totalPedidosRuta = 0, totalValorDeclarado = 0, puntosEntrega } = ruta;
  const base = estado === "FINALIZADO" ? recaudoTotal : totalValorDeclarado;
  if (puntosEntrega === undefined || base === undefined) return null;
  const hecho = { totalPedidosRuta, totalValorDeclarado, puntosEntrega };
  // Where a rate is 0, the stored amount would be kept: it was worked out by the old rate.
  const conTarifas = { ...ruta, ...tarifasDeRuta(ruta, vigentes), tarifaCantidad: 0, tarifaKm: 0 };
  const { tipoDespacho: _tipo, ...pago } = tarifaPorLoHecho(conTarifas, hecho, base);
  return pago;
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
