import type { Coleccion } from "#domain/colecciones";
import type { WriteGuard } from "../change";
import { actividades } from "./actividades";
import { authUsers } from "./authUsers";
import { clientes } from "./clientes";
import { comentarios } from "./comentarios";
import { configuracion } from "./configuracion";
import { gastos } from "./gastos";
import { indicadores } from "./indicadores";
import { cambiosInventario } from "./inventario";
import { manifiestos } from "./manifiestos";
import { notificaciones } from "./notificaciones";
import { ofertas } from "./ofertas";
import { productos } from "./productos";
import { rastreo } from "./rastreo";
import { roles } from "./roles";
import { maestroLibre, zonas } from "./rutas";
import { usuarios } from "./usuarios";
import { usuariosSecretos } from "./usuariosSecretos";
import { visitas } from "./visitas";

/** Who may write what without a server function. A collection that is not listed is written by no client. */
const WRITE_GUARDS: { readonly [C in Coleccion]?: WriteGuard } = {
  auth_users: authUsers,
  usuarios,
  usuarios_secretos: usuariosSecretos,
  roles,
  clientes,
  productos,
  historial_cambios_inventario: cambiosInventario,
  gastos_generales: gastos,
  clientes_visitas: visitas,
  crm_actividades: actividades,
  clientes_comentarios: comentarios,
  crm_notificaciones: notificaciones,
  manifiestos_entrega: manifiestos,
  registros_rastreo: rastreo,
  ofertas,
  configuracion,
  rutas_optimizadas: maestroLibre("ajustes:editar_maestros"),
  rutas_optimizadas_resumen: maestroLibre("ajustes:editar_maestros"),
  rutas: maestroLibre("ajustes:editar_maestros"),
  zonas_distribucion: zonas,
  registros_auditorias: maestroLibre("supervision:gestionar"),
  sys_kpi_definitions: indicadores,
};

/** By collection. */
export const GUARD_OF: ReadonlyMap<string, WriteGuard> = new Map(Object.entries(WRITE_GUARDS));
