/*
 * Declares the requests and answers of the server functions for receivables: reported money,
 * payments, collection actions, reminders and credit balances. It holds types alone, so nothing
 * here checks a value at run time. In each `ServerFunction` the first type is what the caller
 * sends and the second what it gets back. Registering and correcting a credit balance share one
 * request shape and one answer.
 */
import type { Cliente } from "../clientes/cliente";
import type { Nothing, ServerFunction } from "../funciones";
import type {
  AbonoEditable,
  AutomatizacionCartera,
  CarteraClientes,
  DashboardCartera,
  DetalleCartera,
  FilaFactura,
  GestionCartera,
  GestionGuardada,
  HistorialCredito,
  MedioCobro,
  Pagina,
  PeriodoCartera,
  ReciboCartera,
  ReporteCobro,
  ResumenCartera,
  SaldoComercial,
  SolicitudDetalleCartera,
} from "./consultas";
import type { HistorialSaldoFavor } from "./historialSaldoFavor";

export interface SaldoFavorEnviado {
  clienteId: string;
  anticipo: number;
  /**
   * Goes together with `motivoTipo`: `exigirMotivoSaldoFavor` accepts only a pair from its list,
   * such as "Anticipo recibido" with ANTICIPO.
   */
  motivo: string;
  motivoTipo: string;
  explicacion: string;
  documentoOrigen: string;
  requestId: string;
}

export interface SaldoFavorConfirmado {
  disponible: number;
  /**
   * Required here, while a page of `HistorialSaldoFavor` may come without its client.
   */
  clienteActualizado: Cliente & { id: string };
  repetido?: boolean;
}

export interface FuncionesDeCartera {
  consultarSaldoComercialCliente: ServerFunction<{ clienteId: string; cursor: string }, SaldoComercial>;
  /**
   * The answer can carry any of the three states, so a caller can't take a sent report for a
   * pending one.
   */
  reportarCobroCliente: ServerFunction<
    MedioCobro & { pedidoId: string; clienteId: string; importe: number; requestId: string },
    { estado: "PENDIENTE" | "CONFIRMADO" | "RECHAZADO" }
  >;
  consultarReportesCobro: ServerFunction<
    { clienteId: string; cursor: string },
    Pagina<"reportes", ReporteCobro>
  >;
  /** The money of an invoice that was reported and couldn't be found. */
  consultarReportesPerdidos: ServerFunction<{ pedidoId: string }, { reportes: ReporteCobro[] }>;
  /**
   * `motivo` is part of the request for a confirmation too, not just for a rejection.
   */
  resolverReporteCobro: ServerFunction<
    { id: string; accion: "CONFIRMAR" | "RECHAZAR"; motivo: string },
    Nothing
  >;
  /**
   * No filter may be left out: `estado` has "TODAS" and the empty string besides the states of an
   * invoice.
   */
  consultarCarteraClientes: ServerFunction<
    { clienteId: string; cursor: string; estado: FilaFactura["estado"] | "TODAS" | ""; pedidoId: string },
    CarteraClientes
  >;
  consultarResumenCartera: ServerFunction<PeriodoCartera, ResumenCartera>;
  consultarDashboardCartera: ServerFunction<PeriodoCartera & { corte: string }, DashboardCartera>;
  consultarDetalleDashboardCartera: ServerFunction<SolicitudDetalleCartera, DetalleCartera>;
  consultarGestionesCartera: ServerFunction<
    { clienteId: string; cursor: string; pendientes: boolean; gestionId: string },
    Pagina<"gestiones", GestionCartera>
  >;
  /**
   * `id` is optional in what is sent but not in the answer, so a caller that sent none learns it
   * there.
   */
  guardarGestionCartera: ServerFunction<GestionGuardada & { id?: string; requestId: string }, { id: string }>;
  registrarCobroGrupo: ServerFunction<
    MedioCobro & {
      clienteId: string;
      /**
       * How the payment is split. An invoice is named by its order, under whose id it is stored.
       */
      aplicaciones: { pedidoId: string; importe: number }[];
      promesaId?: string;
      requestId: string;
    },
    { numero: string; importe: number }
  >;
  consultarHistorialCreditoCliente: ServerFunction<
    { clienteId: string; cursor: string; pedidoId: string; limite: number },
    HistorialCredito
  >;
  consultarAbonoCliente: ServerFunction<{ id: string }, AbonoEditable>;
  editarAbonoCliente: ServerFunction<
    MedioCobro & {
      id: string;
      /**
       * `AbonoCartera` counts this from 1 and raises it with each edit, so the number tells which
       * state of the payment the caller had before it.
       */
      revision: number;
      revisionCobro: number;
      importe: number;
      motivo: string;
      requestId: string;
    },
    Nothing
  >;
  /** `reporteId`: it is money that was reported and couldn't be found. */
  registrarAbonoCliente: ServerFunction<
    MedioCobro & { pedidoId: string; importe: number; reporteId?: string; requestId: string },
    { abonoId: string }
  >;
  anularAbonoCliente: ServerFunction<{ id: string; motivo: string }, Nothing>;
  consultarRecibosCartera: ServerFunction<
    { clienteId: string; cursor: string },
    Pagina<"recibos", ReciboCartera>
  >;
  consultarAutomatizacionCartera: ServerFunction<
    Nothing,
    {
      config: AutomatizacionCartera;
      muestra: { facturaNum: string; clienteNombre: string; saldo: number }[];
    }
  >;
  guardarAutomatizacionCartera: ServerFunction<AutomatizacionCartera, Nothing>;
  /**
   * `siguiente` in the answer is empty after the last page, which tells a caller to stop.
   */
  consultarSaldoFavorCliente: ServerFunction<{ clienteId: string; cursor: string }, HistorialSaldoFavor>;
  registrarSaldoFavorCliente: ServerFunction<SaldoFavorEnviado, SaldoFavorConfirmado>;
  /**
   * Voiding uses the same shape as editing, so ANULAR must also send the amount and the motive.
   */
  corregirSaldoFavorCliente: ServerFunction<
    SaldoFavorEnviado & { accion: "EDITAR" | "ANULAR"; movimientoId: string; version: number },
    SaldoFavorConfirmado
  >;
}
