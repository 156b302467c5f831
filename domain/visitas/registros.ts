import type { Value } from "../documents";
import type { Dia, Hora, ValorTiempo } from "../tiempo";

/** A visit to a client. Collection `clientes_visitas`. */
export type VisitaCliente = {
  clienteCodigo?: string;
  clienteNombre?: string;
  /** "Mercaderista", "NO VENTA" … */
  tipo?: string;
  estado?: string;
  /** Older name of `estado`. */
  status?: string;
  /** When it is to be made; once it was, when that was. */
  fecha?: Dia;
  hora?: Hora;
  /** For when a visit that was made had been planned. */
  fechaProgramada?: Dia;
  horaProgramada?: Hora;
  motivo?: string;
  comentario?: string;
  /** Who asked for the visit or assigned it. */
  usuario?: string;
  usuarioId?: string | null;
  vendedorId?: string;
  asignadoPorId?: string | null;
  asignadoPorNombre?: string | null;
  asignadoPorRol?: string | null;
  /** "SOLICITUD_MERCADERISTA", "SOLICITUD_VENDEDOR", "ADMIN" or the role that assigned it. */
  origenAsignacion?: string | null;
  /** Who will do it; empty while nobody is assigned. */
  mercaderistaId?: string;
  mercaderistaNombre?: string;
  /** Who was to do it before it was given to others: they may have been there already. */
  fueDe?: string[];
  ruta?: string;
  ciudad?: string;
  imageUrlAsignacion?: string | null;
  imageUrl?: string | null;
  /** As the screen sent it. */
  interaccion?: Value;
  motivoSolicitud?: string;
  comentarioSolicitud?: string;
  rutaSolicitud?: string;
  rutaComercialOrigen?: string;
  crmActividadId?: string;
  revisionMercadeo?: number;
  isNoVenta?: boolean;
  noSale?: boolean;
  motivoNoVenta?: string;
  completedById?: string;
  completedByNombre?: string;
  fechaCompletada?: ValorTiempo;
  updatedById?: string;
  updatedByNombre?: string;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** Collection `clientes_comentarios`. */
export type ComentarioCliente = {
  clienteCodigo?: string;
  clienteNombre?: string;
  /** "Sistema" when the author has no name. */
  usuario?: string;
  usuarioId?: string | null;
  comentario?: string;
  imageUrl?: string | null;
  fecha?: string;
  /** In epoch ms, where it waited for signal: what it tells was so then. */
  escritoEn?: number;
  /** What wrote it, where no person did; the client log files it by this. */
  origen?: string;
  pedidoId?: string;
  facturaNum?: string;
  /** Of an order whose state was changed by hand. */
  estadoAnterior?: string;
  estadoNuevo?: string;
  visitaId?: string;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** An entry of the calendar. Collection `crm_actividades`. */
export type CrmActividad = {
  visitaId?: string;
  cliente_id?: string;
  /** "VISITA", "COBRANZA" or "LLAMADA". */
  tipo?: string;
  titulo?: string;
  descripcion?: string;
  /** The planned moment. */
  fecha?: ValorTiempo;
  horario?: Hora;
  completada?: boolean;
  estado_visita?: string;
  resultado?: string;
  owner_id?: string | null;
  owner_nombre?: string | null;
  icon?: string;
  color?: string;
  imageUrl?: string;
  createdById?: string | null;
  createdByNombre?: string | null;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** What a notification is about; the screens know by it what one touch opens. */
export type TipoNotificacion =
  | "VISITA_SOLICITADA"
  | "VISITA_ASIGNADA"
  | "VISITA_RETIRADA"
  | "COBRO_RECHAZADO"
  | "CIERRE_POR_REVISAR"
  | "TURNO_POR_CERRAR"
  | "MANIFIESTO"
  | "PEDIDOS_POR_REVISAR"
  | "AVERIA"
  | "ACTIVIDAD";

/** A notification for one user. Collection `crm_notificaciones`. */
export type CrmNotificacion = {
  /** The recipient. */
  userId?: string;
  read?: boolean;
  titulo?: string;
  mensaje?: string;
  tipo?: string;
  refId?: string;
  /** The report of money that wasn't confirmed: an invoice may have several. */
  reporteId?: string;
  /** The order from which damaged goods came back: a product may come back from several. */
  pedidoId?: string;
  createdAt?: ValorTiempo;
};
