import { useEffect } from "react";
import { useShallow } from "zustand/react/shallow";
import { ModuloAdministrativo } from "../../administracion";
import { NotificationsProvider } from "../../services";
import { Historia } from "../datos/Historia";
import { usuarioActual } from "../estado/derivados";
import { useRaiz } from "../estado/raiz";
import { seguirBorradorPedido } from "../manejadores/borradorPedido";
import { propsAdministracion } from "./propsAdministracion";

/** The office with its part of the shared data. */
export default function Administracion() {
  const props = useRaiz(useShallow(propsAdministracion));
  const currentUser = useRaiz(usuarioActual);
  useEffect(seguirBorradorPedido, []);
  return (
    <NotificationsProvider currentUser={currentUser}>
      <Historia>
        <ModuloAdministrativo {...props} />
      </Historia>
    </NotificationsProvider>
  );
}
