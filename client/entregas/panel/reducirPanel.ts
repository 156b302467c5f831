/*
 * Works out the panel's next state from the present one and a single event. Simple events are
 * answered here by copying the state with a few fields changed; those about the route, its orders
 * and the amounts go to the functions in ruta and cobro. Panel.despachar passes each event through
 * the store, replacing the whole state with the result, so every case must return a complete state
 * and not just the changed fields. One payment is open at a time in cobro, and those begun at
 * other doors wait in apartados until their order is opened again.
 */
import type { Cliente } from "#domain/clientes/cliente";
import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import type { CausaNovedad } from "#domain/entregas/registros";
import type { Manifiesto, PedidoDeRuta } from "../../services";
import type { RutaGuardada } from "../../services/rutaGuardada";
import {
  abrirCobro,
  alternarPago,
  type CambioCobro,
  type ClaveDeMedio,
  type Cobro,
  cambiarCantidad,
  cambiarCausa,
  cobroAlDia,
} from "./cobro";
import {
  type ClientesPorCodigo,
  cobrosSinFinalizar,
  type EstadoPanel,
  type Pestana,
  type VistaPanel,
} from "./estado";
import {
  actualizarContactoPedidos,
  arrastrar,
  conErrorDePedidos,
  type ResultadoVisita,
  recibirManifiestos,
  recibirPedidos,
  recordarRuta,
  registrarVisita,
  sinCobro,
} from "./ruta";

/** What can happen to the panel, by name. */
export type EventoPanel =
  | { tipo: "recargaPedida" }
  | { tipo: "clientesRecibidos"; clientes: ClientesPorCodigo }
  | { tipo: "manifiestosRecibidos"; manifiestos: readonly Manifiesto[]; confirmados: boolean }
  | { tipo: "manifiestosFallaron" }
  | { tipo: "pedidosPedidos" }
  | { tipo: "rutaRecordada"; ruta: RutaGuardada }
  | { tipo: "pedidosRecibidos"; pedidos: readonly PedidoDeRuta[]; confirmados: boolean; momento: number }
  | { tipo: "pedidosFallaron" }
  | { tipo: "pestanaElegida"; pestana: Pestana }
  | { tipo: "vistaElegida"; vista: VistaPanel }
  | { tipo: "clienteTocado"; clienteId: string }
  | { tipo: "clienteSoltado" }
  | { tipo: "mapaAbierto"; cliente: Cliente }
  | { tipo: "rutaAbiertaEnMapa"; clientes: readonly Cliente[] }
  | { tipo: "mapaCerrado" }
  | { tipo: "cobroAbierto"; pedido: PedidoRuta }
  | { tipo: "cobroCambiado"; cambio: CambioCobro }
  | { tipo: "cobroResuelto"; pedidoId: string }
  | { tipo: "cantidadCambiada"; posicion: number; cantidad: number }
  | { tipo: "causaCambiada"; posicion: number; causa: CausaNovedad }
  | { tipo: "pagoAlternado"; medio: ClaveDeMedio }
  | { tipo: "envioIniciado"; pedidoId: string }
  | { tipo: "envioFallido" }
  | { tipo: "visitaRegistrada"; pedidoId: string; resultado: ResultadoVisita }
  | { tipo: "cierreIniciado" }
  | { tipo: "cierreFallido"; sinRespuesta: string }
  | { tipo: "cierreSabido" }
  | { tipo: "jornadaFinalizada" }
  | { tipo: "rutaOrdenada"; pedidos: readonly PedidoRuta[] }
  | { tipo: "arrastreIniciado"; posicion: number }
  | { tipo: "arrastreMovido"; posicion: number }
  | { tipo: "arrastreTerminado" };

/**
 * There is no default case: with strict checking an event that is added to EventoPanel without a
 * case here fails to compile, because the function could then end without a state.
 */
export function reducirPanel(estado: EstadoPanel, evento: EventoPanel): EstadoPanel {
  switch (evento.tipo) {
    case "recargaPedida":
      // Without signal the route stays in sight; nothing is done with it before the server has confirmed it anew.
      return {
        ...estado,
        vistaPanel: "MANIFIESTO_VIEW",
        estadoManifiestos: "loading",
        estadoPedidosRuta: "loading",
        errorPedidosRuta: "",
        contadorRecarga: estado.contadorRecarga + 1,
      };
    // The new clients are put into the state first, so that the orders are refreshed from them and
    // not from the old ones.
    case "clientesRecibidos":
      return actualizarContactoPedidos({ ...estado, clientesPorCodigo: evento.clientes });
    case "manifiestosRecibidos":
      return recibirManifiestos(estado, evento.manifiestos, evento.confirmados);
    // Only the status changes. The route and its orders stay in sight, but no longer count as
    // confirmed.
    case "manifiestosFallaron":
      return { ...estado, estadoManifiestos: "error" };
    case "pedidosPedidos":
      return { ...estado, estadoPedidosRuta: "loading", errorPedidosRuta: "" };
    case "rutaRecordada":
      return recordarRuta(estado, evento.ruta);
    // The event itself is the third argument, for its confirmados and momento.
    case "pedidosRecibidos":
      return recibirPedidos(estado, evento.pedidos, evento);
    case "pedidosFallaron":
      return conErrorDePedidos(
        estado,
        "No fue posible confirmar los pedidos de esta ruta. Reintenta antes de operar.",
      );
    case "pestanaElegida": {
      // Elsewhere he only looks around: the incident that he has begun stays with its order.
      const enLaPuerta = estado.vistaPanel !== "MANIFIESTO_VIEW";
      const cobro = enLaPuerta && estado.cobro ? { ...estado.cobro, tipoNovedad: null } : estado.cobro;
      return { ...estado, vistaPanel: "MANIFIESTO_VIEW", pestanaActiva: evento.pestana, cobro };
    }
    case "vistaElegida":
      return { ...estado, vistaPanel: evento.vista };
    // Touching the chosen client a second time lets go of him.
    case "clienteTocado": {
      const yaElegido = estado.clienteSeleccionado === evento.clienteId;
      return { ...estado, clienteSeleccionado: yaElegido ? null : evento.clienteId };
    }
    // Also leads back to the deliveries tab, unlike the second touch above.
    case "clienteSoltado":
      return { ...estado, clienteSeleccionado: null, pestanaActiva: "ENTREGA" };
    case "mapaAbierto":
      return { ...estado, clienteEnMapa: evento.cliente };
    case "rutaAbiertaEnMapa":
      return { ...estado, rutaEnMapa: evento.clientes };
    // One event closes either map, so both fields are cleared.
    case "mapaCerrado":
      return { ...estado, clienteEnMapa: null, rutaEnMapa: null };
    case "cobroAbierto":
      return abrirEntrega(estado, evento.pedido);
    // A shallow merge: fields named in the change replace the old ones whole, the others stay.
    case "cobroCambiado":
      return conCobro(estado, (cobro) => ({ ...cobro, ...evento.cambio }));
    case "cobroResuelto":
      return sinCobro(estado, evento.pedidoId);
    case "cantidadCambiada":
      return conCobro(estado, (cobro) => cambiarCantidad(cobro, evento.posicion, evento.cantidad));
    case "causaCambiada":
      return conCobro(estado, (cobro) => cambiarCausa(cobro, evento.posicion, evento.causa));
    case "pagoAlternado":
      return conCobro(estado, (cobro) => alternarPago(cobro, evento.medio));
    // pedidoEnviado keeps the order that was sent last. envioFallido ends the saving but leaves
    // this id in place.
    case "envioIniciado":
      return { ...estado, guardandoEntrega: true, pedidoEnviado: evento.pedidoId };
    case "envioFallido":
      return { ...estado, guardandoEntrega: false };
    case "visitaRegistrada":
      return registrarVisita(estado, evento.pedidoId, evento.resultado);
    // A new attempt wipes the text left by an earlier one without an answer, so that
    // cierreSinRespuesta speaks of the latest attempt.
    case "cierreIniciado":
      return { ...estado, cerrandoJornada: true, cierreSinRespuesta: "" };
    // The text comes with the event and is kept in the state until cierreSabido or another attempt
    // empties it.
    case "cierreFallido":
      return { ...estado, cerrandoJornada: false, cierreSinRespuesta: evento.sinRespuesta };
    case "cierreSabido":
      return { ...estado, cierreSinRespuesta: "" };
    // Route and orders go together, so that no order is left without its route.
    case "jornadaFinalizada":
      return { ...estado, cerrandoJornada: false, manifiestoActivo: null, pedidosRuta: [] };
    case "rutaOrdenada":
      return { ...estado, pedidosRuta: evento.pedidos };
    // Remembers where the dragged order is. The moves that follow work from this position, and it
    // has to be cleared at the end.
    case "arrastreIniciado":
      return { ...estado, indiceArrastre: evento.posicion };
    case "arrastreMovido":
      return arrastrar(estado, evento.posicion);
    case "arrastreTerminado":
      return { ...estado, indiceArrastre: null };
  }
}

/** Whoever comes back to a door goes on with what he had entered there. */
function abrirEntrega(estado: EstadoPanel, pedido: PedidoRuta): EstadoPanel {
  // Compared by id, not by object: a newer copy of the order from the server is a different object
  // but the same door.
  const esSuyo = ({ pedidoEnEntrega: { id } }: Cobro) => id === pedido.id;
  const { cobro } = estado;
  // The open payment comes before those set aside. Pressing again on the door where he already
  // stands therefore goes on with it.
  const suyo = cobro && esSuyo(cobro) ? cobro : estado.apartados.find(esSuyo);
  // An old payment is brought up to date with the order as it is now, because the office may have
  // changed it meanwhile. The payment that was open until now joins the ones set aside if it still
  // has something to finalise, and this order's own is taken out of them so that it isn't held
  // twice. With cash entered at a and b being opened, a goes to apartados and b becomes cobro.
  return {
    ...estado,
    cobro: suyo ? cobroAlDia(suyo, pedido) : abrirCobro(pedido),
    apartados: cobrosSinFinalizar(estado).filter((uno) => !esSuyo(uno)),
    vistaPanel: "CHECKOUT_ITEMS",
  };
}

/**
 * Without an open payment the very same state object is returned. A late event then does no harm,
 * and the store, seeing no change, doesn't notify its listeners.
 */
function conCobro(estado: EstadoPanel, cambio: (cobro: Cobro) => Cobro): EstadoPanel {
  return estado.cobro ? { ...estado, cobro: cambio(estado.cobro) } : estado;
}
