/*
 * Edits a list of excluded days that belongs to the parent. A day is first picked into local
 * state, and enters the list only when the add button is pressed; each chip takes its own day out.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { type Dia, diaEscrito } from "#domain/tiempo";
import { Campo } from "../../../ui/fields/Campo";
import { SelectorFecha } from "../../../ui/pickers/SelectorFecha";
import { BotonIcono } from "../../../ui/toolbar";
import styles from "../constructores.module.css";

/** Days on which nobody works, besides Sundays and holidays. */
export function DiasExcluidos({
  etiqueta,
  dias,
  alCambiar,
}: {
  etiqueta: string;
  dias: readonly Dia[];
  /**
   * Receives the whole new list, not just the day that changed; the list passed in is never
   * altered.
   */
  alCambiar: (dias: readonly Dia[]) => void;
}) {
  // The day picked but not yet added. Empty means none, which disables the button.
  const [dia, setDia] = useState("");
  return (
    <>
      <Campo
        etiqueta={etiqueta}
        accion={
          <BotonIcono
            etiquetaAccesible="Agregar fecha excluida"
            disabled={dia === ""}
            onClick={() => {
              // A day already in the list is not added again, though the picker is cleared all the
              // same. Days must be unique because each is its chip's React key and removal filters
              // by value. They stay in the order added.
              if (!dias.includes(dia)) alCambiar([...dias, dia]);
              setDia("");
            }}
          >
            <Plus size={16} aria-hidden />
          </BotonIcono>
        }
      >
        {({ id }) => (
          <SelectorFecha
            id={id}
            fieldLabel={etiqueta}
            value={dia}
            onChange={setDia}
            buttonLabel="Fecha"
            active={dia !== ""}
            fullWidth
          />
        )}
      </Campo>
      {dias.length > 0 && (
        <div className={styles.chips}>
          {dias.map((excluido) => (
            <button
              key={excluido}
              type="button"
              data-control-size="compact"
              aria-label={`Quitar ${diaEscrito(excluido)}`}
              onClick={() => alCambiar(dias.filter((otro) => otro !== excluido))}
            >
              {diaEscrito(excluido)} ×
            </button>
          ))}
        </div>
      )}
    </>
  );
}
