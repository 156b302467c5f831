import {
  type OpcionMaestro,
  type OpcionVendedor,
  resolverOpcionPorIdONombre,
  sinRuta,
} from "#domain/clientes/formulario";
import type { Canal } from "#domain/configuracion/maestros";

/** What a drop-down of the form shows: the chosen value and everything that may be chosen. */
export interface Seleccion {
  valor: string;
  opciones: readonly { valor: string; etiqueta: string }[];
}

const SIN_ELEGIR = { valor: "", etiqueta: "-- Seleccionar --" };

/** Routes are stored by name, older ones by id. */
export function seleccionDeRuta(guardada: string | undefined, rutas: readonly OpcionMaestro[]): Seleccion {
  const encontrada = resolverOpcionPorIdONombre(guardada, rutas);
  const valor = sinRuta(guardada) ? "" : (encontrada?.nombre ?? guardada ?? "");
  return {
    valor,
    opciones: [
      { valor: "", etiqueta: "-- Seleccionar ruta --" },
      ...(valor && !encontrada ? [{ valor, etiqueta: `${valor} (ruta actual)` }] : []),
      ...rutas.map(porNombre),
    ],
  };
}

/** A price list that is no longer offered stays with the client who has it; nobody gets it anew. */
export function seleccionDeLista(
  guardada: string | undefined,
  listas: readonly OpcionMaestro[],
  { conservarActual }: { conservarActual: boolean },
): Seleccion {
  const encontrada = resolverOpcionPorIdONombre(guardada, listas);
  const valor = encontrada?.id ?? guardada ?? "";
  return {
    valor,
    opciones: [
      SIN_ELEGIR,
      ...(valor && !encontrada && conservarActual ? [{ valor, etiqueta: `${valor} (lista actual)` }] : []),
      ...listas.map(({ id = "", nombre = id }) => ({ valor: id, etiqueta: nombre })),
    ],
  };
}

/** A segment that there is no more stays with the client who has it, and is read there. */
export function seleccionDeSegmento(
  guardado: string | undefined,
  segmentos: readonly OpcionMaestro[],
): Seleccion {
  return conElGuardado(
    guardado,
    segmentos.map(({ nombre = "" }) => nombre),
  );
}

const CANALES_POR_CLASE = [
  "ESPECIALIZADO",
  "INTERMEDIO",
  "DISTRIBUCIÓN",
  "POTENCIAL",
  "RECUPERAR",
  "INACTIVO",
];

export function seleccionDeCanal(guardado: string | undefined, canales: readonly Canal[]): Seleccion {
  const nombres = canales
    .map(({ nombre, label }) => (nombre || label || "").trim())
    .filter((nombre) => nombre !== "");
  return conElGuardado(guardado, nombres.length > 0 ? nombres : CANALES_POR_CLASE);
}

export function seleccionDeVendedor(
  guardado: string | undefined,
  vendedores: readonly OpcionVendedor[],
): Seleccion {
  return conElGuardado(guardado, vendedores.map(nombreDeVendedor));
}

/** The seller as the record holds him: by name, and by id where he is known. */
export function vendedorElegido(nombre: string, vendedores: readonly OpcionVendedor[]) {
  const elegido = vendedores.find((vendedor) => (vendedor.nombre || vendedor.username) === nombre);
  return { vendedor: nombre, vendedor_id: elegido?.id };
}

function nombreDeVendedor({ nombre, username, id = "" }: OpcionVendedor): string {
  return nombre || username || id;
}

/** Names to choose from, with the stored one in its own spelling where it isn't among them. */
function conElGuardado(guardado: string | undefined, nombres: readonly string[]): Seleccion {
  const valor = guardado ?? "";
  const ofrecido = nombres.find((nombre) => nombre.toLowerCase() === valor.toLowerCase());
  return {
    valor: ofrecido ?? valor,
    opciones: [
      SIN_ELEGIR,
      ...[...(valor && ofrecido === undefined ? [valor] : []), ...nombres].map((nombre) => ({
        valor: nombre,
        etiqueta: nombre,
      })),
    ],
  };
}

function porNombre({ nombre = "" }: OpcionMaestro) {
  return { valor: nombre, etiqueta: nombre };
}
