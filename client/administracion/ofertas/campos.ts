import { esRegistro } from "#domain/registro";

/**
 * What an offer is set up with differs by its strategy, down to lists within lists. So each strategy is a table of
 * fields, and one component draws them all.
 */

/** A record while it is filled in: what older hands have left in it may be anything. */
export type Registro = { readonly [campo: string]: unknown };

/** `nota`: what whoever chooses it has to know. */
export type Opciones = readonly (readonly [valor: string, etiqueta: string, nota?: string])[];

interface Comun {
  /** Where it stands in its record, also deeper: "blindaje.categoria". */
  clave: string;
  etiqueta: string;
  nota?: string;
  /** Asked only then. */
  si?: (registro: Registro) => boolean;
  /** What goes when this changes: it meant something to the choice before. */
  borra?: readonly string[];
}

/** The lists of the company that a condition names entries of. */
export type ListaDeEmpresa =
  "segmentos" | "canales" | "rutas" | "ciudades" | "zonas" | "listasDePrecios" | "formasDePago" | "dias";

export type CampoDeOferta = Comun &
  (
    | { tipo: "texto" | "hora" | "dia" | "siNo" | "producto" | "productos" | "categoria" | "bodega" }
    | { tipo: "cliente" | "clientes" }
    | { tipo: "porcentaje" | "precioPorLista" }
    /** `cero`: none at all may be what is meant, and is another answer than an empty field. */
    | { tipo: "pesos"; cero?: true }
    | { tipo: "unidades"; cero?: true; decimales?: number; inicial?: number }
    | { tipo: "opcion"; opciones: Opciones }
    | { tipo: "varios"; de: ListaDeEmpresa }
    /** Several records of the same fields; `minimo` of them are there from the start. */
    | { tipo: "filas"; uno: string; minimo: number; campos: readonly CampoDeOferta[] }
  );

export function leerEn(registro: Registro, clave: string): unknown {
  return clave
    .split(".")
    .reduce<unknown>((valor, campo) => (esRegistro(valor) ? valor[campo] : undefined), registro);
}

/** The same record with another value; the records on the way to it are made where they are missing. */
export function ponerEn(registro: Registro, clave: string, valor: unknown): Registro {
  const [campo = "", ...resto] = clave.split(".");
  if (resto.length === 0) return { ...registro, [campo]: valor };
  const interior = registro[campo];
  return { ...registro, [campo]: ponerEn(esRegistro(interior) ? interior : {}, resto.join("."), valor) };
}

/** The record after a field was filled in, with what belongs to the new choice. */
export function alElegir(
  registro: Registro,
  { clave, borra = [] }: CampoDeOferta,
  valor: unknown,
  campos: readonly CampoDeOferta[],
): Registro {
  const quedan = Object.entries(ponerEn(registro, clave, valor)).filter(([campo]) => !borra.includes(campo));
  return conIniciales(Object.fromEntries(quedan), campos);
}

/** A record with what its fields begin with. What is there already stays. */
export function conIniciales(registro: Registro, campos: readonly CampoDeOferta[]): Registro {
  let completo = registro;
  for (const campo of campos) {
    if ((leerEn(completo, campo.clave) ?? null) === null && (campo.si?.(completo) ?? true)) {
      const inicial = inicialDe(campo);
      if (inicial !== undefined) completo = ponerEn(completo, campo.clave, inicial);
    }
  }
  return completo;
}

/**
 * A record without what was answered before another choice hid it: nobody sees it any more, and the offer would still
 * be read by it.
 */
export function sinOcultos(registro: Registro, campos: readonly CampoDeOferta[]): Registro {
  const ocultos = campos.filter(({ si }) => si && !si(registro));
  return ocultos.reduce((visible, { clave }) => quitarEn(visible, clave.split(".")), registro);
}

function quitarEn(registro: Registro, [campo = "", ...resto]: readonly string[]): Registro {
  const { [campo]: valor, ...demas } = registro;
  if (resto.length === 0 || !esRegistro(valor)) return demas;
  const interior = quitarEn(valor, resto);
  return Object.keys(interior).length > 0 ? { ...demas, [campo]: interior } : demas;
}

function inicialDe(campo: CampoDeOferta): unknown {
  switch (campo.tipo) {
    case "opcion":
      return campo.opciones[0]?.[0];
    case "unidades":
      return campo.inicial;
    case "bodega":
      return "principal";
    case "productos":
    case "varios":
    case "clientes":
      return [];
    case "filas":
      return Array.from({ length: campo.minimo }, () => conIniciales({}, campo.campos));
    default:
      return undefined;
  }
}
