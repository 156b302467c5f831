/*
 * Changes an order that already exists, in one of three ways that opciones.modo picks. A partial
 * approval and a correction each take their own path and return early; anything else is an
 * ordinary edit. For that edit, aplicarCambios builds the complete new order in memory from the
 * stored one and the patch, and run then checks the load, settles the money and saves. The stored
 * order, antes, is kept unchanged throughout, because the later steps compare the new one with it.
 * The sender's expected versions are held against antes before anything is written.
 */
import { z } from "zod";
import type { Cliente } from "#domain/clientes/cliente";
import {
  exigirEditable,
  exigirMismaCarga,
  exigirVersiones,
  tieneResultadoDeVisita,
  type VersionesEsperadas,
} from "#domain/pedidos/cambios";
import { claseDeLinea, soloDevuelve } from "#domain/pedidos/lineas";
import { diaDePedido, type LineaPedido } from "#domain/pedidos/pedido";
import { comoRegistro, esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { aMilisegundos, diaEnBogota, esHora } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { asentarCorreccion } from "../../steps/correccion";
import { SIN_PLAZO } from "../../steps/credito";
import { aprobarEntregaParcial } from "../../steps/entregaParcial";
import { exigirPremioSinDar, revisarLineasEnviadas } from "../../steps/lineas";
import { avisarOtraCarga, leerManifiesto } from "../../steps/manifiestos";
import {
  dineroDePedido,
  guardarPedido,
  leerPedido,
  type PedidoGuardado,
  retenerDinero,
} from "../../steps/pedidos";
import { type Call, defineFunction, INVALID_REQUEST, readPayload, schemaOfRequest } from "../function";
import { idOpcional, sinNulos } from "../payload";
import { clienteFacturable, datosDeCliente, exigirQuePuedaComprar, exigirSinNoVenta } from "./cliente";
import { exigirOrigen } from "./origen";
import {
  CAMBIO_RELACIONADO,
  type CambiosSolicitados,
  cambiosSchema,
  correccionSchema,
  esSondeoDeCambio,
  exigirFecha,
  loEscrito,
  registrosNombrados,
  responderDeNuevo,
  VERSION_CAMBIO_RELACIONADO,
} from "./solicitud";
import {
  exigirFechaPropia,
  exigirPedidoPropio,
  exigirPlazoDeOficina,
  vendedorDePedidoNuevo,
} from "./vendedor";

const solicitudSchema = schemaOfRequest(
  "editarPedidoSeguro",
  z.object({
    pedidoId: idOpcional,
    patch: cambiosSchema,
    opciones: z.preprocess(
      sinNulos,
      z.object({
        expectedUpdatedAtMs: z.number(),
        expectedNumEdiciones: z.number().optional(),
        expectedSyncV2VersionMs: z.number().optional(),
        cambioRelacionadoVersion: z.number().optional(),
        modo: z.string().optional(),
        reintegroKey: z.string().optional(),
      }),
    ),
  }),
);

/**
 * Read from the same request as solicitudSchema, but only in CORRECCION mode, so that an ordinary
 * edit need not carry a correccion.
 */
const correccionEnviadaSchema = z.object({ patch: z.object({ correccion: correccionSchema }) });

/** Changes what an order sells, to whom and how it is paid. Its number and its maker stay. */
export const editarPedidoSeguro = defineFunction({
  name: "editarPedidoSeguro",
  payload: z.unknown(),
  // Gets the request before solicitudSchema has read it, since the payload is declared as unknown.
  // That is why the shape is tested by hand here, and a request that is no record names nothing.
  needs(solicitud) {
    if (!esRegistro(solicitud)) return [];
    return [
      { collection: "pedidos", ids: [aTexto(solicitud.pedidoId)] },
      ...registrosNombrados(solicitud.patch),
    ];
  },
  // The versions that it rests on are those of each sending.
  content: (solicitud) => (esRegistro(solicitud) ? loEscrito(solicitud.patch) : solicitud),
  repeated: responderDeNuevo,
  async run(call, solicitud) {
    // Answered before the permission check and before the payload is read, so a probe needs
    // neither the right to edit nor a valid pedidoId.
    if (esSondeoDeCambio(solicitud)) return CAMBIO_RELACIONADO;
    call.actor.require(["pedidos:editar"]);
    const { pedidoId, patch, opciones } = readPayload(solicitudSchema, solicitud);
    const antes = await leerPedido(call, pedidoId);
    if (!antes) throw new Refusal("not-found", "Pedido no encontrado.");
    exigirPedidoPropio(call, antes);
    // Branches off before exigirVersiones on purpose. An approval that is sent again carries the
    // versions from before the first one was saved, so aprobarParcial has to look at its key first
    // and checks the versions itself afterwards.
    if (opciones.modo === "APROBACION_PARCIAL") return aprobarParcial(call, antes, opciones);
    exigirVersiones(antes, opciones);
    // A correction needs a second permission and leaves before exigirEditable, so the rule on
    // which orders can be edited isn't applied on this path.
    if (opciones.modo === "CORRECCION") {
      call.actor.require(["pedidos:cambiar_estado"]);
      const { correccion } = readPayload(correccionEnviadaSchema, solicitud).patch;
      return respuesta(call, await asentarCorreccion(call, antes, correccion), call.moment);
    }
    exigirEditable(antes);
    exigirCambioRelacionado(patch.items, opciones.cambioRelacionadoVersion);

    const solicitado = await aplicarCambios(call, antes, patch);
    // Needed besides the review of lines in aplicarCambios: when the patch only names another
    // client and the actor holds pedidos:editar_precios, no lines are reviewed there, and a prize
    // that the new client already has would get through.
    if (solicitado.clienteId !== antes.clienteId) await exigirPremioSinDar(call, solicitado);
    // Asked of the order as it was stored, because that is what is on the road; the patch can't
    // talk its way out of the check.
    if (await vaEnCamino(call, antes)) exigirMismaCarga(antes, solicitado);
    // Comes after aplicarCambios, when client, lines and total are settled, and before the save,
    // so that the order is written with the result.
    const conDinero = await retenerDinero(call, antes, solicitado);
    const guardado = await guardarPedido(call, antes, conDinero);
    await avisarOtraCarga(call, antes, guardado);
    // call.moment goes back as updatedAtMs, for the page to send as expectedUpdatedAtMs with its
    // next change.
    return respuesta(call, guardado, call.moment);
  },
});

/** Whether somebody is driving to its client with it now. */
async function vaEnCamino(call: Call, { estado, manifiestoId }: PedidoGuardado): Promise<boolean> {
  // An order whose visit has a result is no longer on its way, even while its manifest is still
  // EN_CURSO with other stops.
  if (tieneResultadoDeVisita(estado)) return false;
  // Without a manifest the optional chain gives undefined, which counts as not on the way.
  return (await leerManifiesto(call, manifiestoId))?.estado === "EN_CURSO";
}

async function respuesta(call: Call, pedido: PedidoGuardado, updatedAtMs: number) {
  const { id: pedidoId, num_ediciones = 0 } = pedido;
  return { pedidoId, updatedAtMs, num_ediciones, ...(await dineroDePedido(call, pedido)) };
}

/** Invoices no more than what was delivered. The key tells an approval that comes again: that one has nothing left to do. */
async function aprobarParcial(
  call: Call,
  antes: PedidoGuardado,
  { reintegroKey, ...esperadas }: VersionesEsperadas & { reintegroKey?: string },
) {
  const { reintegrosAplicados = [] } = antes;
  // A known key returns the order as it stands, with its stored updatedAt rather than call.moment,
  // because nothing is written this time.
  if (reintegroKey && reintegrosAplicados.includes(reintegroKey)) {
    return respuesta(call, antes, aMilisegundos(antes.updatedAt));
  }
  exigirVersiones(antes, esperadas);
  // The key is saved together with the approval itself. Saved apart, a failure between the two
  // could leave an approval that its own repeat wouldn't recognise. Without a key the list stays
  // as it was, and the versions alone guard against a second approval.
  const guardado = await guardarPedido(call, antes, {
    ...(await aprobarEntregaParcial(call, antes)),
    reintegrosAplicados: reintegroKey ? [...reintegrosAplicados, reintegroKey] : reintegrosAplicados,
  });
  return respuesta(call, guardado, call.moment);
}

/** An older page would have the returned product vanish. */
function exigirCambioRelacionado(items: readonly LineaPedido[] = [], version?: number): void {
  // The version must match exactly. With any other, or none, an edit still passes as long as no
  // line that it sends has cambioRecibido; a patch without items passes too.
  if (version === VERSION_CAMBIO_RELACIONADO) return;
  if (!items.some((linea) => linea.cambioRecibido)) return;
  throw new Refusal(
    "failed-precondition",
    "No se guardó la factura. El servidor debe habilitar el cambio relacionado antes de registrar esta operación.",
  );
}

/** What one client agreed to about paying holds for no other: his days, and money that he had with the company. */
const SIN_ACORDAR = { ...SIN_PLAZO, saldoFavorUsar: false, saldoFavorMaximo: 0 };

async function aplicarCambios(
  call: Call,
  antes: PedidoGuardado,
  patch: CambiosSolicitados,
): Promise<PedidoGuardado> {
  // These fields are taken out of the patch so that the spread of cambios below can't write them
  // unchecked. The seller's name that was sent is dropped.
  const { items, total, vendedorId, vendedorNombre: _nombre, clienteId: enviado, ...resto } = patch;
  const { pedidoOrigenId: origenEnviado, ...cambios } = resto;
  const clienteId = enviado || antes.clienteId || "";
  const otroCliente = clienteId !== antes.clienteId;
  // Who can't be sold to any more may still have his order put right.
  const cliente = otroCliente
    ? await clienteFacturable(call, clienteId)
    : comoRegistro<Cliente>(clienteId, (await call.get("clientes", clienteId)) ?? {});
  // An order that so far only brought goods back has sold nothing yet. Adding a sale to it is
  // therefore checked like a new sale, even for the same client.
  if (soloDevuelve(antes.items ?? [])) exigirQuePuedaComprar(cliente, items ?? antes.items ?? []);
  if (otroCliente) await exigirSinNoVenta(call, clienteId);
  // The date is checked only if it differs from the stored day, so an old order can have its lines
  // edited without its past date being refused.
  if (cambios.fecha && cambios.fecha !== diaDePedido(antes)) {
    exigirFecha(cambios.fecha, diaEnBogota(call.now));
    exigirFechaPropia(call, cambios.fecha, diaDePedido(antes));
  }
  // For another client the terms start from SIN_ACORDAR, and cambios is spread over them later.
  // Terms sent with this patch count; those left over from the previous client don't.
  const acordado = otroCliente ? { ...antes, ...SIN_ACORDAR } : antes;
  exigirPlazoDeOficina(call, cambios, acordado);
  if (cambios.hora && !esHora(cambios.hora)) throw new Refusal("invalid-argument", INVALID_REQUEST);
  const pedidoOrigenId = await origenDeVueltas(call, antes, { clienteId, items, enviado: origenEnviado });
  // The prices of one client are not another's, whether the page sends the lines again or not.
  const porRevisar =
    items ?? (otroCliente && !call.actor.holds("pedidos:editar_precios") ? antes.items : undefined);
  // notas wins over comentario, and both fields are saved with the same text. An empty notas still
  // counts as sent and clears both; if neither is sent, both stay as stored.
  const comentario = cambios.notas ?? cambios.comentario;
  // The order of the spreads matters, since later ones win: stored terms, then the patch, then
  // what the server decides about origin, client, seller and lines. pedidoOrigenId is also written
  // when it has become "" but the stored order had one, or the old origin would survive through
  // acordado.
  return {
    ...acordado,
    ...cambios,
    ...((pedidoOrigenId || antes.pedidoOrigenId) && { pedidoOrigenId }),
    ...(comentario === undefined ? {} : { notas: comentario, comentario }),
    ...(otroCliente ? await datosDeCliente(call, cliente) : { clienteNombre: antes.clienteNombre }),
    ...(vendedorId && vendedorId !== antes.vendedorId
      ? await vendedorDePedidoNuevo(call, { vendedorId })
      : {}),
    ...(porRevisar &&
      (await revisarLineasEnviadas(call, {
        cliente,
        items: porRevisar,
        total,
        antes,
        pedidoOrigenId,
        fechaHora: call.now,
      }))),
    num_ediciones: (antes.num_ediciones ?? 0) + 1,
  };
}

/**
 * Something may come back with an order that only sold. Where its returns come from already, they stay; without any it has
 * nothing to do with another order, and may go to another client: he brings back what he had bought himself.
 */
async function origenDeVueltas(
  call: Call,
  antes: PedidoGuardado,
  {
    clienteId,
    items,
    enviado,
  }: { clienteId: string; items: CambiosSolicitados["items"]; enviado: string | undefined },
): Promise<string | undefined> {
  if (!traeVueltas(items ?? antes.items)) return "";
  const cambiaDeCliente = clienteId !== antes.clienteId && items !== undefined;
  // As long as the client stays the same, the stored origin beats whatever the patch sends, so
  // returns can't be moved to another purchase by an edit.
  if (traeVueltas(antes.items) && !cambiaDeCliente && antes.pedidoOrigenId) return antes.pedidoOrigenId;
  await exigirOrigen(call, enviado, { id: antes.id, clienteId });
  return enviado;
}

/**
 * Whatever claseDeLinea doesn't call "venta" counts as something coming back and so needs an
 * origin. Missing lines count as none.
 */
function traeVueltas(items: readonly LineaPedido[] = []): boolean {
  return items.some((linea) => claseDeLinea(linea) !== "venta");
}
