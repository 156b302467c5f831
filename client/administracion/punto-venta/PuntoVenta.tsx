import type { PropsAdministracion } from "../../app/modulos";
import { PuntoVentaView } from "../../punto-venta";

type Props = Pick<
  PropsAdministracion,
  | "catalogo"
  | "clientes"
  | "listasDePrecios"
  | "appSettings"
  | "formasDePago"
  | "numeraciones"
  | "segmentos"
  | "rutas"
  | "canales"
  | "adminUsers"
  | "roles"
  | "currentUser"
>;

/** The tills, as the office sets them up. Nothing is sold here, so no numbering moves and no client is made. */
export default function PuntoVenta({ adminUsers, currentUser, ...datos }: Props) {
  return (
    <PuntoVentaView {...datos} modo="CONFIGURACION" usuarios={adminUsers} currentUserId={currentUser.id} />
  );
}
