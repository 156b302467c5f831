import { createHash } from "node:crypto";
import {
  MAPS_SCRIPT,
  type MailboxSettings,
  PAGE_SETTINGS_ELEMENT,
  type PageSettings,
} from "#domain/protocol";

/** A page with the settings that its scripts start with. */
export function withSettings(html: string, settings: PageSettings | MailboxSettings): string {
  // A "<" could end the element early.
  const json = JSON.stringify(settings).replaceAll("<", "\\u003c");
  const element = `<script type="application/json" id="${PAGE_SETTINGS_ELEMENT}">${json}</script>\n`;
  const place = html.search(/<script|<\/head>/i);
  return place < 0 ? element + html : html.slice(0, place) + element + html.slice(place);
}

/**
 * The maps service loads its parts from two of its hosts, and makes some of its code while it draws. Without a key
 * nothing of this is allowed.
 */
const MAPS_SERVICE = {
  scripts: [new URL(MAPS_SCRIPT).origin, "https://maps.gstatic.com", "blob:", "'unsafe-eval'"],
  styles: ["https://fonts.googleapis.com"],
  fonts: ["https://fonts.gstatic.com"],
};
const NO_SERVICE = { scripts: [], styles: [], fonts: [] };

/** Only the page on which a mailbox is connected runs the script of the service that gives the permission. */
const IDENTITY_SERVICE = "https://accounts.google.com";

/** For the page on which a mailbox is connected. */
export function mailboxPolicy(html: string, settings: PageSettings): string {
  return contentSecurityPolicy(html, { ...settings, mapsKey: "" })
    .replace("script-src", `script-src ${IDENTITY_SERVICE}`)
    .replace("frame-src", `frame-src ${IDENTITY_SERVICE}`);
}

/**
 * What a page may load and run: the site's own scripts, the ones written into the page itself, and nothing that
 * somebody managed to slip into a record.
 */
export function contentSecurityPolicy(html: string, settings: PageSettings): string {
  const tiles = settings.tileAddress === "" ? [] : [new URL(settings.tileAddress.replace("{s}", "a")).origin];
  const maps = settings.mapsKey === "" ? NO_SERVICE : MAPS_SERVICE;
  const rules = {
    "default-src": ["'self'"],
    "script-src": ["'self'", ...inlineScripts(html).map(hashSource), ...maps.scripts],
    "worker-src": ["'self'", "blob:"],
    "style-src": ["'self'", "'unsafe-inline'", ...maps.styles],
    "img-src": ["'self'", "data:", "blob:", "https:", ...tiles],
    "font-src": ["'self'", "data:", ...maps.fonts],
    "media-src": ["'self'", "data:", "blob:"],
    // The maps service is asked from the page.
    "connect-src": ["'self'", "https:", "wss:", "data:", "blob:", ...tiles],
    "frame-src": ["'self'", "blob:"],
    "object-src": ["'none'"],
    "base-uri": ["'self'"],
    "form-action": ["'self'"],
    "frame-ancestors": ["'self'"],
  };
  return Object.entries(rules)
    .map(([rule, sources]) => `${rule} ${[...new Set(sources)].join(" ")}`)
    .join("; ");
}

function inlineScripts(html: string): string[] {
  return [...html.matchAll(/<script\b([^>]*)>([\s\S]*?)<\/script\s*>/gi)]
    .filter(([, attributes = ""]) => !/\bsrc\s*=|application\/json/i.test(attributes))
    .map(([, , script = ""]) => script);
}

function hashSource(script: string): string {
  // Browsers hash the text after reading it, which turns every line end into one character.
  const text = script.replace(/\r\n?/g, "\n");
  return `'sha256-${createHash("sha256").update(text).digest("base64")}'`;
}
