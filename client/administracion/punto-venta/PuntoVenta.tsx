import { useOficina } from "../../app/conexiones/propsAdministracion";
import { PuntoVentaView } from "../../punto-venta";

const useDatos = () =>
  useOficina(
    "catalogo",
    "porLlegar",
    "clientes",
    "listasDePrecios",
    "appSettings",
    "formasDePago",
    "numeraciones",
    "segmentos",
    "rutas",
    "canales",
    "adminUsers",
    "roles",
    "currentUser",
  );

/** The tills, as the office sets them up. Nothing is sold here, so no numbering moves and no client is made. */
export default function PuntoVenta() {
  const { adminUsers, currentUser, ...datos } = useDatos();
  return (
    <PuntoVentaView {...datos} modo="CONFIGURACION" usuarios={adminUsers} currentUserId={currentUser.id} />
  );
}
