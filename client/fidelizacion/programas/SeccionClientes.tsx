import { Suspense } from "react";
import type { VistaCuenta } from "#domain/fidelizacion/consultas";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { mirror } from "../../services";
import { inscribirClienteFidelizacion } from "../../services/fidelizacion";
import { lazyView } from "../../shell/lazyView";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import styles from "../fidelizacion.module.css";
import { enNumeros } from "../formatos";
import { Tabla } from "../Tabla";
import type { VistaFidelizacion } from "./vista";

const COLUMNAS = [
  { titulo: "Programa" },
  { titulo: "Cliente" },
  { titulo: "Nivel" },
  { titulo: "Puntos", detalle: " disponibles" },
  { titulo: "Calificación" },
  { titulo: "Ajuste", detalle: " pendiente" },
  { titulo: "" },
];

const Seguimiento = lazyView(() => import("../seguimiento/SeguimientoFidelizacion"));

/** Where a client stands in each programme; as long as none is chosen, where all of them stand. */
export function SeccionClientes({ vista }: { vista: VistaFidelizacion }) {
  const { programas, cliente, clienteId, cuentaDe, ocupada, puedeGestionar } = vista;
  const nombre = cliente?.nombre_negocio || cliente?.nombre || "Selecciona un cliente";

  const inscribir = (programaId: string) =>
    vista.ejecutarOperacionFidelizacion(async () => {
      await inscribirClienteFidelizacion(clienteId, programaId);
      if (!vista.sigue()) return;
      if (cliente) {
        const fidelizacionProgramas = [...new Set([...(cliente.fidelizacionProgramas ?? []), programaId])];
        await mirror("clientes", clienteId, { fidelizacionProgramas }, { merge: true });
      }
      showSuccess("Cliente inscrito en el programa.");
      await vista.recargarFidelizacion();
    });

  const filas = programas.map((programa) => {
    const cuenta = cuentaDe(programa.id);
    const inscribible = clienteId !== "" && !cuenta && puedeGestionar && programa.estado === "ACTIVO";
    return {
      id: programa.id,
      celdas: [
        <span key="programa" className={styles.fuerte}>
          {programa.nombre}
        </span>,
        nombre,
        nombreDeNivel(programa, cuenta),
        cuenta ? enNumeros(cuenta.puntosDisponibles) : "—",
        cuenta ? `${enNumeros(cuenta.puntosCalificacion)} · ${cuenta.periodo}` : "—",
        cuenta?.requiereRevision ? "Revisar devolución" : cuenta?.ajustePendiente || "—",
        inscribible && (
          <BotonAccion key="inscribir" disabled={ocupada} onClick={() => void inscribir(programa.id)}>
            Inscribir cliente
          </BotonAccion>
        ),
      ],
    };
  });
  return (
    <>
      <Tabla columnas={COLUMNAS} filas={filas} />
      {clienteId === "" && (
        <Suspense fallback={null}>
          <Seguimiento clientes={vista.props.clientes} catalogo={vista.props.catalogo} />
        </Suspense>
      )}
    </>
  );
}

function nombreDeNivel({ niveles }: ProgramaFidelizacion, cuenta: VistaCuenta | undefined): string {
  return niveles.find(({ id }) => id === cuenta?.nivel)?.nombre ?? "—";
}
