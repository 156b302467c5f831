/** The seller's own module. */
export { ModuloVendedor } from "./ModuloVendedor";
export { ProveedorRutaVendedor } from "./ruta/ProveedorRutaVendedor";
