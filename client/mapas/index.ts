/** The one map of the application: where a client is, moving him, the way there, and a route of many. */
export { geocodificarDireccion, prepararGeocodificador } from "./geocodificar";
export { type ClienteEnMapa, default as MapModal, type MapModalProps } from "./MapModal";
export { abrirRutaEnMapas, enlaceDeMapa } from "./servicio";
