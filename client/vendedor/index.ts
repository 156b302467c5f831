/** The seller's own module. */
export { ModuloVendedor } from "./ModuloVendedor";
