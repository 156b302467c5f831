import type { Producto } from "../../productos/producto";
import type { Dia } from "../../tiempo";
import type { UsuarioKpi } from "../cuotas";
import type { ClienteKpi } from "../lectura/clientes";
import type { ClaveDePeriodo, KpiSummary, TipoDeDimension } from "./registros";

/**
 * One edition of the published figures. The company's totals are always at hand; what single days, clients and products
 * brought lies in pieces of a month each, which are fetched when a figure needs them.
 */
export interface FuenteDeResumenes {
  /** All periods of a scope, without series and contacts. */
  resumenes: (scopeKey: string) => Promise<readonly KpiSummary[]>;
  /** The months with figures, the oldest first. */
  meses: () => Promise<readonly string[]>;
  contactos: (scopeKey: string, periodo: ClaveDePeriodo) => Promise<PiezaDeContactos>;
  productos: (scopeKey: string, periodo: ClaveDePeriodo) => Promise<PiezaDeProductos>;
  dimensiones: (mes: string) => Promise<PiezaDeDimensiones>;
  compradores: (scopeKey: string, mes: string) => Promise<Series>;
  /** Who ever bought a product from somebody, with the days on which he did. */
  compradoresDe: (
    scopeKey: string,
    sku: string,
  ) => Promise<{ [cliente: string]: [Dia, number, number, number][] }>;
  clientes: () => Promise<readonly ClientePublicado[]>;
  catalogo: () => Promise<readonly Producto[]>;
  usuarios: () => Promise<readonly UsuarioKpi[]>;
}

export type ClientePublicado = ClienteKpi & { clienteId?: string; route?: string; rutaNombre?: string };

/** Flat lists of numbers: a day such as 20260310, what it brought, the next day … */
export type Series = { [nombre: string]: readonly number[] };

/** Contacts without their day, each with the days on which it took place. */
interface PiezaDeContactos {
  conVenta: Series;
  sinVenta: Series;
}

/** Day, pesos, units and orders of each product. */
interface PiezaDeProductos {
  series: Series;
  /** As orders have them, for products that the catalogue no longer has. */
  nombres: { [sku: string]: string };
}

/** Day, pesos and orders of each seller, segment, route and zone. */
interface PiezaDeDimensiones {
  series: { [Tipo in TipoDeDimension]?: Series };
  /** Of sellers whom nobody knows. */
  vendedores: { [id: string]: string };
}

export function escribirDia(numero: number): Dia {
  const texto = String(numero);
  return `${texto.slice(0, 4)}-${texto.slice(4, 6)}-${texto.slice(6)}`;
}
