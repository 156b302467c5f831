import { cp, mkdir, readdir, readFile, rename, rm } from "node:fs/promises";
import { join } from "node:path";

/** Open pages of the builds before still load their late scripts. */
const EARLIER_BUILDS = 2;

/** Where the site's files lie. */
export interface SiteFolders {
  /** The build that is served. */
  webDir: string;
  /** The builds before it, of which only the assets are served. */
  earlier: readonly string[];
}

/**
 * Copies a build into a folder of its own and keeps the two before it. What is served is never the folder that somebody
 * may be building into, and a version is there as a whole or not at all. Copies of the server that share a folder share
 * its builds.
 */
export async function publishBuild(buildDir: string, buildsDir: string): Promise<SiteFolders> {
  const version = await readVersion(buildDir);
  // Not a build of ours: it has no versions to keep apart.
  if (!version) return { webDir: buildDir, earlier: [] };
  const published = join(buildsDir, version);
  try {
    if ((await readVersion(published)) !== version) await copyWhole(buildDir, published);
    const others = (await readdir(buildsDir)).filter((name) => name !== version);
    const earlier = others
      .filter(isVersion)
      .sort((one, other) => stampOf(other).localeCompare(stampOf(one)))
      .slice(0, EARLIER_BUILDS);
    // What is younger than this build may just be copied by another server.
    const outdated = others.filter((name) => !earlier.includes(name) && stampOf(name) < stampOf(version));
    // One that another user has published, such as root, can't be removed. It only takes up space.
    const remove = (name: string) => rm(join(buildsDir, name), { recursive: true }).catch(() => undefined);
    await Promise.all(outdated.map(remove));
    return { webDir: published, earlier: earlier.map((name) => join(buildsDir, name)) };
  } catch (error) {
    console.warn("The build could not be copied and is served where it lies.", error);
    return { webDir: buildDir, earlier: [] };
  }
}

/** Under its name only once every file is there: the start may be cut off at any time. */
async function copyWhole(buildDir: string, published: string): Promise<void> {
  const unfinished = `${published}.${process.pid}`;
  await mkdir(unfinished, { recursive: true });
  try {
    await cp(buildDir, unfinished, { recursive: true });
    await rm(published, { recursive: true, force: true });
    await rename(unfinished, published);
  } finally {
    await rm(unfinished, { recursive: true, force: true });
  }
}

export async function readVersion(folder: string): Promise<string | null> {
  try {
    const { version }: { version?: unknown } = JSON.parse(
      await readFile(join(folder, "version.json"), "utf8"),
    );
    return typeof version === "string" && isVersion(version) ? version : null;
  } catch {
    return null;
  }
}

function isVersion(name: string): boolean {
  return /^[\w.]+-\d{14}$/.test(name);
}

function stampOf(name: string): string {
  return /-(\d{14})/.exec(name)?.[1] ?? "";
}
