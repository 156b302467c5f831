import { cp, readdir, readFile, rename, writeFile } from "node:fs/promises";
import { basename, extname, join } from "node:path";

/** Where a build names its files, besides the files themselves. */
const LISTS = ["index.html", "asset-manifest.json"];
const NAMES_ITS_VERSION = [...LISTS, "service-worker.js", "version.json"];

interface Cambio {
  /** Files whose content is new, by the name without hash; all of them unless told. */
  vistas?: readonly string[];
  /** Takes the place of the script that starts the application. */
  arranque?: string;
}

/** The build that comes after another one, made without building: what changes has a new name and a new content. */
export async function nuevaVersion(anterior: string, carpeta: string, cambio: Cambio = {}): Promise<string> {
  await cp(anterior, carpeta, { recursive: true });
  const { version } = JSON.parse(await readFile(join(anterior, "version.json"), "utf8"));
  const [release, sello] = version.split("-");
  const nueva = `${release}-${BigInt(sello) + 1n}`;

  const nombres = new Map<string, string>();
  for (const archivo of await readdir(join(carpeta, "assets"))) {
    const [, nombre = "", resto = ""] = /^(.+)-([\w-]{8}\.(?:js|css))$/.exec(archivo) ?? [];
    if (!nombre || (cambio.vistas && !cambio.vistas.includes(nombre))) continue;
    nombres.set(archivo, `${nombre}-${otroHash(resto)}`);
  }
  for (const [antes, despues] of nombres) {
    await rename(join(carpeta, "assets", antes), join(carpeta, "assets", despues));
  }
  const renombrar = (texto: string) =>
    texto.replace(/[\w.-]+\.(?:js|css)/g, (nombre) => nombres.get(nombre) ?? nombre);
  // With all of them renamed, styles and workers are named by the scripts too.
  const tocados = [
    ...LISTS,
    ...(cambio.vistas ? [] : [...nombres.values()].map((nombre) => join("assets", nombre))),
  ];
  for (const archivo of tocados) {
    const ruta = join(carpeta, archivo);
    await writeFile(ruta, renombrar(await readFile(ruta, "utf8")));
  }
  for (const archivo of NAMES_ITS_VERSION) {
    const ruta = join(carpeta, archivo);
    await writeFile(ruta, (await readFile(ruta, "utf8")).replaceAll(version, nueva));
  }
  if (cambio.arranque !== undefined) {
    const { entrypoints }: { entrypoints: string[] } = JSON.parse(
      await readFile(join(carpeta, "asset-manifest.json"), "utf8"),
    );
    const entrada = entrypoints.find((ruta) => extname(ruta) === ".js") ?? "";
    await writeFile(join(carpeta, "assets", basename(entrada)), cambio.arranque);
  }
  return nueva;
}

/** As long as the one before: the name must still look hashed. */
function otroHash(resto: string): string {
  return (resto.startsWith("0") ? "1" : "0") + resto.slice(1);
}
