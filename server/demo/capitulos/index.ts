import type { CrearCapitulo } from "../capitulo";
import { ajustes } from "./ajustes";
import { catalogo } from "./catalogo";
import { clientes } from "./clientes";
import { compras } from "./compras";
import { entregas } from "./entregas";
import { pedidos } from "./pedidos";
import { personas } from "./personas";

/** Each builds on those before it. */
export const CAPITULOS: readonly CrearCapitulo[] = [
  ajustes,
  personas,
  catalogo,
  clientes,
  compras,
  pedidos,
  entregas,
];
