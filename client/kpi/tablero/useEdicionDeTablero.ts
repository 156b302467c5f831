/*
 * Holds the state of arranging a dashboard: moved places, the open builder, the chosen device and
 * a view asked for meanwhile. Moves are kept apart in `movidas` and laid over the cards for
 * display; they reach `setKpis` only after they have been stored. Saving sets a ref that makes
 * further moves, saves and deletions stop at once, without waiting for a render. Leaving with
 * unsaved moves first parks the destination in `pendiente`, and `responder` then saves, discards
 * or stays. A card is stored only after the pending moves have been.
 */
import { useCallback, useMemo, useRef, useState } from "react";
import { withInicioSummaryDefinitions } from "#domain/kpi/definiciones/inicio";
import type { VistaKpi } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import {
  conGuardadas,
  conLugares,
  type Dispositivo,
  type LugaresNuevos,
  moverTarjeta,
} from "#domain/kpi/tablero/edicion";
import type { CategoriaDeGraficos } from "#domain/kpi/tablero/tarjetasDeVista";
import { deleteKpiDefinition } from "../../services/kpi";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showError, showSuccess, showWarning } from "../../ui/notifier";
import { leave, useUnsavedWork } from "../../ui/unsavedWork";
import { guardarOrden, guardarTarjeta } from "./guardarTarjetas";

/** A view that somebody wants to go to, with the part of the charts. */
export interface Destino {
  vista: VistaKpi;
  categoria?: CategoriaDeGraficos;
}

/** What is being made or changed in the place of the cards. */
export type Constructor =
  { tipo: "nueva"; grafico: boolean } | { tipo: "tarjeta"; id: string } | { tipo: "resumen"; id: string };

export interface EdicionDeTablero {
  /** All cards, those that were moved in their new places. */
  kpis: readonly DefinicionKpi[];
  editando: boolean;
  dispositivo: Dispositivo;
  guardando: boolean;
  obra: Constructor | null;
  /** Asked for while the places weren't saved. */
  pendiente: Destino | null;
  empezar: () => void;
  elegirDispositivo: (dispositivo: Dispositivo) => void;
  abrir: (obra: Constructor | null) => void;
  /** For what couldn't be stored after all. Whoever has gone on to something else meanwhile isn't called back. */
  reabrir: (obra: Constructor) => void;
  /** `visibles`: the cards of the view in their order. */
  mover: (visibles: readonly string[], desde: number, hasta: number) => void;
  /**
   * Resolves to false if storing failed or another save is under way, and to true also when there
   * was nothing to store.
   */
  guardar: () => Promise<boolean>;
  descartar: () => void;
  pedirVista: (destino: Destino) => void;
  responder: (respuesta: "guardar" | "descartar" | "seguir") => Promise<void>;
  /**
   * Resolves to null if the card wasn't stored because there is no `setKpis`, a save is running or
   * the moves couldn't be saved. An error in storing the card itself rejects.
   */
  guardarTarjeta: (editada: DefinicionKpi) => Promise<DefinicionKpi | null>;
  eliminar: (id: string) => void;
}

const ESPERA = "Espera a que termine el guardado del orden";

const SIN_MOVER: LugaresNuevos = new Map();

/** The state of somebody who arranges a dashboard. `setKpis` hears of what was stored; until then only he sees it. */
export function useEdicionDeTablero({
  kpis,
  setKpis,
  vista,
  elegida,
  enCelular,
  irA,
}: {
  kpis: readonly DefinicionKpi[];
  setKpis: ((kpis: readonly DefinicionKpi[]) => void) | undefined;
  vista: VistaKpi;
  elegida: VistaKpi;
  enCelular: boolean;
  irA: (destino: Destino) => void;
}): EdicionDeTablero {
  const [editando, setEditando] = useState(false);
  const [dispositivo, setDispositivo] = useState<Dispositivo>(enCelular ? "mobile" : "desktop");
  const [guardando, setGuardando] = useState(false);
  const [movidas, setMovidas] = useState(SIN_MOVER);
  const [obra, setObra] = useState<Constructor | null>(null);
  const [pendiente, setPendiente] = useState<Destino | null>(null);
  // The view being arranged, or null if none is. `reabrir` compares the value of its own render
  // with the ref, and so notices that the view has changed or the arranging has ended since.
  const enEdicion = editando ? vista : null;
  const enEdicionAhora = useRef(enEdicion);
  enEdicionAhora.current = enEdicion;
  // A second press comes before the page has drawn the first one's effect.
  const ocupado = useRef(false);
  const lista = useMemo(
    () => (vista === "INICIO" && setKpis ? withInicioSummaryDefinitions(kpis) : kpis),
    [kpis, vista, setKpis],
  );
  // Without moves the list itself is passed on, so nothing that depends on it changes.
  const arregladas = useMemo(
    () => (movidas.size > 0 ? conLugares(lista, vista, movidas) : lista),
    [lista, vista, movidas],
  );
  useUnsavedWork(movidas.size > 0 && movidas);
  // While something is being stored, somebody else's changes arrive.
  const presentes = useRef(kpis);
  presentes.current = kpis;
  // Merges into the newest list, not the one from before the wait, which would undo changes that
  // came in between.
  const anotar = (guardadas: readonly DefinicionKpi[]) =>
    setKpis?.(conGuardadas(presentes.current, guardadas));

  const terminar = () => {
    setMovidas(SIN_MOVER);
    setObra(null);
    setPendiente(null);
    setEditando(false);
  };

  const guardarCambios = async (): Promise<boolean> => {
    if (ocupado.current) return false;
    // Nothing to store counts as success, so that callers can go on.
    if (movidas.size === 0 || !setKpis) return true;
    ocupado.current = true;
    setGuardando(true);
    try {
      // The stored cards are noted before the moves are dropped; the other way round, the old
      // order could show again. After a failure the moves remain and can be saved once more.
      anotar(await guardarOrden(lista, movidas, vista));
      setMovidas(SIN_MOVER);
      return true;
    } catch (error) {
      console.error("Error guardando orden de KPIs:", error);
      showError("No fue posible guardar el orden de las tarjetas");
      return false;
    } finally {
      ocupado.current = false;
      setGuardando(false);
    }
  };

  const guardar = async () => {
    if (!(await guardarCambios())) return false;
    terminar();
    showSuccess("Orden de tarjetas guardado");
    return true;
  };

  const descartar = () => {
    if (ocupado.current) return;
    if (movidas.size > 0) showWarning("Cambios de orden descartados");
    terminar();
  };

  const cambiarVista = (destino: Destino) => {
    setObra(null);
    irA(destino);
  };

  const libre = () => {
    if (ocupado.current) showWarning(ESPERA);
    return !ocupado.current;
  };

  const mover = (visibles: readonly string[], desde: number, hasta: number) => {
    if (ocupado.current) return;
    // Built on the former moves, so two moves before a render add up. If `moverTarjeta` gives
    // nothing, the same map is returned and React has no change to draw.
    setMovidas((antes) => moverTarjeta(antes, visibles, { desde, hasta, dispositivo }) ?? antes);
  };
  // Cards are drawn again only when what they get has changed.
  const moverAhora = useRef(mover);
  moverAhora.current = mover;
  const eliminarAhora = useRef((_id: string) => {});
  eliminarAhora.current = (id) => {
    if (!setKpis || !libre()) return;
    showConfirm("¿Borrar Indicador?", () => {
      deleteKpiDefinition(id).then(
        () => {
          // The question and the deletion take time, so the card is removed from the list as it is
          // by then.
          setKpis(presentes.current.filter((definicion) => definicion.id !== id));
          // Closes the builder only if it shows the deleted card; one opened for something else
          // stays.
          setObra((antes) => (antes?.tipo === "tarjeta" && antes.id === id ? null : antes));
          showSuccess("Borrado correctamente");
        },
        (error: unknown) => {
          console.error("Error eliminando indicador:", error);
          showError(`No fue posible borrar la tarjeta: ${mensajeDeError(error)}`);
        },
      );
    });
  };

  return {
    kpis: arregladas,
    editando,
    dispositivo,
    guardando,
    obra,
    pendiente,
    empezar: () => {
      setMovidas(SIN_MOVER);
      setObra(null);
      setEditando(true);
    },
    elegirDispositivo: setDispositivo,
    abrir: setObra,
    reabrir: (anterior) => {
      // A builder that is already open wins over the one to be reopened.
      if (enEdicion === enEdicionAhora.current) setObra((actual) => actual ?? anterior);
    },
    mover: useCallback((visibles, desde, hasta) => moverAhora.current(visibles, desde, hasta), []),
    guardar,
    descartar,
    pedirVista: (destino) => {
      // While the order is being saved, the request is turned down with a warning. With moves
      // pending the destination is kept for `responder`; without them `leave` decides whether the
      // view may change.
      if (editando && !libre()) return;
      if (movidas.size > 0) setPendiente(destino);
      // A card may be half made.
      else leave(() => cambiarVista(destino));
    },
    responder: async (respuesta) => {
      // Taken out first because saving and discarding both end in `terminar`, which clears
      // `pendiente`.
      const destino = pendiente;
      if (respuesta === "seguir") {
        setPendiente(null);
        return;
      }
      // If saving fails, the destination stays pending and the view doesn't change.
      if (respuesta === "guardar" && !(await guardar())) return;
      if (respuesta === "descartar") descartar();
      if (!destino) return;
      // `terminar` has just ended the arranging, so it is switched on again to go on in the new
      // view.
      setEditando(true);
      cambiarVista(destino);
    },
    guardarTarjeta: async (editada) => {
      if (!setKpis || !libre() || !(await guardarCambios())) return null;
      // `arregladas` is from the render of the press and still contains the moves that were stored
      // a moment ago, so the card is stored against the order that was on screen.
      const guardada = await guardarTarjeta({ lista: arregladas, editada, vista, elegida, dispositivo });
      // The retired cards are noted together with the stored one, so the list shows both changes
      // at once.
      anotar([guardada.tarjeta, ...guardada.retiradas]);
      setObra(null);
      if (guardada.retiradas.length > 0) {
        showWarning(
          "Indicador guardado. Se desactivaron ciclos comerciales duplicados para mantener una sola configuracion global.",
        );
      } else {
        showSuccess("Indicador Guardado");
      }
      return guardada.tarjeta;
    },
    eliminar: useCallback((id) => eliminarAhora.current(id), []),
  };
}
