import { diaEnBogota } from "#domain/tiempo";
import type { ManejadoresClientes, ManejadoresVisitas, VisitaPedida } from "../../app/manejadores/contrato";
import { serverNow } from "../../data";
import { failureCode, leavesOutcomeOpen, registrarNoVenta } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { addWarning } from "../../ui/notifier";
import {
  type ClienteNuevo,
  clientesNuevos,
  devolverNuevo,
  nombreDeNuevo,
  nuevoEnFormulario,
} from "../clientes/clientesNuevos";
import { fotoDePedida, olvidarVisitaPedida, visitasPedidas } from "../visitas/visitasPedidas";
import type { ListaPorEnviar } from "./listaPorEnviar";
import { type NoVentaPorEnviar, noVentas } from "./noVentas";

/** What a seller's own touch is sending at this moment: orders by their key, visits by their request. */
export const enSusManos = new Set<string>();

/** Whose calls create a client and ask for a visit. */
export type QuienEnvia = Pick<ManejadoresClientes, "onCrearCliente"> &
  Pick<ManejadoresVisitas, "onPedirVisita">;

/** Those who have arrived, by their names. */
export interface LlegadosDeListas {
  /** Each with the code that he has got. */
  clientes: string[];
  /** Whose visit without a sale is booked. */
  visitas: string[];
  /** For whom a merchandiser's visit was asked. */
  pedidas: string[];
}

/**
 * Sends the new clients, the visits without a sale and the merchandiser's visits that wait on the phone. Answers whether the
 * network was there for all of them.
 */
export async function enviarListas(
  quien: QuienEnvia,
  llegados: LlegadosDeListas,
  sigueEl: () => boolean,
): Promise<boolean> {
  return (
    // They go first: their seller can't sell to them before.
    (await enviarLista(losClientes(quien, llegados), sigueEl)) &&
    (await enviarLista(lasNoVentas(llegados), sigueEl)) &&
    (await enviarLista(lasPedidas(quien, llegados), sigueEl))
  );
}

interface Envios<Una extends { requestId: string }> {
  lista: ListaPorEnviar<Una>;
  /** The photo that waits with an entry. */
  fotoDe?: (una: Una) => Promise<File | undefined>;
  /** Sends an entry, and forgets it. */
  enviar: (una: Una, foto: File | undefined) => Promise<void>;
  /** The server has refused it for good. */
  rechazar: (una: Una, motivo: string) => void;
}

/** Sends what waits in a list, one after another. Answers whether the network was there for all of it. */
async function enviarLista<Una extends { requestId: string }>(
  { lista, fotoDe, enviar, rechazar }: Envios<Una>,
  sigueEl: () => boolean,
): Promise<boolean> {
  for (const guardada of lista.lista()) {
    const foto = await fotoDe?.(guardada);
    if (!sigueEl()) return false;
    // He may take one back, or change it, while the network holds up another.
    const una = lista.lista().find(({ requestId }) => requestId === guardada.requestId);
    if (!una || enSusManos.has(una.requestId)) continue;
    try {
      await enviar(una, foto);
    } catch (error) {
      if (loTropezo(error)) continue;
      if (sigueEsperando(error)) return false;
      rechazar(una, mensajeDeError(error));
    }
  }
  return true;
}

const losClientes = (
  { onCrearCliente }: QuienEnvia,
  { clientes }: LlegadosDeListas,
): Envios<ClienteNuevo> => ({
  lista: clientesNuevos,
  async enviar(nuevo) {
    const { cliente, requestId, anteriores, devuelto } = nuevo;
    // One that came back goes when his seller sends him, and one whose form is open isn't finished.
    if (devuelto || nuevoEnFormulario()?.requestId === requestId) return;
    const codigo = await onCrearCliente(cliente, { requestId, anteriores }, { otroCodigo: true });
    clientes.push(`${nombreDeNuevo(nuevo)} (${codigo})`);
    clientesNuevos.olvidar(nuevo);
  },
  rechazar(nuevo, motivo) {
    devolverNuevo(nuevo, motivo);
    addWarning(`El cliente no se creó. ${motivo}`, nombreDeNuevo(nuevo));
  },
});

const lasNoVentas = ({ visitas }: LlegadosDeListas): Envios<NoVentaPorEnviar> => ({
  lista: noVentas,
  async enviar(noVenta) {
    const { clienteNombre, fecha, ...solicitud } = noVenta;
    // A phone may have run ahead while nobody put its clock right: no visit was made tomorrow.
    const hoy = diaEnBogota(serverNow());
    const esFutura = fecha > hoy;
    await registrarNoVenta({ ...solicitud, fecha: esFutura ? hoy : fecha });
    visitas.push(clienteNombre);
    noVentas.olvidar(noVenta);
  },
  rechazar(noVenta, motivo) {
    addWarning(`La visita sin venta no se registró. ${motivo}`, noVenta.clienteNombre);
    noVentas.olvidar(noVenta);
  },
});

const lasPedidas = ({ onPedirVisita }: QuienEnvia, { pedidas }: LlegadosDeListas): Envios<VisitaPedida> => ({
  lista: visitasPedidas,
  fotoDe: fotoDePedida,
  async enviar(pedida, foto) {
    const sinFoto = await onPedirVisita(pedida, foto);
    pedidas.push(pedida.clienteNombre);
    if (sinFoto) addWarning(`La visita quedó pedida sin su foto. ${sinFoto}`, pedida.clienteNombre);
    olvidarVisitaPedida(pedida);
  },
  rechazar(pedida, motivo) {
    addWarning(`La visita de mercaderista no se pidió. ${motivo}`, pedida.clienteNombre);
    olvidarVisitaPedida(pedida);
  },
});

/** The server is there and stumbles over this one: it is tried again later, and holds up nothing behind it. */
function loTropezo(error: unknown): boolean {
  return ["functions/internal", "internal"].includes(failureCode(error));
}

/** Whoever is no longer signed in goes on after the next sign-in. */
export function sigueEsperando(error: unknown): boolean {
  return leavesOutcomeOpen(error) || failureCode(error) === "functions/unauthenticated";
}
