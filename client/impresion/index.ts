import type { Cliente } from "#domain/clientes/cliente";
import type { AppSettings } from "#domain/configuracion/ajustesApp";
import type { OpcionMaestro } from "#domain/configuracion/maestros";
import type { Pedido } from "#domain/pedidos/pedido";
import type { RegistroCierre } from "#domain/punto-venta/turno";

/** What the till prints. */
export type DocumentoPos =
  | {
      tipo: "RECIBO";
      pedido: Pedido & { id: string };
      cliente: Cliente;
      appSettings: AppSettings;
      formasDePago: readonly OpcionMaestro[];
      copias: number;
    }
  | { tipo: "ARQUEO"; registro: RegistroCierre };

/**
 * Starts printing and answers whether it could; `alFallar` hears of what goes wrong afterwards. Null while there is
 * nothing to print with: then nobody is offered it.
 */
export const imprimirPos: ((documento: DocumentoPos, alFallar?: () => void) => boolean) | null = null;
