import { setTimeout as esperar } from "node:timers/promises";
import type { azarCon } from "#domain/azar";
import type { Failure, Operation, Operations } from "#domain/protocol";
import { Refusal } from "../refusal";
import type { Person, TestCompany } from "./testCompany";
import { startTestServer, type TestServer } from "./testServer";

/** Two copies of the server on one database, and a company whose people ask both over a bad network. */
export interface DosServidores {
  empresa: TestCompany;
  copias(): readonly [TestServer, TestServer];
  /** One copy ends while it is being asked, and another takes its place. */
  relevar(): Promise<void>;
  /** The database throws everybody out, as when it starts anew. */
  cortarSesiones(): Promise<void>;
}

/** Nobody knows whether the request has taken effect: the device sends it again. */
const SIN_RESPUESTA: readonly string[] = ["unavailable", "deadline-exceeded"];
const INTENTOS = 200;

export async function abrirDosServidores(azar: ReturnType<typeof azarCon>): Promise<DosServidores> {
  const environment = { DEMO: "false" };
  const primera = await startTestServer({ environment });
  const otra = () => startTestServer({ environment, databaseUrl: primera.databaseUrl });
  let segunda = await otra();

  async function pedir<Name extends Operation>(
    person: Person | null,
    operation: Name,
    request: Operations[Name]["request"],
  ): Promise<Operations[Name]["result"]> {
    for (let intento = 1; intento <= INTENTOS; intento++) {
      const copia = azar(2) === 0 ? primera : segunda;
      // Some connections break before the answer is there, or before the request is.
      const corte = azar(8) === 0 ? AbortSignal.timeout(azar(40)) : undefined;
      try {
        return await copia.ask(operation, request, person?.token, corte);
      } catch (fallo) {
        if (esFallo(fallo) && !SIN_RESPUESTA.includes(fallo.code)) {
          if (fallo.code === "internal") throw new Error(`${operation}: ${JSON.stringify(request)}`);
          throw new Refusal(fallo.code, fallo.message);
        }
        await esperar(10 * intento);
      }
    }
    throw new Error("No copy of the server answers any more.");
  }

  const { store, settings } = primera.host();
  let escrituras = 0;
  return {
    copias: () => [primera, segunda],
    async relevar() {
      await segunda.stop();
      segunda = await otra();
    },
    async cortarSesiones() {
      await primera.database.pool.query(
        `SELECT pg_terminate_backend(pid) FROM pg_stat_activity
         WHERE datname = current_database() AND pid <> pg_backend_pid()`,
      );
    },
    empresa: {
      store,
      settings,
      addPerson: primera.addPerson,
      async call(person, name, payload) {
        const sent = JSON.parse(JSON.stringify(payload));
        const { value } = await pedir(person, "call", { name, payload: sent });
        if (typeof value === "object" && value !== null && !Array.isArray(value)) return value;
        throw new Error(`${name} answered no record.`);
      },
      async writeAs(person, ...batch) {
        escrituras += 1;
        const writes = JSON.parse(JSON.stringify(batch));
        await pedir(person, "write", { requestId: `escritura-${escrituras}`, writes });
      },
      async stop() {
        await segunda.stop();
        await primera.stop();
      },
    },
  };
}

function esFallo(fallo: unknown): fallo is Failure {
  return typeof fallo === "object" && fallo !== null && !(fallo instanceof Error) && "code" in fallo;
}
