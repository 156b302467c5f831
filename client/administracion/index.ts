/** The office's own module. */
export { ModuloAdministrativo } from "./ModuloAdministrativo";
