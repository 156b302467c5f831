/*
 * Edits one entry of a list or a settings document that is a single record. What is typed is laid
 * over the entry, or over starting values for a new one, and that combined view feeds the fields
 * and the preview card of an incentive. Sending trims and completes the view, checks it, looks for
 * a duplicate and may ask for confirmation. Only then do the fields that differ go to guardar,
 * whose answer decides between a success message and a warning.
 */
import { useState } from "react";
import { entradaRepetida, motivoDeEntrada } from "#domain/configuracion/entradas";
import type { ListaDeAjustes } from "#domain/configuracion/listas";
import { type Fields, sameValue } from "#domain/documents";
import { aTexto } from "#domain/texto";
import { useTodayKey } from "../../data";
import { IncentiveCard } from "../../incentivos";
import { newClientRequestId } from "../../services";
import { Formulario, Seccion } from "../../ui/forms/Formulario";
import { formatMessage, showConfirm, showSuccess, showWarning } from "../../ui/notifier";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { useGuardado } from "../useGuardado";
import styles from "./ajustes.module.css";
import { CampoDeEntrada } from "./campos";
import { type Contexto, nombreDeEntrada } from "./textos";

interface Props {
  definicion: ListaDeAjustes;
  contexto: Contexto;
  /** Null: a new one. */
  entrada: Fields | null;
  /**
   * Used to look for duplicates and as a source of inherited starting values.
   */
  otras: readonly Fields[];
  editable: boolean;
  /** Answers what whoever saved it should know besides; empty when nothing. */
  guardar: (cambios: Fields) => Promise<string>;
  alCerrar: () => void;
}

/** One entry of a list, or a document of settings that is one record. */
export function FormularioEntrada(props: Props) {
  const { definicion, contexto, entrada, otras, editable, guardar, alCerrar } = props;
  const [escrito, setEscrito] = useState<Fields>({});
  // The same entry however often it is sent.
  const [id] = useState(newClientRequestId);
  const hoy = useTodayKey();
  const { guardando, error, setError, enviar } = useGuardado();
  useUnsavedWork(Object.keys(escrito).length > 0 && escrito);
  const leaveSaved = useLeaveSaved();
  // Empty for a new entry, so that starting values nobody touched still differ from it and are
  // sent. Compared with comienzo they would be left out.
  const antes = entrada ?? {};
  // Worked out again on each render, so inherited values follow what is being typed. They win over
  // the initial ones, and what the user wrote wins over both.
  const comienzo = entrada ?? { ...definicion.inicial, ...definicion.heredar?.(escrito, otras) };
  const vista: Fields = { ...comienzo, ...escrito };
  const esLista = definicion.lista !== undefined;

  function enviarEntrada() {
    // Blanks are trimmed first, so completar and the checks after it see the text as it will be
    // saved.
    const completa = definicion.completar?.(sinBlancos(vista)) ?? sinBlancos(vista);
    const motivo = motivoDeEntrada(definicion, completa);
    if (motivo !== "") return setError(motivo);
    // Sent before without an answer, it may stand there itself.
    const ajenas = otras.filter((una) => una.id !== id);
    // A single record has no others to clash with, so the search is skipped for it.
    const repetida = esLista && entradaRepetida(definicion, ajenas, entrada, completa);
    if (repetida) {
      return setError(formatMessage("CONFIG_NAME_EXISTS", [nombreDeEntrada(definicion, repetida, contexto)]));
    }
    // The comparison uses the trimmed values: "Norte " over a stored "Norte" is no difference and
    // isn't sent.
    const cambios = Object.entries(completa).filter(([campo, valor]) => !sameValue(valor, antes[campo]));
    // Put in a function because it runs either at once or after a confirmation. Only a new entry
    // carries the id made when the form opened; an existing one is already known to the caller.
    const guardarla = () =>
      enviar(
        completa,
        () => guardar({ ...(entrada ? {} : { id }), ...Object.fromEntries(cambios) }),
        (aviso) => {
          if (aviso === "") showSuccess("GENERIC_SUCCESS_GUARDAR", ["Guardado."]);
          else showWarning(aviso);
          leaveSaved(alCerrar);
        },
      );
    const pregunta = definicion.preguntar?.(completa, entrada, hoy) ?? "";
    if (pregunta === "") guardarla();
    else showConfirm(pregunta, guardarla);
  }

  // A new entry may be sent untouched, since its starting values can be enough, while an existing
  // one needs a change first. Fields whose condition fails are merely hidden: what was typed in
  // them stays in the view. In the card, the view comes after the default metric and audience and
  // so replaces them once they are set.
  return (
    <Formulario
      modulo="AJUSTES"
      titulo={
        (esLista && entrada && nombreDeEntrada(definicion, entrada, contexto)) ||
        definicion.nueva ||
        definicion.titulo
      }
      detenido={guardando || !editable}
      guardando={guardando}
      enviable={entrada === null || Object.keys(escrito).length > 0}
      texto="Guardar"
      error={error}
      onEnviar={enviarEntrada}
      onCancelar={alCerrar}
    >
      <Seccion titulo={definicion.titulo} nota={definicion.descripcion}>
        {definicion.campos
          .filter(({ si }) => !si || si(vista))
          .map((campo) => (
            <CampoDeEntrada
              key={campo.campo}
              campo={campo}
              entrada={vista}
              contexto={contexto}
              fijada={entrada !== null}
              poner={(valor) => setEscrito((antes) => ({ ...antes, [campo.campo]: valor }))}
            />
          ))}
      </Seccion>
      {definicion.documento === "incentivosLista" && (
        <div className={styles.muestraDeTarjeta}>
          <IncentiveCard
            rule={{
              metricType: "SALES_VOLUME",
              assignedUserId: "ALL",
              ...vista,
              id: aTexto(vista.id) || id,
            }}
            conditions
          />
        </div>
      )}
    </Formulario>
  );
}

/**
 * Only texts at the top level are trimmed; numbers, lists and nested objects pass as they are. The
 * result is a new object, so neither the entry nor the state is altered.
 */
function sinBlancos(entrada: Fields): Fields {
  const campos = Object.entries(entrada).map(([campo, valor]) => [
    campo,
    typeof valor === "string" ? valor.trim() : valor,
  ]);
  return Object.fromEntries(campos);
}
