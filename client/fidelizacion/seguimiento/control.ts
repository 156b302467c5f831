/*
 * Defines what the control panel hands to its sections, and the hook with which a section reads
 * its rows page by page. The hook makes the reading's key from session, programme and section,
 * takes the summary out of the answer for the panel, and returns the rest as the page.
 */
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import type { FilasControl, ResumenControl, SeccionControl } from "#domain/fidelizacion/consultas";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { sessionScope } from "../../services";
import { consultarControlPrograma } from "../../services/fidelizacion";
import { type LecturaPaginada, useLecturaPaginada } from "../../ui/useLecturaPaginada";

/** What the sections of a programme's control work with. */
export interface Control {
  programa: ProgramaFidelizacion;
  clientes: readonly ClienteConId[];
  canManage: boolean;
  canRedeem: boolean;
  /** Something is being changed. */
  ocupado: boolean;
  escribir: (tarea: () => Promise<void>) => Promise<void>;
  /** Counts what has changed: the section reads anew. */
  cambios: number;
  onResumen: (resumen: ResumenControl) => void;
}

export function useSeccionDeControl<Seccion extends SeccionControl>(
  { programa, cambios, onResumen }: Control,
  seccion: Seccion,
): LecturaPaginada<FilasControl[Seccion]> {
  return useLecturaPaginada({
    key: [sessionScope(), programa.id, seccion].join(":"),
    revision: cambios,
    async ask(cursor, signal) {
      const { resumen, ...pagina } = await consultarControlPrograma(programa.id, seccion, cursor);
      // An answer may come without a summary, which leaves the panel's as it was. An aborted
      // reading must not replace it with late figures.
      if (resumen && !signal.aborted) onResumen(resumen);
      return pagina;
    },
    idDe: ({ id }) => id,
  });
}
