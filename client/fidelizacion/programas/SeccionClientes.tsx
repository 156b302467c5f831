/*
 * Shows one row for each programme of the view, joined with the account that cuentaDe finds for
 * it, and offers to enrol the client where there is no account. Enrolling runs inside the view's
 * ejecutarOperacionFidelizacion: the service call comes first, then the client's own list of
 * programmes, a notice and a reload. While no client is chosen, the lazily loaded Seguimiento
 * follows below the table.
 */
import { Suspense } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import type { VistaCuenta } from "#domain/fidelizacion/consultas";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { enCifras } from "#domain/numero";
import { mirror } from "../../services";
import { inscribirClienteFidelizacion } from "../../services/fidelizacion";
import { lazyView } from "../../shell/lazyView";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import type { VistaFidelizacion } from "./vista";

const Seguimiento = lazyView(() => import("../seguimiento/SeguimientoFidelizacion"));

/** Where a client stands in each programme; as long as none is chosen, where all of them stand. */
export function SeccionClientes({ vista }: { vista: VistaFidelizacion }) {
  const { programas, cliente, clienteId, cuentaDe, ocupada, puedeGestionar } = vista;
  const nombre = nombreALaVista(cliente, "Selecciona un cliente");

  const inscribir = (programaId: string) =>
    vista.ejecutarOperacionFidelizacion(async () => {
      await inscribirClienteFidelizacion(clienteId, programaId);
      // During the wait the view may have gone, or turned to another client, role or session. The
      // enrolment stands, but the notice and the reload would then belong to something no longer
      // shown.
      if (!vista.sigue()) return;
      if (cliente) {
        // The Set keeps an id that is already listed from appearing twice: ["a", "b"] with "b"
        // stays ["a", "b"]. A client without a list starts with this one programme.
        const fidelizacionProgramas = [...new Set([...(cliente.fidelizacionProgramas ?? []), programaId])];
        await mirror("clientes", clienteId, { fidelizacionProgramas }, { merge: true });
      }
      showSuccess("Cliente inscrito en el programa.");
      await vista.recargarFidelizacion();
    });

  const filas = programas.map((programa) => ({
    id: programa.id,
    programa,
    cuenta: cuentaDe(programa.id),
  }));
  const columnas: Columna<(typeof filas)[number]>[] = [
    { titulo: "Programa", principal: true, celda: ({ programa }) => programa.nombre },
    { titulo: "Cliente", celda: () => nombre },
    { titulo: "Nivel", celda: ({ programa, cuenta }) => nombreDeNivel(programa, cuenta) },
    {
      titulo: "Puntos disponibles",
      celda: ({ cuenta }) => (cuenta ? enCifras(cuenta.puntosDisponibles) : "—"),
    },
    {
      titulo: "Calificación",
      celda: ({ cuenta }) => (cuenta ? `${enCifras(cuenta.puntosCalificacion)} · ${cuenta.periodo}` : "—"),
    },
    {
      titulo: "Ajuste pendiente",
      // An open review goes before the figure, and an adjustment of zero shows the same dash as a
      // missing account.
      celda: ({ cuenta }) =>
        cuenta?.requiereRevision ? "Revisar devolución" : cuenta?.ajustePendiente || "—",
    },
    {
      titulo: "Acciones",
      acciones: true,
      // A fixed client gets no button here, as useFidelizacion then sets puedeGestionar to false.
      celda: ({ programa, cuenta }) =>
        clienteId !== "" &&
        !cuenta &&
        puedeGestionar &&
        programa.estado === "ACTIVO" && (
          <BotonAccion disabled={ocupada} onClick={() => void inscribir(programa.id)}>
            Inscribir cliente
          </BotonAccion>
        ),
    },
  ];
  return (
    <>
      <Tabla
        etiqueta="Programas del cliente"
        columnas={columnas}
        filas={filas}
        vacia={vista.datos !== undefined && "No hay programas de fidelización."}
      />
      {clienteId === "" && (
        <Suspense fallback={null}>
          <Seguimiento clientes={vista.props.clientes} catalogo={vista.props.catalogo} />
        </Suspense>
      )}
    </>
  );
}

/**
 * Without an account the level looked for is undefined, so nothing is found and the dash is shown,
 * as it is for a level id the programme doesn't list.
 */
function nombreDeNivel({ niveles }: ProgramaFidelizacion, cuenta: VistaCuenta | undefined): string {
  return niveles.find(({ id }) => id === cuenta?.nivel)?.nombre ?? "—";
}
