import { decodeFields, type Json, removeField, type Value, type WriteFields } from "#domain/documents";
import type { VistaKpi } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { type EdicionDeTarjeta, prepararGuardado, type TarjetaGuardada } from "#domain/kpi/tablero/edicion";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { reorderKpiDefinitions, saveKpiDefinition } from "../../services/kpi";

/** What arranging a view and saving a card writes. */

/** Stores the places of the cards of a view. Cards that stood there by themselves are stored first. */
export async function guardarOrden(
  lista: readonly DefinicionKpi[],
  visibles: ReadonlySet<string>,
  vista: VistaKpi,
): Promise<void> {
  const propias = lista.filter(({ _inicioSummarySynthetic }) => _inicioSummarySynthetic === true);
  await Promise.all(propias.map((definicion) => saveKpiDefinition(aCampos(definicion))));
  const lugares = lista.flatMap((definicion) => {
    const id = aTexto(definicion.id);
    const { order, mobileOrder } = definicion.viewPresentation?.[vista] ?? {};
    if (!visibles.has(id) || (order === undefined && mobileOrder === undefined)) return [];
    return [
      {
        id,
        view: vista,
        ...(order !== undefined && { order }),
        ...(mobileOrder !== undefined && { mobileOrder }),
      },
    ];
  });
  await reorderKpiDefinitions(lugares);
}

/** Answers the card as it stands now, with the id that it has from now on. */
export async function guardarTarjeta(edicion: EdicionDeTarjeta): Promise<TarjetaGuardada> {
  const guardada = prepararGuardado(edicion);
  const { tarjeta, aspecto, retiradas } = guardada;
  const anterior = edicion.lista.find(({ id }) => id !== undefined && id === tarjeta.id);
  const [id] = await Promise.all([
    saveKpiDefinition(
      { ...aCampos(tarjeta), ...sinLoQueYaNoEsta(tarjeta, anterior) },
      aspecto ? { view: aspecto.vista, field: aspecto.campo, value: aValor(aspecto.valores) } : undefined,
    ),
    ...retiradas.map((retirada) => saveKpiDefinition(aCampos(retirada))),
  ]);
  return { ...guardada, tarjeta: { ...tarjeta, id } };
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
