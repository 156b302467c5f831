import { serverTime, Timestamp, type Value, type WriteFields } from "#domain/documents";
import { backendDb } from "../data";
import { failureCode } from "./failures";

/** The cards of the dashboards. Each has its place and look in every view under `viewPresentation`. */
const DEFINITIONS = "sys_kpi_definitions";

export interface PresentationChange {
  view: string;
  field: string;
  value: Value;
}

export function newKpiId(): string {
  return backendDb.newId();
}

/** Under which id a card is stored, and when that was: what is published from then on knows of it. */
export interface StoredCard {
  id: string;
  updatedAt: Timestamp;
}

/**
 * Changes a card that is stored, in these fields only: a colleague may be saving others at the same moment. One that was
 * deleted meanwhile isn't brought back in parts; the answer is null.
 */
export async function changeKpiDefinition(
  id: string,
  changes: WriteFields,
  presentation?: PresentationChange,
): Promise<StoredCard | null> {
  const { viewPresentation: _places, ...fields } = changes;
  const place = presentation && {
    [`viewPresentation.${presentation.view}.${presentation.field}`]: presentation.value,
  };
  const data: WriteFields = { ...fields, ...place, updatedAt: serverTime };
  try {
    const moment = await backendDb.write((batch) => batch.update(DEFINITIONS, id, data));
    return { id, updatedAt: Timestamp.fromMillis(moment) };
  } catch (error) {
    if (failureCode(error) === "not-found") return null;
    throw error;
  }
}

/**
 * Saves a whole card. A stored card keeps its place in every view, whatever copy it is saved from; only
 * `presentation` changes one field of one of them.
 */
export async function saveKpiDefinition(
  definition: WriteFields,
  presentation?: PresentationChange,
): Promise<StoredCard> {
  const { id, _inicioSummarySynthetic: _synthetic, viewPresentation, ...card } = definition;
  if (typeof id === "string" && id !== "") {
    const place = presentation && { [presentation.view]: { [presentation.field]: presentation.value } };
    const data: WriteFields = { ...card, viewPresentation: place, updatedAt: serverTime };
    const moment = await backendDb.write((batch) => batch.merge(DEFINITIONS, id, data));
    return { id, updatedAt: Timestamp.fromMillis(moment) };
  }
  const newId = backendDb.newId();
  const times = { createdAt: serverTime, updatedAt: serverTime };
  const moment = await backendDb.write((batch) =>
    batch.create(DEFINITIONS, newId, { active: true, ...card, viewPresentation, ...times }),
  );
  return { id: newId, updatedAt: Timestamp.fromMillis(moment) };
}

export interface KpiPlace {
  id: string;
  view: string;
  /** Forms send what was typed. */
  order?: number | string;
  mobileOrder?: number | string;
}

/** Answers when the places were stored; null when there were none. */
export async function reorderKpiDefinitions(places: readonly KpiPlace[]): Promise<Timestamp | null> {
  const known = places.filter(({ id }) => id.trim() !== "");
  if (known.length === 0) return null;
  const moment = await backendDb.write((batch) => {
    for (const { id, view, order, mobileOrder } of known) {
      batch.update(DEFINITIONS, id, {
        updatedAt: serverTime,
        [`viewPresentation.${view}.order`]: order === undefined ? undefined : Number(order),
        [`viewPresentation.${view}.mobileOrder`]: mobileOrder === undefined ? undefined : Number(mobileOrder),
      });
    }
  });
  return Timestamp.fromMillis(moment);
}

export async function deleteKpiDefinition(id: string): Promise<void> {
  await backendDb.write((batch) => batch.delete(DEFINITIONS, id));
}

/** The look of the home view's summary cards. The other settings of the company stay as they are. */
export async function saveInicioSummaryCards(cards: object): Promise<void> {
  const inicioSummaryCards: WriteFields = { ...cards };
  await backendDb.write((batch) =>
    batch.merge("configuracion", "ajustesApp", { settings: { inicioSummaryCards } }),
  );
}
