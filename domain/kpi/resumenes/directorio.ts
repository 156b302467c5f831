import { CAMPOS_ID_USUARIO, idDeUsuario, type Usuario } from "../../identidad/usuario";
import { aliasForms } from "../../pedidos/aliasCliente";
import { claveSku, type Producto } from "../../productos/producto";
import { plegar, primerPresente } from "../../texto";
import { buildClientAliasMap, type ClienteKpi } from "../lectura/clientes";
import { userAliasMap } from "../lectura/contactos";
import { costoDeProducto, productosPorSkuPlegado } from "../lectura/lineas";
import type { ZonaDistribucion } from "../lectura/zonas";
import type { DirectorioDeAportes } from "./aporte";

export interface ListasDeEmpresa {
  clientes: readonly ClienteKpi[];
  usuarios: readonly Usuario[];
  productos: readonly Producto[];
  zonas: readonly ZonaDistribucion[];
}

export function directorioDeAportes(listas: ListasDeEmpresa): DirectorioDeAportes {
  const { clientes, usuarios, productos, zonas } = listas;
  return {
    clientes: buildClientAliasMap(clientes),
    listaDeClientes: clientes,
    personas: userAliasMap(usuarios),
    idsDePersonas: new Map(usuarios.map(idDeUsuario).map((id) => [id.toLowerCase(), id])),
    productos: productosPorSkuPlegado(productos),
    zonas,
  };
}

/**
 * What contributions read of a client, a person, a product and a zone. Most changes of them are of something else: a
 * sale alone changes the stock of its products and the balance of its client.
 */
const RASGOS = {
  clientes: [
    "id",
    "codigo",
    "nit",
    "segmento",
    "segment",
    "ruta",
    "zona",
    "lat",
    "gps_lat",
    "latitud",
    "lng",
    "gps_lon",
    "longitud",
  ],
  usuarios: [...CAMPOS_ID_USUARIO, "username", "displayName", "name", "nombre", "email"],
  zonas: ["nombre", "coordenadas", "clientes_incluidos"],
} as const;

export function rasgosDe(lista: keyof ListasDeEmpresa, registro: object): string {
  if (lista === "productos") {
    return JSON.stringify([claveSku(primerPresente(registro, ["sku"])), costoDeProducto(registro)]);
  }
  return JSON.stringify(RASGOS[lista].map((campo) => primerPresente(registro, [campo]) ?? null));
}

/** The names by which records may mean a client or a person, or the SKU of a product. No record names a zone. */
export function nombresDe(lista: keyof ListasDeEmpresa, registro: object): string[] {
  const campo = (nombre: string) => primerPresente(registro, [nombre]);
  switch (lista) {
    case "clientes":
      return aliasForms([campo("id"), campo("codigo"), campo("nit")]);
    case "usuarios":
      return [...new Set(RASGOS.usuarios.map((nombre) => plegar(campo(nombre))))].filter(
        (nombre) => nombre !== "",
      );
    case "productos":
      return [claveSku(campo("sku"))];
    case "zonas":
      return [];
  }
}
