import { expect } from "vitest";
import { RuleFailure } from "#domain/ruleFailure";
import { relacionesRotas } from "../demo/relaciones/relaciones";
import type { DocumentStore } from "../documents/transaction";
import { Refusal } from "../refusal";

/** How it went: "hecho", or what the person reads. Refusals are part of life; any other failure is a fault. */
export async function comoResulto(pedida: Promise<unknown>): Promise<string> {
  try {
    await pedida;
    return "hecho";
  } catch (fallo) {
    if (fallo instanceof Refusal || fallo instanceof RuleFailure) return fallo.message;
    throw fallo;
  }
}

/** What somebody does, under which name it counts, and with what it is told of when the books don't agree after it. */
export type Paso = readonly [que: string, hacer: () => Promise<unknown>, detalle?: object];

/** How often each step went how: "VENDER: hecho". */
export class Resultados extends Map<string, number> {
  constructor(private readonly store: DocumentStore) {
    super();
  }

  /** People press their buttons at the same moment. With `PASO_A_PASO=1` the books must agree after each of them. */
  async hacerALaVez(pasos: readonly Paso[], entretanto?: Promise<unknown>): Promise<void> {
    const resultados = await Promise.all(pasos.map(([, hacer]) => comoResulto(hacer())));
    await entretanto;
    for (const [i, resultado] of resultados.entries()) {
      const clave = `${pasos[i]?.[0]}: ${resultado}`;
      this.set(clave, (this.get(clave) ?? 0) + 1);
    }
    if (!process.env.PASO_A_PASO) return;
    const hechos = JSON.stringify(
      pasos.map(([que, , detalle]) => detalle ?? que),
      null,
      1,
    );
    expect(await relacionesRotas(this.store), hechos).toEqual([]);
  }
}
