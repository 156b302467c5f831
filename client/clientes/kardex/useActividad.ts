/*
 * Joins three origins of a client's activity: lists handed in by the host, live subscriptions and
 * the stored snapshot. The host's lists win where they exist; for the other sources a subscription
 * is opened, and actividadEnUso decides between its state and the snapshot. Live states are also
 * remembered per client outside React, which lets a client seen shortly before appear without an
 * empty frame.
 */
import { useEffect, useMemo, useState } from "react";
import { clientNameKey } from "#domain/clientes/kardex/indice";
import { BoundedMap } from "../../base/boundedMap";
import { scopedStorageKey } from "../../data";
import {
  type ActivitySourceState,
  actividadEnUso,
  type EstadoActividad,
  emptyClientActivityState,
  subscribeClientActivity,
} from "./actividad";
import type { ClientKardexSnapshot, FuenteActividad, RegistroActividad } from "./instantanea";

/** Of the clients that were looked at last, so that going back to one shows him at once. */
const recientes = new BoundedMap<string, EstadoActividad>(8);

interface Entrada {
  identificadores: readonly string[];
  /** Whose device and which orders the activity is seen with. */
  scopeHash: string;
  /** Of all clients, from a host that holds them; absent: they are followed here. */
  visitas: readonly RegistroActividad[] | undefined;
  comentarios: readonly RegistroActividad[] | undefined;
  instantanea: ClientKardexSnapshot | null;
}

/** Visits, comments, returns and deliveries of one client. */
export function useActividad({
  identificadores,
  scopeHash,
  visitas,
  comentarios,
  instantanea,
}: Entrada): EstadoActividad {
  // The names are sorted, so the same names in another order find the same entry.
  const clave = scopedStorageKey(
    ["client_kardex_activity", scopeHash || "legacy", [...identificadores].sort().join("|")].join(":"),
  );
  // The key travels with the state, so a render can tell whose state it is.
  const [viva, setViva] = useState({ clave, estado: recientes.get(clave) ?? emptyClientActivityState });
  // The effect depends on whether the host has a list, not on the list, so new visits from the
  // host don't reopen the subscription.
  const conVisitas = visitas !== undefined;
  const conComentarios = comentarios !== undefined;

  useEffect(() => {
    const mostrar = (estado: EstadoActividad) => {
      recientes.set(clave, estado);
      setViva({ clave, estado });
    };
    mostrar(recientes.get(clave) ?? emptyClientActivityState);
    if (identificadores.length === 0) return;
    const fuentes: FuenteActividad[] = ["returns", "deliveries"];
    if (!conVisitas) fuentes.push("visits");
    if (!conComentarios) fuentes.push("comments");
    let abierta = true;
    const cerrar = subscribeClientActivity(
      identificadores,
      (fuente, estado) => {
        // Builds on the remembered state and not on the one from when the effect ran: otherwise
        // the answer of one source would wipe out that of another. A closed subscription can no
        // longer write.
        if (abierta) mostrar({ ...(recientes.get(clave) ?? emptyClientActivityState), [fuente]: estado });
      },
      fuentes,
    );
    return () => {
      abierta = false;
      cerrar();
    };
  }, [clave, identificadores, conVisitas, conComentarios]);

  const visitasDelHost = useDelCliente(visitas, identificadores);
  const comentariosDelHost = useDelCliente(comentarios, identificadores);
  // Until the effect has run, the state is still that of the client before.
  const estado = viva.clave === clave ? viva.estado : (recientes.get(clave) ?? emptyClientActivityState);
  const guardada = instantanea?.activity;
  // Keeps its identity while nothing has changed; useKardex saves the snapshot anew when this
  // object is another one.
  return useMemo(
    () => ({
      visits: visitasDelHost ?? actividadEnUso(estado.visits, guardada?.visits),
      comments: comentariosDelHost ?? actividadEnUso(estado.comments, guardada?.comments),
      returns: actividadEnUso(estado.returns, guardada?.returns),
      deliveries: actividadEnUso(estado.deliveries, guardada?.deliveries),
    }),
    [estado, guardada, visitasDelHost, comentariosDelHost],
  );
}

const CAMPOS_CLIENTE = ["clienteCodigo", "clienteId", "cliente_id", "codigoCliente", "nit", "clienteNit"];

function useDelCliente(
  registros: readonly RegistroActividad[] | undefined,
  identificadores: readonly string[],
): ActivitySourceState | undefined {
  return useMemo(() => {
    // Undefined means that the host holds no list and the live source applies. An empty list is an
    // answer: the client has none.
    if (!registros) return undefined;
    const claves = new Set(identificadores.map(clientNameKey));
    // One matching field is enough, since records name their client under different fields.
    const suyos = registros.filter((registro) =>
      CAMPOS_CLIENTE.some((campo) => claves.has(clientNameKey(Reflect.get(registro, campo)))),
    );
    return { records: suyos, loading: false, error: false };
  }, [registros, identificadores]);
}
