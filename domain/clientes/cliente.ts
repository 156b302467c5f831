import { aNumero } from "../numero";
import { aTexto, enMayusculas, plegarCodigo } from "../texto";
import type { Dia, ValorTiempo } from "../tiempo";

export type CuotaPlan = { dias: number; porcentaje: number };

export type CreditoConfiguracion = {
  habilitado: boolean;
  /** Credit limit in pesos. */
  cupo: number;
  /** Payment term; with instalments the term of the last one. */
  dias: number;
  /** Absent: one due date. */
  planPagos?: CuotaPlan[];
  version: number;
  updatedAt?: string;
};

/** Older records hold them as texts; null where nobody knows. */
type Grados = number | string | null;

/** When a client bought, in milliseconds, and for how much. */
export type CompraDeCliente = { fecha: number; total: number };

/** Whom a till bills to when nobody is named, as every company has him from the start. */
export const CLIENTE_DE_MOSTRADOR = "MOSTRADOR";

/** A client. Collection `clientes`, under its `codigo`. */
export type Cliente = {
  codigo?: string;
  /** His code as it is compared (`claveDeCodigo`). */
  codigoClave?: string;
  nombre?: string;
  nombre_negocio?: string;
  razon_social?: string;
  nit?: string;
  segmento?: string;
  canal?: string;
  /** "MANUAL" when a person chose the channel. */
  canal_origen?: string;
  telefono?: string;
  celular?: string;
  correo?: string;
  direccion?: string;
  barrio?: string;
  ciudad?: string;
  departamento?: string;
  region?: string;
  vendedor?: string;
  vendedor_id?: string;
  ruta?: string;
  zona?: string;
  lista_precios?: string;
  forma_de_pago_id?: string;
  forma_pago?: string;
  /** "Remision" or "Factura electronica". */
  exige?: string;
  encargado_compras?: string;
  horario_recepcion?: string;
  /** His place on the map, under the names of several generations: they change together (`camposDePosicion`). */
  gps_lat?: Grados;
  gps_lon?: Grados;
  latitud?: Grados;
  longitud?: Grados;
  lat?: Grados;
  lng?: Grados;
  gps_url?: string;
  /** Day of the last finished visit. */
  ultimo_visita?: Dia;
  /** What stood there before anybody noted a visit here; empty for nothing. */
  visitaPrevia?: Dia;
  /** Expected days between visits. */
  frecuencia_dias?: number;
  ticket_promedio?: number;
  last_audit_score?: number;
  fecha_creacion?: Dia;
  /** A merchandiser's visit that was asked for on the record; emptied when it is scheduled. */
  mercaderista_visita_fecha?: string;
  mercaderista_visita_horario?: string;
  mercaderista_visita_motivo?: string;
  activo?: boolean;
  es_mayorista?: boolean;
  es_proveedor?: boolean;
  /** "CLIENTE" or "BENEFICIARIO_PROVEEDOR". */
  tipo_contacto?: string;
  /** Older and informative only: credit rests on `creditoConfiguracion`. */
  dias_credito?: number;
  cupo_credito?: number;
  creditoConfiguracion?: CreditoConfiguracion;
  creditoUpdatedAt?: string;
  /** Credit in use. */
  creditoComprometido?: number;
  saldoFavorDisponible?: number;
  saldoFavorUpdatedAt?: string;
  fidelizacionProgramas?: string[];
  last_order_date?: ValorTiempo;
  last_order_total?: number;
  numeroFacturas?: number;
  /** What he had bought before his first order here; null for nothing. */
  compraPrevia?: CompraDeCliente | null;
  clientSaveRequestId?: string;
  clientSaveRequestActorId?: string;
  clientSaveWasCreated?: boolean;
  updatedById?: string;
  updatedByRole?: string;
  updatedByName?: string;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** Codes and document numbers are typed in either case, with blanks or without: by this they are compared. */
export function claveDeCodigo(codigo: unknown): string {
  return enMayusculas(codigo);
}

/** What orders, counter sales and visits write on their client. */
export const CAMPOS_ACTIVIDAD_CLIENTE = [
  "last_order_date",
  "last_order_total",
  "numeroFacturas",
  "compraPrevia",
  "visitaPrevia",
] as const;

/** Fields that only the server writes: a save never sends them, and the server drops them from what it is sent. */
export const CAMPOS_PROTEGIDOS_CLIENTE = [
  "saldoFavorDisponible",
  "saldoFavorUpdatedAt",
  "creditoConfiguracion",
  "creditoComprometido",
  "creditoUpdatedAt",
  "fidelizacionProgramas",
  "id",
  "codigoClave",
  "createdAt",
  "updatedAt",
  "clientSaveRequestId",
  "clientSaveRequestActorId",
  "clientSaveWasCreated",
  "updatedById",
  "updatedByRole",
  "updatedByName",
] as const;

/** A client as every save sends him. */
export function sinCamposProtegidos(cliente: Cliente): Cliente {
  const protegidos: readonly string[] = CAMPOS_PROTEGIDOS_CLIENTE;
  return Object.fromEntries(Object.entries(cliente).filter(([campo]) => !protegidos.includes(campo)));
}

/** Who holds it decides at which prices a client buys. */
export const PONE_PRECIOS = "pedidos:editar_precios";

/**
 * Whether only who sets prices may change a client's list: else everybody who corrects a client could choose at which
 * prices he sells to him. A contact to whom nothing was ever sold has none yet, whatever stands in his record.
 */
export function tieneListaFija(cliente: Cliente): boolean {
  return esOFueCliente(cliente) && aTexto(cliente.lista_precios).trim() !== "";
}

/** Providers and beneficiaries live among the clients, but nothing is sold to them. */
export function esContactoProveedor(cliente: Cliente): boolean {
  return cliente.es_proveedor === true || plegarCodigo(cliente.tipo_contacto) === "BENEFICIARIO_PROVEEDOR";
}

/** Nothing is sold to him at all. A client who sells to the company as well stays a client. */
export function esSoloContacto({ tipo_contacto: tipo }: Cliente): boolean {
  return enMayusculas(tipo) === "BENEFICIARIO_PROVEEDOR";
}

/** Whether he may have bought something: somebody who is only a contact now can have been a client before. */
export function esOFueCliente(cliente: Cliente): boolean {
  return !esSoloContacto(cliente) || aNumero(cliente.numeroFacturas) > 0;
}

/** Whether something may be sold to him now. */
export function seLeVende(cliente: Cliente): boolean {
  return cliente.activo !== false && !esSoloContacto(cliente);
}

/** How everybody calls a client: by his shop before himself. `siFalta` stands for one without a name. */
export function nombreALaVista(
  { nombre_negocio, nombre, codigo = "" }: Pick<Cliente, "nombre_negocio" | "nombre" | "codigo"> = {},
  siFalta = codigo,
): string {
  return nombre_negocio || nombre || siFalta;
}
