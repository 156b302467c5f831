import { manejadoresCatalogo } from "./catalogo";
import { manejadoresClientes } from "./clientes";
import { manejadoresComentarios } from "./comentarios";
import { manejadoresCompras } from "./compras";
import type { Manejadores } from "./contrato";
import { manejadoresEditor } from "./editorPedido";
import { manejadoresMaestros } from "./maestros";
import { manejadoresMapa } from "./mapa";
import { manejadoresPedidos } from "./pedidos";
import { manejadoresVisitas } from "./visitas";

/** Everything by which the modules change what they share. */
export const manejadores: Manejadores = {
  ...manejadoresClientes,
  ...manejadoresComentarios,
  ...manejadoresCatalogo,
  ...manejadoresVisitas,
  ...manejadoresCompras,
  ...manejadoresMaestros,
  ...manejadoresEditor,
  ...manejadoresPedidos,
  ...manejadoresMapa,
};
