import { type ReactNode, useEffect } from "react";
import { ModuloVendedor, ProveedorRutaVendedor, useHoy } from "../../vendedor";
import { Historia } from "../datos/Historia";
import { usuarioActual } from "../estado/derivados";
import { useRaiz } from "../estado/raiz";
import { seguirPantallaVendedor } from "../navegacion/pantallaGuardada";

/** The seller's module over its part of the shared data. */
export default function Vendedor() {
  const conSesion = useRaiz(({ sesion }) => sesion.sesion !== null);
  useEffect(seguirPantallaVendedor, []);
  return (
    conSesion && (
      <Historia>
        <RutaDelDia>
          <ModuloVendedor />
        </RutaDelDia>
      </Historia>
    )
  );
}

/** Worked out once for all of his screens. */
function RutaDelDia({ children }: { children: ReactNode }) {
  const { id, displayName } = useRaiz(usuarioActual);
  const usuarios = useRaiz(({ personas }) => personas.usuarios);
  const cargandoUsuarios = useRaiz(({ personas }) => personas.cargandoUsuarios);
  const clientes = useRaiz(({ bases }) => bases.clientes);
  const fecha = useHoy();
  return (
    <ProveedorRutaVendedor
      habilitado
      usuarioId={id}
      nombreSesion={displayName}
      {...{ fecha, usuarios, cargandoUsuarios, clientes }}
    >
      {children}
    </ProveedorRutaVendedor>
  );
}
