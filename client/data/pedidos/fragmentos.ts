/*
 * Downloads run side by side while the worker decodes one piece at a time. The caller calls start
 * with the first index it needs, then next for that index and the following ones. Taking a
 * download for decoding schedules another further on, so the number of pieces held in memory stays
 * small. Sizes are checked before and after each download, and the counters add up what has
 * succeeded.
 */
import { pageClock } from "../metrics/startupMetrics";
import type { SnapshotChunk } from "./contrato";
import type { DecodedSnapshotChunk, SnapshotDecodeReply, SnapshotDecodeRequest } from "./fragmento";
import type { OrdersBackend } from "./origen";

/**
 * This limit is held against the size the chunk declares, before anything is fetched; the next one
 * against the bytes that arrive.
 */
const MAX_COMPRESSED_BYTES = 16_777_216;
const MAX_DOWNLOADED_BYTES = 67_108_864;
const DOWNLOADS_AHEAD = 3;

export type ChunkLoader = (chunk: SnapshotChunk) => Promise<ArrayBuffer>;

export function downloadChunk({ files }: Pick<OrdersBackend, "files">, signal?: AbortSignal): ChunkLoader {
  return ({ path }) => files.download(path, { maxBytes: MAX_DOWNLOADED_BYTES, ...(signal && { signal }) });
}

/**
 * The pieces of a snapshot in their order. While one is being written the worker reads the next and the network
 * brings the ones after it; a failure waits for its piece's turn.
 */
export class SnapshotPieces {
  bytes = 0;
  downloaded = 0;
  /**
   * Downloads overlap, so their times add up to more than the clock shows: three at once of 200 ms
   * each count as 600.
   */
  downloadMs = 0;
  decodeMs = 0;
  /**
   * Keyed by the chunk's own index but looked up by its place in the list, so the two must agree.
   */
  private readonly downloads = new Map<number, Promise<ArrayBuffer>>();
  private ahead: Promise<DecodedSnapshotChunk> | null = null;

  constructor(
    private readonly chunks: readonly SnapshotChunk[],
    private readonly load: ChunkLoader,
    private readonly worker: Worker,
  ) {}

  start(from: number): void {
    for (const chunk of this.chunks.slice(from, from + DOWNLOADS_AHEAD)) this.schedule(chunk);
  }

  /** To be asked for in order, each piece once. */
  async next(index: number): Promise<DecodedSnapshotChunk> {
    // When a decode is already running ahead, its piece is returned without looking at the index;
    // that is why the order of calls matters.
    const piece = await (this.ahead ?? this.decode(index));
    this.ahead = index + 1 < this.chunks.length ? this.decode(index + 1) : null;
    // This marks a rejection as handled while nobody is waiting yet. The stored promise still
    // rejects when the next call awaits it.
    this.ahead?.catch(() => undefined);
    return piece;
  }

  private schedule(chunk: SnapshotChunk | undefined): void {
    if (!chunk) return;
    const download = this.download(chunk);
    download.catch(() => undefined);
    this.downloads.set(chunk.index, download);
  }

  private async download(chunk: SnapshotChunk): Promise<ArrayBuffer> {
    if (chunk.compressedBytes > MAX_COMPRESSED_BYTES) {
      throw new Error("Fragmento v2 excede el límite de tamaño.");
    }
    const startedAt = pageClock();
    const bytes = await this.load(chunk);
    if (bytes.byteLength > MAX_DOWNLOADED_BYTES) {
      throw new Error("Fragmento v2 descargado excede el límite.");
    }
    this.downloadMs += pageClock() - startedAt;
    this.downloaded += 1;
    this.bytes += bytes.byteLength;
    return bytes;
  }

  private async decode(index: number): Promise<DecodedSnapshotChunk> {
    const chunk = this.chunks[index];
    const download = this.downloads.get(index);
    if (!chunk || !download) throw new Error("Fragmento v2 no programado.");
    const bytes = await download;
    this.downloads.delete(index);
    // Starting at 0 schedules 0, 1 and 2; taking 0 schedules 3, so three remain under way. Past
    // the end there is no chunk and schedule does nothing.
    this.schedule(this.chunks[index + DOWNLOADS_AHEAD]);
    const startedAt = pageClock();
    const piece = await decodeSnapshotChunk(this.worker, index, bytes, chunk.sha256, chunk.count);
    this.decodeMs += pageClock() - startedAt;
    return piece;
  }
}

/** One round trip to the worker; the bytes are handed over, not copied. One at a time. */
function decodeSnapshotChunk(
  worker: Worker,
  index: number,
  buffer: ArrayBuffer,
  expectedSha256: string,
  expectedCount: number,
): Promise<DecodedSnapshotChunk> {
  return new Promise((resolve, reject) => {
    // The handlers are removed before the promise settles, so the next round trip can set its own
    // on the same worker.
    const settle = (outcome: () => void) => {
      worker.onmessage = null;
      worker.onerror = null;
      outcome();
    };
    worker.onmessage = ({ data }: MessageEvent<SnapshotDecodeReply>) =>
      settle(() => {
        if (data.type === "error") reject(new Error(data.message));
        else if (data.index !== index) reject(new Error("Respuesta de Worker fuera de orden."));
        else resolve(data);
      });
    worker.onerror = () => settle(() => reject(new Error("Falló el Worker de importación v2.")));
    const request: SnapshotDecodeRequest = { index, buffer, expectedSha256, expectedCount };
    // The transfer leaves the buffer empty on this side, so its size has to be counted before, as
    // download does.
    worker.postMessage(request, [buffer]);
  });
}
