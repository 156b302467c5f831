import { type ReactNode, useLayoutEffect, useState } from "react";
import { useTodayKey } from "../../data";
import { restoreTodayKpiCards } from "../../kpi/local/tarjetasDelDia";
import { ModuloVendedor, ProveedorRutaVendedor } from "../../vendedor";
import { Historia } from "../datos/Historia";
import { raiz, useRaiz } from "../estado/raiz";
import { usuarioActual } from "../estado/usuarioActual";
import { seguirPantallaVendedor } from "../navegacion/pantallaGuardada";
import { propsVendedor } from "./propsVendedor";

/** The seller's module over its part of the shared data. */
export default function Vendedor() {
  const conSesion = useRaiz(({ sesion }) => sesion.sesion !== null);
  // Nothing is drawn before it is known where he left off: he would see his first screen, and then another.
  const [seSabeDonde, setSeSabeDonde] = useState(false);
  useLayoutEffect(() => {
    const dejar = seguirPantallaVendedor();
    setSeSabeDonde(true);
    return dejar;
  }, []);
  useState(adelantarTarjetas);
  return (
    conSesion &&
    seSabeDonde && (
      <Historia>
        <RutaDelDia>
          <ModuloVendedor />
        </RutaDelDia>
      </Historia>
    )
  );
}

/** What his cards showed last comes from the device while the screen is still being drawn. */
function adelantarTarjetas(): void {
  const { localFirstCardScopeHash } = propsVendedor(raiz());
  if (!localFirstCardScopeHash) return;
  restoreTodayKpiCards(localFirstCardScopeHash).catch((error: unknown) =>
    console.warn("[KPI] No fue posible recuperar las tarjetas locales:", error),
  );
}

/** Worked out once for all of his screens. */
function RutaDelDia({ children }: { children: ReactNode }) {
  const { id, displayName } = useRaiz(usuarioActual);
  const usuarios = useRaiz(({ personas }) => personas.usuarios);
  const cargandoUsuarios = useRaiz(({ personas }) => personas.cargandoUsuarios);
  const clientes = useRaiz(({ bases }) => bases.clientes);
  const fecha = useTodayKey();
  return (
    <ProveedorRutaVendedor
      habilitado
      usuarioId={id}
      nombreSesion={displayName}
      fecha={fecha}
      usuarios={usuarios}
      cargandoUsuarios={cargandoUsuarios}
      clientes={clientes}
    >
      {children}
    </ProveedorRutaVendedor>
  );
}
