/*
 * Plays a delivery person's visit to a client and records it through the same server function that
 * a page would call. resultadoProbable draws an outcome; entregar reads the order, has registroDe
 * build the matching record with the domain's own functions, and sends it under the delivery
 * person's id. Chance comes from the company's seeded Azar, so an added or moved draw changes the
 * draws after it.
 */
import { motivosAnulacion, motivosReenvio, type TipoNovedad } from "#domain/entregas/novedades";
import { calcularTotalACobrar, metodoDeRecaudo } from "#domain/entregas/recaudo";
import {
  crearRegistroEntrega,
  crearRegistroNovedad,
  lineasDeEntrega,
} from "#domain/entregas/registroEntrega";
import type { CausaNovedad, LineaEntrega, RegistroEntrega } from "#domain/entregas/registros";
import type { CuentaTesoreria } from "#domain/tesoreria/registros";
import { aTextoIso } from "#domain/tiempo";
import type { Azar } from "./azar";
import type { Empresa } from "./empresa";
import { leerPedido, type PedidoDemo } from "./pedido";

const OBSERVACIONES = ["", "", "", "Recibió la administradora.", "Todo en orden.", "Pidió catálogo nuevo."];
const CAUSAS: readonly CausaNovedad[] = [
  "CLIENTE_SIN_DINERO",
  "NO_SALIO_BODEGA",
  "MAL_EMPACADO",
  "AVERIA_RUTA",
  "CLIENTE_NO_PIDIO",
  "PRECIO_NO_ACORDADO",
];

export type Resultado = "TOTAL" | "PARCIAL" | TipoNovedad;

/** How a visit goes, mostly well. */
export function resultadoProbable(azar: Azar): Resultado {
  // Of 100 numbers, 87 deliver everything, 5 a part, 4 send the order out again and 4 void it.
  const suerte = azar.entre(1, 100);
  if (suerte <= 87) return "TOTAL";
  if (suerte <= 92) return "PARCIAL";
  return suerte <= 96 ? "REENVIO" : "ANULAR";
}

/** Lets a delivery person deliver an order of his running route. */
export async function entregar(
  empresa: Empresa,
  entregadorId: string,
  pedidoId: string,
  resultado: Resultado,
): Promise<void> {
  const pedido = await leerPedido(empresa, pedidoId);
  // The office may have voided it meanwhile.
  if (pedido.estado !== "EN RUTA") return;
  // The call runs with this person's rights, not with those of the demo.
  await empresa.llamar(entregadorId, "registrarEntregaSeguro", {
    versionTesoreria: 1,
    requestId: empresa.id("entrega"),
    entrega: await registroDe(empresa, entregadorId, pedido, resultado),
  });
}

async function registroDe(
  empresa: Empresa,
  entregadorId: string,
  pedido: PedidoDemo,
  resultado: Resultado,
): Promise<RegistroEntrega> {
  const { azar, historia, datos } = empresa;
  const completas = lineasDeEntrega(pedido);
  const visita = {
    pedido,
    lineas: completas,
    entregadorId,
    entregadorNombre: datos.personas[entregadorId]?.nombre ?? "",
    fecha: aTextoIso(historia.now),
  };
  // Both kinds of novedad return here, before any money is worked out: they carry a reason and no
  // payment.
  if (resultado === "REENVIO") return crearRegistroNovedad(visita, resultado, azar.uno(motivosReenvio));
  if (resultado === "ANULAR") return crearRegistroNovedad(visita, resultado, azar.uno(motivosAnulacion));

  const lineas = resultado === "PARCIAL" ? conFaltante(completas, azar) : completas;
  // Worked out from the lines as delivered, so what is missing isn't charged.
  const totalACobrar = calcularTotalACobrar(pedido, lineas);
  const aCredito = pedido.creditoUsar === true;
  // Whoever buys on credit may still pay at the door.
  const importes = repartir(azar, totalACobrar);
  return crearRegistroEntrega(
    { ...visita, lineas },
    {
      npsScore: azar.uno([5, 5, 5, 5, 4, 4, 3]),
      observaciones: azar.uno(OBSERVACIONES),
      importes,
      metodo: metodoDeRecaudo(importes, { totalACobrar, aCredito }) ?? "NO_PAGO",
      cuentas: CUENTAS,
    },
  );
}

const CUENTAS: readonly CuentaTesoreria[] = [{ codigo: "1110", nombre: "Bancos", tipo: "BANCO" }];

/** Cash for the most part. */
function repartir(azar: Azar, importe: number): { efectivo: number; transferencia: number } {
  const suerte = azar.entre(1, 10);
  if (suerte <= 6) return { efectivo: importe, transferencia: 0 };
  if (suerte <= 9 || importe < 50_000) return { efectivo: 0, transferencia: importe };
  // Cash comes in whole steps of 10,000 and is at most half: 125,000 gives 60,000 in cash and
  // 65,000 by transfer. Amounts under 50,000 are never split.
  const efectivo = Math.floor(importe / 20_000) * 10_000;
  // Rounded to cents, so that the subtraction leaves no stray binary fractions.
  return { efectivo, transferencia: Math.round((importe - efectivo) * 100) / 100 };
}

/** Something of the largest line is missing. */
function conFaltante(lineas: readonly LineaEntrega[], azar: Azar): LineaEntrega[] {
  const mayor = Math.max(...lineas.map(({ cantidadSolicitada }) => cantidadSolicitada));
  // Where several lines share the largest quantity, only the first falls short.
  const corta = lineas.findIndex(({ cantidadSolicitada }) => cantidadSolicitada === mayor);
  // Half is rounded down: of 5 units 2 arrive, of a single one none. The other lines stay as they
  // were, and an empty list stays empty.
  return lineas.map((linea, i) =>
    i === corta
      ? { ...linea, cantidadEntregada: Math.floor(mayor / 2), causaNovedad: azar.uno(CAUSAS) }
      : linea,
  );
}
