import { useEffect } from "react";
import { ModuloAdministrativo } from "../../administracion";
import { NotificationsProvider } from "../../services";
import { Historia } from "../datos/Historia";
import { usuarioActual } from "../estado/derivados";
import { useRaiz } from "../estado/raiz";
import { seguirBorradorPedido } from "../manejadores/borradorPedido";

/** The office over its part of the shared data. */
export default function Administracion() {
  const currentUser = useRaiz(usuarioActual);
  useEffect(seguirBorradorPedido, []);
  return (
    <NotificationsProvider currentUser={currentUser}>
      <Historia>
        <ModuloAdministrativo />
      </Historia>
    </NotificationsProvider>
  );
}
