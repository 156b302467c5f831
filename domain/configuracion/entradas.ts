import { type Fields, isFields, recordsIn, sameValue, type Value } from "../documents";
import { RuleFailure } from "../ruleFailure";
import { aTexto, plegarCodigo } from "../texto";
import { type CampoDeLista, LISTAS_DE_AJUSTES, type ListaDeAjustes } from "./listas";
import type { AccionDeLista, DocumentoDeConfiguracion } from "./permisos";

/** The fields by which an entry is known. */
export function camposQueNombran({ campos, nombran = 1 }: ListaDeAjustes): readonly CampoDeLista[] {
  return campos.slice(0, nombran);
}

/** Why an entry can't be saved; empty when it can. */
export function motivoDeEntrada(lista: ListaDeAjustes, entrada: Fields): string {
  const visibles = lista.campos.filter(({ si }) => !si || si(entrada));
  const falta = visibles.find(
    ({ campo, etiqueta }) => etiqueta.endsWith("*") && aTexto(entrada[campo]).trim() === "",
  );
  if (falta) return `Falta: ${nombreEnFrase(falta)}.`;
  const vaciado = visibles.find((campo) => esCifra(campo) && entrada[campo.campo] === null);
  if (vaciado) return `Falta: ${nombreEnFrase(vaciado)}. Si es 0, escríbelo.`;
  return lista.revisar?.(entrada) ?? "";
}

/** An amount, a share or a number of things: 0 is one, and an emptied field is none. */
export function esCifra({ tipo }: CampoDeLista): boolean {
  return tipo === "importe" || tipo === "cantidad" || tipo === "porcentaje";
}

function nombreEnFrase({ etiqueta }: CampoDeLista): string {
  return etiqueta.replace(/\s*\*$/, "").toLowerCase();
}

/** The entries of a list as it is stored; those that hold until the company has its own. */
export function entradasDe(
  { lista = "", predeterminada = [], nuncaVacia }: ListaDeAjustes,
  documento: Fields | null,
): readonly Fields[] {
  const guardadas = documento?.[lista];
  if (!Array.isArray(guardadas) || (nuncaVacia && guardadas.length === 0)) return predeterminada;
  return recordsIn(guardadas);
}

/** An entry that would be called otherwise, of a list whose names stand in other records. */
export function entradaRenombrada(
  documento: DocumentoDeConfiguracion,
  antes: Fields | null,
  despues: Fields,
): Fields | undefined {
  const definicion = listaConNombresAjenos(documento);
  if (!definicion) return undefined;
  const nombres = new Map(entradasDe(definicion, despues).map(({ id, nombre }) => [id, nombre]));
  return entradasDe(definicion, antes).find(
    ({ id, nombre }) => id && nombres.has(id) && aTexto(nombres.get(id)) !== aTexto(nombre),
  );
}

/**
 * The list with one entry added, changed or (`cambios` null) taken away. It is made from the list as it is stored now:
 * others may have changed it since the form was opened, and only what this person typed counts.
 */
export function conEntrada<Entrada extends Fields>(
  lista: readonly Entrada[],
  antes: Fields | null,
  cambios: Fields | null,
): readonly Entrada[] {
  const buscada = antes ?? cambios;
  const lugar = lista.findIndex((entrada) => esLaMisma(entrada, buscada));
  const hallada = lista[lugar];
  if (hallada) return cambios ? lista.with(lugar, { ...hallada, ...cambios }) : lista.toSpliced(lugar, 1);
  // What is gone already needs no deleting.
  if (!cambios) return lista;
  // The form has asked for the fields that an entry of this very list has.
  const nueva: Fields = { ...cambios, id: aTexto(cambios.id) };
  if (!antes) return [...lista, nueva as Entrada];
  throw new RuleFailure("Alguien cambió esta entrada mientras tanto. Ciérrala y ábrela de nuevo.", "aborted");
}

/** What was done to the entries of a list between these two. */
export function accionesEnLista(antes: readonly Fields[], despues: readonly Fields[]): Set<AccionDeLista> {
  const acciones = new Set<AccionDeLista>();
  for (const entrada of despues) {
    const previa = antes.find((una) => esLaMisma(una, entrada));
    if (!previa) acciones.add("crear");
    else if (!sameValue(previa, entrada)) acciones.add("editar");
  }
  if (antes.some((previa) => !despues.some((una) => esLaMisma(una, previa)))) acciones.add("eliminar");
  return acciones;
}

/** What an entry is called; the oldest are bare texts. */
export function nombreDeEntrada(entrada: Value): string {
  return aTexto(isFields(entrada) ? entrada.nombre : entrada).trim();
}

/**
 * A list of names as it is stored now, with what somebody has added to the list that he saw, and without what he has
 * taken out of it.
 */
export function conNombresCambiados(
  guardada: readonly Value[],
  vista: readonly Value[],
  propuesta: readonly Value[],
): Value[] {
  const clave = (una: Value) => claveDeNombre(nombreDeEntrada(una));
  const claves = (lista: readonly Value[]) => new Set(lista.map(clave));
  const [vistas, quedan] = [claves(vista), claves(propuesta)];
  const siguientes = new Map(
    guardada
      .filter((una) => quedan.has(clave(una)) || !vistas.has(clave(una)))
      .map((una) => [clave(una), una]),
  );
  for (const una of propuesta) {
    const esNueva = !vistas.has(clave(una));
    // Older lists hold names twice: the one stays that he has left. What others have added or taken out is theirs.
    if (esNueva !== siguientes.has(clave(una))) siguientes.set(clave(una), una);
  }
  return [...siguientes.values()];
}

/** Older entries have no id of their own. */
function esLaMisma(una: Fields, otra: Fields | null): boolean {
  if (otra === null) return false;
  return otra.id ? una.id === otra.id : sameValue(una, otra);
}

/** Another entry that would be taken for this one. */
export function entradaRepetida(
  definicion: ListaDeAjustes,
  lista: readonly Fields[],
  antes: Fields | null,
  entrada: Fields,
): Fields | undefined {
  const clave = claveDeEntrada(definicion, entrada);
  return lista.find(
    (una) =>
      !esLaMisma(una, antes) &&
      (claveDeEntrada(definicion, una) === clave || (una.id && una.id === entrada.id)),
  );
}

/** The same for entries that people, or other records, would take for each other. */
function claveDeEntrada(definicion: ListaDeAjustes, entrada: Fields): string {
  const { distinguen = [], plegarNombre = claveDeNombre } = definicion;
  const nombres = camposQueNombran(definicion).map(({ campo }) => nombreEnLista(campo, entrada));
  return JSON.stringify([nombres.map(plegarNombre), distinguen.map((campo) => aTexto(entrada[campo]))]);
}

/** Names that people take for the same: whatever their case, accents and double blanks. */
export function claveDeNombre(nombre: string): string {
  return plegarCodigo(nombre).replace(/\s+/g, " ");
}

/** A name as a list writes it, if it knows it; otherwise as it was typed. */
export function comoEnLista(escrito: string, lista: readonly Value[]): string {
  const buscada = claveDeNombre(escrito);
  const suyo = lista.map(nombreDeEntrada).find((nombre) => claveDeNombre(nombre) === buscada);
  return suyo || escrito.trim();
}

/** Of these names those that a list lacks, each once and as it was first written. */
export function nombresQueFaltan(lista: readonly Value[], escritos: readonly string[]): string[] {
  const conocidos = new Set(lista.map((una) => claveDeNombre(nombreDeEntrada(una))));
  return escritos.flatMap((escrito) => {
    const clave = claveDeNombre(escrito);
    if (clave === "" || conocidos.has(clave)) return [];
    conocidos.add(clave);
    return [escrito.trim()];
  });
}

/** Older channels have their name in `label`. */
function nombreEnLista(campo: string, entrada: Fields): string {
  return aTexto(entrada[campo]) || (campo === "nombre" ? aTexto(entrada.label) : "");
}

/**
 * What an entry is called that has come to such a list, or got its name there, while another one was called so already. Two
 * people may have entered it at once; what a list held twice before may stay.
 */
export function nombreRepetido(
  documento: DocumentoDeConfiguracion,
  antes: Fields | null,
  despues: Fields,
): string | undefined {
  const definicion = listaConNombresAjenos(documento);
  if (!definicion) return undefined;
  const claves = (lista: readonly Fields[]) => lista.map((entrada) => claveDeEntrada(definicion, entrada));
  const veces = (lista: readonly string[], buscada: string) =>
    lista.filter((clave) => clave === buscada).length;
  const entradas = entradasDe(definicion, despues);
  const [habia, quedan] = [claves(entradasDe(definicion, antes)), claves(entradas)];
  const lugar = quedan.findIndex((clave) => veces(quedan, clave) > Math.max(1, veces(habia, clave)));
  return entradas[lugar] && nombreEnLista("nombre", entradas[lugar]);
}

/** The list of a document, where other records hold the names of its entries. */
function listaConNombresAjenos(documento: DocumentoDeConfiguracion): ListaDeAjustes | undefined {
  const definiciones: readonly ListaDeAjustes[] = Object.values(LISTAS_DE_AJUSTES);
  return definiciones.find(
    (una) => una.documento === documento && una.campos.some(({ campo, fijo }) => campo === "nombre" && fijo),
  );
}
