import { codigoDeEstado, plegarEstado } from "../texto";
import { ESTADOS_PEDIDO, type EstadoPedido, estadoDePedido, mismoEstado, type Pedido } from "./pedido";

/** What a state means to all who ask. Whoever adds one answers every question here, and nowhere else. */
export interface SignificadoDeEstado {
  /**
   * Where the goods are: in stock, out of it, or with the client, of whom a visit may say that he kept less. EN PARTE:
   * only the visit knows how much he kept. DEVUELTA: back from his door. ESPERA OTRO VIAJE: on the truck or beside it, if
   * they had left. COMO ESTABA: the state says nothing of them.
   */
  mercancia: "BODEGA" | "FUERA" | "CLIENTE" | "EN PARTE" | "DEVUELTA" | "ESPERA OTRO VIAJE" | "COMO ESTABA";
  /** Holds the reward, the credit balance and the credit that its client pays with. */
  retieneDinero: boolean;
  /** HECHA: the result of a visit stands on the order, with the money taken, the goods left and the points given. */
  visita: "SIN SALIR" | "EN CAMINO" | "HECHA";
  /** What was sold. SIN RECIBIR: it was invoiced, but the client has nothing of it. */
  venta: "SIN FACTURAR" | "FACTURADA" | "SIN RECIBIR" | "ANULADA" | "DEVOLUCION";
  /** An order may begin in it. */
  inicial: boolean;
  /** Why nobody can choose it by hand; empty where somebody can. */
  porQueNoSeElige: string;
  /** Why it can't be edited; empty where it can. */
  porQueNoSeEdita: string;
  sePuedeEliminar: boolean;
  /** A route may take it along, as long as no open one carries it. */
  sePuedeDespachar: boolean;
  /** What the office mostly decides where a visit has left something open. Empty: nothing is open. */
  seDecide: "" | "ENTREGADO" | "ANULADO";
}

const SIN_FACTURAR: SignificadoDeEstado = {
  mercancia: "BODEGA",
  retieneDinero: true,
  visita: "SIN SALIR",
  venta: "SIN FACTURAR",
  inicial: true,
  porQueNoSeElige: "",
  porQueNoSeEdita: "",
  sePuedeEliminar: true,
  sePuedeDespachar: false,
  seDecide: "",
};

const EN_CAMINO: SignificadoDeEstado = {
  mercancia: "FUERA",
  retieneDinero: true,
  visita: "EN CAMINO",
  venta: "FACTURADA",
  inicial: false,
  porQueNoSeElige: "",
  porQueNoSeEdita: "",
  sePuedeEliminar: false,
  // The office may have sent it out itself, or after its route was closed: then nobody's phone shows it.
  sePuedeDespachar: true,
  seDecide: "",
};

/** Whoever chooses them says that goods came back, but not which: stock, debt and figures would have to guess. */
const SIN_CANTIDADES =
  "Ese estado no dice qué devolvió el cliente. Si devolvió todo, anula el pedido. Si se quedó con una parte, " +
  "registra una devolución o corrige el pedido entregado.";

const SIGNIFICADO: Readonly<Record<EstadoPedido, SignificadoDeEstado>> = {
  PENDIENTE: SIN_FACTURAR,
  REVISION: SIN_FACTURAR,
  "EN ESPERA": SIN_FACTURAR,
  FACTURADO: {
    mercancia: "FUERA",
    retieneDinero: true,
    visita: "SIN SALIR",
    venta: "FACTURADA",
    inicial: true,
    porQueNoSeElige: "",
    porQueNoSeEdita: "",
    sePuedeEliminar: true,
    sePuedeDespachar: true,
    seDecide: "",
  },
  "EN RUTA": EN_CAMINO,
  ENVIADO: EN_CAMINO,
  "EN TRANSITO": EN_CAMINO,
  ENTREGADO: {
    mercancia: "CLIENTE",
    retieneDinero: true,
    visita: "HECHA",
    venta: "FACTURADA",
    inicial: false,
    porQueNoSeElige: "",
    porQueNoSeEdita:
      "Un pedido entregado no se puede editar. Cambia su estado a Facturado para habilitar la edición.",
    sePuedeEliminar: false,
    sePuedeDespachar: false,
    seDecide: "",
  },
  PARCIAL: {
    mercancia: "EN PARTE",
    retieneDinero: true,
    visita: "HECHA",
    venta: "FACTURADA",
    inicial: false,
    porQueNoSeElige: SIN_CANTIDADES,
    porQueNoSeEdita:
      "Un pedido con entrega parcial no se puede editar. Apruébalo o cambia su estado a Facturado.",
    sePuedeEliminar: false,
    sePuedeDespachar: false,
    seDecide: "ENTREGADO",
  },
  "NO ENTREGADO": {
    mercancia: "ESPERA OTRO VIAJE",
    retieneDinero: true,
    visita: "HECHA",
    venta: "SIN RECIBIR",
    inicial: false,
    porQueNoSeElige: "",
    porQueNoSeEdita: "",
    sePuedeEliminar: true,
    sePuedeDespachar: true,
    seDecide: "",
  },
  RECHAZADO: {
    mercancia: "DEVUELTA",
    retieneDinero: false,
    visita: "HECHA",
    venta: "SIN RECIBIR",
    inicial: false,
    porQueNoSeElige: "",
    porQueNoSeEdita: "Un pedido anulado no se puede editar.",
    sePuedeEliminar: true,
    sePuedeDespachar: false,
    seDecide: "ANULADO",
  },
  ANULADO: {
    mercancia: "BODEGA",
    retieneDinero: false,
    visita: "SIN SALIR",
    venta: "ANULADA",
    inicial: false,
    porQueNoSeElige: "",
    porQueNoSeEdita: "Un pedido anulado no se puede editar.",
    sePuedeEliminar: true,
    sePuedeDespachar: false,
    seDecide: "",
  },
  DEVOLUCION: {
    mercancia: "COMO ESTABA",
    retieneDinero: true,
    visita: "SIN SALIR",
    venta: "DEVOLUCION",
    inicial: false,
    porQueNoSeElige: SIN_CANTIDADES,
    porQueNoSeEdita: "",
    sePuedeEliminar: true,
    sePuedeDespachar: false,
    seDecide: "",
  },
};

const POR_TEXTO: ReadonlyMap<string, SignificadoDeEstado> = new Map(Object.entries(SIGNIFICADO));

/** Of a state in whatever spelling; absent for words that only older records use. */
export function significadoDe(estado: unknown): SignificadoDeEstado | undefined {
  return POR_TEXTO.get(plegarEstado(estado));
}

/** For lists that hold old spellings too: these stand beside what the table answers. */
export function estadosDonde(cumple: (significado: SignificadoDeEstado) => boolean): EstadoPedido[] {
  return ESTADOS_PEDIDO.filter((estado) => cumple(SIGNIFICADO[estado]));
}

/** For readers that compare states as one word. */
export function codigosDonde(cumple: (significado: SignificadoDeEstado) => boolean): string[] {
  return estadosDonde(cumple).map(codigoDeEstado);
}

/** The states in which an order may begin. */
export const ESTADOS_INICIALES: readonly EstadoPedido[] = estadosDonde(({ inicial }) => inicial);

/** They came back from a route in part or whole, and count whole among the sales until the office has decided. */
export const ESTADOS_POR_REVISAR: readonly EstadoPedido[] = estadosDonde(({ seDecide }) => seDecide !== "");

export function estaPorRevisar({ estado }: Pick<Pedido, "estado">): boolean {
  return Boolean(significadoDe(estado)?.seDecide);
}

/** Nothing was sold by these: they were voided, or their client has nothing of them. */
export const ESTADOS_SIN_VENTA: readonly EstadoPedido[] = estadosDonde(
  ({ venta }) => venta === "ANULADA" || venta === "SIN RECIBIR",
);

/** States of orders that are no sale. */
const VOID_ORDER_STATES: readonly string[] = [
  ...ESTADOS_SIN_VENTA.map(codigoDeEstado),
  "ANULADA",
  "ANULACION",
  "ANULADO_TOTAL",
  "CANCELADO",
  "CANCELADA",
  "RECHAZADA",
];

const ANULADOS: ReadonlySet<string> = new Set(VOID_ORDER_STATES);

export function esEstadoAnulado(estado: unknown): boolean {
  return ANULADOS.has(codigoDeEstado(estado));
}

/** Not invoiced yet: nothing was bought, and nothing came back. */
export function estaSinFacturar(estado: unknown): boolean {
  return significadoDe(estado)?.venta === "SIN FACTURAR";
}

/** What stands over a stored order: nobody takes a void one for an invoice. */
export function rotuloDePedido(pedido: object): string {
  const estado = plegarEstado(estadoDePedido(pedido));
  return estado === "FACTURADO" ? "Pedido facturado" : `Pedido ${estado}`;
}

/** Where somebody may move an order by hand. What a counter sold goes back to the counter. */
export function estadosPosibles(
  pedido: Pedido,
  tiene: (permiso: "pedidos:cambiar_estado" | "pedidos:anular") => boolean,
): EstadoPedido[] {
  if (pedido.puntoVenta) return [];
  const actual = estadoDePedido(pedido);
  const suyos = estadosDonde(({ porQueNoSeElige }) => porQueNoSeElige === "").filter(
    (estado) => tiene("pedidos:cambiar_estado") || (estado === "ANULADO" && tiene("pedidos:anular")),
  );
  return suyos.filter((estado) => !mismoEstado(estado, actual));
}
