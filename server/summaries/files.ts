import { promisify } from "node:util";
import { gzip } from "node:zlib";
import { PERMISOS_DE_PAGOS } from "#domain/configuracion/permisos";
import { encodeFields, type Fields, recordsIn } from "#domain/documents";
import { guardarConLimite } from "#domain/kpi/memoria";
import type { Edicion } from "#domain/kpi/resumenes/registros";
import { ANALYTICS_PERMISSIONS } from "#domain/permisos/grupos";
import { aTexto, enMinusculas } from "#domain/texto";
import type { Database } from "../database/database";
import type { DocumentStore } from "../documents/transaction";
import type { Actor } from "../identity/actor";
import { Refusal } from "../refusal";
import { Figures } from "./figures";
import { Lists } from "./lists";
import { DEFINITIONS, type Publisher } from "./publish";

const compress = promisify(gzip);

/** Texts of some hundred kilobytes. */
const MOST_WRITTEN = 200;

const FOLDER = "historical_snapshots/default/kpi_analytics/";

export interface SummaryFiles {
  /** Whether a path is one of these files, be it there or not. */
  holds(path: string): boolean;
  /** As this person may see it; null when there is none of that name. */
  read(path: string, actor: Actor): Promise<Buffer | null>;
}

/** The published figures as files, written out when somebody asks and kept while nothing changes. */
export function createSummaryFiles(
  database: Database,
  store: DocumentStore,
  publisher: Publisher,
): SummaryFiles {
  const figures = new Figures(database.pool, store.project);
  const lists = new Lists(database.pool, store.project);
  const written = new Map<string, Promise<string | null>>();
  let writtenFor = "";

  /** All open dashboards ask for the same figures at the same moment, as soon as they hear of an edition. */
  function once(
    { objectGeneration }: Edicion,
    name: string,
    write: () => Promise<string | null>,
  ): Promise<string | null> {
    if (writtenFor !== objectGeneration) written.clear();
    writtenFor = objectGeneration;
    const known = written.get(name);
    if (known) return known;
    const writing = write();
    guardarConLimite(written, name, writing, MOST_WRITTEN);
    writing.catch(() => written.delete(name));
    return writing;
  }

  async function whole(collection: string, actor: Actor): Promise<string> {
    const edition = await publisher.edition();
    const head = {
      version: 4,
      scope: "default",
      collection,
      generation: edition.generation,
      dataRevision: edition.revision,
      generatedAtMillis: edition.generatedAtMillis,
      definitionsRevision: edition.definitionsRevision,
    };
    const zones = await documents("zonas_distribucion");
    if (!actor.holdsAny(ANALYTICS_PERMISSIONS)) {
      // Everybody has maps, and the zones on them come with the figures. Without any figure a device refuses the file.
      const summaries = [{ id: "GLOBAL|ALL", data: { scopeKey: "GLOBAL", periodKey: "ALL" } }];
      return JSON.stringify({ ...head, collections: { summaries, zones } });
    }
    const [summaries, definitions, users, pay, incentives, pieces, months] = await Promise.all([
      once(edition, "GLOBAL", () => figures.summaries("GLOBAL")),
      documents(DEFINITIONS),
      documents("usuarios", publicProfile),
      store.get("configuracion", "remuneracionRules"),
      store.get("configuracion", "incentivosLista"),
      lists.pieces(),
      monthsWithFigures(),
    ]);
    const collections = {
      products: [],
      dimensions: [],
      zones,
      definitions,
      users,
      manualRegisters: [],
      remunerationRules: payRulesFor(actor, recordsIn(pay?.rules)).map(encodeFields),
      achievements: recordsIn(incentives?.items).map(encodeFields),
      commercialRules: {},
      strategyExclusions: {},
    };
    // The figures are text already: reading them only to write them again would hold up everybody else.
    return JSON.stringify({ ...head, pieces, months, collections }).replace(
      '"collections":{',
      () => `"collections":{"summaries":${summaries},`,
    );
  }

  async function documents(collection: string, show = (data: Fields) => data) {
    const found = await store.query({ collection });
    return found.map(({ id, data }) => ({ id, data: encodeFields(show(data)) }));
  }

  /** Each with the edition in which it last changed. */
  async function monthsWithFigures(): Promise<{ [month: string]: number }> {
    const { rows } = await database.pool.query<{ month: string; revision: number }>(
      `SELECT month, revision::float8 FROM ${store.project}.kpi_months ORDER BY month`,
    );
    return Object.fromEntries(rows.map(({ month, revision }) => [month, revision]));
  }

  async function small(name: string): Promise<string | null> {
    const edition = await publisher.edition();
    const revision = edition.definitionsRevision;
    switch (name) {
      case "revision.json":
        return JSON.stringify(edition);
      case "definitions-revision.json":
        return JSON.stringify({ revision });
      case "definitions.json":
        return JSON.stringify({ version: 1, revision, definitions: await documents(DEFINITIONS) });
      default:
        return null;
    }
  }

  async function piece(path: string): Promise<string | null> {
    const [kind = "", subject = "", detail = ""] = path
      .replace(/\.json$/, "")
      .split("/")
      .map(decoded);
    if (kind === "lists") return lists.read(subject, detail);
    return once(await publisher.edition(), path, () => pieceOfFigures(kind, subject, detail));
  }

  async function pieceOfFigures(kind: string, subject: string, detail: string): Promise<string | null> {
    if (kind === "summaries") return figures.summaries(subject);
    if (kind === "buyersOf") return figures.buyersOf(subject, detail);
    const all = detail === "ALL";
    if (!all && !/^\d{4}-\d{2}$/.test(detail)) return null;
    switch (kind) {
      case "contacts":
        return figures.contacts(subject, all ? undefined : detail);
      case "products":
        return figures.products(subject, all ? undefined : detail);
      case "dimensions":
        return figures.dimensions(detail);
      case "buyers":
        return figures.buyers(subject, detail);
      default:
        return null;
    }
  }

  return {
    holds: (path) => path.startsWith(FOLDER),
    async read(path, actor) {
      const name = path.slice(FOLDER.length);
      if (name === "latest.json") return compress(await whole("kpi_analytics", actor));
      if (name === "dashboard.json") return compress(await whole("kpi_dashboard", actor));
      const isMarker = name === "revision.json" || name === "definitions-revision.json";
      if (!isMarker && !actor.holdsAny(ANALYTICS_PERMISSIONS)) {
        throw new Refusal("permission-denied", "No tienes permiso para usar este archivo.");
      }
      const plain = await small(name);
      if (plain !== null) return Buffer.from(plain);
      const text = await piece(name);
      return text === null ? null : compress(text);
    },
  };
}

/** Codes of clients and products may hold any sign, a slash too: their names in a path are encoded by themselves. */
function decoded(segment: string): string {
  try {
    // The database can't even be asked for a text with this sign.
    return decodeURIComponent(segment).replaceAll("\0", "");
  } catch {
    return "";
  }
}

/** Profiles hold no secrets, and nobody who adds one to them later shall publish it here. */
function publicProfile(profile: Fields): Fields {
  return Object.fromEntries(
    Object.entries(profile).filter(([field]) => !/passw|token|secret|^pin$|clave/i.test(field)),
  );
}

const PAY_FIELDS = new Set([
  "baseSalary",
  "salesCommissionRate",
  "commissionTiers",
  "manualBonus",
  "challengesBonus",
  "visitBonus",
]);

/**
 * Everybody sees the quotas, for the company's goal is their sum, and besides his own pay only that of his role, and of those
 * under which he has sold: his past months are paid by them.
 */
function payRulesFor(actor: Actor, rules: readonly Fields[]): Fields[] {
  if (actor.holdsAny(PERMISOS_DE_PAGOS)) return [...rules];
  const { usuario, userId, uid } = actor;
  const own = new Set(
    [userId, uid, aTexto(usuario.username), aTexto(usuario.email)].map(enMinusculas).filter(Boolean),
  );
  const former = recordsIn(usuario.etapasDeVenta).map(({ roleId }) => roleId);
  const roles = new Set([actor.roleId, ...former].map(enMinusculas));
  return rules.map((rule) => {
    const whose = enMinusculas(rule.userId);
    const isOwn = whose === "" ? roles.has(enMinusculas(rule.roleId)) : own.has(whose);
    if (isOwn) return rule;
    const goals = Object.entries(rule).filter(([field]) => !PAY_FIELDS.has(field));
    return { ...Object.fromEntries(goals), pagoReservado: true };
  });
}
