/*
 * Checks a client's write to a dashboard card and returns the card to be stored. Permission comes
 * first, then existence, shape, size and number of cards, so a refused write never reaches the
 * other cards. Only a card that passes and is an active commercial cycle makes the guard write to
 * others, in the same transaction.
 */
import { encodeFields, type Fields, isFields } from "#domain/documents";
import type { Transaction } from "../../documents/transaction";
import { Refusal } from "../../refusal";
import { keepingFields, requireActor, type WriteGuard } from "../change";

const COLLECTION = "sys_kpi_definitions";
const VIEWS = ["INICIO", "VENTAS", "vendedor", "CHARTS", "CLIENT", "PROVIDER"];
const LARGEST_BYTES = 100_000;
const MOST_CARDS = 1000;

/** The cards of the dashboards. Fields that nobody knows here are kept: cards of every age must survive a save. */
export const indicadores: WriteGuard = async (change, context) => {
  const { id, before, after, mustExist } = change;
  requireActor(context).require(["kpi:editar_config"], "No tienes permiso para configurar indicadores.");
  if (!after) return null;
  if (mustExist && !before) {
    throw new Refusal("not-found", "Uno de los indicadores ya no existe. Actualiza la vista.");
  }
  const card = keepingFields(after, null, ["id", "_inicioSummarySynthetic"]);
  if (!/^[\w-]{1,128}$/.test(id) || !isWellOrdered(card)) {
    throw new Refusal("invalid-argument", "El indicador tiene campos no válidos.");
  }
  // Measured in bytes of the encoded JSON, not characters: an accented letter counts as two.
  if (Buffer.byteLength(JSON.stringify(encodeFields(card))) > LARGEST_BYTES) {
    throw new Refusal("failed-precondition", "El indicador es demasiado grande.");
  }
  // Only a new card is counted: with 1000 stored, the next is refused, yet those there can still
  // be edited.
  if (!before && (await context.tx.count(COLLECTION)) >= MOST_CARDS) {
    throw new Refusal("failed-precondition", "Hay demasiados indicadores. Elimina los que no uses.");
  }
  // A save that leaves these three fields out, such as a new order, skips reading the whole
  // collection. A missing active counts as active.
  const cycleWasSent = ["fieldKey", "isCommercialCycle", "active"].some((field) => change.sent.has(field));
  if (cycleWasSent && isCycle(card) && card.active !== false) await retireOtherCycles(context.tx, id);
  return card;
};

function isWellOrdered(card: Fields): boolean {
  const views = card.viewPresentation ?? {};
  if (!isFields(views) || !Object.keys(views).every((view) => VIEWS.includes(view))) return false;
  return [card, ...Object.values(views).filter(isFields)].every(({ order, mobileOrder }) =>
    [order, mobileOrder].every((place) => place === undefined || typeof place === "number"),
  );
}

function isCycle(card: Fields): boolean {
  return card.fieldKey === "sys_ciclo_comercial" || card.isCommercialCycle === true;
}

/** All daily goals go by the one commercial cycle: two administrators must not leave two of them. */
async function retireOtherCycles(tx: Transaction, id: string): Promise<void> {
  for (const card of await tx.query({ collection: COLLECTION })) {
    // A card with the cycle's fieldKey still passes isCycle once retired; without this test each
    // such save would write it again.
    const isRetired = card.data.active === false && card.data.isCommercialCycle === false;
    if (card.id !== id && isCycle(card.data) && !isRetired) {
      tx.merge(COLLECTION, card.id, { active: false, isCommercialCycle: false });
    }
  }
}
