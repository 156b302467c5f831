/*
 * Shows the pending activities of one person, grouped by day, and opens the dialog that finishes
 * or moves one of them. The chosen person goes to useActividades, whose answer agendaDe splits
 * into days; DiaDeActividad draws a day and calls back for the item of an activity. The buttons of
 * an item put the activity into one shared state, and that state decides which dialog is open. The
 * key of a day holds the person too, so a change of person starts again with the short list.
 */
import { useMemo, useState } from "react";
import { agendaDe } from "#domain/actividades/agenda";
import type { Cliente } from "#domain/clientes/cliente";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { type Dia, diaEscrito, sumarDias } from "#domain/tiempo";
import { usePermissions } from "../auth";
import { useTodayKey } from "../data";
import type { Actividad } from "../services/actividades";
import { CampoSeleccion } from "../ui/fields/CampoSeleccion";
import { Falla } from "../ui/lists/Falla";
import { Vacia } from "../ui/lists/Vacia";
import { mensajeDeError } from "../ui/mensajeDeError";
import styles from "./actividades.module.css";
import { DiaDeActividad } from "./DiaDeActividad";
import { FichaActividad } from "./FichaActividad";
import { MoverActividad, TerminarActividad } from "./PasosDeActividad";
import { useActividades } from "./useActividades";

export interface MiActividadProps {
  usuarioId: string;
  /** Whose it shows first; unless given, his own. */
  primeroDe?: string;
  personas: readonly Usuario[];
  clientes: readonly (Cliente & { id: string })[];
  onViewLocation: (codigo: string) => void;
  /** These two are missing where the person has no such screen. */
  onViewClient?: (codigo: string) => void;
  onViewVisits?: () => void;
}

/**
 * Keeps the activity as it was when its button was touched; a list read anew meanwhile does not
 * change the open dialog.
 */
type Abierta = { paso: "TERMINAR" | "MOVER"; actividad: Actividad };

/** What somebody was given to do, day by day. Whoever may see the calendar can look at that of another person. */
export function MiActividad({
  usuarioId,
  primeroDe = usuarioId,
  personas,
  clientes,
  ...caminos
}: MiActividadProps) {
  const { has, hasAny } = usePermissions();
  // Without crm:ver the wish in primeroDe is passed over and the person sees his own. This is read
  // at the first drawing; a later change of primeroDe does not move the choice.
  const [elegida, setElegida] = useState(has("crm:ver") ? primeroDe : usuarioId);
  const [abierta, setAbierta] = useState<Abierta | null>(null);
  const hoy = useTodayKey();
  const { actividades, fallo, reintentar } = useActividades(elegida);
  // Undefined means not read yet and an empty list means nothing to do: the two show different
  // texts below. Today is among the dependencies, so the days are grouped anew when the date
  // changes.
  const dias = useMemo(() => actividades && agendaDe(actividades, hoy), [actividades, hoy]);
  // An activity's cliente_id is looked up among ids and codes alike, so a client stands under
  // both. Where two share a key, the later one stays.
  const porCodigo = useMemo(
    () =>
      new Map(
        clientes.flatMap((cliente) => [[cliente.id, cliente] as const, [cliente.codigo, cliente] as const]),
      ),
    [clientes],
  );
  const propia = elegida === usuarioId;
  // His own activities a person may finish and move. For those of another,
  // crm:actividades_finalizar is enough to finish, but moving takes crm:actividades_editar.
  const puede = {
    terminar: propia || hasAny(["crm:actividades_finalizar", "crm:actividades_editar"]),
    mover: propia || has("crm:actividades_editar"),
  };
  const cerrar = () => setAbierta(null);
  return (
    <div className={styles.agenda}>
      {has("crm:ver") && personas.length > 1 && (
        <CampoSeleccion
          className={styles.persona}
          etiqueta="Actividad de"
          value={elegida}
          onValueChange={setElegida}
          // What somebody left behind who no longer works here is still to be done.
          opciones={personas.map((persona) => ({
            valor: persona.id ?? "",
            etiqueta: `${resolveUserDisplayName(persona)}${persona.activo === false ? " (inactivo)" : ""}`,
          }))}
        />
      )}
      {fallo !== undefined && <Falla texto={mensajeDeError(fallo)} alReintentar={reintentar} />}
      {dias === undefined && fallo === undefined && <Vacia>Buscando actividades…</Vacia>}
      {dias?.length === 0 && (
        <Vacia>{propia ? "No tienes actividades pendientes." : "No tiene actividades pendientes."}</Vacia>
      )}
      {dias?.map(({ dia, atrasado, actividades: suyas }) => (
        <DiaDeActividad
          key={`${elegida} ${dia}`}
          titulo={nombreDeDia(dia, hoy)}
          atrasado={atrasado}
          actividades={suyas}
          ficha={(actividad) => (
            <FichaActividad
              key={actividad.id}
              actividad={actividad}
              cliente={porCodigo.get(actividad.cliente_id)}
              {...caminos}
              {...(puede.terminar && { alTerminar: () => setAbierta({ paso: "TERMINAR", actividad }) })}
              {...(puede.mover && { alMover: () => setAbierta({ paso: "MOVER", actividad }) })}
            />
          )}
        />
      ))}
      {abierta?.paso === "TERMINAR" && <TerminarActividad actividad={abierta.actividad} alCerrar={cerrar} />}
      {abierta?.paso === "MOVER" && <MoverActividad actividad={abierta.actividad} alCerrar={cerrar} />}
    </div>
  );
}

/**
 * Compares days with <, so they must be written in a form that sorts by time. If today is Monday,
 * Sunday gives "Atrasada desde el …", Tuesday gives "Mañana" and Wednesday its written date.
 */
function nombreDeDia(dia: Dia, hoy: Dia): string {
  if (dia < hoy) return `Atrasada desde el ${diaEscrito(dia)}`;
  if (dia === hoy) return "Hoy";
  return dia === sumarDias(hoy, 1) ? "Mañana" : diaEscrito(dia);
}
