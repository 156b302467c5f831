export { PuntoVentaView } from "./PuntoVentaView";
