/*
 * Shows in a modal how far the participants of one incentive have come, the furthest first. The
 * outer component only frames the title and the dates. The inner one gathers people, visits,
 * orders and routes, and shows a waiting or refusal text until those the incentive needs have
 * arrived. The participants are then counted one by one with contarAvance against a shared
 * context, and the results are filtered, sorted and drawn.
 */
import { opcionesDePersonas } from "#domain/identidad/usuario";
import { type IncentiveRule, participantesDe } from "#domain/incentivos/incentivo";
import { diaEscrito } from "#domain/tiempo";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { useTodayKey } from "../../data";
import { porQueNoLlegan, usePedidosDelDispositivo } from "../../data/pedidos";
import { Avance } from "../../incentivos/Avance";
import { type Contado, contarAvance } from "../../incentivos/contarAvance";
import { usePedidosContados, useRutasContadas } from "../../incentivos/registrosContados";
import { AdminModal } from "../../ui/frames/AdminModal";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { Vacia } from "../../ui/lists/Vacia";
import styles from "./ajustes.module.css";

/** How far everybody is whom an incentive is for, as he reads it himself. */
export function AvanceDelEquipo({ incentivo, alCerrar }: { incentivo: IncentiveRule; alCerrar: () => void }) {
  const { title, startDate = "", endDate = "" } = incentivo;
  return (
    <AdminModal
      open
      title={title || "Incentivo"}
      subtitle={`${diaEscrito(startDate)} → ${diaEscrito(endDate)}`}
      maxWidth="500px"
      useSheetMobile
      onClose={alCerrar}
    >
      <Avances incentivo={incentivo} />
    </AdminModal>
  );
}

function Avances({ incentivo }: { incentivo: IncentiveRule }) {
  const { adminUsers, allVisitas, porLlegar } = useOficina("adminUsers", "allVisitas", "porLlegar");
  const hoy = useTodayKey();
  const delDispositivo = usePedidosDelDispositivo();
  const peds = usePedidosContados([incentivo], delDispositivo.pedidos);
  const manifiestos = useRutasContadas([incentivo]);

  const motivo = porQueNoLlegan(delDispositivo);
  // The returns start only after the last hook, because React needs the same hooks in the same
  // order on every render. A reason why orders can't arrive goes before the waiting texts, which
  // would otherwise promise something that isn't coming.
  if (motivo) return <Vacia>{motivo}</Vacia>;
  if (!peds) return <EnCamino lista="los pedidos" />;
  if (!manifiestos) return <EnCamino lista="las rutas" />;
  if (porLlegar.personas) return <EnCamino lista="las personas" />;
  // Visits hold the list back only when the metric counts them. For another metric they may still
  // be on their way without harm to the result.
  if (incentivo.metricType === "VISITS_COUNT" && porLlegar.visitas) return <EnCamino lista="las visitas" />;
  const personas = participantesDe(incentivo, adminUsers);
  const nombres = new Map(opcionesDePersonas(personas).map(({ valor, etiqueta }) => [valor, etiqueta]));
  // Shared by everybody who is counted; only userContext is added per person.
  const contexto = { hoy, peds, globalPeds: peds, visits: allVisitas, adminUsers, manifiestos };
  // Somebody who has left with 0 % is dropped, but with 12 % he stays. Results of 40, a failure
  // and 75 are shown as failure, 75, 40.
  const avances = personas
    .map((userContext) => ({
      id: userContext.id ?? "",
      avance: contarAvance(incentivo, { ...contexto, userContext }),
      sigue: userContext.activo !== false && !userContext.deletedAt,
    }))
    // Somebody who has left is only shown if he achieved something.
    .filter(({ avance, sigue }) => sigue || porcentajeDe(avance) > 0)
    .sort((uno, otro) => porcentajeDe(otro.avance) - porcentajeDe(uno.avance));
  if (avances.length === 0) return <Vacia>No hay nadie que pueda ganarlo.</Vacia>;
  return (
    <ul className={styles.avances}>
      {avances.map(({ id, avance }) => (
        <li key={id}>
          <Avance incentivo={incentivo} avance={avance} persona={nombres.get(id) ?? id} />
        </li>
      ))}
    </ul>
  );
}

function EnCamino({ lista }: { lista: string }) {
  return (
    <Vacia>
      <PorLlegar lista={lista} />
    </Vacia>
  );
}

/** What couldn't be counted comes first: somebody has to look at it. */
function porcentajeDe(avance: Contado): number {
  // A missing result or percentage counts as 0, so sorting always has a number to subtract. Two
  // failures subtract to 0 and keep their order.
  return avance instanceof Error ? Number.MAX_VALUE : (avance?.porcentaje ?? 0);
}
