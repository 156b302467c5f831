import type { ProjectHost } from "../project";
import { readVersion } from "./publish";

const HELP = `Versión de Talvo One

  version obligatoria   todas las páginas abiertas buscan la versión nueva ahora, y la ofrecen`;

/** Open pages look for a new version by themselves; this makes them all do it now. It installs nothing. */
export async function runVersionCommand(
  hosts: ReadonlyMap<string, ProjectHost>,
  [action]: string[],
): Promise<number> {
  if (action !== "obligatoria") {
    console.log(HELP);
    return 1;
  }
  for (const { store, settings } of hosts.values()) {
    const version = await readVersion(settings.webDir);
    if (!version) {
      console.error(`En "${settings.webDir}" no hay una aplicación construida.`);
      return 1;
    }
    await store.commit(async (tx) => tx.set("appConfig", "syncVersion", { version, forceUpdate: true }));
  }
  console.log("Listo. Las páginas abiertas ofrecen la versión nueva.");
  return 0;
}
