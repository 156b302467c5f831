import { z } from "zod";
import { COMPANIES } from "./tables";

/**
 * A backup is a compressed text, so that somebody could still read it who has nothing but a PostgreSQL: a line that says
 * what it is, then for each table a line that names it, its rows as COPY writes them, the end mark of COPY and their
 * number. The last line says that nothing is missing.
 */
export const FORMAT = 1;
export const END_OF_ROWS = "\\.\n";

const company = z.enum(COMPANIES);

export const headerSchema = z.object({
  respaldo: z.literal(FORMAT),
  /** When it was taken, and what the tables of each company are made by. */
  momento: z.string(),
  empresas: z.array(z.object({ empresa: company, migraciones: z.array(z.string()) })).min(1),
});
export type BackupHeader = z.infer<typeof headerSchema>;

export const sectionSchema = z.union([
  z.object({ empresa: company, tabla: z.string(), columnas: z.array(z.string()).min(1) }),
  z.object({ completo: z.literal(true) }),
]);
export type BackupSection = z.infer<typeof sectionSchema>;

export const rowCountSchema = z.object({ filas: z.number() });
export type RowCount = z.infer<typeof rowCountSchema>;

export function line(content: BackupHeader | BackupSection | RowCount): string {
  return `${JSON.stringify(content)}\n`;
}

const END = Buffer.from(END_OF_ROWS);
const END_BEHIND_A_ROW = Buffer.from(`\n${END_OF_ROWS}`);

/** Reads the text piece by piece: lines, and the rows between them. */
export class BackupReader {
  readonly #pieces: AsyncIterator<Buffer>;
  #rest: Buffer = Buffer.alloc(0);

  constructor(pieces: AsyncIterable<Buffer>) {
    this.#pieces = pieces[Symbol.asyncIterator]();
  }

  /** The next line, as what it holds. */
  async line(): Promise<unknown> {
    let end = this.#rest.indexOf("\n");
    while (end < 0) {
      await this.#more();
      end = this.#rest.indexOf("\n");
    }
    const text = this.#take(end + 1).toString();
    return JSON.parse(text);
  }

  /** All rows up to the end mark, in pieces of any size. */
  async *rows(): AsyncGenerator<Buffer> {
    while (this.#rest.length < END.length) await this.#more();
    if (!this.#rest.subarray(0, END.length).equals(END)) {
      let end = this.#rest.indexOf(END_BEHIND_A_ROW);
      while (end < 0) {
        // What may be the beginning of the mark waits for the rest of it.
        const sure = this.#rest.length - END_BEHIND_A_ROW.length + 1;
        if (sure > 0) yield this.#take(sure);
        await this.#more();
        end = this.#rest.indexOf(END_BEHIND_A_ROW);
      }
      yield this.#take(end + 1);
    }
    this.#take(END.length);
  }

  /** Reads on to the end of the text. */
  async end(): Promise<void> {
    for (;;) {
      if ((await this.#pieces.next()).done) return;
    }
  }

  #take(length: number): Buffer {
    const taken = this.#rest.subarray(0, length);
    this.#rest = this.#rest.subarray(length);
    return taken;
  }

  async #more(): Promise<void> {
    const { value, done } = await this.#pieces.next();
    if (done) throw new Error("The backup ends too early.");
    this.#rest = this.#rest.length === 0 ? value : Buffer.concat([this.#rest, value]);
  }
}
