import { readFile, stat } from "node:fs/promises";
import { StartFailure } from "../start/startFailure";

/** The system account that the embedded PostgreSQL runs as. */
export interface ServiceAccount {
  uid: number;
  gid: number;
}

/** PostgreSQL refuses to run as root: its own account where there is one, else the one that owns nothing. */
const CANDIDATES = ["postgres", "_postgres", "nobody"];

/**
 * Null when this process is not root: PostgreSQL then runs as the same user. For root it is whoever has the data
 * already. Given to somebody else, a running database could no longer open its own files.
 */
export async function findServiceAccount(dataFolder: string): Promise<ServiceAccount | null> {
  if (process.getuid?.() !== 0) return null;
  const owner = await stat(dataFolder).catch(() => null);
  if (owner && owner.uid !== 0) return { uid: owner.uid, gid: owner.gid };
  const accounts = new Map<string, ServiceAccount>();
  for (const line of (await readFile("/etc/passwd", "utf8")).split("\n")) {
    const [name, , uid, gid] = line.split(":");
    if (name && uid && gid) accounts.set(name, { uid: Number(uid), gid: Number(gid) });
  }
  for (const name of CANDIDATES) {
    const account = accounts.get(name);
    if (account && account.uid > 0) return account;
  }
  throw new StartFailure(
    `PostgreSQL no corre como root y aquí no hay ninguno de los usuarios ${CANDIDATES.join(", ")}. Arranca como otro usuario.`,
  );
}
