import type { LoteVentas } from "../lote";
import type { Reglas } from "../tipos";
import { graficosDeCalendario } from "./calendario";
import { graficosDeClientes } from "./clientes";
import { graficosComparativos } from "./comparativos";
import { graficosDeEntregas } from "./entregas";
import { graficosDeMeses } from "./meses";
import { graficosDeProductos } from "./productos";
import { graficosDeVendedores } from "./vendedores";

export { graficosDeAnalisis } from "./analisis";

/** Charts of sales, clients and deliveries. */
export const graficos = {
  ...graficosDeCalendario,
  ...graficosDeVendedores,
  ...graficosComparativos,
  ...graficosDeEntregas,
  ...graficosDeMeses,
  ...graficosDeClientes,
  ...graficosDeProductos,
} satisfies Reglas<LoteVentas>;
