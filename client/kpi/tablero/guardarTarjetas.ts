import { decodeFields, type Json, sameValue, serverTime, type Value } from "#domain/documents";
import type { VistaKpi } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import {
  conLugares,
  type EdicionDeTarjeta,
  type LugaresNuevos,
  prepararGuardado,
  type TarjetaGuardada,
} from "#domain/kpi/tablero/edicion";
import { aTexto } from "#domain/texto";
import {
  changeKpiDefinition,
  type PresentationChange,
  reorderKpiDefinitions,
  type StoredCard,
  saveKpiDefinition,
} from "../../services/kpi";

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
  const presentacion = aspecto
    ? { view: aspecto.vista, field: aspecto.campo, value: aValor(aspecto.valores) }
    : undefined;
  const [stored, ...otras] = await Promise.all([
    escribir(tarjeta, edicion.lista, presentacion),
    ...retiradas.map((retirada) => escribir(retirada, edicion.lista)),
  ]);
  return {
    ...guardada,
    tarjeta: { ...tarjeta, ...stored },
    retiradas: retiradas.map((retirada, indice) => ({ ...retirada, ...otras[indice] })),
  };
}

/** Of a card that is stored only what was changed here; whole, if it is new or somebody has just deleted it. */
async function escribir(
  tarjeta: DefinicionKpi,
  conocidas: readonly DefinicionKpi[],
  presentacion?: PresentationChange,
): Promise<StoredCard> {
  const id = aTexto(tarjeta.id);
  const anterior = id === "" ? undefined : conocidas.find((conocida) => conocida.id === id);
  if (anterior && !anterior._inicioSummarySynthetic) {
    const cambiados = Object.entries(tarjeta).filter(([campo, valor]) => !sameValue(valor, anterior[campo]));
    const cambiada = await changeKpiDefinition(id, aCampos(Object.fromEntries(cambiados)), presentacion);
    if (cambiada) return cambiada;
  }
  return saveKpiDefinition({ active: true, createdAt: serverTime, ...aCampos(tarjeta) }, presentacion);
}

function aValor(valor: unknown): Value {
  return aCampos({ valor }).valor ?? null;
}

/** A card holds whatever fields it was stored with; as JSON they are what can be stored. */
function aCampos(registro: object) {
  const json: { [campo: string]: Json } = JSON.parse(JSON.stringify(registro));
  return decodeFields(json);
}
