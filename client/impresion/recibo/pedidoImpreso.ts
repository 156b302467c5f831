import type { Cliente } from "#domain/clientes/cliente";
import type { AppSettings, PrintLayout, PrintSettings } from "#domain/configuracion/ajustesApp";
import type { OpcionMaestro } from "#domain/configuracion/maestros";
import type { CambioRecibido, LineaPedido, Pedido } from "#domain/pedidos/pedido";

/** One page of an invoice as the provider of electronic invoices issued it. Sizes in points. */
interface PaginaElectronica {
  ancho: number;
  alto: number;
  /** The address of the picture. */
  imagen: string;
}

/** An order as documents read it. */
export type PedidoImpreso = Omit<Pedido, "items"> & {
  id?: string;
  items?: readonly LineaImpresa[];
  vendedorCelular?: string;
  forma_de_pago_id?: string;
  observaciones?: string;
  /** Ties the order to the provider of electronic invoices: then nothing but the provider's pages is printed. */
  relacionCobroAlegra?: unknown;
  paginasElectronicas?: readonly PaginaElectronica[];
};

export type LineaImpresa = LineaPedido & {
  /** Older name of `presentacion`. */
  pres?: string;
  /** What happens to the product of an exchange. */
  cambioRol?: "entregar" | "recoger";
  /** What became of the line at the door. */
  entregaTag?: "NO RECIBIDO" | "PARCIAL";
  cambioRecibido?: CambioRecibido;
};

/** The company's settings; those that didn't pass through their loader may lack options. */
export type AjustesImpresion = Partial<Omit<AppSettings, "printSettings">> & {
  printSettings?: Partial<Omit<PrintSettings, "receipt" | "letter">> & {
    receipt?: Partial<PrintLayout>;
    letter?: Partial<PrintLayout>;
  };
};

/** All that a document of a sale is made of. */
export interface DatosRecibo {
  pedido: PedidoImpreso;
  ajustes: AjustesImpresion;
  cliente: Partial<Cliente>;
  formasDePago: readonly OpcionMaestro[];
}
