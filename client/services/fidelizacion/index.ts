export { suscribirCambiosFidelizacion } from "./copias";
export * from "./fidelizacionApi";
export {
  borrarProgramasConfirmados,
  guardarProgramasConfirmados,
  leerProgramasConfirmados,
} from "./programasConfirmados";
