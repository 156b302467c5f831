import type { WriteGuard } from "../change";
import { authUsers } from "./authUsers";
import { gastos } from "./gastos";
import { manifiestos } from "./manifiestos";
import { notificaciones } from "./notificaciones";
import { ofertas } from "./ofertas";
import { rastreo } from "./rastreo";
import { roles } from "./roles";
import { maestroLibre, zonas } from "./rutas";
import { usuarios } from "./usuarios";
import { usuariosSecretos } from "./usuariosSecretos";

/** Who may write what without a server function. A collection that is not listed is written by no client. */
export const WRITE_GUARDS: Readonly<Record<string, WriteGuard>> = {
  auth_users: authUsers,
  usuarios,
  usuarios_secretos: usuariosSecretos,
  roles,
  gastos_generales: gastos,
  crm_notificaciones: notificaciones,
  manifiestos_entrega: manifiestos,
  registros_rastreo: rastreo,
  ofertas,
  rutas_optimizadas: maestroLibre("ajustes:editar_maestros"),
  rutas_optimizadas_resumen: maestroLibre("ajustes:editar_maestros"),
  rutas: maestroLibre("ajustes:editar_maestros"),
  zonas_distribucion: zonas,
  registros_auditorias: maestroLibre("supervision:gestionar"),
};
