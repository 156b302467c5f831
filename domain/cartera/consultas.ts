import type { CreditoConfiguracion } from "../clientes/cliente";
import type { Dia } from "../tiempo";
import type { RangoCuotas } from "./antiguedad";
import type { CuotaFactura, EstadoFacturaCredito, TerminosCredito } from "./facturaCredito";
import type {
  AbonoCartera,
  AplicacionDeRecibo,
  GestionCobranza,
  MovimientoCartera,
  Recordatorios,
} from "./registros";

/**
 * What the receivables screens ask and are answered. Lists come in pages: `siguiente` is the cursor of the next one,
 * empty after the last. No text and no amount is ever null: devices keep only complete pages.
 */
export type Pagina<Nombre extends string, Fila> = { [Lista in Nombre]: Fila[] } & { siguiente: string };

export type FilaFactura = {
  id: string;
  pedidoId: string;
  clienteId: string;
  clienteNombre: string;
  facturaNum: string;
  estado: EstadoFacturaCredito;
  modalidad: TerminosCredito["modalidad"];
  fechaEntrega: Dia | "";
  vencimiento: Dia | "";
  importe: number;
  abonado: number;
  saldoPendiente: number;
  comprometido: number;
  reportadoPendiente: number;
};

export type CarteraClientes = Pagina<"facturas", FilaFactura> & {
  /** Null when all clients were asked for. */
  cliente: { id: string; creditoComprometido: number; creditoConfiguracion: CreditoConfiguracion } | null;
};

export type ImporteYCantidad = { importe: number; cantidad: number };

export type ResumenCartera = {
  fechaCorte: Dia;
  desde: Dia;
  hasta: Dia;
  pendiente: number;
  vencido: number;
  reservado: ImporteYCantidad;
  /** Payments of the period. */
  abonos: ImporteYCantidad;
  /** Five ages, from what is not yet due to more than 90 days; they add up to `pendiente`. */
  antiguedad: ({ nombre: string } & ImporteYCantidad)[];
};

export type DashboardCartera =
  | {
      version: 1;
      estado: "SIN_HISTORICO";
      fechaCorte: Dia;
      consolidadoCompleto: false;
      /** The first day that can be asked for. */
      historiaDesde: Dia;
    }
  | {
      /** Still adding up: whoever asked asks again in a moment. */
      version: 1;
      estado: "PREPARANDO";
      fechaCorte: Dia;
      consolidadoCompleto: false;
      /** Movements that have been looked at so far. */
      revisados: number;
    }
  | {
      version: 1;
      estado: "LISTO";
      fechaCorte: Dia;
      consolidadoCompleto: true;
      /** Only for a day before today. */
      resumen?: ResumenCartera;
      vencenHoy: ImporteYCantidad;
      proximos7: ImporteYCantidad;
      credito: {
        cupo: number;
        comprometido: number;
        disponible: number;
        clientes: number;
        facturas: number;
        vencidas: number;
      };
      pagos: {
        confirmado: true;
        total: number;
        serie: ({ desde: Dia; hasta: Dia } & ImporteYCantidad)[];
        anteriorDesde: Dia;
        anteriorHasta: Dia;
        anterior: number;
      };
      clientesPrioritarios: {
        id: string;
        clienteId: string;
        clienteNombre: string;
        vencido: number;
        facturasVencidas: number;
      }[];
      prioridades: FilaCuota[];
      agenda: GestionCartera[];
      promesas: GestionCartera[];
    };

export type FilaCuota = Pick<CuotaFactura, "numero" | "vencimiento" | "saldo"> & {
  id: string;
  clienteId: string;
  clienteNombre: string;
  pedidoId: string;
  facturaNum: string;
};

export type TipoDetalleCartera = "CUOTAS" | "RESERVAS" | "ABONOS" | "CLIENTES";

export type DetalleCartera = Pagina<"filas", FilaDetalle> & { tipo: TipoDetalleCartera };

/** A row behind a figure of the dashboard; each kind fills its own part. */
export type FilaDetalle = Pick<FilaCuota, "id" | "clienteId" | "clienteNombre"> &
  Partial<FilaCuota> & {
    saldoPendiente?: number;
    comprometido?: number;
    cupo?: number;
    importe?: number;
    createdAt?: string;
  };

export type PeriodoCartera = { clienteId: string; desde: Dia | ""; hasta: Dia | "" };

export type SolicitudDetalleCartera = PeriodoCartera & {
  titulo: string;
  tipo: TipoDetalleCartera;
  /** Of the instalments; other kinds ignore it. */
  rango: RangoCuotas;
  corte: Dia | "";
  cursor: string;
};

/** An action as the form sends it. */
export type GestionGuardada = Omit<
  GestionCobranza,
  "clienteNombre" | "importeCumplido" | "createdBy" | "createdByName" | "createdAt" | "updatedAt"
>;

export type GestionCartera = GestionGuardada & {
  id: string;
  clienteNombre: string;
  importeCumplido: number;
  /** Of a promise. */
  estadoPago?: "CUMPLIDA" | "POR_VERIFICAR" | "PENDIENTE";
  resultado: string;
  createdAt: string;
  createdByName: string;
};

export type ReciboCartera = {
  id: string;
  numero: string;
  clienteId: string;
  clienteNombre: string;
  importe: number;
  importeAnulado: number;
  metodo: AbonoCartera["metodo"];
  banco: string;
  observacion: string;
  aplicaciones: AplicacionDeRecibo[];
  createdAt: string;
  createdByName: string;
};

export type AutomatizacionCartera = Omit<Recordatorios, "ultimaEjecucion">;

export type HistorialCredito = Pagina<
  "movimientos",
  Pick<
    MovimientoCartera,
    "tipo" | "importe" | "pedidoId" | "facturaNum" | "abonoId" | "abonoAnulado" | "motivo"
  > & { id: string; createdAt: string; createdByName: string }
> & { totalAbonos: number; totalMovimientos: number };

/** How money was received. */
export type MedioCobro = Pick<AbonoCartera, "metodo" | "banco" | "observacion">;

/** A payment as it is opened for editing. */
export type AbonoEditable = MedioCobro & {
  id: string;
  clienteId: string;
  facturaNum: string;
  revision: number;
  /** Of its receipt; 0 when it stands alone. */
  revisionCobro: number;
  importe: number;
  maximo: number;
  reciboCompartido: boolean;
};

export type ReporteCobro = MedioCobro & {
  id: string;
  pedidoId: string;
  clienteId: string;
  clienteNombre: string;
  facturaNum: string;
  importe: number;
  reportadoPorNombre: string;
  createdAt: string;
};

/** What a client owes, for whoever sells to him. */
export type SaldoComercial = Pagina<
  "facturas",
  Pick<FilaFactura, "pedidoId" | "facturaNum" | "saldoPendiente" | "vencimiento" | "reportadoPendiente">
> & { saldoPendiente: number; saldoVencido: number; cantidad: number };
