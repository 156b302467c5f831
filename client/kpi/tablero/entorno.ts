import type { CommercialCycle } from "#domain/kpi/calendario/cicloComercial";
import type { PedidoKpi } from "#domain/kpi/contexto";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import type { ClienteKpi } from "#domain/kpi/lectura/clientes";
import type { EdicionDeResumenes } from "#domain/kpi/tablero/cifraMostrada";
import type { Disponibilidad } from "#domain/kpi/tablero/necesidades";
import type { AlcanceDeCifra } from "#domain/kpi/tablero/peticionDeResumen";
import type { DatosDeContexto } from "#domain/kpi/tablero/planDeTarjeta";
import type { AmbitoDeVista, ContextoDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import type { Dia } from "#domain/tiempo";
import type { LocalFirstOrders } from "../../data/pedidos";

/** What all cards of a dashboard share. The same record until something of it changes: then all are drawn again. */
export interface EntornoDeTablero {
  hoy: Dia;
  contexto: ContextoDeTablero;
  contextoId: string;
  contextoNombre: string;
  ambito: AmbitoDeVista;
  /** Whose figures they are; null for the whole company. */
  usuario: UsuarioKpi | null;
  /** The same for whoever answers them. */
  alcance: AlcanceDeCifra;
  enInicio: boolean;
  /** Charts with the view to themselves. */
  enAnalisis: boolean;
  ciclo: CommercialCycle;
  /** The lists from which figures are computed, but for the orders: each card reads those that it needs. */
  datos: DatosDeContexto;
  /** Clients as the routes tell it that are being driven, for the cards that ask for these. */
  clientesEnRuta: readonly ClienteKpi[];
  /** Changes with the clients and their routes. */
  firmaDeRutas: string;
  /** The first thing that somebody sees. */
  prioritario: boolean;
  pedidos: OrigenDePedidos;
  fuente: FuenteDeTablero;
  onNavigate?: ((vista: string) => void) | undefined;
}

/** Where cards read their orders. */
export interface OrigenDePedidos {
  /** Null where the device has none, or not yet. */
  delDispositivo: LocalFirstOrders | null;
  /** All orders as they were published, where the device can't keep them. */
  publicados: readonly PedidoKpi[] | null;
  /** Whether there are any to read. */
  estado: Disponibilidad;
}

/** Sellers go by the orders on their phone. The office asks the published sums first. */
export type FuenteDeTablero =
  | {
      tipo: "local";
      /** Names the stored figures, also before the device's orders are open. */
      scopeHash: string | null;
    }
  | {
      tipo: "publicada";
      /** Which figures the server has published last; null until it is known. */
      edicion: EdicionDeResumenes | null;
      /** It can't be known now. */
      sinEdicion: boolean;
    };
