import type { LoteVentas } from "../lote";
import type { Regla, Reglas } from "../tipos";
import { graficosDeAnalisis } from "./analisis";
import { graficosDeCalendario } from "./calendario";
import { graficosDeClientes } from "./clientes";
import { graficosComparativos } from "./comparativos";
import { graficosDeEntregas } from "./entregas";
import { graficosDeMeses } from "./meses";
import { graficosDeProductos } from "./productos";
import { graficosDeVendedores } from "./vendedores";

const graficos: Reglas<LoteVentas> = {
  ...graficosDeCalendario,
  ...graficosDeVendedores,
  ...graficosComparativos,
  ...graficosDeEntregas,
  ...graficosDeMeses,
  ...graficosDeClientes,
  ...graficosDeProductos,
};

/** How a chart of sales is computed; some have another form for those who explore them. */
export function reglaDeGrafico(
  clave: string,
  chartAnalysis: boolean | undefined,
): Regla<LoteVentas> | undefined {
  return (chartAnalysis ? graficosDeAnalisis[clave] : undefined) ?? graficos[clave];
}
