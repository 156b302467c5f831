/*
 * Reads the page's settings from the JSON text of one element as the module loads, and takes the
 * defaults where document, element or text is missing.
 */
import { DEFAULT_PAGE_SETTINGS, PAGE_SETTINGS_ELEMENT, type PageSettings } from "#domain/protocol";

/** What the server has written into this page. */
export const pageSettings: PageSettings = readPageSettings();

function readPageSettings(): PageSettings {
  const element = typeof document === "undefined" ? null : document.getElementById(PAGE_SETTINGS_ELEMENT);
  const written: PageSettings | null = element?.textContent ? JSON.parse(element.textContent) : null;
  return written ?? DEFAULT_PAGE_SETTINGS;
}
