import { contienePalabras, palabrasDeBusqueda, plegar } from "../texto";
import { type Cliente, esSoloContacto } from "./cliente";

/** How client names are compared while searching: without accents, in small letters. */
const normalizarBusquedaCliente = plegar;

/** What a client is found by. */
export function textoDeBusqueda({
  nombre_negocio = "",
  nombre = "",
  codigo = "",
  nit = "",
}: Cliente): string {
  return normalizarBusquedaCliente([nombre_negocio, nombre, codigo, nit].join(" "));
}

/** What a list of clients shows of one, with the text that is searched made ready. */
export interface OpcionCliente {
  id: string;
  name: string;
  code: string;
  detail: string;
  search: string;
}

const TODOS_LOS_CLIENTES: OpcionCliente = {
  id: "",
  name: "Todos los clientes",
  code: "",
  detail: "",
  search: "",
};

/** One option a client, in the order given. Make them once for a list: a key press then only looks through texts. */
export function opcionesDeClientes(clientes: readonly (Cliente & { id?: string })[]): OpcionCliente[] {
  return clientes
    .filter((cliente) => !esSoloContacto(cliente))
    .map((cliente) => {
      const { codigo = "", nombre = "", nombre_negocio: negocio = "", ciudad = "" } = cliente;
      const persona = negocio !== "" && negocio !== nombre ? nombre : "";
      return {
        id: String(cliente.id || codigo),
        name: negocio || nombre,
        code: codigo,
        detail: [cliente.activo === false && "Inactivo", persona, ciudad].filter(Boolean).join(" · "),
        search: textoDeBusqueda(cliente),
      };
    });
}

/** The clients that hold every word of the query, as parts of words and in any order. */
export function buscarClientes(
  opciones: readonly OpcionCliente[],
  consulta: string,
  { incluirTodos }: { incluirTodos: boolean },
): readonly OpcionCliente[] {
  const palabras = palabrasDeBusqueda(consulta);
  if (palabras.length > 0) return opciones.filter((opcion) => contienePalabras(opcion.search, palabras));
  return incluirTodos ? [TODOS_LOS_CLIENTES, ...opciones] : opciones;
}
