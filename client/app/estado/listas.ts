import { MAESTROS_PREDETERMINADOS, type Maestros } from "#domain/configuracion/maestros";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { REGLAS_REMUNERACION_PREDETERMINADAS, type ReglaRemuneracion } from "#domain/incentivos/remuneracion";
import type { Rol } from "#domain/permisos/roles";
import type { ClaveHistorica, Comentario, EstadoClave, FacturaCompraLocal, Visita } from "../../data";
import type { LocalFirstOrders } from "../../data/pedidos/consultasCliente";
import type { ClienteBase, Oferta, ProductoBase, UsuarioBase } from "./registros";

/** The lists that all modules share. What fills them runs beside the frame, so that a change draws only its readers. */

export interface PartePersonas {
  usuarios: readonly UsuarioBase[];
  cargandoUsuarios: boolean;
  /** They are all the company's people, not only whoever works here. */
  directorioListo: boolean;
  roles: readonly Rol[];
  remuneracionRules: readonly ReglaRemuneracion[];
  /** Whose rules they are; empty for the built-in ones. */
  usuarioReglasRemuneracion: string;
  achievements: readonly IncentiveRule[];
  /** The incentives are those of the company: an empty list means that there are none. */
  achievementsReady: boolean;
}

export const PERSONAS_INICIALES: PartePersonas = {
  usuarios: [],
  cargandoUsuarios: true,
  directorioListo: false,
  roles: [],
  remuneracionRules: REGLAS_REMUNERACION_PREDETERMINADAS,
  usuarioReglasRemuneracion: "",
  achievements: [],
  achievementsReady: false,
};

/** "empty": nothing is loaded, and nothing is on its way. */
export type EstadoBase = "empty" | "loading" | "ready";

export interface ParteBases {
  clientes: readonly ClienteBase[];
  estadoClientes: EstadoBase;
  catalogo: readonly ProductoBase[];
  estadoCatalogo: EstadoBase;
  /** The price lists are on their way: without them no product has its price. */
  cargandoPrecios: boolean;
  ofertas: readonly Oferta[];
  /** They are those of the company: an empty list means that there are none. */
  ofertasListas: boolean;
}

export const BASES_INICIALES: ParteBases = {
  clientes: [],
  estadoClientes: "empty",
  catalogo: [],
  estadoCatalogo: "empty",
  cargandoPrecios: false,
  ofertas: [],
  ofertasListas: false,
};

export const MAESTROS_INICIALES: Maestros = MAESTROS_PREDETERMINADOS;

export interface ParteHistoria {
  /** The device's orders; null while they are being prepared. */
  pedidos: LocalFirstOrders | null;
  /** Set while they couldn't be brought to the device: tries again at once. */
  reintentarPedidos: (() => void) | null;
  visitas: readonly Visita[];
  comentarios: readonly Comentario[];
  facturasCompra: readonly FacturaCompraLocal[];
  estados: Readonly<Record<ClaveHistorica, EstadoClave>>;
  /** Brings lists that the open view doesn't need; answers whether they can be worked with. */
  asegurarClaves: (claves: readonly ClaveHistorica[]) => Promise<boolean>;
}

export const HISTORIA_INICIAL: ParteHistoria = {
  pedidos: null,
  reintentarPedidos: null,
  visitas: [],
  comentarios: [],
  facturasCompra: [],
  estados: { visitas: "idle", comentarios: "idle", facturasCompra: "idle" },
  asegurarClaves: async () => false,
};
