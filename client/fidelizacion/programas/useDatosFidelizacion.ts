import { useEffect, useEffectEvent, useRef } from "react";
import type { MovimientoMostrado, PaginaProgramas } from "#domain/fidelizacion/consultas";
import { BoundedMap } from "../../base/boundedMap";
import { sessionScope } from "../../services";
import {
  consultarMovimientosFidelizacion,
  consultarProgramasFidelizacion,
  guardarProgramasConfirmados,
  leerProgramasConfirmados,
  suscribirCambiosFidelizacion,
} from "../../services/fidelizacion";
import { mensajeErrorFidelizacion } from "../mensajeErrorFidelizacion";
import { useEstadoDeClave } from "./useEstadoDeClave";

interface Historia {
  movimientos: MovimientoMostrado[];
  siguiente: string;
}

/** What the view shows for one client, or for all. */
interface Entrada {
  datos: PaginaProgramas | null;
  historia: Historia | null;
}

/** Of all views of the page: who comes back to a client sees him at once. */
const cacheVistasFidelizacion = new BoundedMap<string, Entrada>(8);

const NADA: Entrada = { datos: null, historia: null };

export interface LugarDeVista {
  sesion: string;
  roleId: string;
  /** Empty for all clients. */
  clienteId: string;
}

/** All that an invoice needs. The history is by far the longest of the lists, and sellers open orders on their phones. */
const SIN_HISTORIA = ["fidelizacionProgramas", "fidelizacionCuentas"] as const;

export function claveDeVista({ sesion, roleId, clienteId }: LugarDeVista): string {
  return [sesion, roleId, clienteId].join(":");
}

export interface DatosDeVista extends Entrada {
  cargando: boolean;
  cargandoHistoria: boolean;
  error: string;
  errorHistoria: string;
  recargarFidelizacion: () => Promise<void>;
  masProgramas: () => Promise<void>;
  masMovimientos: () => Promise<void>;
  /** After a programme was saved: no view shows the former ones again. */
  olvidarProgramas: () => void;
}

/** Programmes, accounts and history of a view, read from the device and read anew with every change. */
export function useDatosFidelizacion(lugar: LugarDeVista, paraFactura = false): DatosDeVista {
  const { sesion, roleId, clienteId } = lugar;
  const clave = claveDeVista(lugar);
  const conHistoria = clienteId !== "" && !paraFactura;
  const [estado, cambiar] = useEstadoDeClave(clave, () => ({
    ...leerVistaFidelizacion(lugar),
    cargando: true,
    cargandoHistoria: conHistoria,
    error: "",
    errorHistoria: "",
  }));
  /** Counts the loads: an earlier one that ends late is void. */
  const vez = useRef(0);

  const poner = (parte: Partial<Entrada>) => {
    const entrada = { ...NADA, ...cacheVistasFidelizacion.get(clave), ...parte };
    cacheVistasFidelizacion.set(clave, entrada);
    cambiar(entrada);
  };

  async function recargarFidelizacion(): Promise<void> {
    vez.current += 1;
    const esta = vez.current;
    const vigente = () => esta === vez.current && sesion === sessionScope();
    cambiar({ cargando: true, cargandoHistoria: conHistoria, error: "", errorHistoria: "" });

    const programas = async () => {
      try {
        const datos = await consultarProgramasFidelizacion(clienteId);
        if (!vigente()) return;
        if (clienteId === "") guardarProgramasConfirmados(datos, sesion, roleId);
        poner({ datos });
      } catch (fallo) {
        if (vigente()) cambiar({ error: mensajeErrorFidelizacion(fallo) });
      }
      if (vigente()) cambiar({ cargando: false });
    };
    const historia = async () => {
      if (!conHistoria) return;
      try {
        const leida = await consultarMovimientosFidelizacion(clienteId);
        if (vigente()) poner({ historia: leida });
      } catch (fallo) {
        if (vigente()) cambiar({ errorHistoria: mensajeErrorFidelizacion(fallo) });
      }
      if (vigente()) cambiar({ cargandoHistoria: false });
    };
    await Promise.all([programas(), historia()]);
  }

  const alCambiar = useEffectEvent(() => void recargarFidelizacion());
  const alFallar = useEffectEvent((fallo: unknown) => cambiar({ error: mensajeErrorFidelizacion(fallo) }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another client, role or session is followed anew
  useEffect(() => {
    alCambiar();
    const claves = paraFactura ? SIN_HISTORIA : undefined;
    const dejar = suscribirCambiosFidelizacion(() => alCambiar(), alFallar, claves);
    return () => {
      vez.current += 1;
      dejar();
    };
  }, [clave]);

  /** What a next page is put behind; a list that has been read anew meanwhile ends elsewhere. */
  const actual = () => (sesion === sessionScope() ? (cacheVistasFidelizacion.get(clave) ?? estado) : NADA);

  return {
    ...estado,
    recargarFidelizacion,
    async masProgramas() {
      const desde = estado.datos?.siguiente;
      const pagina = await consultarProgramasFidelizacion(clienteId, desde);
      const { datos } = actual();
      if (!datos || datos.siguiente !== desde) return;
      const porId = new Map([...datos.programas, ...pagina.programas].map((uno) => [uno.id, uno]));
      const { siguiente, activos } = pagina;
      poner({ datos: { ...datos, programas: [...porId.values()], siguiente, activos } });
    },
    async masMovimientos() {
      const desde = estado.historia?.siguiente;
      const pagina = await consultarMovimientosFidelizacion(clienteId, desde);
      const { historia } = actual();
      if (!historia || historia.siguiente !== desde) return;
      const movimientos = [...historia.movimientos, ...pagina.movimientos];
      poner({ historia: { movimientos, siguiente: pagina.siguiente } });
    },
    olvidarProgramas() {
      cacheVistasFidelizacion.delete(claveDeVista({ ...lugar, clienteId: "" }));
      poner({ datos: null });
    },
  };
}

function leerVistaFidelizacion(lugar: LugarDeVista): Entrada {
  const clave = claveDeVista(lugar);
  const conocida = cacheVistasFidelizacion.get(clave);
  if (conocida || lugar.clienteId !== "") return conocida ?? NADA;
  const datos = leerProgramasConfirmados(lugar.sesion, lugar.roleId);
  if (!datos) return NADA;
  const entrada = { datos, historia: null };
  cacheVistasFidelizacion.set(clave, entrada);
  return entrada;
}
