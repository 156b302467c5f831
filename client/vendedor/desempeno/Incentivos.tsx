import { useMemo } from "react";
import { esPorProducto } from "#domain/incentivos/edicion";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { avanceDeIncentivo } from "#domain/kpi/calculo/remuneracion";
import type { KpiMetricContext } from "#domain/kpi/contexto";
import { estaEnCurso } from "#domain/kpi/pago";
import type { Dia } from "#domain/tiempo";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { useTodayKey } from "../../data";
import {
  type PedidosDelDispositivo,
  porQueNoLlegan,
  useLocalOrdersSnapshot,
  usePedidosDelDispositivo,
} from "../../data/pedidos";
import { IncentiveCard } from "../../incentivos";
import { Vacia } from "../../ui/lists/Vacia";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { Avance, type Contado } from "./Avance";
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
  const ofrecidos = useMemo(
    () => achievements.filter((incentivo) => estaEnCurso(incentivo, currentUserId, hoy)),
    [achievements, currentUserId, hoy],
  );
  const delDispositivo = usePedidosDelDispositivo();
  const avances = useAvances(ofrecidos, delDispositivo, { ...props, hoy });
  const tardan = useEsperaVencida(!achievementsReady, 0, PACIENCIA_MS);

  if (ofrecidos.length === 0) return <Vacia>{porQueNoHay(achievementsReady, tardan)}</Vacia>;
  const seCuentan = porQueNoLlegan(delDispositivo) === null;
  return (
    <>
      {!seCuentan && <Vacia>Este dispositivo no recibe los pedidos con los que se cuenta tu avance.</Vacia>}
      <div className={styles.incentivos}>
        {ofrecidos.map((incentivo) => {
          const espera = incentivo.metricType === "VISITS_COUNT" && porLlegar.visitas;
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

function porQueNoHay(llegaron: boolean, tardan: boolean): string {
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
  const dateFrom = ofrecidos.map(({ startDate = "" }) => startDate).sort()[0];
  // Products are counted line by line, and what comes back on the day of its sale, whenever that was.
  const consulta = ofrecidos.some(esPorProducto) ? {} : { dateFrom, dateTo: hoy, headersOnly: true };
  const { orders, ready } = useLocalOrdersSnapshot(dateFrom === undefined ? null : pedidos, consulta);
  return useMemo(() => {
    if (!ready || !orders) return null;
    const userContext = adminUsers.find(({ id }) => id === currentUserId) ?? { id: currentUserId };
    const contexto = { hoy, peds: orders, globalPeds: orders, visits: allVisitas, adminUsers, userContext };
    return new Map(ofrecidos.map((incentivo) => [incentivo.id, contar(incentivo, contexto)]));
  }, [ofrecidos, orders, ready, allVisitas, adminUsers, currentUserId, hoy]);
}

/** An order that can't be read costs one card its progress, and not the screen. */
function contar(incentivo: IncentiveRule, contexto: KpiMetricContext): Contado {
  try {
    return avanceDeIncentivo(incentivo, contexto);
  } catch (error) {
    console.warn("[Incentivos] No fue posible contar el avance:", error);
    return "ILEGIBLE";
  }
}
