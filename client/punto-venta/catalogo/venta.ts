import type { LineaCarritoPos } from "#domain/punto-venta/ventaConOfertas";

export type PanelMovil = "CATALOGO" | "VENTA";

/** A sale while it is put together. It lives in the page only: what wasn't charged is no sale. */
export interface Venta {
  busqueda: string;
  /** Empty: all. */
  categoria: string;
  /** How many of the products that match are drawn. */
  visibles: number;
  /** In the order in which they were added, each SKU once. */
  lineas: readonly LineaCarritoPos[];
  /** The id, or else the code, of the registered client; empty for a sale over the counter. */
  clienteId: string;
  /** Of a sale over the counter. */
  listaId: string;
  /** In the order in which they were chosen: of two equal offers the first is tried first. */
  ofertas: readonly string[];
  /** How many of each combo or kit, by its offer. */
  unidadesDeCombo: Readonly<Record<string, number>>;
  /** What a phone shows of the two. */
  panelMovil: PanelMovil;
  /** The product that was added last: the cashier has to see that the scanner has read. */
  ultimo: string;
}

const PRODUCTOS_POR_PASO = 60;

export const VENTA_INICIAL: Venta = {
  busqueda: "",
  categoria: "",
  visibles: PRODUCTOS_POR_PASO,
  lineas: [],
  clienteId: "",
  listaId: "",
  ofertas: [],
  unidadesDeCombo: {},
  panelMovil: "CATALOGO",
  ultimo: "",
};

export type EventoVenta =
  | { tipo: "busquedaEscrita"; busqueda: string }
  | { tipo: "categoriaElegida"; categoria: string }
  | { tipo: "filtrosQuitados" }
  | { tipo: "masPedidos" }
  | { tipo: "lineasCambiadas"; lineas: readonly LineaCarritoPos[] }
  /** The search that found it has done its work. */
  | { tipo: "productoAgregado"; sku: string; lineas: readonly LineaCarritoPos[] }
  /** `lineas`: at the prices of the new client or list. */
  | { tipo: "clienteElegido"; clienteId: string; lineas?: Venta["lineas"] }
  | { tipo: "listaElegida"; listaId: string; lineas?: Venta["lineas"] }
  | { tipo: "ofertaAlternada"; id: string }
  | { tipo: "combosCambiados"; ofertaId: string; unidades: number }
  | { tipo: "panelElegido"; panel: PanelMovil }
  | { tipo: "ventaRecuperada"; venta: VentaRecuperada }
  | { tipo: "ventaVaciada" }
  | { tipo: "ventaConfirmada" };

/** What makes a sale: to whom, at which list, and what. */
export type VentaRecuperada = Pick<Venta, "lineas" | "clienteId" | "listaId" | "ofertas" | "unidadesDeCombo">;

const SIN_OFERTAS = { ofertas: [], unidadesDeCombo: {} };

export function reducirVenta(venta: Venta, evento: EventoVenta): Venta {
  switch (evento.tipo) {
    case "busquedaEscrita":
      return { ...venta, busqueda: evento.busqueda, visibles: PRODUCTOS_POR_PASO };
    case "categoriaElegida":
      return { ...venta, categoria: evento.categoria, visibles: PRODUCTOS_POR_PASO };
    case "filtrosQuitados":
      return { ...venta, busqueda: "", categoria: "", visibles: PRODUCTOS_POR_PASO };
    case "masPedidos":
      return { ...venta, visibles: venta.visibles + PRODUCTOS_POR_PASO };
    case "lineasCambiadas":
      return { ...venta, lineas: evento.lineas };
    case "productoAgregado":
      return {
        ...venta,
        lineas: evento.lineas,
        ultimo: evento.sku,
        busqueda: "",
        visibles: PRODUCTOS_POR_PASO,
      };
    case "clienteElegido":
      if (evento.clienteId === venta.clienteId) return venta;
      return {
        ...venta,
        ...SIN_OFERTAS,
        clienteId: evento.clienteId,
        lineas: evento.lineas ?? venta.lineas,
        panelMovil: evento.clienteId === "" ? venta.panelMovil : "CATALOGO",
      };
    case "listaElegida":
      return {
        ...venta,
        ...SIN_OFERTAS,
        listaId: evento.listaId,
        lineas: evento.lineas ?? venta.lineas,
      };
    case "ofertaAlternada": {
      const { ofertas } = venta;
      const otras = ofertas.filter((id) => id !== evento.id);
      return { ...venta, ofertas: otras.length < ofertas.length ? otras : [...ofertas, evento.id] };
    }
    case "combosCambiados": {
      const unidadesDeCombo = { ...venta.unidadesDeCombo, [evento.ofertaId]: evento.unidades };
      return { ...venta, unidadesDeCombo };
    }
    case "panelElegido":
      return { ...venta, panelMovil: evento.panel };
    case "ventaRecuperada":
      return { ...venta, ...evento.venta };
    case "ventaVaciada":
      return { ...venta, ...SIN_OFERTAS, lineas: [] };
    case "ventaConfirmada":
      return { ...venta, ...SIN_OFERTAS, lineas: [], panelMovil: "CATALOGO" };
  }
}

/** At another register, or with another list proposed there, a sale begins with neither client nor offers. */
export function ventaEnCaja(venta: Venta, listaId: string): Venta {
  return { ...venta, ...SIN_OFERTAS, clienteId: "", listaId, visibles: PRODUCTOS_POR_PASO };
}
