import { useCallback, useEffect, useRef, useState } from "react";
import { withInicioSummaryDefinitions } from "#domain/kpi/definiciones/inicio";
import type { VistaKpi } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import {
  anotarLugares,
  conTarjeta,
  type Dispositivo,
  devolverLugares,
  type LugaresDeVista,
  moverTarjeta,
} from "#domain/kpi/tablero/edicion";
import type { CategoriaDeGraficos } from "#domain/kpi/tablero/tarjetasDeVista";
import { deleteKpiDefinition } from "../../services/kpi";
import { showConfirm, showError, showSuccess, showWarning } from "../../ui/notifier";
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
  editando: boolean;
  dispositivo: Dispositivo;
  guardando: boolean;
  conCambios: boolean;
  obra: Constructor | null;
  /** Asked for while the places weren't saved. */
  pendiente: Destino | null;
  empezar: () => void;
  elegirDispositivo: (dispositivo: Dispositivo) => void;
  abrir: (obra: Constructor | null) => void;
  mover: (desde: number, hasta: number) => void;
  guardar: () => Promise<boolean>;
  descartar: () => void;
  pedirVista: (destino: Destino) => void;
  responder: (respuesta: "guardar" | "descartar" | "seguir") => Promise<void>;
  guardarTarjeta: (editada: DefinicionKpi) => Promise<DefinicionKpi | null>;
  eliminar: (id: string) => void;
}

const ESPERA = "Espera a que termine el guardado del orden";

/** The state of somebody who arranges a dashboard. `setKpis` hears of each change at once; the server when it is saved. */
export function useEdicionDeTablero({
  kpis,
  setKpis,
  vista,
  elegida,
  visibles,
  enCelular,
  irA,
}: {
  kpis: readonly DefinicionKpi[];
  setKpis: ((kpis: readonly DefinicionKpi[]) => void) | undefined;
  vista: VistaKpi;
  elegida: VistaKpi;
  /** The cards of the view in their order. */
  visibles: readonly string[];
  enCelular: boolean;
  irA: (destino: Destino) => void;
}): EdicionDeTablero {
  const [editando, setEditando] = useState(false);
  const [dispositivo, setDispositivo] = useState<Dispositivo>(enCelular ? "mobile" : "desktop");
  const [guardando, setGuardando] = useState(false);
  const [sinGuardar, setSinGuardar] = useState<readonly DefinicionKpi[] | null>(null);
  const [obra, setObra] = useState<Constructor | null>(null);
  const [pendiente, setPendiente] = useState<Destino | null>(null);
  const lugares = useRef<LugaresDeVista>(new Map());
  // A second press comes before the page has drawn the first one's effect.
  const ocupado = useRef(false);
  const lista = vista === "INICIO" ? withInicioSummaryDefinitions(kpis) : kpis;

  // While nothing was moved, each view that is opened is remembered as it stood.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the places are those of the moment in which the view opens
  useEffect(() => {
    if (editando && !sinGuardar) lugares.current = anotarLugares(lista, vista);
  }, [editando, vista]);

  const terminar = () => {
    setSinGuardar(null);
    setObra(null);
    setPendiente(null);
    setEditando(false);
  };

  const guardarCambios = async (): Promise<boolean> => {
    if (ocupado.current) return false;
    if (!sinGuardar || !setKpis) return true;
    ocupado.current = true;
    setGuardando(true);
    try {
      await guardarOrden(sinGuardar, new Set(visibles), vista);
      setSinGuardar(null);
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
    if (sinGuardar) {
      setKpis?.(devolverLugares(sinGuardar, vista, lugares.current));
      showWarning("Cambios de orden descartados");
    }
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

  const mover = (desde: number, hasta: number) => {
    if (ocupado.current) return;
    const movida = moverTarjeta(sinGuardar ?? lista, visibles, { desde, hasta, vista, dispositivo });
    if (!movida) return;
    setSinGuardar(movida);
    setKpis?.(movida);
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
          setKpis(lista.filter((definicion) => definicion.id !== id));
          setSinGuardar((antes) => antes?.filter((definicion) => definicion.id !== id) ?? null);
          setObra((antes) => (antes?.tipo === "tarjeta" && antes.id === id ? null : antes));
          showSuccess("Borrado correctamente");
        },
        (error: unknown) => console.error("Error eliminando indicador:", error),
      );
    });
  };

  return {
    editando,
    dispositivo,
    guardando,
    obra,
    pendiente,
    conCambios: sinGuardar !== null,
    empezar: () => {
      setSinGuardar(null);
      setObra(null);
      setEditando(true);
    },
    elegirDispositivo: setDispositivo,
    abrir: setObra,
    mover: useCallback((desde, hasta) => moverAhora.current(desde, hasta), []),
    guardar,
    descartar,
    pedirVista: (destino) => {
      if (!editando) cambiarVista(destino);
      else if (!libre()) return;
      else if (sinGuardar) setPendiente(destino);
      else cambiarVista(destino);
    },
    responder: async (respuesta) => {
      const destino = pendiente;
      if (respuesta === "seguir") {
        setPendiente(null);
        return;
      }
      if (respuesta === "guardar" && !(await guardar())) return;
      if (respuesta === "descartar") descartar();
      if (!destino) return;
      setEditando(true);
      cambiarVista(destino);
    },
    guardarTarjeta: async (editada) => {
      if (!setKpis || !libre() || !(await guardarCambios())) return null;
      const guardada = await guardarTarjeta({ lista, editada, vista, elegida, dispositivo });
      setKpis(conTarjeta(lista, guardada));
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
