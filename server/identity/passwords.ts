import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import { CLAVE_MAXIMA, CLAVE_MINIMA } from "#domain/identidad/clave";
import { plegar } from "#domain/texto";
import { Refusal } from "../refusal";
import { Turns } from "../turns";
import { isCommonPassword, withoutFinalDigits } from "./commonPasswords";

/** What makes guessing slow. It stands in every hash, so that it can grow without ending old passwords. */
export const COSTS = { N: 2 ** 15, r: 8, p: 3 };
let costs = COSTS;
const KEY_BYTES = 32;

/** The four threads that work them out also read files: with all of them taken no page would open. */
const hashing = new Turns(2);

/**
 * A salted slow hash as text: `scrypt$N$r$p$salt$key`. Runs beside the main thread. Refuses a password that is guessed
 * at once; `username` is the name with which its person signs in.
 */
export async function hashPassword(password: string, username = ""): Promise<string> {
  const checked = checkPassword(password, username);
  const salt = randomBytes(16);
  const { N, r, p } = costs;
  const key = await derive(checked, salt, costs);
  return ["scrypt", N, r, p, salt.toString("base64"), key.toString("base64")].join("$");
}

export async function verifyPassword(password: string, hash: string): Promise<boolean> {
  const [method, N, r, p, salt = "", key = ""] = hash.split("$");
  if (method !== "scrypt") return false;
  const expected = Buffer.from(key, "base64");
  const stored = { N: Number(N), r: Number(r), p: Number(p) };
  const found = await derive(password.trim(), Buffer.from(salt, "base64"), stored);
  return found.length === expected.length && timingSafeEqual(found, expected);
}

/** Takes as long as a real comparison: the time of an answer must not tell which names exist. */
export async function pretendToVerify(password: string): Promise<false> {
  await derive(password.trim(), Buffer.alloc(16), costs);
  return false;
}

/** A password that nobody has chosen: 12 letters and digits that can't be mistaken for each other. */
export function randomPassword(): string {
  const letters = "abcdefghijkmnpqrstuvwxyz23456789";
  return Array.from(randomBytes(12), (byte) => letters[byte % letters.length]).join("");
}

/** After some forty tries guessing is slow: what counts is not to be among the first. */
function checkPassword(password: string, username: string): string {
  const trimmed = password.trim();
  if (trimmed.length < CLAVE_MINIMA || trimmed.length > CLAVE_MAXIMA) {
    throw new Refusal(
      "invalid-argument",
      `La contraseña debe tener entre ${CLAVE_MINIMA} y ${CLAVE_MAXIMA} caracteres.`,
    );
  }
  if (isCommonPassword(trimmed)) {
    throw new Refusal("invalid-argument", "Esa contraseña es de las primeras que se prueban. Escribe otra.");
  }
  if (withoutFinalDigits(plegar(trimmed)) === withoutFinalDigits(plegar(username))) {
    throw new Refusal(
      "invalid-argument",
      "La contraseña no puede ser el usuario de ingreso, tampoco con números al final. Escribe otra.",
    );
  }
  return trimmed;
}

/** Only for tests: where nobody guesses, a password needn't take a quarter of a second of one core. */
export function setPasswordCosts(chosen: typeof COSTS): void {
  costs = chosen;
}

function derive(password: string, salt: Buffer, { N, r, p }: typeof COSTS): Promise<Buffer> {
  const options: ScryptOptions = { N, r, p, maxmem: 256 * N * r };
  const work = () =>
    new Promise<Buffer>((resolve, reject) => {
      scrypt(password.normalize("NFC"), salt, KEY_BYTES, options, (error, key) => {
        if (error) reject(error);
        else resolve(key);
      });
    });
  return hashing.take("", work);
}
