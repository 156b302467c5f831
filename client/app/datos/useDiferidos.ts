import { useShallow } from "zustand/react/shallow";
import { useRaiz } from "../estado/raiz";
import { categoriaRol } from "../estado/sesion";
import { useModulosDiferidos } from "./necesidades";

/** What the open view needs of the data that loads late, and what of it this role may see. */
export function useDiferidos() {
  const sesion = useRaiz(
    useShallow((actual) => ({
      habilitada: actual.sesion.rolListo,
      identidadSesion: actual.sesion.sesion?.user,
      rolAsignado: actual.sesion.rolAsignado,
      categoriaRol: categoriaRol(actual) ?? "",
      vistaAdministrativa: actual.vistas.vistaAdministrativa,
      pantallaVendedor: actual.vistas.pantallaVendedor,
    })),
  );
  const enReposo = useRaiz(({ carga }) => carga.interfazLista && carga.heavyDataEnabled);
  return { ...useModulosDiferidos(sesion), enReposo };
}
