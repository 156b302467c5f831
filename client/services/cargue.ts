import { FILAS_POR_CARGUE, type ListaCargada, type ResultadoDeCargue } from "#domain/cargue/funciones";
import { enPartes, juntarResultados, type LimiteDeParte } from "#domain/cargue/partes";
import type { FilaDeTabla, Tabla } from "#domain/cargue/tabla";
import { callServer } from "./callServer";
import { newClientRequestId } from "./newClientRequestId";

/** What the server takes at once, with room for what there was of each product. */
const DE_UNA_VEZ: LimiteDeParte = { filas: FILAS_POR_CARGUE, tamano: 850_000 };

/** What must be stored in parts anyway goes in small ones: everybody else of the company waits for each. */
const POCO_A_POCO: LimiteDeParte = { ...DE_UNA_VEZ, filas: 1_000 };

export interface ListaRevisada {
  lista: ListaCargada;
  tabla: Tabla;
  resultado: ResultadoDeCargue;
  /** What there is to store. Sent again after a lost answer, each part is stored once. */
  partes: readonly { requestId: string; tabla: Tabla }[];
}

/** What would become of a list. Nothing is stored. */
export async function revisarLista(lista: ListaCargada, tabla: Tabla): Promise<ListaRevisada> {
  const resultados: ResultadoDeCargue[] = [];
  for (const parte of enPartes(tabla, DE_UNA_VEZ, bytesDe)) {
    resultados.push(await callServer("cargarListaSeguro", { lista, tabla: parte, soloRevisar: true }));
  }
  const resultado = juntarResultados(lista, tabla, resultados);
  const cambian = new Set(resultado.cambian);
  const nueva = { ...tabla, filas: tabla.filas.filter(({ linea }) => cambian.has(linea)) };
  const deUnaVez = enPartes(nueva, DE_UNA_VEZ, bytesDe);
  const partes = deUnaVez.length === 1 ? deUnaVez : enPartes(nueva, POCO_A_POCO, bytesDe);
  return {
    lista,
    tabla,
    resultado,
    partes: partes.map((parte) => ({ requestId: newClientRequestId(), tabla: parte })),
  };
}

/**
 * Stores what a reviewed list changes: all of it or nothing, unless it is too long for that. Then one part is stored after
 * the other, and `alCargar` hears how many rows are. Ends at the first part of which a row can't be stored any more.
 */
export async function cargarLista(
  { lista, partes, resultado: { habia, revisadaEn, iguales } }: ListaRevisada,
  alCargar: (filas: number) => void,
): Promise<Pick<ResultadoDeCargue, "nuevos" | "cambiados" | "iguales" | "errores">> {
  const cargado = { nuevos: 0, cambiados: 0, iguales };
  let filas = 0;
  for (const { requestId, tabla } of partes) {
    const respuesta = await callServer("cargarListaSeguro", {
      lista,
      tabla,
      requestId,
      revisadaEn,
      habia: Object.fromEntries(
        tabla.filas.flatMap(({ linea }) => {
          const hay = habia[linea];
          return hay === undefined ? [] : [[linea, hay]];
        }),
      ),
    });
    if (respuesta.errores.length > 0) return { ...cargado, errores: respuesta.errores };
    cargado.nuevos += respuesta.nuevos;
    cargado.cambiados += respuesta.cambiados;
    cargado.iguales += respuesta.iguales;
    filas += tabla.filas.length;
    alCargar(filas);
  }
  return { ...cargado, errores: [] };
}

const encoder = new TextEncoder();

function bytesDe(fila: FilaDeTabla): number {
  return encoder.encode(JSON.stringify(fila)).length + 1;
}
