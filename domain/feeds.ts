import type { Coleccion } from "./colecciones";

/**
 * The collections that devices keep copies of, under the names by which they follow them. Every write to one
 * of them appends a change event, and each has a snapshot file. Orders are not here: they have a stream of
 * their own.
 */
export const SYNC_FEED_COLLECTIONS = {
  visitas: "clientes_visitas",
  facturasCompra: "facturas_compra",
  comentarios: "clientes_comentarios",
  clientes: "clientes",
  productos: "productos",
  posCatalogo: "pos_catalogo",
  posOfertas: "pos_ofertas",
  posMetas: "pos_metas_eventos",
  beneficiosComerciales: "acciones_comerciales_pendientes",
  fidelizacionProgramas: "fidelizacion_programas",
  fidelizacionCuentas: "fidelizacion_cuentas",
  fidelizacionMovimientos: "fidelizacion_movimientos",
  fidelizacionCupones: "fidelizacion_cupones",
  bodegas: "inventario_bodegas",
  trasladosInventario: "inventario_traslados",
  gastos: "gastos_generales",
  rastreo: "registros_rastreo",
  entregas: "registros_entregas",
  devoluciones: "devoluciones",
  auditorias: "registros_auditorias",
  resumenesDiarios: "resumenes_diarios",
  manifiestos: "manifiestos_entrega",
  pagosProgramados: "pagos_programados",
  pagosProveedores: "pagos_proveedores",
  transaccionesBilletera: "transacciones_billetera",
  kpiRutaDiaria: "kpi_ruta_diaria",
  kpiAnalytics: "kpi_analytics",
  rutasOptimizadas: "rutas_optimizadas",
  rutasResumen: "rutas_optimizadas_resumen",
  rutasLegacy: "rutas",
} as const satisfies { [feed: string]: Coleccion };

export type FeedKey = keyof typeof SYNC_FEED_COLLECTIONS;
