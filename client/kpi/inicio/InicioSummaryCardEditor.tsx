/*
 * Edits the look of one summary card on a draft and shows the result at once in a preview of that
 * card. The draft begins as the normalised stored look and is changed field by field by the colour
 * fields and the icon selector. Saving hands the looks of all the cards to onSave, with only the
 * edited one replaced, and locks the controls until that has settled.
 */
import { useState } from "react";
import type { TarjetaDeResumen } from "#domain/kpi/definiciones/inicio";
import { ColorPickerField } from "../../ui/colorPicker/ColorPickerField";
import { BotonAccion } from "../../ui/toolbar";
import { SelectorDeIcono } from "../iconos/SelectorDeIcono";
import {
  type AparienciaDeResumen,
  INICIO_SUMMARY_CARDS,
  type InicioSummaryAppearance,
  normalizeInicioSummaryAppearance,
} from "./apariencia";
import { defaultInicioSummaryIcon, InicioSummaryCards } from "./InicioSummaryCards";
import styles from "./inicio.module.css";
import type { InicioSummaryStats } from "./resumenDeInicio";

/** The look of one of the four summary cards. Whoever opens it stores the result and tells if that failed. */
export function InicioSummaryCardEditor({
  cardId,
  stats,
  appearance,
  onCancel,
  onSave,
}: {
  cardId: TarjetaDeResumen;
  stats: InicioSummaryStats;
  appearance: unknown;
  onCancel: () => void;
  onSave: (apariencia: InicioSummaryAppearance) => Promise<void>;
}) {
  const guardada = normalizeInicioSummaryAppearance(appearance);
  // Normalising makes new objects with every drawing, so the stored look is compared as text. A
  // change to another card's look doesn't alter this text and leaves the draft alone.
  const base = JSON.stringify([cardId, guardada[cardId]]);
  const [edicion, setEdicion] = useState({ base, entrada: guardada[cardId] });
  const [guardando, setGuardando] = useState(false);
  // Another card, or a look that somebody else has stored, is edited from its own beginning.
  if (edicion.base !== base) setEdicion({ base, entrada: guardada[cardId] });
  // When the base has just changed, this is still the old draft, but React discards this pass and
  // draws again with the new state before anything is shown.
  const { entrada } = edicion;
  const editada = { ...guardada, [cardId]: entrada };
  // The changes are laid over the draft of the current drawing, so fields that belong together
  // must come in one call. The background colour brings its tone "personalizado" along for a
  // reason: with "azul" still set, fondoDeResumen would go on showing the colour of that tone.
  const cambiar = (cambios: Partial<AparienciaDeResumen>) =>
    setEdicion({ base, entrada: { ...entrada, ...cambios } });

  // The draft is kept after a failure. The rejection is caught before the lock is released, so the
  // controls come back in either case.
  const guardar = async () => {
    setGuardando(true);
    // Whoever stores the look tells of a failure; here it can be tried again.
    await onSave(normalizeInicioSummaryAppearance(editada)).catch(() => undefined);
    setGuardando(false);
  };

  return (
    <section className={styles.editor}>
      <div className={styles.muestra}>
        <h2>Editar {INICIO_SUMMARY_CARDS[cardId]}</h2>
        <p>Personaliza fondo e icono.</p>
        <InicioSummaryCards stats={stats} appearance={editada} onlyId={cardId} />
      </div>
      <fieldset className={styles.opciones} disabled={guardando}>
        <ColorPickerField
          label="Color de fondo"
          value={entrada.backgroundColor}
          onChange={(backgroundColor) => cambiar({ backgroundColor, backgroundTone: "personalizado" })}
        />
        <ColorPickerField
          label="Color del icono"
          value={entrada.iconColor}
          onChange={(iconColor) => cambiar({ iconColor })}
        />
        <ColorPickerField
          label="Fondo del icono"
          value={entrada.iconBackgroundColor}
          onChange={(iconBackgroundColor) => cambiar({ iconBackgroundColor })}
        />
        <h3>Icono</h3>
        <SelectorDeIcono
          valor={entrada.iconKey}
          alElegir={(iconKey) => cambiar({ iconKey })}
          primero={{ clave: "default", label: "Icono original", icono: defaultInicioSummaryIcon[cardId] }}
        />
        <div className={styles.acciones}>
          <BotonAccion disabled={guardando} onClick={onCancel}>
            Cancelar
          </BotonAccion>
          <BotonAccion principal tono="azul" disabled={guardando} onClick={guardar}>
            {guardando ? "Guardando..." : "Guardar"}
          </BotonAccion>
        </div>
      </fieldset>
    </section>
  );
}
