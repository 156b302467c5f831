import { useEffect } from "react";
import { ModuloVendedor } from "../../vendedor";
import { Historia } from "../datos/Historia";
import { useRaiz } from "../estado/raiz";
import { seguirPantallaVendedor } from "../navegacion/pantallaGuardada";

/** The seller's module over its part of the shared data. */
export default function Vendedor() {
  const conSesion = useRaiz(({ sesion }) => sesion.sesion !== null);
  useEffect(seguirPantallaVendedor, []);
  return (
    conSesion && (
      <Historia>
        <ModuloVendedor />
      </Historia>
    )
  );
}
