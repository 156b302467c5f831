/*
 * Shows the incentives that run for this seller today, each as a card with his progress. They are
 * filtered first, then the device's orders are counted for them, and useAvances turns the counts
 * into a map by incentive id. Until that map exists no card has a figure; after that, faltaPara
 * can still hold back a single one. If the device doesn't receive the orders at all, one notice
 * stands above the cards in place of their progress.
 */
import { useMemo } from "react";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { estaEnCurso } from "#domain/kpi/pago";
import type { Dia } from "#domain/tiempo";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { useTodayKey } from "../../data";
import { type PedidosDelDispositivo, porQueNoLlegan, usePedidosDelDispositivo } from "../../data/pedidos";
import { IncentiveCard } from "../../incentivos";
import { Avance } from "../../incentivos/Avance";
import { type Contado, contarAvance } from "../../incentivos/contarAvance";
import { usePedidosContados } from "../../incentivos/registrosContados";
import { Vacia } from "../../ui/lists/Vacia";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import styles from "./incentivos.module.css";

const useDatos = () =>
  useVendedor("achievements", "achievementsReady", "currentUserId", "adminUsers", "allVisitas", "porLlegar");
type Props = ReturnType<typeof useDatos>;

/** What hasn't come by then is said to be late. */
const PACIENCIA_MS = 10_000;

/** What this seller can win today, and how far he has come: as his pay will count it. */
export default function Incentivos() {
  const props = useDatos();
  const { achievements, achievementsReady, currentUserId, porLlegar } = props;
  const hoy = useTodayKey();
  // Memoized because useAvances depends on this array: a new one on each render would make it
  // count again each time.
  const ofrecidos = useMemo(
    () => achievements.filter((incentivo) => estaEnCurso(incentivo, currentUserId, hoy)),
    [achievements, currentUserId, hoy],
  );
  const delDispositivo = usePedidosDelDispositivo();
  const avances = useAvances(ofrecidos, delDispositivo, { ...props, hoy });
  // Only changes the text of the empty screen, once the incentives have been awaited for ten
  // seconds.
  const tardan = useEsperaVencida(!achievementsReady, 0, PACIENCIA_MS);

  // An empty list can mean that none is running or that they haven't come yet; porQueNoHay tells
  // these apart.
  if (ofrecidos.length === 0) return <Vacia>{porQueNoHay(achievementsReady, tardan)}</Vacia>;
  const seCuentan = porQueNoLlegan(delDispositivo) === null;
  return (
    <>
      {!seCuentan && <Vacia>Este dispositivo no recibe los pedidos con los que se cuenta tu avance.</Vacia>}
      <div className={styles.incentivos}>
        {ofrecidos.map((incentivo) => {
          // While a needed list is missing the progress is passed as undefined, so that a count
          // without it isn't shown as a real figure.
          const espera = faltaPara(incentivo, porLlegar);
          return (
            <IncentiveCard key={incentivo.id} rule={incentivo} conditions compactHeader>
              {seCuentan && (
                <Avance incentivo={incentivo} avance={espera ? undefined : avances?.get(incentivo.id)} />
              )}
            </IncentiveCard>
          );
        })}
      </div>
    </>
  );
}

/** Whether a list is missing by which it is counted. Deliveries count differently for sellers: that takes the people. */
function faltaPara({ metricType }: IncentiveRule, { visitas, personas }: Props["porLlegar"]): boolean {
  // Other metrics don't wait here: for SALES_VOLUME the answer is false even while visits and
  // people are still on their way.
  return (metricType === "VISITS_COUNT" && visitas) || (metricType === "DELIVERIES_COMPLETED" && personas);
}

function porQueNoHay(llegaron: boolean, tardan: boolean): string {
  // Arrival is tested first, so incentives that come after the wait has run out no longer lead to
  // the text about the connection.
  if (llegaron) return "No hay incentivos vigentes para ti.";
  if (tardan) return "Tus incentivos no han llegado. Revisa la conexión: aparecen apenas vuelva.";
  return "Buscando tus incentivos…";
}

/** By the incentive's id; null until the orders of its days are there. */
function useAvances(
  ofrecidos: readonly IncentiveRule[],
  { pedidos }: PedidosDelDispositivo,
  { hoy, currentUserId, adminUsers, allVisitas }: Props & { hoy: Dia },
): ReadonlyMap<string, Contado> | null {
  const contados = usePedidosContados(ofrecidos, pedidos);
  return useMemo(() => {
    if (!contados) return null;
    // Before the people have come the seller isn't found among them, and an object with just his
    // id takes his place. Deliveries, which need more than that, are held back by faltaPara
    // meanwhile.
    const userContext = adminUsers.find(({ id }) => id === currentUserId) ?? { id: currentUserId };
    const contexto = {
      hoy,
      peds: contados,
      globalPeds: contados,
      visits: allVisitas,
      adminUsers,
      userContext,
    };
    return new Map(ofrecidos.map((incentivo) => [incentivo.id, contarAvance(incentivo, contexto)]));
  }, [ofrecidos, contados, allVisitas, adminUsers, currentUserId, hoy]);
}
