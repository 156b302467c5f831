/*
 * Gives the office's screens one shared context value, joined from the purchase invoices it is
 * handed and the catalogues it loads itself. The catalogues are loaded only for an administrative
 * session, in a view that needs them and with that view's permission.
 */
import { createContext, type ReactNode, useMemo } from "react";
import { usePermissions } from "../../auth";
import type { useFacturasCompraLocales } from "../../data";
import { type CatalogosAdministracion, useCatalogosAdministracion } from "./useCatalogosAdministracion";

type FacturasCompra = ReturnType<typeof useFacturasCompraLocales>;

export type DatosAdministracion = CatalogosAdministracion & FacturasCompra;

/** What several screens of the office share; null outside of it. */
export const ContextoDatosAdministracion = createContext<DatosAdministracion | null>(null);

/** The views that need the catalogues, each with its permission. */
const VISTAS: Readonly<Record<string, string>> = {
  PRODUCTOS: "productos:ver",
  AJUSTES: "ajustes:ver",
  OFERTAS: "ofertas:ver",
};

export function ProveedorDatosAdministracion({
  esSesionAdministrativa,
  vista,
  claveSesion,
  datosFacturasCompra,
  children,
}: {
  esSesionAdministrativa: boolean;
  vista: string;
  claveSesion: string;
  datosFacturasCompra: FacturasCompra;
  children: ReactNode;
}) {
  const { ready, has } = usePermissions();
  // A view that isn't listed has no permission here, which leaves the loading off.
  const permiso = VISTAS[vista];
  const habilitado = esSesionAdministrativa && ready && permiso !== undefined && has(permiso);
  const catalogos = useCatalogosAdministracion({ habilitado, claveSesion, vista });
  // On a shared name the catalogues win, being spread last. The memo keeps the same object until
  // either part changes, which spares the consumers a render.
  const value = useMemo(() => ({ ...datosFacturasCompra, ...catalogos }), [datosFacturasCompra, catalogos]);
  return <ContextoDatosAdministracion value={value}>{children}</ContextoDatosAdministracion>;
}
