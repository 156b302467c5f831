/*
 * Edits how clients join a programme and which of them it is meant for. The choices for the
 * selectors are derived from the clients themselves, so a channel, segment, route or price list
 * appears only if some client carries it. The selections are merged into the audience of the
 * draft, while the way of joining sits beside it at the top level. Every edit leaves through
 * onChange as a new draft.
 */
import { useMemo } from "react";
import { esSoloContacto } from "#domain/clientes/cliente";
import { type OpcionMaestro, resolverOpcionPorIdONombre } from "#domain/clientes/formulario";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { normalizarExtensionPrograma } from "#domain/fidelizacion/beneficioFidelizacion";
import type { BorradorPrograma } from "#domain/fidelizacion/edicion";
import type { AudienciaPrograma } from "#domain/fidelizacion/registros";
import { Seccion } from "./Bloque";
import { CampoOpcion } from "./campos";
import styles from "./editor.module.css";
import { opcionesOrdenadas, SelectorValores } from "./SelectorValores";

interface Props {
  draft: BorradorPrograma;
  onChange: (draft: BorradorPrograma) => void;
  clientes: readonly ClienteConId[];
  listasDePrecios: readonly OpcionMaestro[];
}

/**
 * The audience of an empty extension, worked out once and used for drafts that carry none.
 */
const PARA_TODOS = normalizarExtensionPrograma({}).audiencia;

/** Who may take part, and how he joins. */
export function EditorParticipantes({ draft, onChange, clientes, listasDePrecios }: Props) {
  // A draft without these fields is shown as manual, with the default audience. Neither value
  // enters the draft until its own field is edited.
  const { inscripcion = "MANUAL", audiencia = PARA_TODOS } = draft;
  // Deriving the options walks the client list several times. The memo keeps that from happening
  // on each keystroke in the form, as long as both arrays keep their identity between renders.
  const opciones = useMemo(() => opcionesDeClientes(clientes, listasDePrecios), [clientes, listasDePrecios]);
  // Merges into the audience, so choosing routes leaves the chosen channels alone. The way of
  // joining does not pass through here, since it is not part of the audience.
  const poner = (cambios: Partial<AudienciaPrograma>) =>
    onChange({ ...draft, audiencia: { ...audiencia, ...cambios } });
  return (
    <Seccion titulo="Participantes e inscripción">
      <div className={styles.campos}>
        <CampoOpcion
          etiqueta="Inscripción"
          value={inscripcion}
          opciones={{ MANUAL: "Manual o por lote", AUTOMATICA: "Automática en primera compra elegible" }}
          onValueChange={(valor) => onChange({ ...draft, inscripcion: valor })}
        />
        <CampoOpcion
          etiqueta="Estado del cliente"
          value={audiencia.soloActivos ? "ACTIVOS" : "TODOS"}
          opciones={{ TODOS: "Todos los estados", ACTIVOS: "Solo activos" }}
          onValueChange={(valor) => poner({ soloActivos: valor === "ACTIVOS" })}
        />
        <SelectorValores
          label="Clientes específicos"
          values={audiencia.clientes}
          options={opciones.clientes}
          onChange={(valores) => poner({ clientes: valores })}
          max={1000}
        />
        <SelectorValores
          label="Canales"
          values={audiencia.canales}
          options={opciones.canales}
          onChange={(canales) => poner({ canales })}
        />
        <SelectorValores
          label="Segmentos"
          values={audiencia.segmentos}
          options={opciones.segmentos}
          onChange={(segmentos) => poner({ segmentos })}
        />
        <SelectorValores
          label="Rutas"
          values={audiencia.rutas}
          options={opciones.rutas}
          onChange={(rutas) => poner({ rutas })}
        />
        <SelectorValores
          label="Listas de precios"
          values={audiencia.listasPrecios}
          options={opciones.listasPrecios}
          onChange={(listasPrecios) => poner({ listasPrecios })}
        />
      </div>
    </Seccion>
  );
}

function opcionesDeClientes(todos: readonly ClienteConId[], listas: readonly OpcionMaestro[]) {
  // Mere contacts are dropped before anything is derived, so they neither appear as clients nor
  // contribute a channel, segment, route or price list of their own.
  const clientes = todos.filter((cliente) => !esSoloContacto(cliente));
  // Clients keep the order in which they came; the other four lists go through opcionesOrdenadas.
  // A client's price list may be recorded by id or by name, so it is looked up both ways to find
  // its name. If no list matches, or the match has an empty name, the recorded text itself is
  // used.
  return {
    clientes: clientes.map(opcionDeCliente),
    canales: opcionesOrdenadas(clientes.map(({ canal }) => canal)),
    segmentos: opcionesOrdenadas(clientes.map(({ segmento }) => segmento)),
    rutas: opcionesOrdenadas(clientes.map(({ ruta }) => ruta)),
    listasPrecios: opcionesOrdenadas(
      clientes.map(({ lista_precios: lista }) => lista),
      (lista) => resolverOpcionPorIdONombre(lista, listas)?.nombre || lista,
    ),
  };
}

export function opcionDeCliente({ id, codigo = "", nombre_negocio: negocio, nombre = "" }: ClienteConId) {
  // The id identifies the client, and the code stands in when the id is empty. The label prefers
  // the business name: code C12 with business "Tienda Sol" gives "C12 · Tienda Sol", and without a
  // business the client's own name follows the code.
  return { value: id || codigo, label: `${codigo} · ${negocio || nombre}` };
}
