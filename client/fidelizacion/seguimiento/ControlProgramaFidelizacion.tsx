/*
 * Draws a side panel that shows one section of a programme's control at a time, under a shared
 * summary. The panel holds the state that the sections share and hands it over as a single
 * `control` object: the section reads through it, reports its summary by `onResumen`, and sends
 * its writes through `escribir`. A change counter ties these together: a finished write, a notice
 * from the subscription or the refresh button raises `cambios`, which makes the section read anew.
 * While a write runs, closing, switching sections and refreshing are held back.
 */
import { Trophy } from "lucide-react";
import { useEffect, useState } from "react";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import type { ResumenControl, SeccionControl } from "#domain/fidelizacion/consultas";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { enCifras } from "#domain/numero";
import { suscribirCambiosFidelizacion } from "../../services/fidelizacion";
import { useOperacion } from "../../services/useOperacion";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { joinClasses } from "../../ui/joinClasses";
import { type Dato, Datos } from "../../ui/lists/Datos";
import { BotonAccion, MenuTexto } from "../../ui/toolbar";
import styles from "../fidelizacion.module.css";
import { mensajeErrorFidelizacion } from "../mensajeErrorFidelizacion";
import { CuponesDelPrograma } from "./CuponesDelPrograma";
import type { Control } from "./control";
import { ParticipantesDelPrograma } from "./ParticipantesDelPrograma";
import { VersionesDelPrograma } from "./VersionesDelPrograma";

interface Props {
  programa: ProgramaFidelizacion;
  clientes: readonly ClienteConId[];
  canManage: boolean;
  canRedeem: boolean;
  onClose: () => void;
  /** After each change that was made here. */
  onMutation: () => Promise<void>;
}

/**
 * Maps each section to its component. `satisfies` makes a section without an entry a compile
 * error, yet keeps the exact component types; `esSeccion` checks against the same keys at run
 * time.
 */
const SECCIONES = {
  PARTICIPANTES: ParticipantesDelPrograma,
  CUPONES: CuponesDelPrograma,
  AUDITORIA: VersionesDelPrograma,
} satisfies { [Seccion in SeccionControl]: unknown };

/** Who takes part in a programme, what became of its coupons, and how it was set up at any time. */
export default function ControlProgramaFidelizacion({ programa, clientes, onClose, ...props }: Props) {
  const [seccion, setSeccion] = useState<SeccionControl>("PARTICIPANTES");
  const [resumen, setResumen] = useState<ResumenControl | null>(null);
  const [error, setError] = useState("");
  const [cambios, setCambios] = useState(0);
  // The counter goes up first, so the section shown can read anew while `onMutation` is still
  // running.
  const { ocupado, escribir } = useEscritura(setError, async () => {
    setCambios((antes) => antes + 1);
    await props.onMutation();
  });

  // Notices of changes raise the same counter as writes made here. The functional update matters:
  // the effect runs only on mount, so a `cambios` captured by it would stay at 0. What the
  // subscription returns serves as the effect's cleanup.
  useEffect(
    () =>
      suscribirCambiosFidelizacion(
        () => setCambios((antes) => antes + 1),
        (fallo) => setError(mensajeErrorFidelizacion(fallo)),
      ),
    [],
  );

  const control: Control = {
    programa,
    clientes,
    ocupado,
    escribir,
    cambios,
    onResumen: setResumen,
    canManage: props.canManage,
    canRedeem: props.canRedeem,
  };
  const Seccion = SECCIONES[seccion];
  return (
    <SidePanelDialog
      title={`Control · ${programa.nombre}`}
      icon={<Trophy size={18} aria-hidden />}
      className={styles.marcoAncho}
      onClose={() => !ocupado && onClose()}
    >
      <div className={joinClasses(styles.control, styles.enBlanco)}>
        <MenuTexto
          tono="rosa"
          etiquetaAccesible="Control del programa"
          opciones={[
            { id: "PARTICIPANTES", etiqueta: "Participantes" },
            { id: "CUPONES", etiqueta: "Cupones" },
            { id: "AUDITORIA", etiqueta: "Versiones" },
          ]}
          valorActivo={seccion}
          alSeleccionar={(id) => {
            // The menu's id is narrowed before it is stored, so an id without a component in
            // SECCIONES is ignored and `Seccion` is never undefined.
            if (!ocupado && esSeccion(id)) setSeccion(id);
          }}
        />
        {resumen && <Resumen resumen={resumen} />}
        <div className={styles.botones}>
          <BotonAccion
            disabled={ocupado}
            onClick={() => {
              setError("");
              setCambios(cambios + 1);
            }}
          >
            Actualizar control
          </BotonAccion>
        </div>
        {error !== "" && (
          <p role="status" className={styles.aviso}>
            {error}
          </p>
        )}
        <Seccion control={control} />
      </div>
    </SidePanelDialog>
  );
}

/**
 * Looks at own keys only: with `in`, an inherited name such as "toString" would pass as a section.
 */
function esSeccion(id: string): id is SeccionControl {
  return Object.hasOwn(SECCIONES, id);
}

/** One change at a time; whoever has signed in meanwhile hears nothing of it. */
function useEscritura(setError: (texto: string) => void, despues: () => Promise<void>) {
  const { ocupado, ejecutar } = useOperacion(mensajeErrorFidelizacion);
  // Clears the old message, runs the task, and calls `despues` only if `vigente()` still holds
  // afterwards. A task that throws skips `despues`, so a failed write neither raises the counter
  // nor reaches `onMutation`.
  const escribir = (tarea: () => Promise<void>) =>
    ejecutar({
      async hacer(vigente) {
        setError("");
        await tarea();
        if (vigente()) await despues();
      },
      alFallar: (fallo) => setError(mensajeErrorFidelizacion(fallo)),
    });
  return { ocupado, escribir };
}

/**
 * A maximum budget of 0 means that there is no limit, so it is shown in words. A reserved budget
 * or a discount of 0 is a real amount and is written as one.
 */
function Resumen({ resumen }: { resumen: ResumenControl }) {
  const pesos = (valor: number) => `$${enCifras(valor)}`;
  const { presupuestoMaximo } = resumen;
  const datos: Dato[] = [
    ["Participantes", resumen.participantes],
    ["Cupones disponibles", resumen.cuponesDisponibles],
    ["Aplicados", resumen.cuponesAplicados],
    ["Vencidos", resumen.cuponesVencidos],
    ["Descuento aplicado", pesos(resumen.descuentoAplicado)],
    ["Presupuesto reservado", pesos(resumen.presupuestoReservado)],
    ["Presupuesto máximo", presupuestoMaximo === 0 ? "Sin límite" : pesos(presupuestoMaximo)],
  ];
  return <Datos className={styles.resumen} datos={datos} />;
}
