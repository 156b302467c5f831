/** The seller's own module. */
export { ModuloVendedor } from "./ModuloVendedor";
export { ProveedorRutaVendedor } from "./ruta/ProveedorRutaVendedor";
export { useHoy } from "./ruta/useHoy";
