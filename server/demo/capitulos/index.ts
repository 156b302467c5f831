import type { CrearCapitulo } from "../capitulo";
import { ajustes } from "./ajustes";
import { bodegas } from "./bodegas";
import { catalogo } from "./catalogo";
import { clientes } from "./clientes";
import { compras } from "./compras";
import { crm } from "./crm";
import { encargos } from "./encargos";
import { entregas } from "./entregas";
import { gastos } from "./gastos";
import { pedidos } from "./pedidos";
import { personas } from "./personas";
import { rutasDeHoy } from "./rutasDeHoy";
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
  encargos,
  entregas,
  rutasDeHoy,
  gastos,
  visitas,
  crm,
];
