import type { Cliente } from "../clientes/cliente";
import { resolveUserDisplayName, type Usuario } from "../identidad/usuario";
import { aTexto, enMayusculas } from "../texto";
import type { Dia } from "../tiempo";
import { type ClienteDeRuta, elegirRutaNormal, type RutaVendedor, rutasRepasoDelDia } from "./rutaDelDia";
import {
  clientesDeRuta,
  idEnRuta,
  type RutaConId,
  rutasDeVendedor,
  type SenasDeVendedor,
} from "./rutaVendedor";

/** A seller's day as the office plans it: whom he visits, in which order. */

/** "REPASO": clients who are gone over again, besides the day's own. */
export type TipoDePlan = "NORMAL" | "REPASO";

/** More than anybody visits in a day; every phone keeps all of them. */
export const MAX_CLIENTES_PLAN = 150;

/** Made of what it is for, so that two people can't plan one day twice. */
export function idDePlan(vendedorId: string, dia: Dia, tipo: TipoDePlan): string {
  return `${dia}_${tipo}_${vendedorId}`;
}

/** Routes name their seller by his id, his account, his e-mail or his name. */
export function senasDeVendedor(usuarioId: string, usuario: Usuario, nombreSesion = ""): SenasDeVendedor {
  const { id, authUid, authEmail, email, displayName, username, name, nombre: otroNombre } = usuario;
  const nombre = resolveUserDisplayName(usuario, nombreSesion || usuarioId);
  const textos = (...valores: unknown[]) =>
    new Set(valores.map((valor) => aTexto(valor).trim()).filter((texto) => texto !== ""));
  return {
    ids: textos(usuarioId, id, authUid, authEmail, email),
    nombres: textos(usuarioId, nombreSesion, nombre, displayName, username, name, otroNombre),
  };
}

/** The route that a seller has on a day already. His phone shows it: another one would never be seen beside it. */
export function rutaPlaneada(
  rutas: Parameters<typeof rutasDeVendedor>[0],
  vendedor: SenasDeVendedor,
  { dia, tipo }: { dia: Dia; tipo: TipoDePlan },
): RutaConId | null {
  const { candidatas } = rutasDeVendedor(rutas, vendedor, dia);
  return tipo === "NORMAL"
    ? elegirRutaNormal(candidatas, dia)
    : (rutasRepasoDelDia(candidatas, dia)[0] ?? null);
}

export function entradasDePlan(clientes: readonly (Cliente & { id: string })[]): ClienteDeRuta[] {
  return clientes.map(({ id, codigo = id, nombre_negocio, nombre = "" }, i) => ({
    id,
    codigo,
    nombre_negocio: nombre_negocio || nombre,
    orden: i + 1,
  }));
}

/** A stored route with other clients, or in another order. What it knows of those who stay is kept. */
export function cambiarClientes(
  ruta: RutaVendedor,
  entradas: readonly ClienteDeRuta[],
): Pick<RutaVendedor, "clientes_ordenados" | "metricas"> {
  const conocidos = new Map(
    clientesDeRuta(ruta).map((entrada) => [enMayusculas(idEnRuta(entrada)), entrada]),
  );
  const clientes_ordenados = entradas.map((entrada) => ({
    ...(conocidos.get(enMayusculas(entrada.id)) ?? conocidos.get(enMayusculas(entrada.codigo))),
    ...entrada,
  }));
  const { metricas } = ruta;
  return {
    clientes_ordenados,
    ...(metricas ? { metricas: { ...metricas, total_clientes: entradas.length } } : {}),
  };
}
