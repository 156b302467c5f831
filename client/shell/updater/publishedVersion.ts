import type { PublishedVersion } from "../messages";

/** The version that the server offers now; the empty text when it names none, null when it can't be asked. */
export async function fetchPublishedVersion(): Promise<string | null> {
  try {
    const response = await fetch(`/version.json?_=${Date.now()}`, {
      cache: "no-store",
      credentials: "same-origin",
    });
    if (!response.ok) return null;
    const published: Partial<PublishedVersion> | null = await response.json();
    return String(published?.version ?? "");
  } catch {
    return null;
  }
}
