/*
 * Shows who takes part in a programme and, for somebody who may manage it while it is active, a
 * form that enrols several clients at once. The form offers the clients who fit the programme,
 * sends the chosen ids in a single call through the panel's `escribir`, and shows what became of
 * each. It doesn't touch the table: a finished write raises the panel's counter, and the reading
 * behind the table starts anew.
 */
import { useMemo, useState } from "react";
import { clienteParticipaEnPrograma } from "#domain/fidelizacion/beneficioFidelizacion";
import type { FilasControl } from "#domain/fidelizacion/consultas";
import type { ServerFunctions } from "#domain/funciones";
import { enCifras } from "#domain/numero";
import { diaEscrito } from "#domain/tiempo";
import { inscribirGrupoFidelizacion } from "../../services/fidelizacion";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion } from "../../ui/toolbar";
import { opcionDeCliente } from "../editor/EditorParticipantes";
import { SelectorValores } from "../editor/SelectorValores";
import styles from "../fidelizacion.module.css";
import { nombreDeCliente } from "../nombreDeCliente";
import { type Control, useSeccionDeControl } from "./control";
import { PaginaDeControl } from "./PaginaDeControl";

const COLUMNAS: Columna<FilasControl["PARTICIPANTES"]>[] = [
  { titulo: "Cliente", principal: true, celda: ({ clienteNombre, clienteId }) => clienteNombre || clienteId },
  { titulo: "Nivel", celda: ({ nivel }) => nivel },
  { titulo: "Puntos vigentes", celda: ({ puntosDisponibles }) => enCifras(puntosDisponibles) },
  { titulo: "Calificación", celda: ({ puntosCalificacion }) => enCifras(puntosCalificacion) },
  {
    titulo: "Próximo vencimiento",
    celda: ({ proximoVencimiento }) => diaEscrito(proximoVencimiento) || "Sin vencimiento",
  },
  {
    titulo: "Revisión",
    // A review that is due hides the pending adjustment. With no review due, an adjustment of 30
    // shows as 30 and one of 0 as a dash.
    celda: ({ requiereRevision, ajustePendiente }) =>
      requiereRevision ? "Pendiente" : ajustePendiente || "—",
  },
];

export function ParticipantesDelPrograma({ control }: { control: Control }) {
  const lectura = useSeccionDeControl(control, "PARTICIPANTES");
  return (
    <>
      {control.canManage && control.programa.estado === "ACTIVO" && <InscripcionPorLote control={control} />}
      <PaginaDeControl lectura={lectura} ocupado={control.ocupado}>
        {(filas) => <Tabla etiqueta="Participantes del programa" columnas={COLUMNAS} filas={filas} />}
      </PaginaDeControl>
    </>
  );
}

type Resultados = ServerFunctions["inscribirGrupoFidelizacion"]["answer"]["resultados"];

function InscripcionPorLote({ control }: { control: Control }) {
  const { programa, clientes, ocupado, escribir } = control;
  const [elegidos, setElegidos] = useState<string[]>([]);
  const [resultados, setResultados] = useState<Resultados>([]);
  // Converts and filters in one pass, where an empty array drops the client. The option's value is
  // both what the programme's audience is checked against and what is sent on enrolment. The memo
  // spares walking through all clients on each tick in the selector.
  const opciones = useMemo(
    () =>
      clientes.flatMap((cliente) => {
        const opcion = opcionDeCliente(cliente);
        return clienteParticipaEnPrograma(programa, cliente, opcion.value) ? [opcion] : [];
      }),
    [clientes, programa],
  );
  const inscribir = () =>
    escribir(async () => {
      const respuesta = await inscribirGrupoFidelizacion(programa.id, elegidos);
      setResultados(respuesta.resultados);
      // The choice is cleared only after the answer has come, so a failed call leaves it in place
      // for another try.
      setElegidos([]);
    });
  // The call as a whole can succeed while single clients are turned down: of 5 results with 2 not
  // confirmed, the form tells of 3 confirmed enrolments and lists the other 2 with their reasons.
  const rechazados = resultados.filter(({ confirmado }) => !confirmado);
  return (
    <section className={styles.lote}>
      <h3 className={styles.fuerte}>Inscripción por lote</h3>
      <SelectorValores
        label="Clientes para inscribir"
        values={elegidos}
        options={opciones}
        onChange={setElegidos}
      />
      <div className={styles.botones}>
        <BotonAccion
          principal
          tono="rosaProfundo"
          disabled={ocupado || elegidos.length === 0}
          onClick={() => void inscribir()}
        >
          Inscribir seleccionados ({elegidos.length})
        </BotonAccion>
      </div>
      {resultados.length > 0 && (
        <output className={styles.resultados}>
          <strong>{resultados.length - rechazados.length} inscripciones confirmadas.</strong>
          {rechazados.map(({ clienteId, motivo }) => (
            <span key={clienteId}>
              {nombreDeCliente(clientes, clienteId)}: {motivo}
            </span>
          ))}
        </output>
      )}
    </section>
  );
}
