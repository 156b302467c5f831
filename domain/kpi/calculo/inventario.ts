import { aNumero, promedioDe } from "../../numero";
import { precioBase } from "../../pedidos/precios";
import { esRegistro } from "../../registro";
import { primerPresente, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { countBusinessDays } from "../calendario/diasHabiles";
import { GLOBAL_START, toDateKey } from "../calendario/periodos";
import type { KpiMetricContext, PedidoKpi, ProductoKpi } from "../contexto";
import { isDispatchedOrder } from "../lectura/entregas";
import { costoDeProducto, lineasDe, productosPorSku } from "../lectura/lineas";
import { sumarCajas } from "./entregas";
import { type LoteOperaciones, pedidosActivos } from "./lote";
import { NADIE, type Reglas } from "./tipos";

/** What lies in stock, for how long it lasts, and what the warehouse gets done. */
export const reglasInventario = {
  inv_valor_total: ({ contexto }) =>
    (contexto.catalogo ?? NADIE).reduce(
      (suma, producto) => suma + Math.max(0, existencias(producto)) * precioMedio(producto),
      0,
    ),
  inv_low_stock: ({ contexto }) =>
    (contexto.catalogo ?? NADIE).filter((producto) => existencias(producto) < (minimo(producto) || 5)).length,
  inv_stock_critico: ({ contexto }) =>
    activos(contexto).filter((producto) => existencias(producto) <= (minimo(producto) || 5)).length,
  inv_salud_inventario: ({ contexto }) => {
    const productos = activos(contexto);
    const sanos = productos.filter((producto) => existencias(producto) >= (minimo(producto) || 1));
    return productos.length === 0 ? 0 : (sanos.length / productos.length) * 100;
  },
  wh_rotacion_inv: diasDeInventario,
  log_dias_inventario: diasDeInventario,
  log_pedidos_preparados: ({ pedidos }) => pedidos.filter(isDispatchedOrder).length,
  log_total_bultos: ({ pedidos, contexto }) => sumarCajas(pedidos, contexto.catalogo ?? NADIE),
  log_productividad_hora: (lote) =>
    sumarCajas(lote.pedidos, lote.contexto.catalogo ?? NADIE) / (diasTrabajados(lote) * HORAS_POR_DIA),
} satisfies Reglas<LoteOperaciones>;

const HORAS_POR_DIA = 8;

/** The working days of the window until today: those that are still to come have sold nothing yet. */
function diasTrabajados({ contexto, pedidos, start, end }: LoteOperaciones): number {
  const { hoy } = contexto;
  const primero = start === GLOBAL_START ? primerDia(pedidos) : start;
  return countBusinessDays(primero, end < hoy ? end : hoy, contexto) || 1;
}

function primerDia(pedidos: readonly PedidoKpi[]): Dia {
  const dias = pedidos.map(({ fecha }) => toDateKey(fecha)).filter((dia) => dia !== "");
  return dias.sort()[0] ?? "";
}

function existencias({ stock_disponible: stock }: ProductoKpi): number {
  return aNumero(stock);
}

function minimo({ min_pedido: minimoPedido }: ProductoKpi): number {
  return aNumero(minimoPedido);
}

function activos({ catalogo = NADIE }: KpiMetricContext): ProductoKpi[] {
  return catalogo.filter(({ activo }) => activo);
}

function precioMedio({ precios }: ProductoKpi): number {
  const positivos = Object.values(precios ?? {})
    .map((precio) => aNumero(esRegistro(precio) ? primerPresente(precio, ["precio_base", "precio"]) : precio))
    .filter((precio) => precio > 0);
  return promedioDe(positivos);
}

/** Where nobody has entered what goods cost, they cost this part of their price. */
const COSTO_POR_PRECIO = 0.7;

/** For how many working days the stock lasts if the company goes on selling as in the window. */
function diasDeInventario(lote: LoteOperaciones): number {
  const { contexto } = lote;
  const catalogo = contexto.catalogo ?? NADIE;
  const porSku = productosPorSku(catalogo);
  const valor = catalogo.reduce((suma, producto) => {
    // Older products have one list of this name. Others are called as the company likes.
    const precio = precioBase(producto.precios?.lista1) || precioMedio(producto);
    return suma + (costoDeProducto(producto) || COSTO_POR_PRECIO * precio) * existencias(producto);
  }, 0);
  let vendido = 0;
  for (const linea of pedidosActivos(lote).flatMap(lineasDe)) {
    const unidades = aNumero(primerPresente(linea, ["qty"])) || aNumero(primerPresente(linea, ["unidades"]));
    const costo = costoDeProducto(porSku.get(primerTexto(linea, ["sku"])));
    vendido += (costo || COSTO_POR_PRECIO * aNumero(primerPresente(linea, ["precio"]))) * unidades;
  }
  const porDia = vendido / diasTrabajados(lote);
  return porDia > 0 ? valor / porDia : 0;
}
