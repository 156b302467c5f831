/*
 * Shows one settings document, as a table of entries or, where the definition has no list,
 * straight away as a single form. Changes to a list go to guardarLista as a function that turns
 * the current list into the new one. After a save or a deletion, whether it worked or not, the
 * document is read again, so the table follows the server and not a local copy. Two states decide
 * what is open besides the table: an entry in the form, or an incentive whose progress is looked
 * at.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { conEntrada, entradaRepetida, entradasDe, esCifra } from "#domain/configuracion/entradas";
import type { ListaDeAjustes } from "#domain/configuracion/listas";
import { type AccionDeLista, permisosDeEntrada } from "#domain/configuracion/permisos";
import type { Fields } from "#domain/documents";
import { seCuenta } from "#domain/incentivos/edicion";
import { esIncentivo } from "#domain/incentivos/incentivo";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import { cambiarConfiguracion, leerConfiguracion } from "../../services";
import { BotonDeFila } from "../../ui/lists/BotonDeFila";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { formatMessage, showConfirm, showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { Marco, Volver } from "../Marco";
import { AvanceDelEquipo } from "./AvanceDelEquipo";
import { FormularioEntrada } from "./FormularioEntrada";
import type { CambioDeLista } from "./guardar";
import { NoLeido, SinLeer, useDocumento } from "./lectura";
import { type Contexto, nombreDeEntrada, textoDeCampo } from "./textos";

interface Props {
  definicion: ListaDeAjustes;
  contexto: Contexto;
  /**
   * Receives a function over the list and not a finished list, so the change is applied to the
   * list the saver hands in, which may be newer than the one drawn here.
   */
  guardarLista: (cambio: CambioDeLista) => Promise<void>;
  alVolver: () => void;
}

/** One of the company's lists, as it is on the server: what couldn't be read can't be changed. */
export function EditorDeLista({ definicion, contexto, guardarLista, alVolver }: Props) {
  const { titulo, descripcion, documento, nueva } = definicion;
  const { hasAny } = usePermissions();
  const puede = (accion: AccionDeLista) => hasAny(permisosDeEntrada(documento, accion));
  const lectura = useDocumento(documento);
  const hoy = useTodayKey();
  // Null means no form. An object with a null entry opens the form for a new one, and with an
  // entry it opens that one for editing; the wrapper keeps "closed" and "new" apart.
  const [abierta, setAbierta] = useState<{ entrada: Fields | null } | null>(null);
  /** The incentive whose progress is looked at. */
  const [mirada, setMirada] = useState<Fields | null>(null);
  const leida = lectura.data;
  // Without data neither the table nor a form is drawn, so nobody can save over a document that
  // was merely assumed to be empty.
  if (!leida)
    return <SinLeer lectura={lectura} titulo={titulo} subtitulo={descripcion} alVolver={alVolver} />;
  // Here the whole document is the entry. A document that doesn't exist yet opens as an empty
  // object and not as null, so the form takes it for an existing record and adds no id. There are
  // no others to compare it with.
  if (definicion.lista === undefined) {
    return (
      <FormularioEntrada
        definicion={definicion}
        contexto={contexto}
        entrada={leida.documento ?? {}}
        otras={[]}
        editable={puede("editar")}
        guardar={async (cambios) => {
          await cambiarConfiguracion(documento, cambios);
          // An empty answer tells the form that there is nothing to add to its own success
          // message.
          return "";
        }}
        alCerrar={alVolver}
      />
    );
  }
  // A definition without vigente keeps all its entries. What is filtered out here reaches neither
  // the table nor the form, which gets this same list as otras.
  const entradas = entradasDe(definicion, leida.documento).filter(definicion.vigente ?? (() => true));
  // Only asks; the work is done by eliminar once the question is confirmed. Where the definition
  // has a warning for this entry today, the question is written out here so the warning can be put
  // behind it. Otherwise the bare message key is handed over with the name.
  function confirmarEliminar(entrada: Fields) {
    const pregunta = "CONFIG_DELETE_CONFIRM";
    const nombre = [nombreDe(entrada)];
    const aviso = definicion.avisarAlEliminar?.(entrada, hoy);
    const texto = aviso ? `${formatMessage(pregunta, nombre)} ${aviso}` : pregunta;
    showConfirm(texto, () => void eliminar(entrada), nombre);
  }
  async function eliminar(entrada: Fields) {
    try {
      // Null in place of changes takes the entry out. The same function adds or alters an entry
      // when the form saves.
      await guardarLista((lista) => conEntrada(lista, entrada, null));
      showSuccess("GENERIC_SUCCESS_ELIMINAR", [`${nombreDe(entrada)} ya no está.`]);
    } catch {
      // Whoever saves has said why.
    }
    // Stands after the catch so that it runs in both cases: a deletion that failed here may mean
    // that the list has changed on the server.
    lectura.retry();
  }
  /** What the server has made of a saved entry, where somebody should know. */
  async function avisoDe(cambios: Fields, antes: Fields | null): Promise<string> {
    // Definitions without avisar are spared the second reading.
    if (!definicion.avisar) return "";
    // It is saved: where this can't be read, the list shows what stands as soon as it can.
    const guardado = await leerConfiguracion(documento).catch(() => null);
    // The entry is put together as it was sent, the old fields under the changed ones, and then
    // looked for in the document just read. The search for duplicates serves as the lookup: with
    // null for its own entry, as for a new one, the match it finds is the stored entry. If none is
    // found there is nothing to compare, and the answer is empty.
    const enviada = { ...antes, ...cambios };
    const quedo = entradaRepetida(definicion, entradasDe(definicion, guardado), null, enviada);
    return quedo ? definicion.avisar(enviada, quedo) : "";
  }
  const nombreDe = (entrada: Fields) => nombreDeEntrada(definicion, entrada, contexto);
  // Of some lists an entry is only its name, which others hold.
  const corregible = definicion.campos.some(({ fijo }) => !fijo);
  // Asked per row for the button, and over all entries to decide whether the table needs a column
  // of actions.
  const tieneAvance = (entrada: Fields) =>
    documento === "incentivosLista" && seCuenta(entrada) && esIncentivo(entrada);
  // The position serves as the row's id, so it is unique within one drawing of the table even
  // where two entries are alike.
  const filas = entradas.map((entrada, lugar) => ({ id: `${lugar}`, entrada }));
  // The position is counted after filtering, so the first column that is shown is the principal
  // one even if hidden fields come before it. The asterisk of required fields belongs to the form:
  // "Nombre *" becomes "Nombre".
  const columnas: Columna<(typeof filas)[number]>[] = definicion.campos
    .filter(({ enLista }) => enLista)
    .map((campo, lugar) => ({
      titulo: campo.etiqueta.replace(/\s*\*$/, ""),
      principal: lugar === 0,
      derecha: esCifra(campo),
      celda: ({ entrada }) => textoDeCampo(campo, entrada, contexto),
    }));
  // Kept apart from the other columns so that it can be left out when no row would have a button
  // in it.
  const acciones: (typeof columnas)[number] = {
    titulo: "Acciones",
    acciones: true,
    celda: ({ entrada }) => (
      <>
        {tieneAvance(entrada) && (
          <BotonAccion aria-label={`Avance de ${nombreDe(entrada)}`} onClick={() => setMirada(entrada)}>
            Avance
          </BotonAccion>
        )}
        {corregible && puede("editar") && (
          <BotonAccion aria-label={`Editar ${nombreDe(entrada)}`} onClick={() => setAbierta({ entrada })}>
            Editar
          </BotonAccion>
        )}
        {puede("eliminar") && (
          <BotonDeFila
            peligro
            texto="Eliminar"
            nombre={`Eliminar ${nombreDe(entrada)}`}
            onClick={() => confirmarEliminar(entrada)}
          />
        )}
      </>
    ),
  };
  return (
    <Marco
      formulario={
        abierta && (
          <FormularioEntrada
            definicion={definicion}
            contexto={contexto}
            entrada={abierta.entrada}
            otras={entradas}
            editable={puede(abierta.entrada ? "editar" : "crear")}
            guardar={async (cambios) => {
              // There is no catch: a refusal passes through to the form, which stays open with
              // what was written. The finally also waits for avisoDe, so the table is read again
              // only after the notice has been worked out.
              try {
                await guardarLista((lista) => conEntrada(lista, abierta.entrada, cambios));
                return await avisoDe(cambios, abierta.entrada);
              } finally {
                // Refused, or without an answer, it may be in the list all the same: by somebody else, or by this very form.
                lectura.retry();
              }
            }}
            alCerrar={() => setAbierta(null)}
          />
        )
      }
      modulo="AJUSTES"
      titulo={titulo}
      subtitulo={descripcion}
      acciones={
        <>
          <Volver a="Ajustes" alVolver={alVolver} />
          {puede("crear") && (
            <BotonAccion
              principal
              tono="azul"
              icono={<Plus size={15} />}
              onClick={() => setAbierta({ entrada: null })}
            >
              {nueva}
            </BotonAccion>
          )}
        </>
      }
    >
      <NoLeido lectura={lectura} />
      <Tabla
        etiqueta={titulo}
        columnas={
          entradas.some(tieneAvance) || puede("eliminar") || (corregible && puede("editar"))
            ? [...columnas, acciones]
            : columnas
        }
        filas={filas}
        ocupada={lectura.loading}
        vacia="Esta lista aún está vacía."
      />
      {esIncentivo(mirada) && <AvanceDelEquipo incentivo={mirada} alCerrar={() => setMirada(null)} />}
    </Marco>
  );
}
