import { aNumero } from "../numero";
import type { Pedido } from "../pedidos/pedido";
import { type ImportesRecaudo, porMedio } from "../tesoreria/medios";
import { CUENTA_BANCOS, type CuentaTesoreria } from "../tesoreria/registros";
import { enumerar, primerTexto } from "../texto";
import { CAUSAS_FALTANTE, causaPorMotivo, PALABRA_NOVEDAD, type TipoNovedad } from "./novedades";
import { recaudoConImportes } from "./recaudo";
import type { EstadoFinalEntrega, LineaEntrega, MetodoRecaudo, RegistroEntrega } from "./registros";

/** The lines of an order as they stand when its delivery begins: all of it, nothing short. */
export function lineasDeEntrega(pedido: Pedido): LineaEntrega[] {
  return (pedido.items ?? []).map((linea) => {
    const unidades = aNumero(linea.unidades) || aNumero(linea.qty);
    return {
      sku: linea.sku,
      nombre: linea.nombre ?? "",
      presentacion: primerTexto(linea, ["presentacion", "unidad"]),
      cantidadSolicitada: unidades,
      cantidadEntregada: unidades,
      precio: aNumero(linea.precio),
      causaNovedad: "OK",
    };
  });
}

export function resultadoDeEntrega(lineas: readonly LineaEntrega[]): EstadoFinalEntrega {
  const solicitadas = lineas.reduce((suma, linea) => suma + linea.cantidadSolicitada, 0);
  const entregadas = lineas.reduce((suma, linea) => suma + linea.cantidadEntregada, 0);
  if (entregadas === 0) return "RECHAZADO";
  return entregadas < solicitadas ? "ENTREGADO_PARCIAL" : "ENTREGADO_TOTAL";
}

export function tieneFaltanteSinCausa(lineas: readonly LineaEntrega[]): boolean {
  return lineas.some(
    (linea) =>
      linea.cantidadEntregada < linea.cantidadSolicitada &&
      (!linea.causaNovedad || linea.causaNovedad === "OK"),
  );
}

/** Who delivers which order, and when. */
export interface VisitaEntrega {
  pedido: Pedido & { id: string };
  lineas: readonly LineaEntrega[];
  entregadorId: string;
  entregadorNombre: string;
  /** ISO text in UTC of the moment of sending. */
  fecha: string;
}

export function crearRegistroEntrega(
  visita: VisitaEntrega,
  resultado: {
    npsScore: number;
    observaciones: string;
    importes: ImportesRecaudo;
    metodo: MetodoRecaudo;
    cuentas: readonly CuentaTesoreria[];
  },
): RegistroEntrega {
  const { npsScore, observaciones, importes, metodo, cuentas } = resultado;
  return {
    ...datosDeVisita(visita),
    items: [...visita.lineas],
    npsScore,
    estadoFinal: resultadoDeEntrega(visita.lineas),
    observaciones,
    recaudo: {
      ...recaudoConImportes(importes),
      metodo,
      banco: cuentas.find(({ codigo }) => codigo === CUENTA_BANCOS)?.nombre ?? "N/A",
    },
  };
}

/** The record of an order that was not delivered at all. */
export function crearRegistroNovedad(
  visita: VisitaEntrega,
  tipo: TipoNovedad,
  motivo: string,
): RegistroEntrega {
  return {
    ...datosDeVisita(visita),
    items: visita.lineas.map((linea) => ({
      ...linea,
      cantidadEntregada: 0,
      causaNovedad: causaPorMotivo.get(motivo) ?? "CERRADO_AUSENTE",
      observacion: motivo,
    })),
    npsScore: 0,
    estadoFinal: tipo === "REENVIO" ? "NO_ENTREGADO" : "RECHAZADO",
    observaciones: `${PALABRA_NOVEDAD[tipo]}: ${motivo}`,
    // There is no money to tell by means: whoever reads a record may go by that.
    recaudo: {
      monto: 0,
      metodo: "NO_PAGO",
      ...porMedio("monto", () => 0),
      ...porMedio("cuentaUsada", () => ""),
    },
  };
}

function datosDeVisita({ pedido, entregadorId, entregadorNombre, fecha }: VisitaEntrega) {
  return {
    pedidoId: pedido.id,
    clienteId: pedido.clienteId ?? "",
    clienteNombre: pedido.clienteNombre || "Cliente",
    entregadorId,
    entregadorNombre,
    fecha,
    createdAt: null,
  };
}

/** The reason that a record tells: what follows the word of a novelty, otherwise the remarks as typed. */
export function motivoDeRegistro({ observaciones }: Pick<RegistroEntrega, "observaciones">): string {
  const palabras = Object.values(PALABRA_NOVEDAD);
  const palabra = palabras.find((inicio) => observaciones.startsWith(`${inicio}: `));
  return palabra ? observaciones.slice(palabra.length + 2) : observaciones;
}

/** Why a client kept less than he had ordered, in the words of who was at his door. */
export function razonDeLaVisita({ registroEntrega: registro }: Pedido): string {
  if (!registro) return "";
  const causas = new Set(registro.items.map(({ causaNovedad }) => causaNovedad));
  const faltantes = CAUSAS_FALTANTE.filter(({ causa }) => causas.has(causa)).map(({ label }) => label);
  return motivoDeRegistro(registro).trim() || enumerar(faltantes);
}
