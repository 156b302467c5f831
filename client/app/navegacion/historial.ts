/*
 * Keeps the browser's history and the views in the root's state in step, in both directions. A
 * change in the root is noted and, when it is new, written to the history; a popstate is read back
 * and changes the root. That change is noted again, but its key is then already marked as written,
 * so nothing is pushed twice. `seguirHistorial` has to run first: it sets the `vigente` that the
 * exported functions for going back rely on.
 */
import { closeAfterViews, isOpenLayer, whenHistoryRests } from "../../ui/floating/useBackCloses";
import { cambiar, type Raiz, raiz, useRaiz } from "../estado/raiz";
import { categoriaRol } from "../estado/sesion";
import type { ParteVistas } from "../estado/vistas";
import { leerPantallaVendedor, leerVistaAdmin } from "../vistas";
import type { EscrituraHistorial } from "./estadoHistorial";
import {
  anotarPantalla,
  pantallaDesdeHistorial,
  RECORRIDO_INICIAL,
  type RecorridoPantallas,
  retrocesoDePantalla,
} from "./pantallasRol";
import {
  anotarVista,
  type EntradaAdmin,
  entradaAdmin,
  puedeRetroceder,
  RECORRIDO_ADMIN_INICIAL,
  type RecorridoAdmin,
  retrocesoDeVista,
  vistaDesdeHistorial,
} from "./vistasAdmin";

/**
 * Ties the views of the root's state to the browser's history, for the roles that walk through views here: the office
 * and sellers.
 */
interface Historial {
  /** Notes where the person stands now. */
  anotar(): void;
  /** Goes where a step of the browser leads; false when the state isn't this role's. */
  aplicar(estado: unknown): boolean;
  puedeRetroceder(): boolean;
  retroceder(): void;
}

/**
 * Null before following starts, after it ends, and for a role without a history here; going back
 * then does nothing.
 */
let vigente: Historial | null = null;

/** Whether there is a view to go back to. */
export function hayRetroceso(): boolean {
  return vigente?.puedeRetroceder() ?? false;
}

export function retrocederVista(): void {
  vigente?.retroceder();
}

/** From now until the answer is called, for whoever is signed in. */
export function seguirHistorial(alVolver: () => void): () => void {
  const restauracion = history.scrollRestoration;
  // The browser would otherwise scroll by itself on a step back; the former setting is put back at
  // the end.
  history.scrollRestoration = "manual";
  const alRetroceder = ({ state }: PopStateEvent) => {
    // Called before the state is applied, while the root still holds the view being left, and also
    // when the state turns out not to be this role's.
    alVolver();
    vigente?.aplicar(state);
  };
  const seguir = (actual: Raiz, anterior?: Raiz) => {
    const role = categoriaRol(actual);
    // Another role begins with an empty route, so its first view replaces the browser's present
    // entry instead of being pushed after the former role's.
    if (!anterior || role !== categoriaRol(anterior)) vigente = historialDe(role);
    // Compared by identity: changes in other parts of the root, such as the map, write nothing.
    if (!anterior || actual.vistas !== anterior.vistas || actual.sesion !== anterior.sesion)
      vigente?.anotar();
  };
  // Without a previous state this call both chooses the history for the present role and notes the
  // view already shown.
  seguir(raiz());
  const dejar = useRaiz.subscribe(seguir);
  window.addEventListener("popstate", alRetroceder);
  closeAfterViews();
  return () => {
    dejar();
    vigente = null;
    window.removeEventListener("popstate", alRetroceder);
    history.scrollRestoration = restauracion;
  };
}

function historialDe(role: ReturnType<typeof categoriaRol>): Historial | null {
  switch (role) {
    case "admin":
      return historialAdmin(role);
    case "vendedor":
      return historialPantallas(
        role,
        ({ vistas }) => vistas.pantallaVendedor,
        (pantalla) => ({ pantallaVendedor: leerPantallaVendedor(pantalla) }),
      );
    default:
      return null;
  }
}

/**
 * Push or replace is decided inside the callback, because `history.state` may be another one by
 * the time it runs.
 */
function escribir(escritura: EscrituraHistorial | null): void {
  if (!escritura) return;
  whenHistoryRests(() => {
    // A view chosen in an open menu or form takes its place: nobody goes back to that.
    const enLugar = escritura.modo === "replace" || isOpenLayer(history.state);
    if (enLugar) history.replaceState(escritura.estado, document.title);
    else history.pushState(escritura.estado, document.title);
  });
}

function historialPantallas(
  role: string,
  presente: (actual: Raiz) => string,
  cambios: (pantalla: string) => Partial<ParteVistas>,
): Historial {
  let recorrido: RecorridoPantallas = RECORRIDO_INICIAL;
  const mostrar = (siguiente: RecorridoPantallas, pantalla: string) => {
    // First: the change of view is noted at once, and must find it.
    recorrido = siguiente;
    cambiar("vistas", cambios(pantalla));
  };
  return {
    anotar() {
      // The route counts the screen as written from here on, even if the browser's entry is
      // written later.
      const anotado = anotarPantalla(recorrido, presente(raiz()), { role, actual: history.state });
      recorrido = anotado.recorrido;
      escribir(anotado.escribir);
    },
    aplicar(estado) {
      // The route comes back cut to the screen reached. From DASHBOARD, RUTA, CLIENTE a step back
      // leaves DASHBOARD, RUTA with RUTA as the written key, so the `anotar` that follows pushes
      // nothing.
      const destino = pantallaDesdeHistorial(recorrido, estado, role);
      if (destino) mostrar(destino.recorrido, destino.pantalla);
      return destino !== null;
    },
    puedeRetroceder: () => presente(raiz()) !== "DASHBOARD",
    retroceder() {
      const retroceso = retrocesoDePantalla(recorrido, presente(raiz()), { role, actual: history.state });
      // Only asks the browser for the step; the view changes later, when popstate reaches
      // `aplicar`. The other case changes the root directly, without a popstate.
      if (retroceso?.modo === "navegador") history.back();
      if (retroceso?.modo === "mostrar") mostrar(retroceso.recorrido, retroceso.pantalla);
    },
  };
}

function historialAdmin(role: string): Historial {
  let recorrido: RecorridoAdmin = RECORRIDO_ADMIN_INICIAL;
  const presente = () => {
    const { vistaAdministrativa, clienteSeleccionadoId, facturaSeleccionadaId } = raiz().vistas;
    return entradaAdmin(vistaAdministrativa, clienteSeleccionadoId, facturaSeleccionadaId);
  };
  // Looked up on each call, so an invoice deleted since its view was opened is no longer found.
  const existeFactura = (id: string) => raiz().historia.facturasCompra.some((factura) => factura.id === id);
  // With `conVista` false only the two selected ids change and the present view stays.
  const mostrar = (siguiente: RecorridoAdmin, entrada: EntradaAdmin, conVista = true) => {
    // Set before `cambiar`, whose subscriber calls `anotar` and would otherwise compare the view
    // with the old route.
    recorrido = siguiente;
    cambiar("vistas", {
      clienteSeleccionadoId: entrada.selectedClientId,
      facturaSeleccionadaId: entrada.selectedFacturaCompraId,
      ...(conVista && { vistaAdministrativa: leerVistaAdmin(entrada.adminView) }),
    });
  };
  return {
    anotar() {
      const anotado = anotarVista(recorrido, presente(), { role, actual: history.state });
      recorrido = anotado.recorrido;
      escribir(anotado.escribir);
    },
    aplicar(estado) {
      const destino = vistaDesdeHistorial(recorrido, estado, { role, existeFactura });
      if (destino) mostrar(destino.recorrido, destino.entrada, destino.conVista);
      return destino !== null;
    },
    puedeRetroceder: () => puedeRetroceder(recorrido, raiz().vistas.vistaAdministrativa),
    retroceder() {
      const opciones = { role, actual: history.state, existeFactura };
      const retroceso = retrocesoDeVista(recorrido, presente(), opciones);
      if (retroceso?.modo === "navegador") history.back();
      if (retroceso?.modo !== "mostrar") return;
      // Handed over before the root changes, since that change makes `anotar` read `history.state`
      // again.
      escribir(retroceso.escribir);
      mostrar(retroceso.recorrido, retroceso.entrada);
    },
  };
}
