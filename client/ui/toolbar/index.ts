/** The toolbar kit, without what is large: the date menus are imported from their own file. */
export { iconArrowDown, iconArrowUp, iconBrushCleaning, iconChevronDown, iconX } from "../icons/iconSet";
export { BarraControles, type BarraControlesProps } from "./BarraControles";
export {
  BotonAccion,
  BotonAccionFlecha,
  type BotonAccionProps,
  BotonIcono,
  type BotonIconoProps,
} from "./buttons";
export { Buscador, type BuscadorProps, CampoBusqueda, type CampoBusquedaProps } from "./CampoBusqueda";
export { Casilla, type CasillaProps, type OpcionMenu, SelectorMenu, type SelectorMenuProps } from "./fields";
export { scrollIntoMenuView, useHorizontalOverflow } from "./horizontalOverflow";
export { MarcoDesplazamiento, type MarcoDesplazamientoProps } from "./MarcoDesplazamiento";
export { MenuTexto, type MenuTextoProps, type OpcionMenuTexto } from "./MenuTexto";
export { MenuVistaContext } from "./MenuVistaContext";
export { default as menuVistaStyles } from "./menuVistaStyles.module.css";
export { ResumenCabecera, type ResumenCabeceraProps } from "./ResumenCabecera";
export { TONOS, type Tono } from "./tones";
