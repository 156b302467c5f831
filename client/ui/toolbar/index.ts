/** The toolbar kit, without what is large: the date menus are imported from their own file. */
export { iconBrushCleaning, iconChevronDown, iconX } from "../icons/iconSet";
export { BarraControles } from "./BarraControles";
export {
  BotonAccion,
  BotonAccionFlecha,
  BotonIcono,
} from "./buttons";
export { Buscador, CampoBusqueda } from "./CampoBusqueda";
export { Casilla, type OpcionMenu, SelectorMenu } from "./fields";
export { scrollIntoMenuView } from "./horizontalOverflow";
export { MarcoDesplazamiento } from "./MarcoDesplazamiento";
export { MenuTexto } from "./MenuTexto";
export { MenuVistaContext } from "./MenuVistaContext";
export { default as menuVistaStyles } from "./menuVistaStyles.module.css";
export { ResumenCabecera } from "./ResumenCabecera";
export { TONOS, type Tono } from "./tones";
