import { resolve } from "node:path";
import { z } from "zod";
import {
  DEFAULT_PAGE_SETTINGS,
  type MailboxSettings,
  type PageSettings,
  type Project,
} from "#domain/protocol";
import { StartFailure } from "./start/startFailure";

/**
 * Every setting of a deployment, read from the environment once at start. No password or key has a built-in value:
 * what is not set is not connected.
 */
export interface Settings {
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

/** Refuses to start with a setting that makes no sense, naming it; never with its value, which may be a secret. */
export function readSettings(environment: Record<string, string | undefined>): Settings {
  // `PORT=` in a start script means the same as leaving it out.
  const given = Object.entries(environment).filter(([, value]) => value !== undefined && value.trim() !== "");
  const parsed = environmentSchema.safeParse(Object.fromEntries(given));
  if (!parsed.success) {
    const names = parsed.error.issues.map((issue) => issue.path.join("."));
    throw new StartFailure(`Estos ajustes no son válidos: ${[...new Set(names)].join(", ")}.`);
  }
  const values = parsed.data;
  const demo = values.DEMO === "true";
  const dataDir = resolve(values.DATA_DIR);
  return {
    port: values.PORT,
    host: values.HOST,
    dataDir,
    databaseUrl: values.DATABASE_URL ?? null,
    webDir: resolve(values.WEB_DIR),
    downloadsDir: resolve(values.DOWNLOADS_DIR ?? `${dataDir}/downloads`),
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
