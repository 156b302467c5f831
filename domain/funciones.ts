import type { FuncionesDeCargue } from "./cargue/funciones";
import type { FuncionesDeCartera } from "./cartera/funciones";
import type { FuncionesDeClientes } from "./clientes/funciones";
import type { FuncionesDeCompras } from "./compras/funciones";
import type { FuncionesDeEntregas } from "./entregas/funciones";
import type { FuncionesDeFidelizacion } from "./fidelizacion/funciones";
import type { FuncionesDeIdentidad } from "./identidad/funciones";
import type { FuncionesDeInventario } from "./inventario/funciones";
import type { FuncionesDePedidos } from "./pedidos/funciones";
import type { FuncionesDePuntoVenta } from "./punto-venta/funciones";
import type { FuncionesDeTesoreria } from "./tesoreria/funciones";
import type { FuncionesDeVisitas } from "./visitas/funciones";

/**
 * The named functions of the server: what each is sent and what it answers. All that moves money, stock, points,
 * credit or the state of an order goes through them. The call of the application and the definition on the server are
 * both typed by this table, so that neither side changes alone.
 */
export interface ServerFunctions
  extends FuncionesDePedidos,
    FuncionesDeEntregas,
    FuncionesDeInventario,
    FuncionesDeCompras,
    FuncionesDeTesoreria,
    FuncionesDeClientes,
    FuncionesDeVisitas,
    FuncionesDeIdentidad,
    FuncionesDeCartera,
    FuncionesDeFidelizacion,
    FuncionesDePuntoVenta,
    FuncionesDeCargue {}

/** Answers that hold records have them as stored: a time is whatever a record may hold there. */
export interface ServerFunction<Request, Answer> {
  request: Request;
  answer: Answer;
}

export type Nothing = Record<string, never>;
