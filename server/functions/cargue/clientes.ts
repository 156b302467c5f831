/*
 * Turns the rows of a client list into new clients and changes to known ones, and returns counts,
 * errors, warnings and the guardar that writes them. Codes are looked up as written first, then
 * with their lost zeros, and only after that are the rows read. Each row is judged against the
 * company's lists, the caller's say over prices and the counters' clients.
 */
import {
  COLUMNAS_DE_CLIENTES,
  cambiosDeConocido,
  clienteNuevo,
  type ListasDeClientes,
} from "#domain/cargue/clientes";
import {
  clavesDeFilas,
  conClaves,
  type ErrorDeFila,
  errorDeRepetida,
  leerFilas,
  motivoDe,
} from "#domain/cargue/filas";
import { type Cliente, claveDeCodigo, sinCamposProtegidos } from "#domain/clientes/cliente";
import { vendedoresPosibles } from "#domain/clientes/vendedores";
import type { Fields } from "#domain/documents";
import type { Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import { buscarEntre } from "../../steps/buscarEntre";
import { cajasPorCliente, corregirPrecios, exigirMostrador, registrarClientes } from "../../steps/clientes";
import { opcionesDe } from "../../steps/listas";
import type { Call } from "../function";
import type { Cargar } from "./cargarListaSeguro";
import { avisoDeCeros, codigosSinCeros } from "./ceros";

/**
 * guardado is null for a new client. Empty cambios mean that the row says nothing new, and such a
 * row is counted but not written.
 */
interface PorGuardar {
  linea: number;
  clienteId: string;
  guardado: Fields | null;
  cambios: Fields;
}

/** Clients by their code. A new one needs what the form asks for; of a known one only what the row says changes. */
export const cargarClientes: Cargar = async (call, enviada, { requestId }) => {
  call.actor.require(["cargue:clientes"]);
  const codigos = clavesDeFilas(enviada, COLUMNAS_DE_CLIENTES);
  const conocidos = await leerClientes(call, codigos);
  const sinCeros = await codigosSinCeros(
    call,
    "clientes",
    codigos.filter((codigo) => !conocidos.has(claveDeCodigo(codigo))),
  );
  // Clients found through their lost zeros join under the key of the full code, because conClaves
  // puts that code into the rows: 77 becomes 0077 and finds its client below.
  for (const [clave, cliente] of await leerClientes(call, [...sinCeros.values()]))
    conocidos.set(clave, cliente);
  const leida = leerFilas<Cliente>(
    conClaves(enviada, COLUMNAS_DE_CLIENTES, sinCeros),
    COLUMNAS_DE_CLIENTES,
    {},
  );
  const listas = await leerListas(call);
  const mostradores = await cajasPorCliente(call);
  const dia = { hoy: diaEnBogota(call.now), ahora: call.moment };
  const errores: ErrorDeFila[] = [...leida.errores];
  const vistos = new Map<string, number>();
  const porGuardar: PorGuardar[] = [];
  let conSuLista = 0;
  for (const { linea, datos } of leida.filas) {
    const clave = claveDeCodigo(datos.codigo);
    const conocido = conocidos.get(clave);
    const motivo = motivoDe(() => {
      const cambios = conocido
        ? cambiosDeConocido(comoRegistro<Cliente>(conocido.id, conocido.data), datos, listas)
        : clienteNuevo(datos, listas, dia);
      // The code leaves the fields here and travels on as clienteId, so a known client keeps his
      // own id when a row writes t-1 for T-1.
      const { codigo: _codigo, ...escritos } = sinCamposProtegidos(cambios);
      const antes = conocido?.data ?? null;
      const despues = { ...antes, ...escritos };
      const corregidos = corregirPrecios(call.actor, listas.listasDePrecios, { antes, despues });
      // Counts only rows that named a price list and had it overruled.
      if (datos.lista_precios && corregidos.lista_precios !== undefined) conSuLista += 1;
      Object.assign(escritos, corregidos);
      // A price list put back to what it was is no change; left in, it would make an otherwise
      // equal row count as changed.
      if (antes && escritos.lista_precios === antes.lista_precios) delete escritos.lista_precios;
      // Comes after the price correction, so that the counter's client is judged by the fields
      // that would really be stored.
      exigirMostrador(mostradores, conocido?.id ?? "", { antes, despues: { ...antes, ...escritos } });
      porGuardar.push({
        linea,
        clienteId: conocido?.id ?? aTexto(datos.codigo),
        guardado: conocido?.data ?? null,
        cambios: escritos,
      });
    });
    // The key is noted for repetition only when the row has no reason of its own.
    const error = motivo ? { linea, motivo } : errorDeRepetida(vistos, clave, linea);
    if (error) errores.push(error);
  }
  // With one new client, one changed and one equal, tocados holds two, nuevos is 1, and cambiados
  // and iguales are 1 each.
  const tocados = porGuardar.filter(({ cambios }) => Object.keys(cambios).length > 0);
  const nuevos = tocados.filter(({ guardado }) => !guardado).length;
  return {
    nuevos,
    cambiados: tocados.length - nuevos,
    iguales: porGuardar.length - tocados.length,
    errores: errores.toSorted((a, b) => a.linea - b.linea),
    ignoradas: leida.ignoradas,
    habia: {},
    avisos: [
      ...avisoDeCeros(sinCeros),
      ...(conSuLista === 0 ? [] : [{ sobre: "LISTA_DE_CLIENTES" as const, cuantos: conSuLista }]),
    ],
    cambian: tocados.map(({ linea }) => linea),
    async guardar() {
      await registrarClientes(
        call,
        tocados.map((cliente) => ({ ...cliente, creado: !cliente.guardado, requestId })),
      );
    },
  };
};

/** The clients of these codes, however they are written. */
async function leerClientes(
  call: Call,
  codigos: readonly string[],
): Promise<Map<string, { id: string; data: Fields }>> {
  const claves = codigos.map(claveDeCodigo).filter((clave) => clave !== "");
  // Clients who were last saved before the key was stored stand under their code only.
  const escritos = codigos.flatMap((codigo) => [codigo, codigo.toUpperCase(), codigo.toLowerCase()]);
  // t-1 is tried as t-1 and T-1; the Set drops the spelling that comes twice.
  const porId = await call.getMany("clientes", new Set(escritos.filter((codigo) => codigo !== "")));
  const porClave = await buscarEntre(call, "clientes", "codigoClave", claves);
  // A client found both ways appears twice in the list but has one key, so the Map keeps him once,
  // with the entry found by codigoClave.
  return new Map(
    [...[...porId].map(([id, data]) => ({ id, data })), ...porClave].map((cliente) => [
      claveDeCodigo(cliente.id),
      cliente,
    ]),
  );
}

async function leerListas(call: Call): Promise<ListasDeClientes> {
  const documentos = {
    rutas: "maestroRutas",
    segmentos: "maestroSegmentos",
    canales: "maestroCanales",
    listasDePrecios: "listasPrecios",
    formasDePago: "maestroFormasPago",
  };
  const guardadas = await call.getMany("configuracion", Object.values(documentos));
  // A list whose document is not there reaches opcionesDe as undefined.
  const opciones = (documento: string) => opcionesDe(guardadas.get(documento)?.items);
  const usuarios = await call.query({ collection: "usuarios" });
  return {
    rutas: opciones(documentos.rutas),
    segmentos: opciones(documentos.segmentos),
    canales: opciones(documentos.canales),
    listasDePrecios: opciones(documentos.listasDePrecios),
    formasDePago: opciones(documentos.formasDePago),
    vendedores: vendedoresPosibles(usuarios.map(({ id, data }) => comoRegistro<Usuario>(id, data))),
  };
}
