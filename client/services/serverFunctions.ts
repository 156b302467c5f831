/*
 * Gives compile-time shapes to the calls between application and server; nothing of it exists at
 * run time, so an answer of another shape isn't noticed here. Each area has an interface whose
 * keys are function names and whose values pair a request with an answer, and `ServerFunctions`
 * joins these areas into one map. Several requests carry a `requestId`, and several answers tell
 * with `repetido` whether the request was a repeated one. `expected…` fields send along the state
 * that the sender had seen, and `updatedAtMs` brings back the time of the new one.
 */
import type { CreditoEnviado } from "#domain/cartera/configuracionCredito";
import type { Cliente, CreditoConfiguracion } from "#domain/clientes/cliente";
import type { FacturaCompra, LineaCompra } from "#domain/compras/factura-compra";
import type { Fields, Value } from "#domain/documents";
import type { RegistroEntrega } from "#domain/entregas/registros";
import type { Bodega } from "#domain/inventario/registros";
import type { Numeracion } from "#domain/pedidos/numeracion";
import type { Pedido } from "#domain/pedidos/pedido";
import type { CuentaTesoreria } from "#domain/tesoreria/registros";
import type { Dia } from "#domain/tiempo";
import type { ComentarioCliente, VisitaCliente } from "#domain/visitas/registros";
import type { FuncionesDeCartera } from "./funcionesDeCartera";
import type { FuncionesDeFidelizacion } from "./funcionesDeFidelizacion";

/**
 * The named functions of the server that the application calls: what each is sent and what it answers. All that moves
 * money, stock, points, credit or the state of an order goes through them.
 */
export interface ServerFunctions
  extends FuncionesDePedidos,
    FuncionesDeInventario,
    FuncionesDeClientes,
    FuncionesDeCartera,
    FuncionesDeFidelizacion {}

/**
 * Only a pair of types under fixed keys, not something to call: whoever knows a function's name
 * can look up `request` and `answer` under it in the map.
 */
export interface ServerFunction<Request, Answer> {
  request: Request;
  answer: Answer;
}

/**
 * An empty object, not `void`: `{}` fits, an object with a property of some real value doesn't.
 */
export type Nothing = Record<string, never>;

interface FuncionesDePedidos {
  /**
   * Flags typed `true` are either sent or left out: `false` doesn't compile. The same holds for
   * `soloRevertir` further down.
   */
  crearPedidoSeguro: ServerFunction<
    { pedido: Pedido; opciones: OpcionesCreacion & { validarCambioRelacionado?: true } },
    PedidoConfirmado & {
      pedidoId: string;
      numeroFactura?: string;
      numeraciones?: Numeracion[];
      conOtrosDatos?: boolean;
      cambioRelacionadoVersion?: number;
    }
  >;
  editarPedidoSeguro: ServerFunction<
    { pedidoId: string; patch: Pedido; opciones: OpcionesEdicion & { validarCambioRelacionado?: true } },
    PedidoConfirmado & {
      pedidoId: string;
      num_ediciones?: number;
      conOtrosDatos?: boolean;
      cambioRelacionadoVersion?: number;
    }
  >;
  actualizarEstadoPedidoSeguro: ServerFunction<
    {
      pedidoId: string;
      nuevoEstado: string;
      extras: ExtrasDeEstado;
      /**
       * Here `expectedUpdatedAtMs` can't be left out: a change of state has to say which version
       * of the order it started from.
       */
      opciones: { versionTesoreria: 1; expectedUpdatedAtMs: number; expectedSyncV2VersionMs?: number };
    },
    { updatedAtMs: number; manifiestoIdDesvinculado?: string }
  >;
  eliminarPedidoSeguro: ServerFunction<{ pedidoId: string }, Nothing>;
  registrarEntregaSeguro: ServerFunction<
    { versionTesoreria: 1; entrega: RegistroEntrega; requestId: string },
    { registroEntregaId: string; updatedAtMs: number; repetido: boolean }
  >;
  /**
   * The `requestId` is added here and not in `ManifiestoNuevo`, so that a route can be put
   * together before it has one.
   */
  crearManifiestoSeguro: ServerFunction<
    ManifiestoNuevo & { requestId: string },
    { manifiestoId: string; numeroManifiesto: string; updatedAtMs: number; repetido: boolean }
  >;
  finalizarManifiestoSeguro: ServerFunction<{ manifiestoId: string }, Nothing>;
  /**
   * `uso` is any string to the compiler, so a misspelt one still compiles. The accounts come
   * inside an object, which `fetchTreasuryAccounts` unwraps.
   */
  listarDestinosTesoreria: ServerFunction<{ uso: string }, { cuentas: CuentaTesoreria[] }>;
}

/** A route for a delivery person, with its orders in the order of their delivery. */
export interface ManifiestoNuevo {
  entregadorId: string;
  /**
   * The position is the order of delivery: `["b", "a"]` brings b first. Sorting the ids on the way
   * changes the route.
   */
  pedidosIds: readonly string[];
  /**
   * The type doesn't tie this to `zona` or `ciudadRuta`: whoever fills in a route has to set the
   * one that belongs to its kind.
   */
  tipoDespacho: "URBANO" | "VIAJERO";
  fecha: Dia;
  /** Of a route in town; a travelling one has its city. */
  zona?: string;
  ciudadRuta?: string;
  kmRuta?: number;
}

/**
 * All of it is optional, and no expected version is among it: an order that is only being created
 * has no earlier state to compare.
 */
export interface OpcionesCreacion {
  /** One a draft: sent again, it never makes a second order. */
  requestId?: string;
  vendedorId?: string;
  vendedorNombre?: string;
  creadoPorId?: string;
  creadoPorNombre?: string;
  appVersion?: string;
}

/** What the order's client pays with; null where the order uses none of it. */
export interface DineroDePedido {
  /**
   * Null has to be told apart from an amount of 0, and checked before `aplicado` is read.
   */
  saldoFavor: { aplicado: number; disponible: number } | null;
  credito: { reservado: number; disponible: number } | null;
  fidelizacion: { codigo: string; descuento: number } | null;
}

export interface PedidoConfirmado extends DineroDePedido {
  updatedAtMs: number;
}

interface OpcionesEdicion {
  requestId?: string;
  expectedUpdatedAtMs: number;
  expectedSyncV2VersionMs?: number;
  expectedNumEdiciones?: number;
  modo?: string;
  reintegroKey?: string;
  /**
   * Only the literal 2 fits. The answers have a plain number under this name, which must be
   * narrowed to 2 before it can be sent back.
   */
  cambioRelacionadoVersion?: 2;
}

/**
 * Each field may be missing, but the object itself is required by the request: a change with
 * nothing to add sends `{}`.
 */
export interface ExtrasDeEstado {
  /** Money taken with the change. */
  recaudo?: object;
  motivo?: string;
  reintegroRegistroId?: string;
  registroEntregaId?: string;
  /**
   * The values are `unknown`, so the compiler checks nothing that is put in here.
   */
  camposAdicionales?: { [campo: string]: unknown };
  auditoria?: object;
}

export type BodegaConId = Bodega & { id: string };

/** What a purchase asks of the stock. */
export type OperacionCompra = {
  /**
   * These go with both actions, and `accion` decides the rest: GUARDAR_COMPRA demands `factura`,
   * while ELIMINAR_COMPRA names the invoice by `facturaId` alone. On a save the id stands twice,
   * also in `factura.id`, and the type doesn't hold the two equal.
   */
  requestId: string;
  facturaId: string;
  /** What the screen saw of the invoice: the server refuses when it is not so any more. */
  expectedPreviousLineas?: LineaCompra[];
  expectedBodegaId?: string;
} & (
  | { accion: "GUARDAR_COMPRA"; factura: FacturaCompra & { id: string }; expectedFacturaExists?: boolean }
  | { accion: "ELIMINAR_COMPRA" }
);

/**
 * One shape answers both saving and deleting, so only the first three fields can be counted on;
 * the others need a check before use.
 */
export interface ResultadoOperacionInventario {
  repetido: boolean;
  updatedAtMs: number;
  facturaId: string;
  factura?: FacturaCompra & { id: string };
  facturaEliminada?: string;
  productos?: { id: string; data: Fields }[];
  bodegas?: BodegaConId[];
  inventoryChanged?: boolean;
  lineasChanged?: boolean;
  /**
   * A SKU that isn't among the keys reads as `undefined`, not as 0.
   */
  deltaBySku?: { [sku: string]: number };
  advertencias?: string[];
}

interface FuncionesDeInventario {
  operarInventarioBodegas: ServerFunction<
    { accion: "ESTADO" },
    { bodegas: BodegaConId[]; updatedAtMs: number }
  >;
  operarComprasInventario: ServerFunction<OperacionCompra, ResultadoOperacionInventario>;
  reconciliarAjustesCostoPedidoSeguro: ServerFunction<
    { facturaCompraId: string; soloRevertir?: true },
    Nothing
  >;
}

export interface ClienteGuardado {
  clienteId: string;
  creado: boolean;
  repetido: boolean;
  updatedAtMs: number;
}

export interface CierreDeVisita {
  visitaId: string;
  clienteId: string;
  clienteCodigo: string;
  comentario: string;
  imageUrl?: string;
  interaccion?: Value;
}

/**
 * The records come with their ids because the caller mirrors each of them locally under its own
 * id; the client only if it has an `ultimo_visita`.
 */
export interface VisitaCerrada {
  visita: VisitaCliente & { id: string };
  comentario: ComentarioCliente & { id: string };
  clienteActualizado: Cliente & { id: string };
}

interface FuncionesDeClientes {
  guardarClienteSeguro: ServerFunction<
    {
      clienteId: string;
      cliente: Cliente;
      opciones: { requestId: string; createOnly?: boolean; expectedUpdatedAtMs?: number };
    },
    ClienteGuardado
  >;
  /**
   * `updatedAt` is text here, where other answers give milliseconds as a number: the two can't be
   * compared without converting.
   */
  configurarCreditoCliente: ServerFunction<
    CreditoEnviado & { clienteId: string },
    { configuracion: CreditoConfiguracion; updatedAt: string }
  >;
  completarVisitaMercaderista: ServerFunction<CierreDeVisita, VisitaCerrada>;
  consultarIdentificacionRues: ServerFunction<
    { identificacion: string },
    {
      /**
       * The type doesn't link this to `resultado`: even when it is true, the compiler still wants
       * a check for null.
       */
      encontrado: boolean;
      resultado: {
        tipoDocumento: string;
        identificacion: string;
        razonSocial: string;
        nombre: string;
        estadoMatricula: string;
      } | null;
    }
  >;
}
