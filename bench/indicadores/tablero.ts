/*
 * Makes up a company with a year of orders, computes thirty dashboard cards over it twice, and
 * prints the times as JSON. It is a program, not a module to call: everything runs on loading,
 * from top to bottom. The orders are read in blocks first, then come two rounds of cards with the
 * same engine and the same records, so the second shows what the first has saved. The caller
 * parses the whole standard output, so nothing else may be printed there.
 */
import { azarCon } from "../../domain/azar";
import type { KpiMetricContext, PedidoKpi } from "../../domain/kpi/contexto";
import { leerPedido } from "../../domain/kpi/lectura/pedidoLeido";
import { createKpiMetricEngine } from "../../domain/kpi/motor";
import { sumarDias } from "../../domain/tiempo";

const HOY = "2026-12-15";
const PEDIDOS_POR_BLOQUE = 500;
const PEDIDOS = 20_000;
const CLIENTES = 1000;
/**
 * All random choices below draw from this one generator, so a draw that is added or moved changes
 * the records made after it.
 */
const azar = azarCon(7);
/**
 * The cast hides that an empty list would give undefined; each list used here has entries.
 */
const uno = <Valor>(valores: readonly Valor[]) => valores[azar(valores.length)] as Valor;

const vendedores = Array.from({ length: 25 }, (_, i) => ({
  id: `usuario-${i}`,
  username: `vendedor${i}`,
  displayName: `Vendedor ${i}`,
  roleId: "vendedor",
  salesQuota: 40_000_000,
}));
/**
 * Eight-cornered zones in a grid of four by three. Centres lie 0.02 degrees apart and corners 0.01
 * from their centre, so neighbours just touch: zone 5 has its centre at 4.42, -75.28.
 */
const zonas = Array.from({ length: 12 }, (_, i) => ({
  nombre: `Zona ${i}`,
  coordenadas: [0, 1, 2, 3, 4, 5, 6, 7].map((vertice) => ({
    lat: 4.4 + (i % 4) * 0.02 + 0.01 * Math.cos((vertice * Math.PI) / 4),
    lng: -75.3 + Math.floor(i / 4) * 0.02 + 0.01 * Math.sin((vertice * Math.PI) / 4),
  })),
}));
/**
 * The positions spread over about the same area as the zones, but the latitude reaches 4.479 and
 * the zones end at 4.47, so a client may lie in none.
 */
const clientes = Array.from({ length: CLIENTES }, (_, i) => ({
  id: `CL-${i}`,
  codigo: `CL-${i}`,
  nit: `900${i}`,
  nombre: `Tienda número ${i}`,
  ruta: `Ruta ${i % 30}`,
  segmento: `Segmento ${i % 5}`,
  gps_lat: 4.39 + azar(90) / 1000,
  gps_lon: -75.31 + azar(60) / 1000,
}));
const catalogo = Array.from({ length: 500 }, (_, i) => ({
  sku: `SKU-${i}`,
  nombre: `Producto ${i}`,
  categoria: `Categoría ${i % 20}`,
  presentacion: "Caja x 24",
  activo: true,
  stock_disponible: azar(500),
  min_pedido: 20,
  costo: 700,
}));
/**
 * ENTREGADO stands here three times so that it is drawn in about three cases of seven.
 */
const estados = ["FACTURADO", "ENTREGADO", "ENTREGADO", "ENTREGADO", "ANULADO", "RECHAZADO", "PENDIENTE"];

const peds = Array.from({ length: PEDIDOS }, (_, i): PedidoKpi => {
  const cliente = uno(clientes);
  const vendedor = uno(vendedores);
  const items = Array.from({ length: 1 + azar(7) }, () => {
    const { sku, nombre } = uno(catalogo);
    const unidades = 1 + azar(24);
    // 950 is the price of 1000 less the discount of 5 percent; 24 units make 22,800.
    return { sku, nombre, precio: 1000, unidades, descuento: 5, subtotal: 950 * unidades };
  });
  return {
    id: `pedido-${i}`,
    fecha: sumarDias(HOY, -azar(365)),
    estado: uno(estados),
    items,
    clienteId: cliente.codigo,
    clienteNombre: cliente.nombre,
    vendedorId: vendedor.id,
    vendedorNombre: vendedor.displayName,
    total: items.reduce((suma, { subtotal }) => suma + subtotal, 0),
  };
});
const visits = Array.from({ length: 5000 }, (_, i) => ({
  id: `visita-${i}`,
  fecha: sumarDias(HOY, -azar(365)),
  tipo: uno(["NO VENTA", "Mercaderista"]),
  usuario: uno(vendedores).username,
  clienteCodigo: uno(clientes).codigo,
  estado: "FINALIZADA",
}));

/**
 * The filtered and the global lists are the same arrays, so every card works on the full number of
 * records.
 */
const registros = {
  hoy: HOY,
  peds,
  globalPeds: peds,
  visits,
  globalVisits: visits,
  catalogo,
  clientes,
  zonasDistribucion: zonas,
  adminUsers: vendedores,
};
const mes = { startDate: "2026-12-01", endDate: "2026-12-31", kpiPeriod: "MONTH" };
/**
 * Orders go back as far as 364 days, to 2025-12-16, so the oldest ones fall before this window and
 * have to be left out by the cards.
 */
const ano = { startDate: "2026-01-01", endDate: HOY, kpiPeriod: "YEAR" };

const TARJETAS: readonly [clave: string, ventana: Partial<KpiMetricContext>][] = [
  ["ventas_totales", mes],
  ["meta_diaria", mes],
  ["ven_brecha_meta", mes],
  ["op_pedidos_total", mes],
  ["op_visitas_total", ano],
  ["op_tasa_efectividad", ano],
  ["fin_ticket_promedio", ano],
  ["ven_top_zona", ano],
  ["ven_top_ruta", ano],
  ["ven_top_vendedor", ano],
  ["ven_ranking_diario", mes],
  ["ven_mejor_cliente", ano],
  ["ven_comisiones", mes],
  ["ven_sueldo_proyectado", mes],
  ["ven_conteo_anulaciones", ano],
  ["cli_total_facturas", ano],
  ["cli_rentabilidad_historica", ano],
  ["des_pedidos_entregados", ano],
  ["des_entrega_perfecta", ano],
  ["des_valor_devoluciones", ano],
  ["prod_best_seller", ano],
  ["prod_pareto_count", ano],
  ["inv_salud_inventario", mes],
  ["chart_historico_ventas", ano],
  ["chart_vendedores_ranking", ano],
  ["chart_clientes_activos", ano],
  ["chart_segmentos", ano],
  ["chart_productos_top", ano],
  ["chart_historico_entregas", ano],
  ["chart_frecuencia_compra", ano],
];

/**
 * An error reported by the engine ends the program; otherwise a card that failed early would pass
 * as a quick one.
 */
const { calculateInSteps } = createKpiMetricEngine((clave, error) => {
  throw new Error(clave, { cause: error });
});

/** Milliseconds. */
export interface Apertura {
  /** The longest block of orders that was read before the first card. */
  bloque: number;
  /** Of each card its longest piece of work between two pauses, and all of it. */
  tareas: number[];
  tarjetas: number[];
  /**
   * The whole time of each card in the second round, in the same order as the first.
   */
  otraVez: number[];
}

/** As the application does, between two frames at a time. */
function leerPedidosEnBloques(): number {
  let mayor = 0;
  // 20,000 orders make forty blocks, of which only the slowest is reported.
  for (let desde = 0; desde < peds.length; desde += PEDIDOS_POR_BLOQUE) {
    const comienzo = performance.now();
    peds.slice(desde, desde + PEDIDOS_POR_BLOQUE).forEach(leerPedido);
    mayor = Math.max(mayor, performance.now() - comienzo);
  }
  return mayor;
}

async function abrirTarjeta(clave: string, ventana: Partial<KpiMetricContext>) {
  const comienzo = performance.now();
  let desde = comienzo;
  let tarea = 0;
  // Closes the piece of work that is running and starts the next. With pauses at 12 and 40 ms and
  // the end at 55, the pieces are 12, 28 and 15, so tarea is 28 and tarjeta 55.
  const terminarTarea = () => {
    tarea = Math.max(tarea, performance.now() - desde);
    desde = performance.now();
  };
  await calculateInSteps(clave, { ...registros, ...ventana }, async () => terminarTarea());
  // The last piece has no pause after it and is closed here; a card without any pause would
  // otherwise report 0.
  terminarTarea();
  return { tarea, tarjeta: performance.now() - comienzo };
}

async function abrirTablero() {
  const abiertas: Awaited<ReturnType<typeof abrirTarjeta>>[] = [];
  // One card after another: if they ran at once, the pieces of one would contain the work of
  // others.
  for (const [clave, ventana] of TARJETAS) abiertas.push(await abrirTarjeta(clave, ventana));
  return abiertas;
}

const bloque = leerPedidosEnBloques();
const primera = await abrirTablero();
const segunda = await abrirTablero();
const apertura: Apertura = {
  bloque,
  tareas: primera.map(({ tarea }) => tarea),
  tarjetas: primera.map(({ tarjeta }) => tarjeta),
  otraVez: segunda.map(({ tarjeta }) => tarjeta),
};
console.log(JSON.stringify(apertura));
