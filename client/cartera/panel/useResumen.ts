import { useEffect, useEffectEvent, useMemo } from "react";
import { usePermissions } from "../../auth";
import { sessionScope } from "../../services";
import {
  consultarResumenYDashboard,
  leerResumenConfirmado,
  type PreguntaResumen,
  type ResumenYDashboard,
} from "../../services/cartera/resumenes";
import { type Lectura, useLectura } from "../../ui/useLectura";
import { useRevisionCartera } from "../consultas";

const OTRA_VEZ_MS = 1800;

/** The summary with its dashboard: what the device has at once, then what the server says. */
export function useResumen(pregunta: PreguntaResumen): Lectura<ResumenYDashboard> {
  const { roleId, ready } = usePermissions();
  const revision = useRevisionCartera();
  const key = JSON.stringify([sessionScope(), roleId, pregunta]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key holds the question, and each revision has figures of its own
  const confirmado = useMemo(() => leerResumenConfirmado(roleId, pregunta), [key, revision]);
  const lectura = useLectura({
    key: ready ? key : null,
    revision,
    ask: () => consultarResumenYDashboard(roleId, pregunta),
  });

  const { data } = lectura;
  const preguntarDeNuevo = useEffectEvent(lectura.retry);
  useEffect(() => {
    if (data?.dashboard.estado !== "PREPARANDO") return;
    const espera = setTimeout(() => preguntarDeNuevo(), OTRA_VEZ_MS);
    return () => clearTimeout(espera);
  }, [data]);

  return { ...lectura, data: data ?? confirmado };
}
