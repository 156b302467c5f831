import type { Usuario } from "#domain/identidad/usuario";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import type { ClientePublicado, FuenteDeResumenes } from "#domain/kpi/resumenes/fuente";
import { type KpiSummary, leerAmbito, scopeKeyOf, TODO_EL_TIEMPO } from "#domain/kpi/resumenes/registros";
import type { Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import type { KpiAnalyticsSnapshot } from "./instantanea";
import { enRuta, leerPieza } from "./piezas";

/**
 * One edition of the published figures as a source of summaries: the company's totals came with it, all else is fetched
 * when it is asked for.
 */
export function fuenteDeEdicion(instantanea: KpiAnalyticsSnapshot): FuenteDeResumenes {
  const { data, months, generation, revision } = instantanea;
  const clientes = data.clients.map(({ id, data: cliente }) => comoRegistro<ClientePublicado>(id, cliente));
  const catalogo = data.catalog.map(({ id, data: producto }) => comoRegistro<Producto>(id, producto));
  const usuarios = data.users.map(({ id, data: usuario }) => comoRegistro<Usuario & UsuarioKpi>(id, usuario));
  const globales = data.summaries.map(({ id, data: resumen }) => comoRegistro<KpiSummary>(id, resumen));

  const codigos = new Map(clientes.map(({ id, codigo }) => [id, aTexto(codigo).trim()]));

  /** A client's figures are kept under his code; screens may know him by his id. */
  function enRutaDeAmbito(scopeKey: string): string {
    const { tipo, id } = leerAmbito(scopeKey);
    return enRuta(tipo === "CLIENT" ? scopeKeyOf(tipo, codigos.get(id) || id) : scopeKey);
  }

  /** A month's pieces are as old as the month's last change, not as the edition. */
  async function pieza(ruta: string, periodo = TODO_EL_TIEMPO) {
    const version = `${generation}:${periodo === TODO_EL_TIEMPO ? revision : (months[periodo] ?? revision)}`;
    try {
      return JSON.parse(await leerPieza(ruta, version));
    } catch (error) {
      const mensaje = "La instantánea analítica aún no está disponible. Intenta de nuevo en unos segundos.";
      throw new Error(mensaje, { cause: error });
    }
  }

  return {
    async resumenes(scopeKey) {
      if (scopeKey === "GLOBAL") return globales;
      const registros: { data: KpiSummary }[] = await pieza(`summaries/${enRutaDeAmbito(scopeKey)}`);
      return registros.map(({ data: resumen }) => resumen);
    },
    meses: async () => Object.keys(months).sort(),
    contactos: (scopeKey, periodo) => pieza(`contacts/${enRutaDeAmbito(scopeKey)}/${periodo}`, periodo),
    productos: (scopeKey, periodo) => pieza(`products/${enRutaDeAmbito(scopeKey)}/${periodo}`, periodo),
    dimensiones: (mes) => pieza(`dimensions/GLOBAL/${mes}`, mes),
    compradores: (scopeKey, mes) => pieza(`buyers/${enRutaDeAmbito(scopeKey)}/${mes}`, mes),
    compradoresDe: (scopeKey, sku) => pieza(`buyersOf/${enRutaDeAmbito(scopeKey)}/${enRuta(sku)}`),
    clientes: async () => clientes,
    catalogo: async () => catalogo,
    usuarios: async () => usuarios,
  };
}
