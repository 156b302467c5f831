import type { Fields } from "#domain/documents";

/** One changed document, the form in which every local copy hears of it. */
export interface ChangeRecord {
  id: string;
  /** Empty for a removal. */
  data: Fields;
  type: "modified" | "removed";
  /** When it was written, by the server's clock. */
  versionMillis: number;
  /** `data` is only a part, to be laid over the present record. */
  merge?: boolean;
}
