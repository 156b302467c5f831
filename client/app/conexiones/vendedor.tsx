import { useEffect } from "react";
import { useShallow } from "zustand/react/shallow";
import { ModuloVendedor } from "../../vendedor";
import { Historia } from "../datos/Historia";
import { useRaiz } from "../estado/raiz";
import { identidadVisible } from "../marco/identidadVisible";
import { seguirPantallaVendedor } from "../navegacion/pantallaGuardada";
import { alSalir, propsVendedor } from "./propsVendedor";

/** The seller's module with its part of the shared data. */
export default function Vendedor() {
  const props = useRaiz(useShallow(propsVendedor));
  const identidad = useRaiz(useShallow(identidadVisible));
  const session = useRaiz(({ sesion }) => sesion.sesion);
  useEffect(seguirPantallaVendedor, []);
  if (!session) return null;
  return (
    <Historia>
      <ModuloVendedor {...props} session={session} dashboardIdentity={{ ...identidad, onLogout: alSalir }} />
    </Historia>
  );
}
