import { moverPendiente } from "#domain/entregas/ordenRuta";
import {
  type ContactoEntrega,
  contactoDeCliente,
  crearPedidoRuta,
  type PedidoRuta,
  pedidoGestionado,
  recaudadoEnPedido,
} from "#domain/entregas/pedidoRuta";
import type { EstadoFinalEntrega, RecaudoEntrega } from "#domain/entregas/registros";
import { aMilisegundosExactos } from "#domain/tiempo";
import type { Manifiesto, PedidoDeRuta } from "../../services";
import type { RutaGuardada } from "../../services/rutaGuardada";
import { type Cobro, cobroAlDia, estaEmpezado } from "./cobro";
import { type ClientesPorCodigo, clienteDe, type EstadoPanel, mismaRuta, pedidosPendientes } from "./estado";

/** How the route changes with what the server tells, with each visit, and under the delivery person's finger. */

/** What a visit came to, as this device shows it until the server's copy of the order arrives. */
export interface ResultadoVisita {
  estado: string;
  estadoDetallado: EstadoFinalEntrega;
  total: number;
  recaudo: RecaudoEntrega;
}

export function recibirManifiestos(
  estado: EstadoPanel,
  manifiestos: readonly Manifiesto[],
  confirmados: boolean,
): EstadoPanel {
  if (!confirmados) return { ...estado, estadoManifiestos: "loading" };
  const [activo = null, ...otros] = manifiestos.filter((manifiesto) => manifiesto.estado === "EN_CURSO");
  if (otros.length > 0) return { ...estado, estadoManifiestos: "error" };

  // What was entered at a door is good as long as its order is on the route.
  const sigue = ({ pedidoEnEntrega: { id } }: Cobro) => activo?.pedidosIds?.includes(id) === true;
  const apartados = estado.apartados.every(sigue) ? estado.apartados : estado.apartados.filter(sigue);
  const base: EstadoPanel = mismaRuta(activo, estado.manifiestoActivo)
    ? { ...estado, apartados }
    : {
        ...estado,
        vistaPanel: "MANIFIESTO_VIEW",
        estadoPedidosRuta: "loading",
        pedidosRuta: [],
        confirmadaEn: null,
        cobro: estado.cobro && sigue(estado.cobro) ? estado.cobro : null,
        apartados,
      };
  return {
    ...base,
    estadoManifiestos: "ready",
    manifiestoActivo: activo,
    manifiestosAsignados: manifiestos.filter((manifiesto) => manifiesto.estado === "ASIGNADO"),
    pestanaActiva: activo && estado.pestanaActiva === "INICIO" ? "ENTREGA" : estado.pestanaActiva,
  };
}

/** What this phone knows of the route, until the server answers: it may have answered already. */
export function recordarRuta(
  estado: EstadoPanel,
  { manifiesto, pedidos, confirmadaEn }: RutaGuardada,
): EstadoPanel {
  if (estado.estadoManifiestos === "ready" || estado.manifiestoActivo) return estado;
  return actualizarContactoPedidos({
    ...estado,
    manifiestoActivo: manifiesto,
    pedidosRuta: pedidos,
    confirmadaEn,
    pestanaActiva: estado.pestanaActiva === "INICIO" ? "ENTREGA" : estado.pestanaActiva,
  });
}

export function recibirPedidos(
  estado: EstadoPanel,
  recibidos: readonly PedidoDeRuta[],
  { confirmados, momento }: { confirmados: boolean; momento: number },
): EstadoPanel {
  if (!confirmados) return { ...estado, estadoPedidosRuta: "loading" };
  const ids = estado.manifiestoActivo?.pedidosIds ?? [];
  const porId = new Map(recibidos.map((pedido) => [pedido.id, pedido]));
  const pedidos = ids.flatMap((id) => porId.get(id) ?? []);
  if (recibidos.length !== ids.length || pedidos.length !== ids.length) {
    return conErrorDePedidos(
      estado,
      "Los pedidos recibidos no coinciden con la ruta asignada. Actualiza la ruta antes de operar.",
    );
  }
  const lugares = new Map(estado.pedidosRuta.map(({ id }, lugar) => [id, lugar]));
  const lugar = ({ id }: PedidoDeRuta) => lugares.get(id) ?? lugares.size;
  const pedidosRuta = pedidos
    .sort((uno, otro) => lugar(uno) - lugar(otro))
    .map((pedido) => {
      const conocido = estado.pedidosRuta[lugar(pedido)];
      return conocido && mismaVersion(conocido, pedido)
        ? conocido
        : crearPedidoRuta(pedido, datosContactoCliente(estado.clientesPorCodigo, pedido.clienteId));
    });
  return conCobrosAlDia({
    ...estado,
    pedidosRuta,
    confirmadaEn: momento,
    estadoPedidosRuta: "ready",
    errorPedidosRuta: "",
  });
}

function conCobrosAlDia(estado: EstadoPanel): EstadoPanel {
  const { cobro, vistaPanel } = estado;
  const porId = new Map(estado.pedidosRuta.map((pedido) => [pedido.id, pedido]));
  const alDia = (uno: Cobro) => {
    const pedido = porId.get(uno.pedidoEnEntrega.id);
    return pedido && !pedidoGestionado(pedido) ? cobroAlDia(uno, pedido) : uno;
  };
  const apartados = estado.apartados.map(alDia).filter(estaEmpezado);
  const abierto = cobro && alDia(cobro);
  const cambio = abierto !== cobro && vistaPanel === "ENCUESTA_NPS";
  return { ...estado, apartados, cobro: abierto, vistaPanel: cambio ? "CHECKOUT_ITEMS" : vistaPanel };
}

/** An order that hasn't changed stays the same object, so that its card isn't drawn again. */
function mismaVersion(conocido: PedidoRuta, recibido: PedidoDeRuta): boolean {
  const version = aMilisegundosExactos(recibido.updatedAt);
  return version > 0 && aMilisegundosExactos(conocido.updatedAt) === version;
}

export function conErrorDePedidos(estado: EstadoPanel, errorPedidosRuta: string): EstadoPanel {
  return { ...estado, estadoPedidosRuta: "error", errorPedidosRuta };
}

function datosContactoCliente(clientes: ClientesPorCodigo, clienteId: string): ContactoEntrega {
  return contactoDeCliente(clienteDe(clientes, clienteId));
}

/** Orders whose contact is the same stay the same objects, so that their cards aren't drawn again. */
export function actualizarContactoPedidos(estado: EstadoPanel): EstadoPanel {
  // They haven't come yet: what the route knew of them stays.
  if (estado.clientesPorCodigo.size === 0) return estado;
  const pedidosRuta = estado.pedidosRuta.map((pedido) => {
    const contacto = datosContactoCliente(estado.clientesPorCodigo, pedido.clienteId);
    return mismoContacto(pedido, contacto)
      ? pedido
      : { ...pedido, lat: undefined, lng: undefined, ...contacto };
  });
  const cambio = pedidosRuta.some((pedido, i) => pedido !== estado.pedidosRuta[i]);
  return cambio ? { ...estado, pedidosRuta } : estado;
}

function mismoContacto(uno: ContactoEntrega, otro: ContactoEntrega): boolean {
  return (
    uno.gps_url === otro.gps_url &&
    uno.direccion === otro.direccion &&
    uno.celular === otro.celular &&
    uno.horarioRecepcion === otro.horarioRecepcion &&
    uno.lat === otro.lat &&
    uno.lng === otro.lng
  );
}

export function registrarVisita(
  estado: EstadoPanel,
  pedidoId: string,
  resultado: ResultadoVisita,
): EstadoPanel {
  const { recaudo, ...campos } = resultado;
  const pedidosRuta = estado.pedidosRuta.map((pedido) => {
    // The server's copy may have overtaken its own answer. It knows better than this device.
    if (pedido.id !== pedidoId || pedidoGestionado(pedido)) return pedido;
    return {
      ...pedido,
      ...campos,
      ...recaudadoEnPedido(recaudo),
    };
  });
  return sinCobro({ ...estado, pedidosRuta, guardandoEntrega: false }, pedidoId);
}

/** The order is seen to. Its delivery person may be at another door by now, and stays there. */
export function sinCobro(estado: EstadoPanel, pedidoId: string): EstadoPanel {
  if (estado.cobro?.pedidoEnEntrega.id === pedidoId) {
    return { ...estado, cobro: null, vistaPanel: "MANIFIESTO_VIEW" };
  }
  const apartados = estado.apartados.filter(({ pedidoEnEntrega: { id } }) => id !== pedidoId);
  return { ...estado, apartados };
}

export function arrastrar(estado: EstadoPanel, posicion: number): EstadoPanel {
  const desde = estado.indiceArrastre;
  if (desde === null || desde === posicion) return estado;
  const pendientes = pedidosPendientes(estado.pedidosRuta);
  const pedidosRuta = moverPendiente(estado.pedidosRuta, pendientes, { desde, hasta: posicion });
  return { ...estado, pedidosRuta, indiceArrastre: posicion };
}
