import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { parseEnv } from "node:util";
import { z } from "zod";
import {
  DEFAULT_PAGE_SETTINGS,
  type MailboxSettings,
  type PageSettings,
  type Project,
} from "#domain/protocol";
import { StartFailure } from "./start/startFailure";

/**
 * Every setting of a deployment, read once at start. No password or key has a built-in value: what is not set is not
 * connected.
 */
export interface Settings {
  /** The `.env` that holds them, for the server and every command. */
  file: string;
  /** `PORT`: where the server listens; 0 takes a free one. */
  port: number;
  /** `HOST`: the network address to listen on; all of them unless set. */
  host: string;
  /** `DATA_DIR`: folder of the embedded database. */
  dataDir: string;
  /** `DATABASE_URL`: a PostgreSQL of one's own in place of the embedded one. */
  databaseUrl: string | null;
  /** `WEB_DIR`: the built application. */
  webDir: string;
  /** `DOWNLOADS_DIR`: the published phone packages with their list of releases. */
  downloadsDir: string;
  /** `PROXIES`: how many proxies of one's own stand before the server; the sender's address is taken from the last. */
  proxies: number;
  /** `DEMO=false` takes the demo company away. */
  projects: readonly Project[];
  /**
   * What pages know of the deployment: `LOGIN_DOMAIN`, `MAPS_KEY`, `MAPS_VERSION`, `MAPS_SITE`, `TILE_ADDRESS`,
   * `MESSAGES_SITE`, `INVOICES_SITE`, `PRODUCTION_ID`, `DEMO_ID`.
   */
  page: PageSettings;
  /** `INVOICES_MAILBOX`, `ERP_MAILBOX`, `MAILBOX_OPENERS`: for the page on which the mailboxes are connected. */
  mailboxes: MailboxSettings;
  /** `REGISTRY_URL`, `REGISTRY_TOKEN`: the public business registry; null when none is connected. */
  registry: RegistryConnection | null;
}

export interface RegistryConnection {
  /** Asked for `<url>/<identification>`; 404 means that the registry does not know it. */
  url: string;
  /** Sent as a bearer token; empty when the registry needs none. */
  token: string;
}

const text = z.string().trim();

const environmentSchema = z.object({
  PORT: z.coerce.number().int().min(0).max(65535).default(8080),
  HOST: text.min(1).default("0.0.0.0"),
  DATA_DIR: text.min(1).default("data"),
  DATABASE_URL: z.url({ protocol: /^postgres(ql)?$/ }).optional(),
  WEB_DIR: text.min(1).default("dist/web"),
  DOWNLOADS_DIR: text.min(1).optional(),
  PROXIES: z.coerce.number().int().min(0).max(10).default(0),
  DEMO: z.enum(["true", "false"]).default("true"),
  LOGIN_DOMAIN: text.toLowerCase().min(1).default(DEFAULT_PAGE_SETTINGS.loginDomain),
  MAPS_KEY: text.default(DEFAULT_PAGE_SETTINGS.mapsKey),
  MAPS_VERSION: text.default(DEFAULT_PAGE_SETTINGS.mapsVersion),
  MAPS_SITE: z.url({ protocol: /^https?$/ }).default(DEFAULT_PAGE_SETTINGS.mapsSite),
  MESSAGES_SITE: z.url({ protocol: /^https?$/ }).default(DEFAULT_PAGE_SETTINGS.messagesSite),
  INVOICES_SITE: z.url({ protocol: /^https?$/ }).default(DEFAULT_PAGE_SETTINGS.invoicesSite),
  // "none" for a company that wants no maps of its own.
  TILE_ADDRESS: z
    .literal("none")
    .transform(() => "")
    .or(z.url({ protocol: /^https?$/ }))
    .default(DEFAULT_PAGE_SETTINGS.tileAddress),
  PRODUCTION_ID: text.min(1).default(DEFAULT_PAGE_SETTINGS.projectIds.production),
  DEMO_ID: text.min(1).default("talvo-demo"),
  INVOICES_MAILBOX: text.default(""),
  ERP_MAILBOX: text.default(""),
  // Unless set, those of an application in development.
  MAILBOX_OPENERS: text
    .default("http://localhost:3000,http://127.0.0.1:3000")
    .transform((origins) => origins.split(",").map((origin) => origin.trim())),
  REGISTRY_URL: z.url({ protocol: /^https?$/ }).optional(),
  REGISTRY_TOKEN: text.default(""),
});

type Environment = Record<string, string | undefined>;

const settingsFileIn = (folder: string) => join(folder, ".env");

/**
 * The settings of the installation in `folder`: from its file, and from the environment, which goes before it. Where that
 * says itself where the companies are, another installation is meant: a trial must not open the company's own database.
 */
export function loadSettings(folder: string, environment: Environment): Settings {
  const given = withoutBlanks(environment);
  const isAnother = given.DATA_DIR !== undefined || given.DATABASE_URL !== undefined;
  return readSettings(isAnother ? given : { ...readSettingsFile(settingsFileIn(folder)), ...given }, folder);
}

/** A file that can't be read is not a file that isn't there: the company would be looked for where it never was. */
function readSettingsFile(file: string): Environment {
  try {
    // Some editors begin it with a byte order mark, which would belong to the name of the first setting.
    return parseEnv(readFileSync(file, "utf8").replace(/^\uFEFF/, ""));
  } catch (cause) {
    if (cause instanceof Error && "code" in cause && cause.code === "ENOENT") return {};
    throw new StartFailure(`No se puede leer "${file}".`, { cause });
  }
}

/** `PORT=` in a start script means the same as leaving it out. */
function withoutBlanks(environment: Environment): Environment {
  return Object.fromEntries(Object.entries(environment).filter(([, value]) => value?.trim()));
}

/**
 * Folders count from `folder`. Refuses to start with a setting that makes no sense, naming it; never with its value, which
 * may be a secret.
 */
export function readSettings(environment: Environment, folder = process.cwd()): Settings {
  const parsed = environmentSchema.safeParse(withoutBlanks(environment));
  if (!parsed.success) {
    const names = parsed.error.issues.map((issue) => issue.path.join("."));
    throw new StartFailure(`Estos ajustes no son válidos: ${[...new Set(names)].join(", ")}.`);
  }
  const values = parsed.data;
  const demo = values.DEMO === "true";
  const dataDir = resolve(folder, values.DATA_DIR);
  return {
    file: settingsFileIn(folder),
    port: values.PORT,
    host: values.HOST,
    dataDir,
    databaseUrl: values.DATABASE_URL ?? null,
    webDir: resolve(folder, values.WEB_DIR),
    downloadsDir: resolve(folder, values.DOWNLOADS_DIR ?? `${dataDir}/downloads`),
    proxies: values.PROXIES,
    projects: demo ? ["production", "demo"] : ["production"],
    page: {
      loginDomain: values.LOGIN_DOMAIN,
      mapsKey: values.MAPS_KEY,
      mapsVersion: values.MAPS_VERSION,
      mapsSite: values.MAPS_SITE,
      messagesSite: values.MESSAGES_SITE,
      invoicesSite: values.INVOICES_SITE,
      tileAddress: values.TILE_ADDRESS,
      projectIds: { production: values.PRODUCTION_ID, ...(demo && { demo: values.DEMO_ID }) },
    },
    mailboxes: {
      addresses: { electronica: values.INVOICES_MAILBOX, erp: values.ERP_MAILBOX },
      openers: values.MAILBOX_OPENERS,
    },
    registry: values.REGISTRY_URL ? { url: values.REGISTRY_URL, token: values.REGISTRY_TOKEN } : null,
  };
}
