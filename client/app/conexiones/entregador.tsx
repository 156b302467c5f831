/*
 * Draws the delivery person's panel from the root: the master lists, the clients, the people with
 * their pay and the way out. The session is read apart from these, because the panel can't be
 * drawn without one.
 */
import { useShallow } from "zustand/react/shallow";
import { EntregadorPanel } from "../../entregas";
import { salirDeSesion } from "../arranque/cierre";
import { usuariosConRemuneracion } from "../estado/derivados";
import { type Raiz, useRaiz } from "../estado/raiz";
import type { PropsEntregador } from "../modulos";

/**
 * The object is new at each call; `useShallow` keeps the panel from being drawn again while its
 * fields are the same.
 */
function propsEntregador(actual: Raiz): Omit<PropsEntregador, "session"> {
  const { formasDePago, segmentos, rutas, listasDePrecios, canales } = actual.maestros;
  return {
    formasDePago,
    segmentos,
    rutas,
    listasDePrecios,
    canales,
    clientes: actual.bases.clientes,
    adminUsers: usuariosConRemuneracion(actual),
    onLogout: salirDeSesion,
  };
}

/** The delivery person's panel with its part of the shared data. */
export default function Entregador() {
  const props = useRaiz(useShallow(propsEntregador));
  const session = useRaiz(({ sesion }) => sesion.sesion);
  // Without a session, as after signing out, nothing is drawn, so the panel never gets a null one.
  return session && <EntregadorPanel {...props} session={session} />;
}
