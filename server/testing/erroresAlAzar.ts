import type { azarCon } from "#domain/azar";
import { recordsIn } from "#domain/documents";
import { aNumero } from "#domain/numero";
import type { Distribuidora } from "./distribuidora";

type Azar = ReturnType<typeof azarCon>;

/** What somebody does, and under which name it counts. */
type Error = [que: string, hacer: () => Promise<unknown>];

/** What people type wrongly, and how they put it right: at once, or after others have gone on. */
export function errorAlAzar(empresa: Distribuidora, azar: Azar): Error {
  return ["ponerNumero", () => ponerNumero(empresa, azar)];
}

/** The next invoice gets a zero too many, or loses it again. */
async function ponerNumero({ store, writeAs, admin }: Distribuidora, azar: Azar): Promise<void> {
  const id = "maestroNumeraciones";
  const guardadas = recordsIn((await store.get("configuracion", id))?.numeraciones);
  const numeraciones = guardadas.map((una) => {
    const siguiente = aNumero(una.siguienteNum);
    // Whoever takes the zero away again finds the number that was given out, or one above it.
    const otro = azar(3) === 0 && siguiente < 1e6 ? siguiente * 10 : Math.ceil(siguiente / 10);
    return { ...una, siguienteNum: otro };
  });
  await writeAs(admin, { type: "merge", collection: "configuracion", id, data: { numeraciones } });
}
