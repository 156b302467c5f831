/*
 * Queues background loads for the session once the interface is ready, and moves one of them
 * forward when the open view calls for it. The plan names the tasks and the table of tasks says
 * how each is loaded. Tasks read the root's state when they run, not when they are queued, so
 * rights and screen are those of that moment. Customers and products aren't loaded here: a request
 * is left in `carga` and the task waits until the state says they are ready.
 */
import { useEffect } from "react";
import { useShallow } from "zustand/react/shallow";
import { type ListaLegible, puedeLeerLista } from "#domain/permisos/lectura";
import { enqueueLoadTask, preloadOperationalFeeds, prioritizeLoadTask } from "../../data";
import { loadKpiAnalyticsSnapshot, loadKpiContext } from "../../kpi/resumenes";
import {
  planDePrecarga,
  type SesionPrecarga,
  type TareaPrecarga,
  tareaPorAdelantar,
} from "../carga/planPrecarga";
import { cambiar, type Raiz, raiz, useRaiz } from "../estado/raiz";
import { categoriaRol, entradaOperativa, puedeVerCifras, usuarioDeSesion } from "../estado/sesion";
import { esDispositivoMovil } from "../marco/dispositivo";

function sesionDePrecarga(actual: Raiz): SesionPrecarga {
  return {
    usuarioId: usuarioDeSesion(actual),
    categoria: categoriaRol(actual) ?? "",
    movil: esDispositivoMovil(),
    generacion: actual.carga.generacionSesion,
  };
}

/** Loads in the background what the next views will ask for, one thing at a time. */
export function Precarga(): null {
  // The selector builds a new object each time; the shallow comparison keeps the old one until one
  // of its four values changes. Otherwise each change of state would queue the plan again.
  const sesion = useRaiz(useShallow(sesionDePrecarga));
  const empezar = useRaiz((actual) => actual.carga.interfazLista && entradaOperativa(actual) === null);
  const vista = useRaiz(({ vistas }) => vistas.vistaAdministrativa);

  useEffect(() => {
    if (!empezar || sesion.usuarioId === "") return;
    for (const { tarea, clave, label, prioridad } of planDePrecarga(sesion)) {
      // Each task has its own catch, so one that fails doesn't keep the others from being queued.
      enqueueLoadTask(clave, label, prioridad, TAREAS[tarea]).catch((error: unknown) =>
        console.warn(`[Precarga] ${label} no pudo completarse; la vista reintentará al abrir.`, error),
      );
    }
  }, [empezar, sesion]);

  // Placed after the queueing effect: when both run in one pass, the plan is queued before a task
  // is moved forward.
  useEffect(() => {
    const clave = tareaPorAdelantar(sesion, vista);
    if (clave) prioritizeLoadTask(clave);
  }, [sesion, vista]);
  return null;
}

const TAREAS: Readonly<Record<TareaPrecarga, () => Promise<unknown>>> = {
  async "kpi-vendedor"() {
    // Noted before the wait, so the mark set at the end names the person for whom the task began,
    // even if somebody else has signed in meanwhile.
    const usuarioPrecargaKpi = usuarioDeSesion(raiz());
    const enCifras = PANTALLAS_CON_CIFRAS.has(raiz().vistas.pantallaVendedor);
    try {
      if (puedeVerCifras(raiz())) await (enCifras ? loadKpiContext() : loadKpiAnalyticsSnapshot());
    } finally {
      // His histories begin now, whether the figures came or not.
      cambiar("carga", { usuarioPrecargaKpi });
    }
  },
  async kpi() {
    if (puedeVerCifras(raiz())) await loadKpiAnalyticsSnapshot();
  },
  despacho: () => preloadOperationalFeeds(legibles(["manifiestos", "entregas"])),
  async compras() {
    // The invoices come before the other feeds, and their result is what the task reports at the
    // end.
    const completas = await asegurar("facturasCompra");
    await preloadOperationalFeeds(legibles(["pagosProveedores", "gastos"]));
    return completas;
  },
  async "ruta-vendedor"() {
    const completas = await asegurar("visitas");
    await preloadOperationalFeeds(legibles(["kpiRutaDiaria"]));
    return completas;
  },
  // One after the other: products are asked for only when the wait for the customers is over.
  async "clientes-productos"() {
    await pedirBase("clientes", ({ bases }) => bases.estadoClientes === "ready");
    await pedirBase("productos", ({ bases }) => bases.estadoCatalogo === "ready");
  },
};

const PANTALLAS_CON_CIFRAS: ReadonlySet<string> = new Set(["KPI", "CLIENTE_KPI_FACTURACION"]);

function legibles<Lista extends ListaLegible>(listas: readonly Lista[]): Lista[] {
  return listas.filter((lista) => puedeLeerLista(raiz().sesion.rolAsignado, lista));
}

/** Whether the list is there, or isn't for this person. */
async function asegurar(clave: "facturasCompra" | "visitas"): Promise<boolean> {
  // A list this person may not read counts as there, so its task doesn't wait for something that
  // won't be loaded.
  return legibles([clave]).length === 0 || raiz().historia.asegurarClaves([clave]);
}

/** Completes when the list is there, or when another person has signed in and nobody waits for it any longer. */
function pedirBase(base: "clientes" | "productos", lista: (actual: Raiz) => boolean): Promise<void> {
  // The generation at the time of asking. A different one later means another session, which ends
  // the wait even if the list never came.
  const { generacionSesion, solicitudesCore } = raiz().carga;
  // The other requests are copied along, so asking for products doesn't withdraw the request for
  // customers.
  cambiar("carga", { solicitudesCore: { ...solicitudesCore, [base]: true } });
  const terminado = (actual: Raiz) => lista(actual) || actual.carga.generacionSesion !== generacionSesion;
  // The subscription reports only later changes. Without this check a list that is already there
  // would be waited for until something else changed.
  if (terminado(raiz())) return Promise.resolve();
  return new Promise((resolve) => {
    const dejar = useRaiz.subscribe((actual) => {
      if (!terminado(actual)) return;
      dejar();
      resolve();
    });
  });
}
