import { cp, readdir, readFile, rename, writeFile } from "node:fs/promises";
import { basename, join } from "node:path";

/** A build's files find each other by these two alone, so nothing else changes with a name. */
const LISTS = ["index.html", "asset-manifest.json"];
const NAMES_ITS_VERSION = [...LISTS, "service-worker.js", "version.json"];

export interface Cambio {
  /** Scripts with a new content, by their names without hash. */
  cambian: RegExp;
  /** Takes the place of the script that starts the application. */
  arranque?: string;
  /** How many versions later it is. */
  salto?: number;
}

/** The build that comes after another one, made without building: what changes has a new name. */
export async function nuevaVersion(anterior: string, carpeta: string, cambio: Cambio): Promise<string> {
  await cp(anterior, carpeta, { recursive: true });
  const { version }: { version: string } = JSON.parse(await readFile(join(anterior, "version.json"), "utf8"));
  const [release, sello = ""] = version.split("-");
  const nueva = `${release}-${BigInt(sello) + BigInt(cambio.salto ?? 1)}`;

  const nombres = new Map<string, string>();
  for (const archivo of await readdir(join(carpeta, "assets"))) {
    const [, nombre = "", hash = ""] = /^(.+)-([\w-]{8})\.js$/.exec(archivo) ?? [];
    if (nombre && cambio.cambian.test(nombre)) nombres.set(archivo, `${nombre}-${otroHash(hash)}.js`);
  }
  for (const [antes, despues] of nombres) {
    await rename(join(carpeta, "assets", antes), join(carpeta, "assets", despues));
  }
  for (const archivo of NAMES_ITS_VERSION) {
    const ruta = join(carpeta, archivo);
    let texto = (await readFile(ruta, "utf8")).replaceAll(version, nueva);
    if (LISTS.includes(archivo)) {
      for (const [antes, despues] of nombres) texto = texto.replaceAll(antes, despues);
    }
    await writeFile(ruta, texto);
  }
  if (cambio.arranque !== undefined) {
    const lista: { entrypoints: string[] } = JSON.parse(
      await readFile(join(carpeta, LISTS[1] ?? ""), "utf8"),
    );
    const entrada = lista.entrypoints.find((ruta) => ruta.endsWith(".js")) ?? "";
    await writeFile(join(carpeta, "assets", basename(entrada)), cambio.arranque);
  }
  return nueva;
}

/** As long as the one before: the name must still look hashed. */
function otroHash(hash: string): string {
  return (hash.startsWith("0") ? "1" : "0") + hash.slice(1);
}
