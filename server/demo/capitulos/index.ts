import type { CrearCapitulo } from "../capitulo";
import { ajustes } from "./ajustes";
import { bodegas } from "./bodegas";
import { cartera } from "./cartera";
import { catalogo } from "./catalogo";
import { cierre } from "./cierre";
import { clientes } from "./clientes";
import { comercial } from "./comercial";
import { compras } from "./compras";
import { crm } from "./crm";
import { encargos } from "./encargos";
import { entregas } from "./entregas";
import { fidelizacion } from "./fidelizacion";
import { gastos } from "./gastos";
import { indicadores } from "./indicadores";
import { mostrador } from "./mostrador";
import { pedidos } from "./pedidos";
import { personas } from "./personas";
import { promedios } from "./promedios";
import { rutasComerciales } from "./rutasComerciales";
import { rutasDeHoy } from "./rutasDeHoy";
import { supervision } from "./supervision";
import { visitas } from "./visitas";

/** Each builds on those before it. */
export const CAPITULOS: readonly CrearCapitulo[] = [
  ajustes,
  personas,
  catalogo,
  clientes,
  compras,
  bodegas,
  pedidos,
  fidelizacion,
  encargos,
  entregas,
  cartera,
  mostrador,
  rutasDeHoy,
  gastos,
  visitas,
  crm,
  promedios,
  comercial,
  rutasComerciales,
  supervision,
  indicadores,
  cierre,
];
