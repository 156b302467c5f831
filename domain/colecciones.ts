import type {
  AbonoCartera,
  FacturaCredito,
  GestionCobranza,
  MovimientoCartera,
  MovimientoSaldoFavor,
  ReciboCobro,
  Recordatorios,
  ReporteDinero,
} from "./cartera/registros";
import type { Cliente } from "./clientes/cliente";
import type { AjusteCosto } from "./compras/ajustesCosto";
import type { CompraEliminada, FacturaCompra } from "./compras/facturaCompra";
import type { Fields, RemoveField, ServerTime, Value, WriteValue } from "./documents";
import type { CierreManifiesto } from "./entregas/cierreManifiesto";
import type { RegistroGuardado } from "./entregas/registroRecibido";
import type { ManifiestoEntrega, RegistroRastreo } from "./entregas/registros";
import type { AvisosHechos } from "./fidelizacion/avisos";
import type {
  CuentaFidelizacion,
  CuponFidelizacion,
  MovimientoFidelizacion,
  ProgramaFidelizacion,
} from "./fidelizacion/registros";
import type { GastoGeneral } from "./gastos/gasto";
import type { Usuario } from "./identidad/usuario";
import type { Bodega, CambioInventario } from "./inventario/registros";
import type { ZonaDistribucion } from "./kpi/lectura/zonas";
import type { OfertaPos, UsosDeOferta } from "./ofertas/ofertaPos";
import type { EstrategiaComercial } from "./ofertas/registros";
import type { Pedido } from "./pedidos/pedido";
import type { Rol } from "./permisos/roles";
import type { PreciosAnteriores } from "./productos/preciosAnteriores";
import type { Producto } from "./productos/producto";
import type { DOCUMENT_ID, Filter, Query } from "./protocol";
import type { AvanceGuardado } from "./punto-venta/avance";
import type { CajaGuardada } from "./punto-venta/caja";
import type { ProductoPos } from "./punto-venta/catalogo";
import type { MovimientoCaja } from "./punto-venta/turno";
import type { Turno } from "./punto-venta/turnoAbierto";
import type { RutaVendedor } from "./rutas/rutaDelDia";
import type { CuentaTesoreria, MovimientoTesoreria } from "./tesoreria/registros";
import type { ComentarioCliente, CrmActividad, CrmNotificacion, VisitaCliente } from "./visitas/registros";

/**
 * Every collection with what one of its documents holds. Whoever reads, writes, filters or indexes one is typed by this
 * table: a field or a collection that isn't named here doesn't compile. `Fields` holds anything.
 */
export interface Colecciones {
  acciones_comerciales_pendientes: Fields;
  ajustes_costo_pedido: AjusteCosto;
  appConfig: Fields;
  auth_users: Fields;
  cartera_abonos: AbonoCartera;
  cartera_config: Recordatorios;
  cartera_facturas: FacturaCredito;
  cartera_gestiones: GestionCobranza;
  cartera_movimientos: MovimientoCartera;
  cartera_recibos: ReciboCobro;
  cartera_reportes: ReporteDinero;
  clientes: Cliente;
  clientes_comentarios: ComentarioCliente;
  clientes_visitas: VisitaCliente;
  configuracion: Fields;
  crm_actividades: CrmActividad;
  crm_notificaciones: CrmNotificacion;
  cuentas_ingreso: Fields;
  devoluciones: Fields;
  erp_sync_events: Fields;
  erp_sync_events_expenses_scoped: Fields;
  erp_sync_events_v2: Fields;
  facturas_compra: FacturaCompra & { id?: string };
  facturas_compra_eliminadas: CompraEliminada;
  fidelizacion_avisos: AvisosHechos;
  fidelizacion_cuentas: CuentaFidelizacion;
  fidelizacion_cupones: CuponFidelizacion;
  fidelizacion_movimientos: MovimientoFidelizacion;
  fidelizacion_programas: ProgramaFidelizacion;
  gastos_generales: GastoGeneral;
  historial_cambios_inventario: CambioInventario;
  intentos_ingreso: Fields;
  inventario_bodegas: Bodega;
  inventario_traslados: Fields;
  kpi_analytics: Fields;
  kpi_dashboard: Fields;
  kpi_ruta_diaria: Fields;
  manifiestos_entrega: ManifiestoEntrega & Partial<CierreManifiesto>;
  ofertas: EstrategiaComercial;
  pagos_programados: Fields;
  pagos_proveedores: Fields;
  pedidos: Pedido;
  pos_cajas: CajaGuardada;
  pos_catalogo: ProductoPos;
  pos_metas_avance: AvanceGuardado;
  pos_metas_eventos: Fields;
  pos_movimientos: MovimientoCaja;
  pos_ofertas: OfertaPos;
  pos_ofertas_usos: UsosDeOferta;
  pos_sesiones: Turno;
  primeros_registros: Fields;
  productos: Producto;
  productos_precios: PreciosAnteriores;
  registros_auditorias: Fields;
  registros_entregas: RegistroGuardado;
  registros_rastreo: RegistroRastreo;
  resumenes_diarios: Fields;
  roles: Rol;
  rutas: RutaVendedor;
  rutas_optimizadas: RutaVendedor;
  rutas_optimizadas_resumen: RutaVendedor;
  saldos_favor_movimientos: MovimientoSaldoFavor;
  secuencias: Fields;
  sesiones_ingreso: Fields;
  sistema_sync: Fields;
  solicitudes_servidor: Fields;
  sys_kpi_definitions: Fields;
  tesoreria_cuentas: CuentaTesoreria;
  tesoreria_movimientos: MovimientoTesoreria;
  transacciones_billetera: Fields;
  usuarios: Usuario;
  usuarios_secretos: Fields;
  zonas_distribucion: ZonaDistribucion;
}

export type Coleccion = keyof Colecciones;

/** The name of a collection. One that is only known when the program runs may be any text: backups, the journal. */
export type CollectionName<C extends string> = string extends C ? C : C extends Coleccion ? C : Coleccion;

/** What a document of a collection holds. */
export type StoredIn<C extends string> = C extends Coleccion ? Colecciones[C] : Fields;

/** The fields of a collection, as filters, orders and indexes name them. */
export type FieldOf<C extends string> = C extends Coleccion
  ? NameIn<Colecciones[C]> | typeof DOCUMENT_ID
  : string;

/** A field of whatever collection. */
export type FieldIn = { [C in Coleccion]: [collection: C, field: FieldOf<C>] }[Coleccion];

type NameIn<Stored> = string & keyof Stored;

export interface FilterOf<C extends string> extends Filter {
  field: FieldOf<C>;
}

export interface QueryOf<C extends string> extends Query {
  collection: CollectionName<C>;
  filters?: FilterOf<C>[];
  orderBy?: { field: FieldOf<C>; direction: "asc" | "desc" };
}

/**
 * What is written to a collection. It goes field by field through what was given, for beside a spread the compiler lets
 * unknown ones through. Where nobody knows the names (`Fields`), any may be written. Of a value that has one shape or
 * another it only sees what both have: say of what type it is first.
 */
export type WrittenTo<C extends string, Data extends object> = {
  readonly [Field in keyof Data]: string extends Field ? WriteValue : WrittenField<C, StoredIn<C>, Field>;
};

type WrittenField<C extends string, Stored, Field> = Field extends keyof Stored
  ? Writable<Stored[Field]>
  : Field extends `${infer Start}.${string}`
    ? Start extends keyof Stored
      ? WriteValue
      : NoSuchField<C, Start>
    : NoSuchField<C, Field>;

/** What the compiler then says. */
type NoSuchField<C extends string, Field> = `${C} has no field ${string & Field}`;

/** A merge may send a part of a map. */
type Writable<Stored> = [Value] extends [Stored]
  ? WriteValue
  : Stored | ServerTime | RemoveField | undefined | PartOf<Stored>;

type PartOf<Stored> = Stored extends readonly unknown[]
  ? never
  : Stored extends object
    ? { readonly [Field in keyof Stored]?: Writable<Stored[Field]> }
    : never;
