/*
 * Runs useRutaDiariaVendedor in one provider and shares its result through a context, so that the
 * screens below read one route instead of each subscribing to the feeds.
 */
import { createContext, type ReactNode, useContext } from "react";
import { type RutaDiariaVendedor, useRutaDiariaVendedor } from "./useRutaDiariaVendedor";

/** The seller's day, worked out once for all his screens; null outside his module. */
const ContextoRutaVendedor = createContext<RutaDiariaVendedor | null>(null);

type Solicitud = Parameters<typeof useRutaDiariaVendedor>[0];

export function ProveedorRutaVendedor({ children, ...solicitud }: Solicitud & { children: ReactNode }) {
  return <ContextoRutaVendedor value={useRutaDiariaVendedor(solicitud)}>{children}</ContextoRutaVendedor>;
}

export function useRutaVendedor(): RutaDiariaVendedor {
  const ruta = useContext(ContextoRutaVendedor);
  // The context's null default arrives here when no provider stands above the caller.
  if (!ruta) throw new Error("A seller's route is known inside his module.");
  return ruta;
}
