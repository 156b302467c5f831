import type { ComponentType } from "react";
import { type RoleCategory, roleFromName } from "#domain/permisos/categoriaRol";
import type { OperationalEntry } from "../../auth";
import { lazyView } from "../../shell/lazyView";

/** A module as the root shows it: with its part of the shared data, loaded when it is first needed. */
interface Modulo {
  Vista: ComponentType;
  cargar: () => Promise<unknown>;
}

function modulo(importar: () => Promise<{ default: ComponentType }>): Modulo {
  const Vista = lazyView(importar);
  return { Vista, cargar: Vista.preload };
}

/** What every module works with. */
export const DatosDeSesion = lazyView(() => import("../datos"));

/** For who has worked at something else on this device. */
export const DeAntes: ComponentType<{ vendiendo: boolean }> = import.meta.env.VITE_TARGET_ROLE
  ? () => null
  : lazyView(() => import("../conexiones/deAntes"));

/** Nobody else can sign in to a build for one role, so this is never seen there. */
const DESACTIVADO: Modulo = { Vista: () => null, cargar: async () => undefined };

/*
 * A build for one role in the field holds no code of the others. The comparisons with its target are settled while it
 * is built, so each must stand here as it is, with its `import` behind it.
 */
const MODULOS: Readonly<Record<RoleCategory | OperationalEntry, Modulo>> = {
  admin: import.meta.env.VITE_TARGET_ROLE
    ? DESACTIVADO
    : modulo(() => import("../conexiones/administracion")),
  vendedor:
    import.meta.env.VITE_TARGET_ROLE && import.meta.env.VITE_TARGET_ROLE !== "vendedor"
      ? DESACTIVADO
      : modulo(() => import("../conexiones/vendedor")),
  mercaderista:
    import.meta.env.VITE_TARGET_ROLE && import.meta.env.VITE_TARGET_ROLE !== "mercaderista"
      ? DESACTIVADO
      : modulo(() => import("../conexiones/administracion")),
  entregador:
    import.meta.env.VITE_TARGET_ROLE && import.meta.env.VITE_TARGET_ROLE !== "entregador"
      ? DESACTIVADO
      : modulo(() => import("../conexiones/entregador")),
  supervisor:
    import.meta.env.VITE_TARGET_ROLE && import.meta.env.VITE_TARGET_ROLE !== "supervisor"
      ? DESACTIVADO
      : modulo(() => import("../conexiones/administracion")),
  POS: import.meta.env.VITE_TARGET_ROLE ? DESACTIVADO : modulo(() => import("../conexiones/puntoVenta")),
  CARTERA: import.meta.env.VITE_TARGET_ROLE ? DESACTIVADO : modulo(() => import("../conexiones/cartera")),
};

/** Who came in for one module of the office gets that one, whatever his role. */
export function vistaDeModulo(categoria: RoleCategory, entrada: OperationalEntry | null): ComponentType {
  return MODULOS[entrada ?? categoria].Vista;
}

/** `rol`: a role's category, id or name, or a tile of the login screen. */
export async function precargarModulo(rol: string, entrada?: OperationalEntry): Promise<void> {
  await Promise.all([DatosDeSesion.preload(), MODULOS[entrada ?? roleFromName(rol)].cargar()]);
}
