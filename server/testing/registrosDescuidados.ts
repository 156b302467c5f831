import type { Fields, Value } from "#domain/documents";
import type { DocumentStore } from "../documents/transaction";
import { comoResulto } from "./comoResulto";

/** What somebody has entered oddly, or an older system has left, in the place of what should be there. */
export const DESCUIDOS: readonly [Value][] = [
  [null],
  [-7],
  ["x"],
  [true],
  [[null, 5, "a", {}]],
  [{ a: null }],
];

interface Empresa {
  store: DocumentStore;
  write(collection: string, id: string, data: Fields): Promise<unknown>;
}

/** Which steps fail, other than by a refusal, while one field after the other holds `valor`. */
export async function fallasCon(
  valor: Value,
  empresa: Empresa,
  camposDeRegistros: { readonly [registro: string]: readonly string[] },
  pasos: readonly (() => Promise<unknown>)[],
): Promise<unknown[]> {
  const fallas: unknown[] = [];
  for (const [registro, campos] of Object.entries(camposDeRegistros)) {
    const [collection = "", id = ""] = registro.split("/");
    const original: Fields = (await empresa.store.get(collection, id)) ?? {};
    for (const campo of campos) {
      await empresa.write(collection, id, { ...original, [campo]: valor });
      for (const paso of pasos) {
        await comoResulto(paso()).catch((fallo) => fallas.push([registro, campo, fallo]));
      }
    }
    await empresa.write(collection, id, original);
  }
  return fallas;
}
