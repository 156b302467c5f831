import { useEffect, useLayoutEffect } from "react";
import { REGLAS_REMUNERACION_PREDETERMINADAS, type ReglaRemuneracion } from "#domain/incentivos/remuneracion";
import { esRegistro } from "#domain/registro";
import { growingDelay } from "../../base/waiting";
import { readScopedJson, writeScopedJson } from "../../data";
import { loadPresentationContext, snapshotRevisionKey, subscribeKpiRevision } from "../../kpi/resumenes";
import { modoSnapshotKpi } from "../carga/datosDeVista";
import { cambiar, type Raiz, raiz, useRaiz } from "../estado/raiz";
import {
  categoriaSesion,
  entradaOperativa,
  puedeVerCifras,
  sinCifras,
  usuarioDeSesion,
} from "../estado/sesion";
import { ajustarKpisAlRol, mostrarSnapshotKpi, recuperarCambiosKpi } from "../kpis/estadoKpis";
import { cargarSnapshotKpi } from "../kpis/publicados";
import { esDispositivoMovil } from "../marco/dispositivo";
import { useDiferidos } from "./useDiferidos";

/** The published figures that the open view goes by, and what else comes with them. */
export function Indicadores() {
  return (
    <>
      <Publicados />
      <Tarjetas />
      <Remuneracion />
    </>
  );
}

/** Which figures the open view goes by. Whoever may see none doesn't ask for any: he would only be refused. */
function modoActual(actual: Raiz) {
  if (!puedeVerCifras(actual)) return null;
  const categoria = entradaOperativa(actual) === "POS" ? "" : (categoriaSesion(actual) ?? "");
  return modoSnapshotKpi({ categoria, movil: esDispositivoMovil(), ...actual.vistas });
}

const REINTENTO = { first: 5000, max: 60_000 };

function Publicados(): null {
  const usuario = useRaiz(usuarioDeSesion);
  const noLasVe = useRaiz(sinCifras);
  const modo = useRaiz(modoActual);

  // Before the view is painted: what was settled for somebody else, or another view, must not show for a moment.
  useLayoutEffect(() => {
    const { snapshot } = raiz().kpis;
    const aplicado = snapshot?.usuario === usuario && snapshot.modo === modo;
    if (!aplicado && (modo || snapshot?.usuario !== usuario)) cambiar("kpis", { snapshot: null });
    if (!modo) {
      cambiar("kpis", { cargando: false, ...(noLasVe && { resuelto: true }) });
      return;
    }
    let abierto = true;
    let fallos = 0;
    let reintento: ReturnType<typeof setTimeout> | undefined;
    const cargar = async (forzar: boolean) => {
      clearTimeout(reintento);
      try {
        const nuevo = await cargarSnapshotKpi(modo, { forzar });
        if (abierto && nuevo) mostrarSnapshotKpi({ ...nuevo, usuario, modo });
      } catch (error) {
        console.warn("[KPI Snapshot] No fue posible restaurar el contexto analítico:", error);
      }
      if (!abierto) return;
      cambiar("kpis", { cargando: false, resuelto: true });
      // Nobody tells of the present edition twice: on a quiet evening nothing would come until somebody sells.
      if (!raiz().kpis.snapshot)
        reintento = setTimeout(() => void cargar(true), growingDelay(fallos++, REINTENTO));
    };
    cambiar("kpis", { cargando: !aplicado, resuelto: aplicado });
    const primera = aplicado ? Promise.resolve() : cargar(false);
    if (modo === "context" && !aplicado) {
      // A seller opens his figures: what he is paid by is on the device before all the lists are.
      void loadPresentationContext(usuario).then((previo) => {
        const { personas, kpis } = raiz();
        if (!abierto || !previo || kpis.snapshot || personas.usuarioReglasRemuneracion === usuario) return;
        const { remunerationRules } = previo;
        cambiar("personas", { remuneracionRules: remunerationRules, usuarioReglasRemuneracion: usuario });
      });
    }
    const dejar = subscribeKpiRevision(
      (revision) => {
        // What the device had comes first, and may be the present edition already.
        void primera.then(() => {
          const mostrada = raiz().kpis.snapshot?.revision;
          if (abierto && mostrada !== snapshotRevisionKey(revision)) void cargar(true);
        });
      },
      (error) => console.warn("[KPI Snapshot] No fue posible comprobar la revisión:", error),
    );
    return () => {
      abierto = false;
      clearTimeout(reintento);
      dejar();
    };
  }, [usuario, modo, noLasVe]);
  return null;
}

function Tarjetas(): null {
  const usuario = useRaiz(usuarioDeSesion);
  const rolAsignado = useRaiz(({ sesion }) => sesion.rolAsignado);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each person has changes of his own on the device.
  useEffect(recuperarCambiosKpi, [usuario]);
  useEffect(() => {
    if (rolAsignado) ajustarKpisAlRol(usuario, rolAsignado);
  }, [usuario, rolAsignado]);
  return null;
}

const CLAVE_REGLAS = "app_cached_remuneracion_rules_v1";

function Remuneracion(): null {
  const usuario = useRaiz(usuarioDeSesion);
  const rolListo = useRaiz(({ sesion }) => sesion.rolListo);
  const publicadas = useRaiz(({ kpis }) => kpis.snapshot?.remunerationRules);
  const { permitirRemuneracion, cargarRemuneracion } = useDiferidos();
  useEffect(() => {
    const guardadas = leerReglasRemuneracionCacheadas();
    cambiar("personas", {
      usuarioReglasRemuneracion: guardadas ? usuario : "",
      ...(guardadas && { remuneracionRules: guardadas }),
    });
  }, [usuario]);
  useEffect(() => {
    if (rolListo && !permitirRemuneracion) {
      cambiar("personas", {
        remuneracionRules: REGLAS_REMUNERACION_PREDETERMINADAS,
        usuarioReglasRemuneracion: usuario,
      });
    } else if (cargarRemuneracion && publicadas) {
      const reglas = publicadas.length > 0 ? publicadas : REGLAS_REMUNERACION_PREDETERMINADAS;
      cambiar("personas", { remuneracionRules: reglas, usuarioReglasRemuneracion: usuario });
      writeScopedJson(CLAVE_REGLAS, reglas);
    }
  }, [usuario, rolListo, permitirRemuneracion, cargarRemuneracion, publicadas]);
  return null;
}

function leerReglasRemuneracionCacheadas(): ReglaRemuneracion[] | null {
  const guardadas = readScopedJson(CLAVE_REGLAS);
  const reglas = Array.isArray(guardadas)
    ? guardadas.filter((regla) => esRegistro(regla) && typeof regla.roleId === "string")
    : [];
  return reglas.length > 0 ? reglas : null;
}
