import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { CambioDeEntregador } from "#domain/entregas/funciones";
import { MAX_KM_RUTA } from "#domain/entregas/limites";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { pasaEntera, visitasPropias } from "#domain/entregas/resumenRuta";
import { esRutaViajera, pagoPorOtraDistancia } from "#domain/entregas/tarifa";
import { aNumero } from "#domain/numero";
import { diaEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import {
  asignarRuta,
  avisarCambioDeRuta,
  avisarDeRuta,
  cerrarRuta,
  efectivoEnMano,
  exigirRutaAbierta,
  type LugarEnRuta,
  leerManifiesto,
  type Manifiesto,
  nombreDeEntregador,
  pagoDeRuta,
  pedidosDeRuta,
  rutaSinEntregador,
} from "../../steps/manifiestos";
import { retirarAvisos } from "../../steps/notificar";
import type { PedidoGuardado } from "../../steps/pedidos";
import { type Call, defineFunction } from "../function";

const KILOMETROS = "Escribe los kilómetros de cada entregador.";
const kilometros = z.number(KILOMETROS).min(0, KILOMETROS).max(MAX_KM_RUTA, KILOMETROS).optional();

type Entregador = Required<Pick<ManifiestoEntrega, "entregadorId" | "entregadorNombre">>;

/**
 * Gives a route to another delivery person. What the first one collected stays his. He may get it back himself, not begun,
 * when he has started the wrong one of his routes: only one runs at a time.
 */
export const actualizarEntregadorManifiestoSeguro = defineFunction({
  name: "actualizarEntregadorManifiestoSeguro",
  permission: ["entregas:asignar"],
  permissionMessage: "No tienes permiso para cambiar el entregador de una ruta.",
  payload: z.object({
    requestId: z.string(),
    manifiestoId: z.string(),
    entregadorId: z.string(),
    kmRecorridos: kilometros,
    kmPendientes: kilometros,
  }),
  needs: ({ manifiestoId }) => [{ collection: "manifiestos_entrega", ids: [manifiestoId] }],
  async run(call, { requestId: _id, ...cambio }) {
    const ruta = await exigirRutaAbierta(call, cambio.manifiestoId);
    const { entregadorId } = cambio;
    const nuevo = { entregadorId, entregadorNombre: await nombreDeEntregador(call, entregadorId) };
    const pedidos = await pedidosDeRuta(call, ruta);
    const enMarcha = ruta.estado === "EN_CURSO";
    const { kmRecorridos, kmPendientes } = cambio;
    const entera = pasaEntera(ruta, { visitados: visitasPropias(ruta, pedidos), kmRecorridos });
    const esSuya = ruta.entregadorId === entregadorId;
    if (esSuya && !(enMarcha && entera)) {
      throw new Refusal("failed-precondition", `La ruta ya es de ${nuevo.entregadorNombre}.`);
    }
    for (const id of [ruta.id, rutaSinEntregador(ruta.id)]) await retirarAvisos(call, id);
    if (enMarcha && esRutaViajera(ruta) && (kmRecorridos === undefined || kmPendientes === undefined)) {
      throw new Refusal("invalid-argument", KILOMETROS);
    }
    if (enMarcha && pedidos.every(pedidoGestionado)) {
      throw new Refusal("failed-precondition", "Esta ruta ya visitó todos sus pedidos: ciérrala.");
    }
    const suya = entera
      ? await entregarEntera(call, ruta, pedidos, nuevo, enMarcha ? kmPendientes : undefined)
      : await repartir(call, ruta, pedidos, nuevo, cambio);
    const cambia = esSuya ? "queda otra vez sin empezar." : `ahora la lleva ${nuevo.entregadorNombre}.`;
    avisarCambioDeRuta(call, ruta, `${cambia}${efectivoEnMano(pedidos)}`);
    return { ...suya, updatedAtMs: call.moment, repetido: false };
  },
});

/** Manifest and orders change hands together: the phone compares them. */
async function entregarEntera(
  call: Call,
  ruta: Manifiesto,
  pedidos: readonly PedidoGuardado[],
  nuevo: Entregador,
  km?: number,
) {
  const deAntes = await rutasDeAntes(call, ruta);
  call.update("manifiestos_entrega", ruta.id, {
    ...nuevo,
    // Whoever gets it may have another one running.
    estado: "ASIGNADO",
    ...(km !== undefined && esRutaViajera(ruta) && pagoPorOtraDistancia(ruta, km)),
    ...(deAntes.length > 0 && !esRutaViajera(ruta) && conPagoBase(ruta, deAntes, nuevo, pedidos)),
  });
  llevarPedidos(call, pedidos, { manifiestoId: ruta.id, entregadorAsignadoId: nuevo.entregadorId });
  if (nuevo.entregadorId !== ruta.entregadorId) avisarDeRuta(call, nuevo.entregadorId, ruta);
  return { manifiestoId: ruta.id, numeroManifiesto: ruta.numeroManifiesto ?? "" };
}

/**
 * A route under way is shared out: it closes with the doors at which its delivery person has been, so that he answers
 * for the money that he has, and the rest is a route of its own.
 */
async function repartir(
  call: Call,
  ruta: Manifiesto,
  pedidos: readonly PedidoGuardado[],
  nuevo: Entregador,
  { kmRecorridos, kmPendientes }: CambioDeEntregador,
) {
  const visitados = pedidos.filter(pedidoGestionado);
  const pendientes = pedidos.filter((pedido) => !pedidoGestionado(pedido));
  const viajera = esRutaViajera(ruta);
  // Without kilometres the pay for them would stay as it was for the whole way.
  const recorrida = viajera ? { kmRuta: kmRecorridos, tarifaKm: 0 } : {};
  const pedidosIds = visitados.map(({ id }) => id);
  call.update("manifiestos_entrega", ruta.id, { pedidosIds });
  await cerrarRuta(call, { ...ruta, ...recorrida, pedidosIds }, visitados);

  const manifiestoId = randomUUID();
  llevarPedidos(call, pendientes, { manifiestoId, entregadorAsignadoId: nuevo.entregadorId });
  const deAntes = [ruta, ...(await rutasDeAntes(call, ruta))];
  const resto = {
    ...condicionesDe(ruta),
    ...(viajera ? { kmRuta: kmPendientes } : {}),
    ...pagoBaseDelResto(deAntes, nuevo.entregadorId),
    manifiestoOrigenId: ruta.id,
    ...nuevo,
    fecha: diaEnBogota(call.now),
    pedidosIds: pendientes.map(({ id }) => id),
  };
  return { manifiestoId, numeroManifiesto: await asignarRuta(call, manifiestoId, resto, pendientes) };
}

/** The routes of which this one is the rest, the latest first. Each was driven by somebody. */
async function rutasDeAntes(call: Call, ruta: Manifiesto): Promise<Manifiesto[]> {
  const anterior = await leerManifiesto(call, ruta.manifiestoOrigenId);
  return anterior ? [anterior, ...(await rutasDeAntes(call, anterior))] : [];
}

/**
 * Who has driven a part of the way has had its base pay and its bonus, and gets neither again for going on. Anybody else
 * gets both, as they stand on the first route.
 */
function pagoBaseDelResto(deAntes: readonly Manifiesto[], entregadorId: string): ManifiestoEntrega {
  const sinPagoBase = deAntes.some((una) => una.entregadorId === entregadorId);
  const primera = sinPagoBase ? undefined : deAntes.at(-1);
  return {
    pagoBase: aNumero(primera?.pagoBase),
    bonoDispersionAplicado: aNumero(primera?.bonoDispersionAplicado),
    sinPagoBase,
  };
}

/** What the rest of a route pays to somebody else, who gets it before it is begun. */
function conPagoBase(
  ruta: Manifiesto,
  deAntes: readonly Manifiesto[],
  { entregadorId }: Entregador,
  pedidos: readonly PedidoGuardado[],
): ManifiestoEntrega {
  const base = pagoBaseDelResto(deAntes, entregadorId);
  return { ...base, ...pagoDeRuta({ ...ruta, ...base }, pedidos) };
}

/** Where a route goes and by which rates it is paid; its figures are its own. */
function condicionesDe(ruta: Manifiesto): ManifiestoEntrega {
  const { tipoDespacho, zona, ciudadRuta, puntoPartida } = ruta;
  const { porcentajeRecaudo, valorKm, valorPunto } = ruta;
  const condiciones = {
    tipoDespacho,
    zona,
    ciudadRuta,
    puntoPartida,
    porcentajeRecaudo,
    valorKm,
    valorPunto,
  };
  return Object.fromEntries(Object.entries(condiciones).filter(([, valor]) => valor !== undefined));
}

/** Goods, money and points of an order don't ask who brings it. */
function llevarPedidos(call: Call, pedidos: readonly PedidoGuardado[], lugar: LugarEnRuta): void {
  for (const { id } of pedidos) call.update("pedidos", id, lugar);
}
