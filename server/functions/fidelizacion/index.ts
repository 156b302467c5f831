/*
 * Gathers the loyalty functions into one read-only list, so that they can be handed on together.
 */
import type { NamedFunction } from "../function";
import { cancelarCanjeFidelizacion } from "./cancelarCanjeFidelizacion";
import { canjearRecompensaFidelizacion } from "./canjearRecompensaFidelizacion";
import { consultarCuponFidelizacion } from "./consultarCuponFidelizacion";
import { guardarProgramaFidelizacion } from "./guardarProgramaFidelizacion";
import { inscribirClienteFidelizacion } from "./inscribirClienteFidelizacion";
import { inscribirGrupoFidelizacion } from "./inscribirGrupoFidelizacion";
import { resolverDevolucionFidelizacion } from "./resolverDevolucionFidelizacion";

/**
 * NamedFunction hides what each payload holds, which lets functions with different requests stand
 * in one array. A new loyalty function has to be added here to be part of it.
 */
export const funcionesDeFidelizacion: readonly NamedFunction[] = [
  guardarProgramaFidelizacion,
  inscribirClienteFidelizacion,
  inscribirGrupoFidelizacion,
  canjearRecompensaFidelizacion,
  cancelarCanjeFidelizacion,
  consultarCuponFidelizacion,
  resolverDevolucionFidelizacion,
];
