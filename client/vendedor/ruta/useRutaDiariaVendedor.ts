/*
 * Works out a seller's routes of the day from two live collections and from copies on the device.
 * useFuentes gathers what both feeds bring under a key of seller and day, and rutasDeVendedor
 * picks the day's route, the review and the previous one out of it. Until both feeds have answered
 * for certain, a stored copy fills each gap. What is found is written back as the next copy, and
 * visitasDeRuta turns routes into visits with the current clients.
 */
import { useCallback, useEffect, useMemo, useState } from "react";
import { findUserInList, type Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import { senasDeVendedor } from "#domain/rutas/planVendedor";
import type { RutaVendedor } from "#domain/rutas/rutaDelDia";
import {
  type ClienteDeVisita,
  conClientesActuales,
  indiceDeVisitas,
  type RutaConId,
  type RutasDeVendedor,
  rutasDeVendedor,
  type SenasDeVendedor,
  type VisitaRutaDia,
  visitasDeRuta,
} from "#domain/rutas/rutaVendedor";
import { type Dia, sumarDias } from "#domain/tiempo";
import { type DocumentRecord, subscribeLocalRoutes } from "../../data";
import { guardarCopia, type Jornada, leerCopia, sinRutaConocida } from "./copiasRuta";

/**
 * "ready" needs the day's route, remembered or found, or the certain answer that there is none.
 * "failed" goes before both, also while a route is shown.
 */
type EstadoRuta = "idle" | "loading" | "ready" | "failed";

export interface RutaDiariaVendedor {
  rutaActiva: RutaVendedor | null;
  rutaMostrada: readonly VisitaRutaDia[];
  rutaRepasoMostrada: readonly VisitaRutaDia[];
  /** Yesterday's, in the same way. */
  rutaAnteriorMostrada: readonly VisitaRutaDia[];
  historialRutas: readonly RutaVendedor[];
  /**
   * Unlike estadoRutaActual this ends as soon as a review can be shown, though the day's route is
   * still awaited.
   */
  cargandoRuta: boolean;
  estadoRutaActual: EstadoRuta;
  errorRuta: string | null;
  /** The server can't be asked, but has said today that there is none. */
  yaSinRuta: boolean;
  reintentarRuta: () => void;
}

interface Solicitud {
  habilitado: boolean;
  usuarioId: string;
  nombreSesion: string;
  fecha: Dia;
  usuarios: readonly Usuario[];
  cargandoUsuarios: boolean;
  clientes: readonly ClienteDeVisita[];
}

const FUENTES = { optimizadas: "rutas_optimizadas", manuales: "rutas" } as const;
type Fuente = keyof typeof FUENTES;

/**
 * State of one request, kept apart by collection: either may answer, fail or recover without
 * touching what the other has brought.
 */
interface Recibido {
  /** The request that this answers. */
  clave: string;
  rutas: Partial<Record<Fuente, readonly RutaConId[]>>;
  /** What the server has said, not only the device: a list of its own may be older than the route it remembers. */
  ciertas: Partial<Record<Fuente, boolean>>;
  fallos: Partial<Record<Fuente, string>>;
}

/**
 * One constant object, so that its empty rutas keep their identity and the memos that depend on
 * them don't run at each render.
 */
const NADA: Recibido = { clave: "", rutas: {}, ciertas: {}, fallos: {} };
const SIN_RESPUESTA = "No se pudo consultar la ruta asignada.";
const SIN_RUTAS: readonly RutaConId[] = [];

/**
 * Where a seller goes today. What the device remembers is shown at once; the feeds bring what is true, in any order, and
 * a failure of theirs takes nothing away.
 */
export function useRutaDiariaVendedor(solicitud: Solicitud): RutaDiariaVendedor {
  const { habilitado, fecha, clientes, cargandoUsuarios } = solicitud;
  const usuarioId = solicitud.usuarioId.trim();
  const activa = habilitado && usuarioId !== "" && fecha !== "";
  // For "ana" on 2026-03-10 it is "ana::2026-03-10". Empty means that there is nothing to ask, and
  // useFuentes doesn't subscribe.
  const clave = activa ? `${usuarioId}::${fecha}` : "";
  const jornada = useMemo<Jornada>(() => ({ usuarioId, fecha }), [usuarioId, fecha]);
  // Counts the attempts; its value matters only in being another one than before.
  const [vez, setVez] = useState(0);
  const { rutas, ciertas, fallos } = useFuentes(clave, vez);
  const vendedor = useSenas(solicitud);

  // Read once for each seller and day. What the effect below stores later doesn't come back
  // through here.
  const copias = useMemo(
    () =>
      activa
        ? {
            delDia: leerCopia("delDia", jornada),
            repaso: leerCopia("repaso", jornada),
            anterior: leerCopia("anterior", jornada),
          }
        : { delDia: null, repaso: null, anterior: null },
    [activa, jornada],
  );
  const halladas = useMemo<RutasDeVendedor>(() => {
    const { optimizadas = SIN_RUTAS, manuales = SIN_RUTAS } = rutas;
    return rutasDeVendedor({ optimizadas, manuales }, vendedor, fecha);
  }, [rutas, vendedor, fecha]);

  const fallo = fallos.optimizadas ?? fallos.manuales ?? null;
  // Only then does a missing route mean that there is none. A failure, users still loading or a
  // list from the device alone leave the question open.
  const completo =
    fallo === null && !cargandoUsuarios && ciertas.optimizadas === true && ciertas.manuales === true;
  // A found route wins; without one, a complete answer gives null, and an incomplete one the copy.
  // So a copy goes away only when both collections have said for certain that its route is no
  // more.
  const vigente = (clase: "delDia" | "repaso" | "anterior") =>
    activa ? (halladas[clase] ?? (completo ? null : copias[clase])) : null;
  const [delDia, repaso, anterior] = [vigente("delDia"), vigente("repaso"), vigente("anterior")];

  const porCodigo = useMemo(() => indiceDeVisitas(clientes), [clientes]);
  useEffect(() => {
    if (!activa) return;
    const guardar = (clase: "delDia" | "repaso" | "anterior", ruta: RutaConId | null) => {
      // A null is stored only when the answer is complete. Written earlier, it would wipe the copy
      // at each opening, before the feeds have spoken.
      if (halladas[clase] || completo) guardarCopia(clase, jornada, ruta);
    };
    // The day's route is stored with its clients brought up to date, so a change in clientes
    // stores it again.
    guardar("delDia", halladas.delDia && conClientesActuales(halladas.delDia, porCodigo));
    guardar("repaso", halladas.repaso);
    guardar("anterior", halladas.anterior);
  }, [activa, completo, halladas, jornada, porCodigo]);

  const estadoRutaActual = (): EstadoRuta => {
    if (!activa) return "idle";
    if (fallo !== null) return "failed";
    return delDia || completo ? "ready" : "loading";
  };
  // The remembered route stands first in the history while the feeds haven't brought one for the
  // day; once they have, it would stand there twice.
  const historial =
    !completo && !halladas.delDia && copias.delDia
      ? [copias.delDia, ...halladas.candidatas]
      : halladas.candidatas;
  const reintentarRuta = useCallback(() => setVez((antes) => antes + 1), []);
  return {
    rutaActiva: delDia,
    rutaMostrada: useMemo(() => visitasDeRuta(delDia, porCodigo, fecha), [delDia, porCodigo, fecha]),
    rutaRepasoMostrada: useMemo(() => visitasDeRuta(repaso, porCodigo, fecha), [repaso, porCodigo, fecha]),
    rutaAnteriorMostrada: useMemo(
      () => (anterior ? visitasDeRuta(anterior, porCodigo, sumarDias(fecha, -1)) : []),
      [anterior, porCodigo, fecha],
    ),
    historialRutas: activa ? historial : SIN_RUTAS,
    cargandoRuta: activa && !delDia && !repaso && !completo && fallo === null,
    estadoRutaActual: estadoRutaActual(),
    errorRuta: activa ? fallo : null,
    yaSinRuta: activa && fallo !== null && sinRutaConocida(jornada),
    reintentarRuta,
  };
}

/** What both collections of routes have brought for a request; what comes for an earlier one is dropped. */
function useFuentes(clave: string, vez: number): Recibido {
  const [recibido, setRecibido] = useState(NADA);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt subscribes anew
  useEffect(() => {
    if (clave === "") return;
    // A first answer under a new key starts from nothing. A retry has the same key, so routes and
    // failures stay until the feeds replace them: a failure goes only with a certain answer of its
    // own collection.
    const anotar = (cambio: (antes: Recibido) => Recibido) =>
      setRecibido((antes) => cambio(antes.clave === clave ? antes : { ...NADA, clave }));
    const finales = (["optimizadas", "manuales"] as const).map((fuente) =>
      subscribeLocalRoutes(
        FUENTES[fuente],
        (documentos, cierta) =>
          anotar(({ rutas, ciertas, fallos: { [fuente]: fallo, ...fallos } }) => ({
            clave,
            fallos: cierta || fallo === undefined ? fallos : { ...fallos, [fuente]: fallo },
            ciertas: { ...ciertas, [fuente]: cierta },
            rutas: { ...rutas, [fuente]: documentos.map(leerRuta) },
          })),
        (error) => {
          console.error(`No se pudo sincronizar el catálogo local de rutas (${FUENTES[fuente]}):`, error);
          // An Error with an empty message, or something thrown that is no Error, gets the general
          // text, so fallos never holds an empty string.
          const motivo = (error instanceof Error && error.message) || SIN_RESPUESTA;
          anotar((antes) => ({ ...antes, fallos: { ...antes.fallos, [fuente]: motivo } }));
        },
      ),
    );
    // Both subscriptions end before the next key or attempt begins its own.
    return () => {
      for (const terminar of finales) terminar();
    };
  }, [clave, vez]);
  // After a change of day or seller the state still holds the old answer for a render; comparing
  // keys hides it at once.
  return recibido.clave === clave ? recibido : NADA;
}

function leerRuta({ id, data }: DocumentRecord): RutaConId {
  return comoRegistro<RutaVendedor>(id, data);
}

/**
 * A seller missing from usuarios, as while they load, is described by his id and the session's
 * name alone.
 */
function useSenas({ usuarioId, nombreSesion, usuarios }: Solicitud): SenasDeVendedor {
  return useMemo(
    () => senasDeVendedor(usuarioId, findUserInList(usuarios, usuarioId) ?? {}, nombreSesion),
    [usuarioId, nombreSesion, usuarios],
  );
}
