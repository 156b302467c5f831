import { createContext, useContext } from "react";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import type { Usuario } from "#domain/identidad/usuario";
import type { AbonoPendiente, SolicitudCobroGrupo } from "../services/cartera/solicitudes";
import type { Ejecutar } from "../services/useOperacion";
import type { Lugar, Paso } from "./lugar";

/** What the sections of the receivables share: where the person is, whom it is about, and what is under way. */
export interface MesaCartera {
  clientes: readonly ClienteConId[];
  /** An empty list says nothing yet. */
  clientesPorLlegar: boolean;
  adminUsers: readonly Usuario[];
  /** Opened from the invoice of this client: there are no others. */
  clienteFijo: boolean;
  lugar: Lugar;
  cliente: ClienteConId | undefined;
  /** Does nothing while a payment is on its way or unverified. */
  ir: (paso: Paso) => void;
  ocupado: boolean;
  ejecutar: Ejecutar;
  /** Payments whose answer is missing. Until they are verified no other is made. */
  abonoPendiente: AbonoPendiente | null;
  cobroPendiente: SolicitudCobroGrupo | null;
}

export const MesaCarteraContext = createContext<MesaCartera | null>(null);

export function useMesa(): MesaCartera {
  const mesa = useContext(MesaCarteraContext);
  if (!mesa) throw new Error("Receivables are shown without their frame");
  return mesa;
}

/** The id under which the receivables know a client. */
export function claveDeCliente({ id, codigo }: ClienteConId): string {
  return String(id || codigo || "");
}
