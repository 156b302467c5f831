import type { CommercialCycle } from "#domain/kpi/calendario/cicloComercial";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import type { EdicionDeResumenes } from "#domain/kpi/tablero/cifraMostrada";
import type { DatosDeContexto } from "#domain/kpi/tablero/planDeTarjeta";
import type { AmbitoDeVista, ContextoDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import type { Dia } from "#domain/tiempo";
import type { LocalFirstOrders } from "../../data/pedidos";

/** What all cards of a dashboard share. The same record until something of it changes: then all are drawn again. */
export interface EntornoDeTablero {
  hoy: Dia;
  /** On the screen: otherwise nothing is computed. */
  activo: boolean;
  contexto: ContextoDeTablero;
  contextoId: string;
  contextoNombre: string;
  ambito: AmbitoDeVista;
  /** Whose figures they are; null for the whole company. */
  usuario: UsuarioKpi | null;
  enInicio: boolean;
  /** Charts with the view to themselves. */
  enAnalisis: boolean;
  ciclo: CommercialCycle;
  /** The lists from which figures are computed. */
  datos: DatosDeContexto;
  /** Changes with the clients and their routes. */
  firmaDeRutas: string;
  /** The first thing that somebody sees: drawn at once, with whatever is known. */
  prioritario: boolean;
  fuente: FuenteDeTablero;
  onNavigate?: ((vista: string) => void) | undefined;
}

/** Figures come from the orders on the device, or from the server's summaries and files. */
export type FuenteDeTablero =
  | {
      tipo: "local";
      /** Null until the device's copy is open. */
      pedidos: LocalFirstOrders | null;
      /** Names the stored figures, also before the copy is open. */
      scopeHash: string | null;
      visitas: EstadoDeFuente;
    }
  | {
      tipo: "publicada";
      /** Whoever has the orders on his device sees at once what is behind a figure. */
      pedidos: LocalFirstOrders | null;
      /** The summaries may be read for this context. */
      conResumenes: boolean;
      /** Which figures the server has published last; null until it is known. */
      edicion: EdicionDeResumenes | null;
      /** It can't be known now. */
      sinEdicion: boolean;
    };

export type EstadoDeFuente = "idle" | "loading" | "ready" | "error";
