import type { propsAdministracion } from "./conexiones/propsAdministracion";
import type { propsOficina } from "./conexiones/propsOficina";
import type { propsVendedor } from "./conexiones/propsVendedor";
import type { RoleModuleProps } from "./propiedades";

/**
 * What the root gives each module: exactly what the function builds that connects it. The modules that are opened for one
 * work alone name what they take.
 */
export type PropsOficina = ReturnType<typeof propsOficina>;
/** The office also changes everything that is shared. */
export type PropsAdministracion = ReturnType<typeof propsAdministracion>;
export type PropsVendedor = ReturnType<typeof propsVendedor>;

export type PropsPuntoVenta = Pick<
  RoleModuleProps,
  | "catalogo"
  | "porLlegar"
  | "clientes"
  | "listasDePrecios"
  | "appSettings"
  | "formasDePago"
  | "numeraciones"
  | "modo"
  | "segmentos"
  | "rutas"
  | "canales"
  | "usuarios"
  | "currentUserId"
> &
  // A cashier reads nobody's rights, and the office sells nothing.
  Partial<Pick<RoleModuleProps, "roles" | "onNumeracionesActualizadas" | "onSaveCliente">>;

export type PropsCartera = Pick<RoleModuleProps, "clientes" | "adminUsers" | "porLlegar">;

export type PropsEntregador = Pick<
  RoleModuleProps,
  | "session"
  | "clientes"
  | "onLogout"
  | "formasDePago"
  | "segmentos"
  | "rutas"
  | "listasDePrecios"
  | "canales"
  | "adminUsers"
>;
