/** Places and the ways there. The map itself is `MapModal`, which loads when it is first opened. */
export { geocodificarDireccion, prepararGeocodificador } from "./geocodificar";
export { abrirRutaEnMapas, enlaceDeMapa } from "./servicio";
