import {
  decodeFields,
  type Json,
  removeField,
  serverTime,
  type Value,
  type WriteFields,
} from "#domain/documents";
import type { VistaKpi } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import {
  conLugares,
  type EdicionDeTarjeta,
  type LugaresNuevos,
  prepararGuardado,
  type TarjetaGuardada,
} from "#domain/kpi/tablero/edicion";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { reorderKpiDefinitions, saveKpiDefinition } from "../../services/kpi";

/** What arranging a view and saving a card writes. */

/** Stores where the cards of a view were moved to. Answers the cards that changed, as they stand now. */
export async function guardarOrden(
  lista: readonly DefinicionKpi[],
  lugares: LugaresNuevos,
  vista: VistaKpi,
): Promise<readonly DefinicionKpi[]> {
  // Of a card that somebody else has deleted meanwhile nothing is to be stored.
  const movidas = conLugares(lista, vista, lugares).filter(({ id }) => lugares.has(aTexto(id)));
  // Cards that stood there by themselves are stored first.
  const propias = movidas.filter(({ _inicioSummarySynthetic }) => _inicioSummarySynthetic === true);
  await Promise.all(propias.map((definicion) => saveKpiDefinition(aCampos(definicion))));
  const updatedAt = await reorderKpiDefinitions(
    movidas.map(({ id }) => ({ id: aTexto(id), view: vista, ...lugares.get(aTexto(id)) })),
  );
  return movidas.map(({ _inicioSummarySynthetic, ...definicion }) => ({ ...definicion, updatedAt }));
}

/** Answers the cards as they are stored now, with the ids that they have from now on. */
export async function guardarTarjeta(edicion: EdicionDeTarjeta): Promise<TarjetaGuardada> {
  const guardada = prepararGuardado(edicion);
  const { tarjeta, aspecto, retiradas } = guardada;
  const anterior = edicion.lista.find(({ id }) => id !== undefined && id === tarjeta.id);
  const deNueva = anterior ? {} : { active: true, createdAt: serverTime };
  const [stored, ...otras] = await Promise.all([
    saveKpiDefinition(
      { ...deNueva, ...aCampos(tarjeta), ...sinLoQueYaNoEsta(tarjeta, anterior) },
      aspecto ? { view: aspecto.vista, field: aspecto.campo, value: aValor(aspecto.valores) } : undefined,
    ),
    ...retiradas.map((retirada) => saveKpiDefinition(aCampos(retirada))),
  ]);
  return {
    ...guardada,
    tarjeta: { ...tarjeta, ...stored },
    retiradas: retiradas.map((retirada, indice) => ({ ...retirada, ...otras[indice] })),
  };
}

/** A save only adds to the stored form for phones; what it no longer says has to be taken out. */
function sinLoQueYaNoEsta({ mobileConfig }: DefinicionKpi, anterior: DefinicionKpi | undefined): WriteFields {
  const antes = anterior?.mobileConfig;
  if (!esRegistro(mobileConfig) || !esRegistro(antes)) return {};
  const quitados = Object.keys(antes).filter((campo) => !Object.hasOwn(mobileConfig, campo));
  if (quitados.length === 0) return {};
  return {
    mobileConfig: {
      ...aCampos(mobileConfig),
      ...Object.fromEntries(quitados.map((campo) => [campo, removeField])),
    },
  };
}

function aValor(valor: unknown): Value {
  return aCampos({ valor }).valor ?? null;
}

/** A card holds whatever fields it was stored with; as JSON they are what can be stored. */
function aCampos(registro: object) {
  const json: { [campo: string]: Json } = JSON.parse(JSON.stringify(registro));
  return decodeFields(json);
}
