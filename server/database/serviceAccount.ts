import { readFile } from "node:fs/promises";
import { StartFailure } from "../start/startFailure";

/** The system account that the embedded PostgreSQL runs as. */
export interface ServiceAccount {
  uid: number;
  gid: number;
}

/** PostgreSQL refuses to run as root: its own account where there is one, else the one that owns nothing. */
const CANDIDATES = ["postgres", "_postgres", "nobody"];

/** Null when this process is not root: PostgreSQL then runs as the same user. */
export async function findServiceAccount(): Promise<ServiceAccount | null> {
  if (process.getuid?.() !== 0) return null;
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
