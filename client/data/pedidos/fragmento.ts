/*
 * A request carries compressed bytes with the hash and count they must match, and the reply
 * carries either the order headers and lines or an error message. The bytes are unpacked, hashed,
 * split into lines of JSON and read order by order, and the first mismatch ends the work. Failures
 * come back as replies with the request's index, so the other side can settle its wait.
 */
import type { Fields } from "#domain/documents";
import { esRegistro } from "#domain/registro";
import { unpackGzip } from "../../base/gzip";
import { validateSourceVersion } from "./contrato";
import { splitOrderDocument } from "./documento";
import { sha256Hex } from "./huella";
import type { OrderHeader, OrderLine } from "./registros";

/** Unpacks, checks and reads one piece of an orders snapshot: the work of the background worker. */

export interface SnapshotDecodeRequest {
  index: number;
  /** The sender hands it over and no longer has it. */
  buffer: ArrayBuffer;
  expectedSha256: string;
  expectedCount: number;
}

export interface DecodedSnapshotChunk {
  type: "decoded";
  index: number;
  count: number;
  sha256: string;
  /**
   * Headers and lines are two flat lists: the lines of all orders follow one another in the order
   * of their headers.
   */
  headers: OrderHeader[];
  lines: OrderLine[];
}

export type SnapshotDecodeReply = DecodedSnapshotChunk | { type: "error"; index: number; message: string };

export async function replyToDecodeRequest(request: SnapshotDecodeRequest): Promise<SnapshotDecodeReply> {
  try {
    return await decode(request);
  } catch (error) {
    const message = error instanceof Error ? error.message : "No se pudo procesar el fragmento.";
    return { type: "error", index: request.index, message };
  }
}

async function decode({
  index,
  buffer,
  expectedSha256,
  expectedCount,
}: SnapshotDecodeRequest): Promise<DecodedSnapshotChunk> {
  const bytes = await unpackGzip(buffer);
  const sha256 = await sha256Hex(bytes);
  // The hash covers the unpacked bytes and is compared before any JSON is parsed.
  if (sha256 !== expectedSha256) throw new Error("SHA-256 de fragmento no coincide.");
  const headers: OrderHeader[] = [];
  const lines: OrderLine[] = [];
  for (const text of new TextDecoder().decode(bytes).split("\n")) {
    // A closing line break leaves an empty last string: two orders with a break after each split
    // into three parts, and two are counted.
    if (text === "") continue;
    const order = readOrder(JSON.parse(text));
    headers.push(order.header);
    for (const line of order.lines) lines.push(line);
  }
  if (headers.length !== expectedCount) throw new Error("Conteo de fragmento no coincide.");
  return { type: "decoded", index, count: headers.length, sha256, headers, lines };
}

function readOrder(document: unknown): { header: OrderHeader; lines: OrderLine[] } {
  // Anything but a record gives three undefined values and so ends in the same error as a damaged
  // order.
  const { id, data, sourceVersion } = esRegistro(document) ? document : {};
  const isOrder = typeof id === "string" && id.trim() !== "" && isFields(data);
  try {
    validateSourceVersion(sourceVersion);
    if (isOrder) return splitOrderDocument(id.trim(), data, sourceVersion);
  } catch {
    // An invalid version is reported like any other damage.
  }
  throw new Error("Documento de snapshot v2 inválido.");
}

/** What was read from JSON is a value as documents hold them. */
function isFields(value: unknown): value is Fields {
  return esRegistro(value);
}
