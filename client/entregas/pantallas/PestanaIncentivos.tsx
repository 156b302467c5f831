/*
 * Shows the incentives in force with the person's progress in each and, while a route is in
 * course, his figures of the day. A null list, an empty one and a filled one are kept apart: still
 * to come, none in force, a card for each. Narrow screens use the shared IncentiveCard and wider
 * ones the local Incentivo. Both get their progress from the function that useAvances returns.
 */
import { Trophy } from "lucide-react";
import { type ReactNode, Suspense } from "react";
import { resolveUserDisplayNameFromList, type Usuario } from "#domain/identidad/usuario";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { diaEscrito } from "#domain/tiempo";
import { IncentiveCard } from "../../incentivos";
import { useRutasContadas } from "../../incentivos/registrosContados";
import { ErrorBoundary } from "../../shell/ErrorBoundary";
import { lazyView } from "../../shell/lazyView";
import { EncabezadoPantalla } from "../../ui/frames/EncabezadoPantalla";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { useViewportBelow } from "../../ui/viewport";
import { importe } from "../importe";
import { usePanel } from "../panel/PanelContext";
import { useJornada } from "../panel/useJornada";
import { Tarjeta, TarjetaVacia } from "../piezas/Tarjeta";
import styles from "./incentivos.module.css";
import comunes from "./pantallas.module.css";

interface Props {
  /** Null: they haven't come. */
  incentivos: readonly IncentiveRule[] | null;
  /**
   * Turns the id an incentive is assigned to into a name, and goes on to the progress view.
   */
  usuarios: readonly Usuario[];
}

/** What can be won today. */
export function PestanaIncentivos({ incentivos, usuarios }: Props) {
  const vistaEstrecha = useViewportBelow(768);
  const { manifiestoEnCurso, estadisticasJornada } = useJornada();
  // The hook runs once per render, also while the list is null. What it returns is a plain
  // function, not a hook, so it may be called inside the map and in either branch.
  const avances = useAvances(incentivos ?? NINGUNO, usuarios);
  return (
    <>
      <EncabezadoPantalla title="Incentivos" icon={<Trophy />} tone="orange" />
      {!incentivos && (
        <Tarjeta>
          <p role="status">
            <PorLlegar lista="los incentivos" />
          </p>
        </Tarjeta>
      )}
      {incentivos?.length === 0 && (
        <TarjetaVacia
          icono={<Trophy aria-hidden="true" />}
          titulo="Sin incentivos activos"
          texto="No hay retos o bonos vigentes en este momento"
        />
      )}
      {incentivos?.map((incentivo) =>
        vistaEstrecha ? (
          <IncentiveCard
            key={incentivo.id}
            rule={incentivo}
            compactHeader
            actorName={paraQuien(incentivo, usuarios)}
            reward={recompensa(incentivo)}
            footer={
              <>
                <span className={`${comunes.chip} incentive-card-validity`}>VIGENTE</span>
                {avances(incentivo)}
              </>
            }
          />
        ) : (
          <Incentivo key={incentivo.id} incentivo={incentivo}>
            {avances(incentivo)}
          </Incentivo>
        ),
      )}
      {manifiestoEnCurso && (
        <Tarjeta oscura className={styles.rendimiento}>
          <h2>Tu rendimiento hoy</h2>
          <div className={comunes.parejas}>
            <p>
              <strong>{estadisticasJornada.porcentajeEfectividad}%</strong>
              <small>EFECTIVIDAD</small>
            </p>
            <p>
              <strong>{importe(estadisticasJornada.dineroRecaudado)}</strong>
              <small>RECAUDADO</small>
            </p>
          </div>
        </Tarjeta>
      )}
    </>
  );
}

/**
 * One array for the life of the module. A literal [] at the call would be a new reference on each
 * render and would look like a changed list to anything that compares it.
 */
const NINGUNO: readonly IncentiveRule[] = [];

const AvanceEnRutas = lazyView(() => import("./AvanceEnRutas"));

/** Nothing until his routes are there, as where there is no signal; should it fail to load, all else stays. */
function useAvances(incentivos: readonly IncentiveRule[], usuarios: readonly Usuario[]) {
  // While this is falsy the function below returns it as it is, and React draws nothing. An empty
  // array is truthy, so a person with no routes counted still gets the progress view.
  const manifiestos = useRutasContadas(incentivos, usePanel().quien.id);
  // Each call wraps its progress in a boundary and a Suspense of its own, so a failure takes away
  // that one progress and leaves its card and the others standing.
  return (incentivo: IncentiveRule) =>
    manifiestos && (
      <div className={styles.avance}>
        <ErrorBoundary name="Avance" frame={() => null}>
          <Suspense fallback={null}>
            <AvanceEnRutas incentivo={incentivo} manifiestos={manifiestos} usuarios={usuarios} />
          </Suspense>
        </ErrorBoundary>
      </div>
    );
}

function Incentivo({ incentivo, children }: { incentivo: IncentiveRule; children: ReactNode }) {
  const { title, rewardDescription, bonusAmount, startDate, endDate } = incentivo;
  // The bonus is chosen with a ternary because `bonusAmount && …` would print a bare 0 on the card
  // when the bonus is 0.
  return (
    <Tarjeta className={styles.incentivo}>
      <span aria-hidden="true">
        <Trophy size={22} />
      </span>
      <h2>{title}</h2>
      {rewardDescription && <p>{rewardDescription}</p>}
      {bonusAmount ? <strong>+{importe(bonusAmount)}</strong> : null}
      <small>
        {diaEscrito(startDate ?? "")} → {diaEscrito(endDate ?? "")}
      </small>
      {children}
    </Tarjeta>
  );
}

function paraQuien({ assignedUserId }: IncentiveRule, usuarios: readonly Usuario[]): string | undefined {
  if (assignedUserId === "ALL") return "Todos";
  return assignedUserId ? resolveUserDisplayNameFromList(usuarios, assignedUserId) : undefined;
}

/**
 * A description and a bonus give two lines, the second beginning with +. If one is missing, filter
 * drops it and no blank line is left; with neither, the result is an empty string.
 */
function recompensa({ rewardDescription, bonusAmount }: IncentiveRule): string {
  return [rewardDescription, bonusAmount ? `+${importe(bonusAmount)}` : ""].filter(Boolean).join("\n");
}
