/*
 * Works out the next state of the till from the present one and a single event. Loading, sending,
 * dialogs and panels are settled here, and an event the switch doesn't name belongs to the sale
 * and goes to reducirVenta. Events that can change the register or its data pass through enCaja,
 * which keeps the sale on the price list of the chosen register.
 */
import type { ComercialPos, ResultadoMetasPos } from "#domain/punto-venta/funciones";
import { type EventoVenta, reducirVenta, ventaEnCaja } from "../catalogo/venta";
import type { PedidoConId, SolicitudPendiente } from "../datos/fuente";
import type { EstadoCajaPos } from "../datos/proyeccion";
import {
  cajaElegida,
  configuracionDe,
  type EstadoMostrador,
  type OperacionAbierta,
  type PanelMetas,
} from "./estado";
import { conLosAnteriores, conLosNuevos, type PaginaDeMovimientos } from "./historial";

/** What can happen at the till, by name. */
export type EventoMostrador =
  | EventoVenta
  | { tipo: "cajaElegida"; cajaId: string }
  | { tipo: "cargaIniciada" }
  | { tipo: "registroRecibido"; registro: EstadoCajaPos; confirmado: boolean }
  | { tipo: "cargaFallida"; error: string }
  | { tipo: "anterioresRecibidos"; pagina: PaginaDeMovimientos }
  | { tipo: "pendienteLeida"; pendiente: SolicitudPendiente | null }
  | { tipo: "pendienteCambiada"; pendiente: SolicitudPendiente | null }
  | { tipo: "envioIniciado" }
  | { tipo: "envioTerminado" }
  | { tipo: "operacionConfirmada" }
  | { tipo: "comercialRecibido"; comercial: ComercialPos }
  | { tipo: "comercialFallido"; error: string }
  | { tipo: "metasOlvidadas" }
  | { tipo: "metasRecibidas"; metas: ResultadoMetasPos }
  | { tipo: "metasFallidas"; error: string }
  | { tipo: "conexionCambiada"; enLinea: boolean }
  | { tipo: "horaLlegada"; ahora: number }
  | { tipo: "reintentoPedido" }
  | { tipo: "reintentoMetasPedido" }
  | { tipo: "operacionAbierta"; operacion: OperacionAbierta }
  | { tipo: "operacionCerrada" }
  | { tipo: "vistaElegida"; vista: EstadoMostrador["vista"] }
  | { tipo: "panelMetasTocado"; panel: PanelMetas }
  | { tipo: "resumenTocado" }
  | { tipo: "comprobanteMostrado"; comprobante: PedidoConId | null }
  | { tipo: "clienteNuevo"; abierto: boolean };

/**
 * An ignored event returns the very same estado object; the other cases build a new one and leave
 * the old untouched.
 */
export function reducirMostrador(estado: EstadoMostrador, evento: EventoMostrador): EstadoMostrador {
  switch (evento.tipo) {
    case "cajaElegida":
      return enCaja(estado, { cajaId: evento.cajaId });
    case "cargaIniciada":
      return { ...estado, cargando: true, errorCarga: "" };
    case "registroRecibido": {
      const { registro, confirmado } = evento;
      // The server answers for another register when this person may no longer use the one that was asked for.
      const sigue = !confirmado || registro.cajas.some(({ id }) => id === estado.cajaId);
      // Keeps the chosen register while it is valid, else takes the one named by the answer. With
      // "B" chosen and a confirmed answer that lists only "A", sigue is false and registro.cajaId
      // wins. Unconfirmed data doesn't override a choice, but it fills in an empty one.
      const cajaId = (sigue && estado.cajaId) || registro.cajaId;
      const historial = conLosNuevos(estado.historial, registro, confirmado);
      // Only a confirmed answer ends the loading; unconfirmed data can be shown while the load
      // goes on.
      const cargando = estado.cargando && !confirmado;
      return { ...enCaja(estado, { registro, cajaId }), historial, cargando };
    }
    case "cargaFallida":
      return { ...estado, cargando: false, errorCarga: evento.error };
    case "anterioresRecibidos":
      return { ...estado, historial: conLosAnteriores(estado.historial, evento.pagina) };
    case "pendienteLeida": {
      const { pendiente } = evento;
      // A pending request that names a register moves the till to it; null, or a request without
      // cajaId, leaves the choice alone. pendienteLeida becomes true either way, which tells
      // "nothing pending" from "not read yet".
      const cajaId = (pendiente && "cajaId" in pendiente && pendiente.cajaId) || estado.cajaId;
      return { ...enCaja(estado, { cajaId }), pendiente, pendienteLeida: true };
    }
    case "pendienteCambiada":
      return { ...estado, pendiente: evento.pendiente };
    case "envioIniciado":
      return { ...estado, confirmando: true };
    case "envioTerminado":
      return { ...estado, confirmando: false };
    case "operacionConfirmada":
      // Request and dialog go in one step, so no state exists with one settled and the other still
      // open. confirmando is left for envioTerminado.
      return { ...estado, pendiente: null, operacion: null };
    case "comercialRecibido":
      return { ...estado, comercial: evento.comercial, errorComercial: "" };
    case "comercialFallido":
      // The comercial received earlier stays beside the error, so a failed reload doesn't discard
      // it. metasFallidas treats metas the same way.
      return { ...estado, errorComercial: evento.error };
    case "metasOlvidadas":
      return { ...estado, metas: null, errorMetas: "" };
    case "metasRecibidas":
      return { ...estado, metas: evento.metas, errorMetas: "" };
    case "metasFallidas":
      return { ...estado, errorMetas: evento.error };
    case "conexionCambiada":
      return { ...estado, enLinea: evento.enLinea };
    case "horaLlegada":
      // What the customer was told holds while he looks for his money, also when an offer ends meanwhile.
      return estado.operacion?.tipo === "PAGAR" ? estado : { ...estado, relojVenta: evento.ahora };
    case "reintentoPedido":
      // A counter rather than a flag: a second retry gives a new value again and can be noticed as
      // a change.
      return { ...estado, reintentos: estado.reintentos + 1 };
    case "reintentoMetasPedido":
      return { ...estado, reintentosMetas: estado.reintentosMetas + 1 };
    case "operacionAbierta":
      return { ...estado, operacion: evento.operacion };
    case "operacionCerrada":
      // The dialog can't be closed while its request is being sent. operacionConfirmada clears
      // operacion without this test, so a success still closes it.
      return estado.confirmando ? estado : { ...estado, operacion: null };
    case "vistaElegida":
      return { ...estado, vista: evento.vista };
    case "panelMetasTocado":
      // Touching the open panel closes it; touching another one replaces it without a step in
      // between.
      return { ...estado, panelMetas: estado.panelMetas === evento.panel ? null : evento.panel };
    case "resumenTocado":
      return { ...estado, resumenVisible: !estado.resumenVisible };
    case "comprobanteMostrado":
      return { ...estado, comprobante: evento.comprobante };
    case "clienteNuevo":
      return { ...estado, creandoCliente: evento.abierto };
    default:
      // Here the type has narrowed to EventoVenta, so a new event of the till needs a case of its
      // own above.
      return { ...estado, venta: reducirVenta(estado.venta, evento) };
  }
}

/** A register brings its price list. The lines of a sale stay: a register only changes while there are none. */
function enCaja(
  estado: EstadoMostrador,
  cambios: Partial<Pick<EstadoMostrador, "cajaId" | "registro">>,
): EstadoMostrador {
  const siguiente = { ...estado, ...cambios };
  const listaPropuesta = listaDeCaja(siguiente);
  // The list is compared as well as the register, because fresh data can give the same register
  // another list. If registro arrives with both unchanged, the sale keeps its object; if either
  // differs, ventaEnCaja gets the list now proposed.
  if (siguiente.cajaId === estado.cajaId && listaPropuesta === listaDeCaja(estado)) return siguiente;
  return { ...siguiente, venta: ventaEnCaja(estado.venta, listaPropuesta) };
}

/**
 * Takes the whole state, so that enCaja can ask for the list before and after the change by the
 * same route.
 */
function listaDeCaja(estado: EstadoMostrador): string {
  return configuracionDe(cajaElegida(estado)).ventas.listaPrecioId;
}
