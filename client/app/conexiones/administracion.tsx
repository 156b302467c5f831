import { useEffect } from "react";
import { ModuloAdministrativo } from "../../administracion";
import { Historia } from "../datos/Historia";
import { seguirBorradorPedido } from "../manejadores/borradorPedido";

/** The office over its part of the shared data. */
export default function Administracion() {
  useEffect(seguirBorradorPedido, []);
  return (
    <Historia>
      <ModuloAdministrativo />
    </Historia>
  );
}
