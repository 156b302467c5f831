/** The rules of the loyalty programmes that screens show and the server decides by, behind one door. */
export { clienteParticipaEnPrograma } from "./audiencia";
export { normalizarExtensionPrograma } from "./extension";
export { calcularLotesPuntos } from "./lotes";
export { type CompraFidelizacion, calcularPuntosCompra, type ResultadoPuntos } from "./puntos";
export {
  calcularDescuentoRecompensa,
  calcularNetoEntregaConRecompensa,
  desglosarEntregaConRecompensa,
  type EntregaConRecompensa,
  valoresElegiblesRecompensa,
} from "./recompensa";
