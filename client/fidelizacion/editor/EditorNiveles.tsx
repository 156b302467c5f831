/*
 * Edits the levels of a programme and the list of its rewards, as two components over the same
 * draft. Both find an entry by its id, build a new array and pass a whole new draft to onChange,
 * without touching the old one. The two lists are linked: a reward may be reserved for certain
 * levels, so removing a level first looks at the rewards that depend on it and may ask for
 * confirmation.
 */
import {
  agregarRecompensa,
  type BorradorPrograma,
  MAX_NIVELES,
  MAX_RECOMPENSAS,
  quitarNivel,
  recompensasDelNivel,
} from "#domain/fidelizacion/edicion";
import type { NivelFidelizacion } from "#domain/fidelizacion/registros";
import { newClientRequestId } from "../../services";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { showConfirm } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { Bloque, Seccion } from "./Bloque";
import { CampoEntero } from "./campos";
import type { OpcionesCatalogo } from "./catalogo";
import { EditorRecompensa } from "./EditorRecompensa";
import styles from "./editor.module.css";

interface Props {
  draft: BorradorPrograma;
  onChange: (draft: BorradorPrograma) => void;
}

/** What clients can reach with their purchases. */
export function EditorNiveles({ draft, onChange }: Props) {
  const { niveles } = draft;
  // Replaces only the level with this id; the others keep their place and their object. An id that
  // is not in the list leaves the levels as they were, though onChange still receives a new draft.
  const poner = (id: string, cambios: Partial<NivelFidelizacion>) =>
    onChange({
      ...draft,
      niveles: niveles.map((nivel) => (nivel.id === id ? { ...nivel, ...cambios } : nivel)),
    });
  const agregar = () => {
    // The new level starts with a multiplier of 1, the lowest its field accepts, and a threshold
    // of 0. Its name is empty and the field is required, so the form cannot be sent until someone
    // fills it in. The id is made here because the key of the list and later edits need one before
    // anything is saved.
    const nuevo = { id: newClientRequestId(), nombre: "", umbral: 0, multiplicador: 1 };
    onChange({ ...draft, niveles: [...niveles, nuevo] });
  };
  const quitar = ({ id, nombre }: NivelFidelizacion) => {
    // Both ways out, with and without a question, run this same removal. It goes through
    // quitarNivel instead of a plain filter because the rewards refer to levels as well.
    const sinEl = () => onChange(quitarNivel(draft, id));
    // A reward without a name still gets a text, so it counts in the length below and appears in
    // the question.
    const suyas = recompensasDelNivel(draft, id).map((recompensa) => recompensa.nombre || "sin nombre");
    // When recompensasDelNivel returns nothing, the level goes at once. Otherwise the removal
    // waits for the confirmation, because the rewards listed would become open to every client.
    if (suyas.length === 0) return sinEl();
    const cuales = suyas.join(", ");
    showConfirm(
      `Solo el nivel ${nombre || "sin nombre"} puede canjear: ${cuales}. Sin él, lo podrán todos los clientes.`,
      sinEl,
      [],
      "¿Quitar el nivel?",
    );
  };
  return (
    <Seccion titulo="Niveles">
      {niveles.map((nivel) => (
        <Bloque key={nivel.id} quitar="Quitar" onQuitar={() => quitar(nivel)}>
          <CampoTexto
            etiqueta="Nombre"
            required
            maxLength={80}
            value={nivel.nombre}
            onValueChange={(nombre) => poner(nivel.id, { nombre })}
          />
          <CampoEntero
            etiqueta="Desde puntos de calificación"
            required
            value={nivel.umbral}
            onValueChange={(umbral) => poner(nivel.id, { umbral })}
          />
          <CampoEntero
            etiqueta="Multiplicador de puntos"
            required
            min={1}
            max={10}
            decimales={1}
            value={nivel.multiplicador}
            onValueChange={(multiplicador) => poner(nivel.id, { multiplicador })}
          />
        </Bloque>
      ))}
      <div className={styles.botones}>
        <BotonAccion disabled={niveles.length >= MAX_NIVELES} onClick={agregar}>
          Añadir nivel
        </BotonAccion>
      </div>
    </Seccion>
  );
}

/** What they get for their points. */
export function EditorRecompensas({ draft, onChange, opciones }: Props & { opciones: OpcionesCatalogo }) {
  // The levels are handed down so that each reward can offer them as a restriction.
  // EditorRecompensa returns a complete reward, which takes the place of the one with the same id;
  // an edit must therefore keep the id, or no entry would match and the change would be lost.
  const { recompensas, niveles } = draft;
  return (
    <Seccion titulo="Recompensas y límites">
      {recompensas.map((recompensa) => (
        <EditorRecompensa
          key={recompensa.id}
          recompensa={recompensa}
          niveles={niveles}
          opciones={opciones}
          onChange={(cambiada) =>
            onChange({
              ...draft,
              recompensas: recompensas.map((una) => (una.id === cambiada.id ? cambiada : una)),
            })
          }
          onQuitar={() =>
            onChange({ ...draft, recompensas: recompensas.filter(({ id }) => id !== recompensa.id) })
          }
        />
      ))}
      <div className={styles.botones}>
        <BotonAccion
          disabled={recompensas.length >= MAX_RECOMPENSAS}
          onClick={() => onChange(agregarRecompensa(draft, newClientRequestId()))}
        >
          Añadir recompensa
        </BotonAccion>
      </div>
    </Seccion>
  );
}
