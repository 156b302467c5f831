import type { CrearCapitulo } from "../capitulo";
import { ajustes } from "./ajustes";
import { catalogo } from "./catalogo";
import { clientes } from "./clientes";
import { compras } from "./compras";
import { encargos } from "./encargos";
import { entregas } from "./entregas";
import { pedidos } from "./pedidos";
import { personas } from "./personas";
import { rutasDeHoy } from "./rutasDeHoy";

/** Each builds on those before it. */
export const CAPITULOS: readonly CrearCapitulo[] = [
  ajustes,
  personas,
  catalogo,
  clientes,
  compras,
  pedidos,
  encargos,
  entregas,
  rutasDeHoy,
];
