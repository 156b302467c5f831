import type { ComponentProps } from "react";
import { mensajeErrorOperacion } from "../../services/cartera/errores";
import { invalidarCacheCartera } from "../../services/cartera/preparar";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { showSuccess, showWarning } from "../../ui/notifier";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useMesa } from "../mesa";
import { Formulario } from "../piezas/Formulario";

type Props = Omit<ComponentProps<typeof Formulario>, "ocupado" | "alCancelar" | "alEnviar"> & {
  titulo: string;
  /** What was typed and would be lost; false for nothing. */
  sinGuardar: object | false;
  alCerrar: () => void;
  alEnviar: (guardar: Guardar) => void;
};

/** Saves and closes. What is wrong is told, and the form stays as it is. */
export type Guardar = (hacer: () => Promise<unknown>, exito: string) => void;

/** A form of the collections, beside the list that it belongs to. */
export function FormularioLateral({ titulo, sinGuardar, alCerrar, alEnviar, ...formulario }: Props) {
  const { ocupado, ejecutar } = useMesa();
  const leaveForm = useUnsavedWork(sinGuardar);
  const guardar: Guardar = (hacer, exito) =>
    ejecutar({
      hacer,
      alLograr: () => {
        alCerrar();
        invalidarCacheCartera();
        showSuccess(exito);
      },
      alFallar: (error) => showWarning(mensajeErrorOperacion(error)),
    });
  return (
    <SidePanelDialog title={titulo} onClose={() => !ocupado && alCerrar()}>
      <div className="pareto-side-content">
        <Formulario
          {...formulario}
          ocupado={ocupado}
          alCancelar={() => leaveForm(alCerrar)}
          alEnviar={() => alEnviar(guardar)}
        />
      </div>
    </SidePanelDialog>
  );
}
