import { DatabaseError } from "pg";

/**
 * Classes of failures that lie in what was sent and would come again: values that can't be stored or compared, a
 * broken constraint, a wrong statement, a limit of the program. All others pass: a lost session, a full disk.
 */
const DATA_CLASSES = new Set(["21", "22", "23", "42", "54"]);

export function causedByData(failure: Error): boolean {
  return failure instanceof DatabaseError && DATA_CLASSES.has(failure.code?.slice(0, 2) ?? "");
}
