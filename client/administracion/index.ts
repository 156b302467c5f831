/** The office's own module. */
export { default as ModuloAdministrativo } from "./ModuloAdministrativo";
