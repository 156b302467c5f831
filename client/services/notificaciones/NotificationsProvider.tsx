/*
 * Holds the notifications of the signed-in user and hands them to the components below through a
 * context. A live feed delivers the unread ones; those read here stay in the list beside them, and
 * the history is added on request. Marking as read changes the list first and takes it back if the
 * server fails, whereas deleting waits for the server. Everything starts afresh when the user id
 * changes.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from "react";
import { failureCode } from "../failures";
import {
  deleteCrmNotification,
  loadCrmNotificationHistory,
  markAllCrmNotificationsRead,
  markCrmNotificationRead,
  type Notificacion,
  newestFirst,
  subscribeCrmNotifications,
} from "./notificaciones";

export interface Notificaciones {
  /** Newest first. */
  notificaciones: readonly Notificacion[];
  noLeidasCount: number;
  loading: boolean;
  /** Whether they have come: until then an empty list doesn't say that there are none. */
  llegaron: boolean;
  marcarComoLeida: (id: string) => Promise<void>;
  marcarTodasComoLeidas: () => Promise<void>;
  eliminarNotificacion: (id: string) => Promise<void>;
  cargarHistorial: () => Promise<void>;
}

const nothing = async () => undefined;

/**
 * What a component outside the provider gets: an empty list that never arrived, and actions that
 * do nothing.
 */
const NotificationsContext = createContext<Notificaciones>({
  notificaciones: [],
  noLeidasCount: 0,
  loading: false,
  llegaron: false,
  marcarComoLeida: nothing,
  marcarTodasComoLeidas: nothing,
  eliminarNotificacion: nothing,
  cargarHistorial: nothing,
});

export function useNotifications(): Notificaciones {
  return useContext(NotificationsContext);
}

/** A slow connection must not leave the bell turning for ever. */
const LOADING_MS = 8000;

export function NotificationsProvider({
  currentUser,
  children,
}: {
  currentUser: { id: string } | null | undefined;
  children: ReactNode;
}) {
  const userId = currentUser?.id ?? "";
  const [list, setList] = useState<readonly Notificacion[]>([]);
  const [loading, setLoading] = useState(userId !== "");
  const [llegaron, setLlegaron] = useState(false);

  // Depends on the id alone, so a new user object with the same id keeps the list and the feed.
  useEffect(() => {
    setList([]);
    setLoading(userId !== "");
    setLlegaron(false);
    if (userId === "") return;
    // Only ends the loading state. `llegaron` stays false, so a slow feed isn't mistaken for an
    // empty one.
    const timer = setTimeout(() => setLoading(false), LOADING_MS);
    const stop = subscribeCrmNotifications(
      userId,
      (unread) => {
        // The feed holds unread ones only, so an unread one that is missing from it was read or
        // deleted elsewhere and goes. With a, c unread and b read, a feed of just a leaves b and
        // a.
        setList((shown) =>
          merge(
            shown.filter(({ read }) => read === true),
            unread,
          ),
        );
        setLoading(false);
        setLlegaron(true);
      },
      true,
    );
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [userId]);

  const value = useMemo<Notificaciones>(() => {
    const setRead = (read: boolean, concerns: (id: string) => boolean) =>
      setList((shown) => shown.map((one) => (concerns(one.id) ? { ...one, read } : one)));
    const quitar = (id: string) => setList((shown) => shown.filter((one) => one.id !== id));
    const cargarHistorial = async () => {
      if (userId === "") return;
      const history = await loadCrmNotificationHistory(userId);
      setList((shown) => merge(shown, history));
    };
    return {
      notificaciones: list,
      noLeidasCount: list.filter(({ read }) => read !== true).length,
      loading,
      llegaron,
      cargarHistorial,
      async marcarComoLeida(id) {
        setRead(true, (one) => one === id);
        try {
          await markCrmNotificationRead(id);
        } catch (error) {
          // Deleted on another device, while this one had no signal: unread again, it would be counted for ever.
          if (failureCode(error) === "not-found") return quitar(id);
          setRead(false, (one) => one === id);
          throw error;
        }
      },
      async marcarTodasComoLeidas() {
        // Remembered before the marks are set, since afterwards nothing tells which ones to take
        // back.
        const unread = new Set(list.filter(({ read }) => read !== true).map(({ id }) => id));
        setRead(true, () => true);
        try {
          await markAllCrmNotificationsRead(userId);
        } catch (error) {
          // First all marks are taken back, then the history corrects those that the server did
          // save. If that load fails too, its error is dropped and the caller gets the first one.
          setRead(false, (one) => unread.has(one));
          // A part of them may have been marked. Without a connection nobody can tell.
          await cargarHistorial().catch(() => undefined);
          throw error;
        }
      },
      async eliminarNotificacion(id) {
        // Removed from the list only once the server has deleted it; after a failure it is still
        // there.
        await deleteCrmNotification(id);
        quitar(id);
      },
    };
  }, [userId, list, loading, llegaron]);

  return <NotificationsContext value={value}>{children}</NotificationsContext>;
}

/** Both lists as one; what stands in the second is the later news. */
function merge(shown: readonly Notificacion[], received: readonly Notificacion[]): Notificacion[] {
  // A Map keeps the last value for an id, so the received version replaces the shown one.
  return newestFirst([...new Map([...shown, ...received].map((one) => [one.id, one])).values()]);
}
