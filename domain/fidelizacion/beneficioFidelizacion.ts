/** The rules of the loyalty programmes that screens show and the server decides by, behind one door. */
export { clienteParticipaEnPrograma } from "./audiencia";
export { normalizarExtensionPrograma } from "./extension";
export { calcularPuntosCompra } from "./puntos";
export {
  calcularDescuentoRecompensa,
  desglosarEntregaConRecompensa,
  type EntregaConRecompensa,
} from "./recompensa";
