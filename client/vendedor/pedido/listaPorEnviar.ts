import { create } from "zustand";
import { esRegistro } from "#domain/registro";
import { leerSesionGuardada } from "../../auth";
import { readScopedJson, type ScopedStorageOptions, scopedStorageKey, writeScopedJson } from "../../data";

/**
 * What a seller has made and the company doesn't know yet, one list for each kind. Each entry has its request id from its
 * beginning, so that sending it again makes no second one. `enviarSolo` sends them.
 */
export interface ListaPorEnviar<Una extends { requestId: string }> {
  /** What waits, for a screen that shows it. */
  useLista(): readonly Una[];
  lista(): readonly Una[];
  /** Brings what this person has left on the device. */
  cargar(): void;
  /** Follows what he does in other windows. */
  seguir(): () => void;
  /** Answers whether the device has kept it: what isn't kept can't wait. */
  guardar(una: Una): boolean;
  olvidar(una: Pick<Una, "requestId">): void;
}

/** `esUna` tells an entry that was written here from one that was cut. */
export function listaPorEnviar<Una extends { requestId: string }>(
  clave: string,
  esUna: (guardada: Record<string, unknown>) => boolean,
): ListaPorEnviar<Una> {
  let propias: ScopedStorageOptions = {};
  const useLista = create<readonly Una[]>()(() => []);

  function leer(): readonly Una[] {
    const guardadas = readScopedJson(clave, propias);
    return Array.isArray(guardadas) ? guardadas.filter(esEntera) : [];
  }
  const esEntera = (guardada: unknown): guardada is Una =>
    esRegistro(guardada) && typeof guardada.requestId === "string" && esUna(guardada);
  const mostrar = () => useLista.setState(leer(), true);
  const sin = ({ requestId }: Pick<Una, "requestId">) => leer().filter((una) => una.requestId !== requestId);

  function escribir(lista: readonly Una[]): void {
    writeScopedJson(clave, lista, propias);
    mostrar();
  }
  return {
    useLista,
    lista: useLista.getState,
    cargar() {
      propias = { scopeUser: leerSesionGuardada()?.user ?? "" };
      mostrar();
    },
    seguir() {
      const suya = scopedStorageKey(clave, undefined, propias.scopeUser);
      const alCambiar = ({ key }: StorageEvent) => {
        if (key === suya) mostrar();
      };
      window.addEventListener("storage", alCambiar);
      return () => window.removeEventListener("storage", alCambiar);
    },
    guardar(una) {
      escribir([...sin(una), una]);
      return leer().some(({ requestId }) => requestId === una.requestId);
    },
    olvidar(una) {
      escribir(sin(una));
    },
  };
}
