import type { Cliente } from "#domain/clientes/cliente";
import type { FacturaCompra, LineaCompra } from "#domain/compras/facturaCompra";
import type { Maestros } from "#domain/configuracion/maestros";
import type { Value, WriteFields } from "#domain/documents";
import type { RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import type { ReglaRemuneracion } from "#domain/incentivos/remuneracion";
import type { ExtrasDeEstado } from "#domain/pedidos/funciones";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { EdicionDeProducto } from "#domain/productos/edicionGuardada";
import type { Producto } from "#domain/productos/producto";
import type { Dia, Hora } from "#domain/tiempo";
import type { ComentarioCliente } from "#domain/visitas/registros";
import type { FacturaCompraLocal, Visita } from "../../data";
import type { LocalOrder } from "../../data/pedidos/registroPedido";
import type { AppSettings } from "../ajustes/ajustesApp";
import type { RegistroCliente } from "../estado/registros";

/**
 * How modules change what all of them share. Each of these checks, writes, brings the device's copies in step and
 * tells the user how it went; then it rejects or answers false, so that the caller doesn't report the same failure.
 */

export interface ManejadoresClientes {
  /**
   * `silencioso`: without a word on success. `quedarse`: leaves the view as it is. `nuevo`: a form that creates, which
   * never changes a client that is there already. `requestId`: that of the form, the same when it is sent again;
   * `anteriores`: those under which it was sent with other contents.
   */
  onSaveCliente(
    cliente: RegistroCliente,
    opciones?: {
      silencioso?: boolean;
      quedarse?: boolean;
      nuevo?: boolean;
      requestId?: string;
      anteriores?: readonly string[];
    },
  ): Promise<boolean>;
  /**
   * Creates a client without a word, and answers the code under which he stands. Fails as the server does: what becomes of
   * him then is the caller's. `otroCodigo`: where his is taken he gets the next free one.
   */
  onCrearCliente(
    cliente: RegistroCliente,
    solicitud: { requestId: string; anteriores: readonly string[] },
    opciones?: { otroCodigo?: boolean },
  ): Promise<string>;
  onDeleteClient(codigo: string): void;
  handleAdminDownloadClients(): void;
  /** With an `id` the same comment can be sent again: it is stored once. */
  onAddComentario(
    comentario: ComentarioCliente & { clienteCodigo: string; id?: string },
    imagen?: File,
  ): Promise<void>;
  onDeleteComentario(id: string): Promise<void>;
  /**
   * Saves what was typed of a product, with an entry of the journal for whatever was counted. Answers the product as it
   * is stored when its stock has moved since: then nothing is saved, and the count needs another look.
   */
  setCatalogo(edicion: EdicionDeProducto, motivo?: string): Promise<Producto | null>;
  /** A failure of the log never stops what it tells of. */
  logInventoryChange(registro: WriteFields): Promise<void>;
}

/** A merchandiser's visit that a seller asks for. */
export interface VisitaPedida {
  /** That of the form: sent twice it is one visit, whose id it becomes. */
  requestId: string;
  clienteCodigo: string;
  clienteNombre: string;
  fecha: Dia;
  hora: Hora;
  motivo: string;
  comentario: string;
}

export interface ManejadoresVisitas {
  /**
   * Asks for a visit without a word, and answers why its photo was refused; empty when it is there. Fails as the server
   * does: what becomes of the request then is the caller's.
   */
  onPedirVisita(visita: VisitaPedida, foto: File | undefined): Promise<string>;
  onSaveVisit(
    mercaderistaId: string,
    clienteCodigo: string,
    fecha: Dia,
    hora: Hora,
    motivo: string,
    comentario: string,
    imagen?: File,
    /** Of the form, from its beginning: whatever it sends is one visit, corrected if the first answer was lost. */
    visitaId?: string,
  ): Promise<boolean>;
  onCompleteVisit(
    visitaId: string,
    comentario: string,
    clienteCodigo: string,
    /** `imagen` is stored first: without it the visit stays open, and `alFaltarFoto` hears of it. */
    extras?: {
      imageUrl?: string;
      imagen?: File | undefined;
      interaccion?: Value;
      alFaltarFoto?: () => void;
      escritoEn?: number | undefined;
    },
  ): Promise<boolean>;
  /** Gives a visit to a merchandiser, or moves it. Answers false when it failed, and the user knows why. */
  onAssignVisit(
    visita: Visita,
    asignacion: { mercaderistaId: string; fecha: Dia; hora: Hora },
  ): Promise<boolean>;
  onUpsertVisitaLocal(visita: Visita): void;
  /** Answers false when it failed, and the user knows why. */
  onUpdateVisitaStatus(visitaId: string, estado: string): Promise<boolean>;
  onDeleteVisita(visitaId: string): void;
}

export interface ManejadoresCompras {
  /**
   * Stores a new purchase, or what was changed of one. `sobre`: the lines that the changed ones may rest on. False:
   * refused, and the user was told why.
   */
  saveFacturaCompra(
    factura: FacturaCompra & { id?: string },
    sobre?: readonly (readonly LineaCompra[])[],
  ): Promise<boolean>;
  onViewFacturaCompra(factura: FacturaCompraLocal): void;
  onEditFacturaCompra(factura: FacturaCompraLocal): void;
  onCancelEditFacturaCompra(): void;
  onDeleteFacturaCompra(id: string): Promise<void>;
  /** All that the paper names has come. Asks first. */
  onReceiveFacturaCompra(factura: FacturaCompraLocal): void;
}

/**
 * Stores a list in place of the old one; or what a function makes of the list as it is stored at that moment, so that
 * nobody saves a list that he never saw, or one that others have changed since.
 */
type GuardarMaestro<Lista> = (lista: Lista | ((guardada: Lista) => Lista)) => Promise<void>;

export interface ManejadoresMaestros {
  setTiposOfertas: GuardarMaestro<Maestros["tiposOfertas"]>;
  setEmpaques: GuardarMaestro<Maestros["empaquesConfig"]>;
  setSegmentos: GuardarMaestro<Maestros["segmentos"]>;
  setFormasDePago: GuardarMaestro<Maestros["formasDePago"]>;
  setNumeraciones: GuardarMaestro<Maestros["numeraciones"]>;
  setMotivosVisita: GuardarMaestro<Maestros["motivosVisita"]>;
  setCanales: GuardarMaestro<Maestros["canales"]>;
  setMotivosNoVenta: GuardarMaestro<Maestros["motivosNoVenta"]>;
  setRutas: GuardarMaestro<Maestros["rutas"]>;
  setListasDePrecios: GuardarMaestro<Maestros["listasDePrecios"]>;
  setAppMessages: GuardarMaestro<Readonly<Record<string, string>>>;
  setRemuneracionRules: GuardarMaestro<readonly ReglaRemuneracion[]>;
  setAchievements: GuardarMaestro<readonly IncentiveRule[]>;
  setAppSettings: GuardarMaestro<AppSettings>;
}

/** How an order of the editor is paid, and when it was made. */
export interface OpcionesPedido {
  creditoUsar?: boolean;
  creditoModalidad?: string;
  creditoPlazoDias?: number;
  saldoFavorUsar?: boolean;
  saldoFavorMaximo?: number;
  /** The code of a reward that the client uses on it. */
  fidelizacionCupon?: string;
  fecha?: Dia;
  hora?: Hora;
}

/** What the editor holds of an order besides its lines. */
export interface CondicionesPedido extends OpcionesPedido {
  estado?: string;
  /** What its coupon gives. The server knows it by the code. */
  fidelizacionRecompensa?: RecompensaFidelizacion | null;
  /** The earlier order that its returns and exchanges come from. */
  pedidoOrigenId?: string;
}

/** What an order held of a client when another one was chosen. */
export interface LoDeUnCliente {
  condiciones: CondicionesPedido;
  lineas: readonly LineaPedido[];
  /** What became of the lines with the next client. */
  siguieron: readonly LineaPedido[];
}

export interface OpcionesPedidoNuevo extends OpcionesPedido {
  notas?: string;
  comentario?: string;
  estado?: string;
  facturaNum?: string;
}

export interface ManejadoresPedidos {
  handleAdminAddPedido(): Promise<void>;
  handleAdminEditPedido(id: string, bloqueado?: boolean, pedido?: LocalOrder): Promise<void>;
  handleAdminSavePedido(opciones?: OpcionesPedido): Promise<void>;
  handleAdminSaveNewPedido(opciones?: OpcionesPedidoNuevo): Promise<void>;
  handleAdminCloseEditor(): void;
  /** The order that had arrived is what stands in the editor, or isn't; null leaves it open. */
  handleAdminPedidoHallado(esEse: boolean | null): Promise<void>;
  onDiscardAdminOrderDraft(): void;
  /** Rejects with the sentence to show, as does the next but one. */
  onUpdatePedidoStatus(
    id: string,
    estado: string,
    comentario: string,
    recaudo?: ExtrasDeEstado["recaudo"],
    /** With `manifiestoId`, the order goes to that open route. */
    acuerdo?: Pick<ExtrasDeEstado, "sinPagoAcordado" | "registroEntregaId"> & { manifiestoId?: string },
  ): Promise<boolean>;
  onDeletePedido(id: string): Promise<void>;
  onDeletePedidos(ids: readonly string[]): Promise<void>;
}

export interface ManejadoresMapa {
  handleOpenClientMap(evento: { stopPropagation(): void } | null, codigo: string): void;
  /** The same without an event. */
  onViewLocation(codigo: string): void;
  onOpenMap(
    lat: number,
    lng: number,
    modo: "view" | "edit",
    alConfirmar?: (lat: number, lng: number) => void,
  ): void;
  /** The suggested route in the maps application. */
  handleOpenMapsRoute(): void;
}

export type Manejadores = ManejadoresClientes &
  ManejadoresVisitas &
  ManejadoresCompras &
  ManejadoresMaestros &
  ManejadoresPedidos &
  ManejadoresMapa;

export type ClienteMapa = Cliente & { id?: string };
