import { useEffect, useMemo, useState } from "react";
import { esSoloContacto } from "#domain/clientes/cliente";
import { identificadoresDeCliente } from "#domain/clientes/identificadores";
import {
  buildClientIndex,
  type ClienteConId,
  type ClientIndex,
  clientNameKey,
} from "#domain/clientes/kardex/indice";
import { readScopedItem, writeScopedItem } from "../../data";
import { useRutaAsignada } from "../useRutaAsignada";

const CLAVE_GUARDADA = "ic_cliente";

export interface Seleccion {
  /** Those that can be chosen. */
  listados: readonly ClienteConId[];
  indice: ClientIndex;
  /** As the index holds him: what belongs to him is told by this record. */
  registro: ClienteConId | null;
  /** As he is shown: with the route that is driven to him now. */
  cliente: ClienteConId | null;
  clave: string;
  identificadores: readonly string[];
  /** An empty key goes back to the first client. */
  elegir: (clave: string) => void;
}

/** Which client the kardex is about. The choice is remembered for the next time. */
export function useSeleccion({
  clientes,
  initialClientId = "",
  fixedClient,
}: {
  clientes: readonly ClienteConId[];
  initialClientId: string | undefined;
  fixedClient: boolean;
}): Seleccion {
  const [pedida, setPedida] = useState(() => initialClientId || readScopedItem(CLAVE_GUARDADA) || "");
  const [inicial, setInicial] = useState(initialClientId);
  if (inicial !== initialClientId) {
    setInicial(initialClientId);
    if (initialClientId) setPedida(initialClientId);
  }

  const listados = useMemo(() => clientes.filter((cliente) => !esSoloContacto(cliente)), [clientes]);
  const indice = useMemo(() => buildClientIndex(listados), [listados]);

  const buscada = clientNameKey(pedida);
  const hallado = (indice.byPrimaryIdentifier.get(buscada) ?? indice.byNit.get(buscada))?.client;
  const registro = hallado ?? (fixedClient ? null : (listados[0] ?? null));
  const clave = registro ? claveDe(registro) : fixedClient ? pedida : "";

  const ruta = useRutaAsignada(registro, {
    avisoDeFallo: "[KardexCliente] No se pudo recuperar la pertenencia local a rutas:",
    includeInactive: true,
  });
  const cliente = useMemo(
    () => (registro && ruta && ruta !== registro.ruta ? { ...registro, ruta } : registro),
    [registro, ruta],
  );
  const identificadores = useMemo(
    () => (registro ? identificadoresDeCliente(registro, indice) : []),
    [registro, indice],
  );

  useEffect(() => {
    if (clave !== "") writeScopedItem(CLAVE_GUARDADA, clave);
  }, [clave]);

  return { listados, indice, registro, cliente, clave, identificadores, elegir: setPedida };
}

export function claveDe({ codigo, id }: ClienteConId): string {
  return codigo?.trim() || id?.trim() || "";
}
