/*
 * Drives the file routes over HTTP against two servers on one database, so that what one copy
 * stores or builds must be readable from the other. Uploads give back an address whose key opens
 * the picture without a session, while snapshots are fetched with the admin's token. Where HTTP
 * can't bring about a state, a test reaches into the server's host to commit documents or to swap
 * the reading of pictures. The tests share their data and depend on their order: the manifest must
 * be empty before 1100 orders are written, and later tests use what these leave behind.
 */
import { createHash } from "node:crypto";
import { gunzipSync } from "node:zlib";
import { describe, expect, test } from "vitest";
import { Timestamp } from "#domain/documents";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { openDatabase } from "../database/database";
import { startStreamAnew } from "../documents/ordersStream";
import { forThisFile } from "../testing/forThisFile";
import type { Person } from "../testing/testCompany";
import { startTestServer, type TestServer } from "../testing/testServer";
import { openUploads } from "./uploads";

/**
 * The PNG signature and the start of the first chunk. imageType compares only the first eight
 * bytes, so these sixteen count as a picture.
 */
const PNG = Buffer.from("89504e470d0a1a0a0000000d49484452", "hex");

const server = await forThisFile(startTestServer);
/**
 * It has the database in common with the first server but not the memory: a body kept by one is
 * unknown to the other.
 */
const copy = await forThisFile(() => startTestServer({ databaseUrl: server.databaseUrl }));
const admin = await server.addPerson({ roleId: "administrador", permissions: ["admin:full_access"] });

/**
 * Headers of the caller come last and so replace the defaults. After a success `code` is
 * undefined; after a refusal the missing result makes `address` the text "undefined", so tests of
 * refusals look at `code`.
 */
async function upload(path: string, bytes: Buffer, person = admin, headers: Record<string, string> = {}) {
  const response = await fetch(`${server.base()}/files/${path}`, {
    method: "PUT",
    body: new Uint8Array(bytes),
    headers: { Authorization: `Bearer ${person.token}`, "Content-Type": "image/png", ...headers },
  });
  const { result, error } = JSON.parse(await response.text());
  return { address: String(result?.address), code: error?.code };
}

async function download(path: string, from: TestServer = server, headers: Record<string, string> = {}) {
  const response = await fetch(`${from.base()}/files/${path}`, {
    headers: { Authorization: `Bearer ${admin.token}`, ...headers },
  });
  return { response, bytes: Buffer.from(await response.arrayBuffer()) };
}

describe("pictures", () => {
  test("are shown by their address alone, from every copy of the server", async () => {
    // Decoded once, the middle segment is ARROZ%2F1 and the path has three segments. Decoded twice
    // it would have four, and requireUploadable would refuse it.
    const path = "pos_productos_img/ARROZ%252F1/foto%20uno.webp";
    const { address } = await upload(path, PNG, admin, {
      "Cache-Control": "public,max-age=31536000,immutable",
    });
    for (const { url } of [server, copy]) {
      const response = await fetch(url + address);
      expect(Buffer.from(await response.arrayBuffer())).toEqual(PNG);
      // The name ends in webp, but store keeps the type that imageType finds in the bytes.
      expect(response.headers.get("content-type")).toBe("image/png");
      expect(response.headers.get("cache-control")).toBe("public,max-age=31536000,immutable");
    }
    // A key that is one character longer fails in sameText, and read answers null just as for an
    // unknown path. Without any key the request needs a session, which it lacks.
    expect((await fetch(`${server.url}${address}x`)).status).toBe(404);
    expect((await fetch(`${server.url}${address.split("?")[0]}`)).status).toBe(401);
  });

  test("are sent whole or not at all", async () => {
    // 200,016 bytes, which take four pieces of 65,536. The counted numbers differ from each other,
    // so a piece repeated or out of place would show in the comparison.
    const photo = Buffer.concat([PNG, Buffer.from(Uint32Array.from({ length: 50_000 }, (_, n) => n).buffer)]);
    const { address } = await upload("visitas_images/C1/large.png", photo);
    const size = String(photo.length);
    const whole = await fetch(server.url + address);
    expect(Buffer.from(await whole.arrayBuffer()).equals(photo)).toBe(true);
    expect(whole.headers.get("content-length")).toBe(size);

    const { uploads } = server.host();
    // Kept to serve the real pieces below and to be put back in the end, since later tests use the
    // same server.
    const { read } = uploads;
    let pieces = 0;
    let left = 1;
    uploads.read = async (path, key) => {
      const picture = await read(path, key);
      // Gives one real piece, then empty ones, which is what readPiece in the uploads answers once
      // the row is gone. `left` goes from 1 to 0 on the first call and stays below zero after
      // that.
      const readPiece = async (from: number) => {
        pieces += 1;
        left -= 1;
        return left < 0 ? Buffer.alloc(0) : ((await picture?.read(from)) ?? PNG);
      };
      return picture && { ...picture, read: readPiece };
    };
    try {
      const head = await fetch(server.url + address, { method: "HEAD" });
      // The size comes with the picture's row, so HEAD reads no piece and leaves the one real
      // piece to the next request.
      expect([head.status, head.headers.get("content-length"), pieces]).toEqual([200, size, 0]);
      // It has gone meanwhile.
      const half = await fetch(server.url + address);
      // The first piece has gone out with its status, and the second is empty. All that is left is
      // to break off the body, so that nobody takes the half for a whole picture.
      await expect(half.arrayBuffer()).rejects.toThrow();
      // Now the first piece is empty already. Nothing has been sent, so the answer can still
      // become an error, and one that no cache may keep.
      const none = await fetch(server.url + address);
      expect([none.status, none.headers.get("cache-control")]).toEqual([500, "no-store"]);
    } finally {
      uploads.read = read;
    }
  });

  test("are never written over; the same one sent again keeps its address", async () => {
    const path = "visitas_images/C1/1-a.png";
    const { address } = await upload(path, PNG);
    // The insert meets the taken path and does nothing; path, digest and person match the stored
    // row, so its old key comes back. With other bytes the digest differs and the path counts as
    // taken.
    expect(await upload(path, PNG)).toEqual({ address, code: undefined });
    expect(await upload(path, Buffer.concat([PNG, PNG]))).toMatchObject({ code: "already-exists" });
  });

  // Folder and number of segments are checked before the bytes, so a real PNG in a wrong place
  // gets permission-denied. The large file repeats the PNG from its start and would pass as a
  // picture: only its 11,000,000 bytes, over the limit of 10,485,760, are wrong.
  test.each([
    ["no picture", "visitas_images/C1/x.png", Buffer.from("<svg onload=alert(1)>"), "invalid-argument"],
    ["nothing", "visitas_images/C1/x.png", Buffer.alloc(0), "invalid-argument"],
    ["a folder of the server", "historical_snapshots/default/latest.json", PNG, "permission-denied"],
    ["a path that climbs", "visitas_images/%2e%2e%2f/x.png", PNG, "invalid-argument"],
    ["a path without a client", "visitas_images/x.png", PNG, "permission-denied"],
    ["eleven megabytes", "visitas_images/C1/x.png", Buffer.alloc(11e6, PNG), "resource-exhausted"],
  ])("%s is refused", async (_title, path, bytes, code) => {
    expect(await upload(path, bytes)).toMatchObject({ code });
  });

  test("of one person don't fill the disk", async () => {
    const database = await openDatabase({ dataDir: "", databaseUrl: server.databaseUrl });
    // Room for 48 bytes a day. The third picture of 16 fills it exactly and is accepted, since
    // only a sum above the limit is refused; the fourth would make 64.
    const uploads = await openUploads(database, "production", 3 * PNG.length);
    const [one, other] = await Promise.all([
      server.addPerson({ permissions: [] }),
      server.addPerson({ permissions: [] }),
    ]);
    const store = async ({ token, userId }: Person, name: string) => {
      const { actor } = await server.host().callers.of(token, "127.0.0.1");
      if (!actor) throw new Error("Nobody.");
      return uploads.store(actor, `visitas_images/${userId}/${name}`, PNG, "no-store");
    };
    // Sent at once, all five could find the sum at 0 and be stored. They take turns by person, so
    // each one counts those before it and two are refused.
    const atOnce = await Promise.allSettled(["a", "b", "c", "d", "e"].map((name) => store(one, name)));
    expect(atOnce.filter(({ status }) => status === "fulfilled")).toHaveLength(3);
    await expect(store(one, "f")).rejects.toMatchObject({ code: "failed-precondition" });
    // The sum is taken for each person, so the first one's full day leaves this one's untouched.
    await store(other, "d");
    await database.stop();
  });

  test("have no name that the database can't hold", async () => {
    // PostgreSQL can't hold a zero character in a text. The path has to be turned down as a bad
    // request before a query fails on it.
    const answer = await fetch(`${server.base()}/files/visitas_images/C1/%00?key=x`);
    expect(answer.status).toBe(400);
  });

  test("of products come from who runs the counter", async () => {
    const seller = await server.addPerson({ permissions: ["ventas:ver"] });
    // Product pictures need pos:administrar, which this seller lacks; the same person may still
    // add pictures of visits.
    expect(await upload("pos_productos_img/A/1.webp", PNG, seller)).toMatchObject({
      code: "permission-denied",
    });
    expect((await upload("visitas_images/C1/2.png", PNG, seller)).code).toBeUndefined();
  });
});

describe("the snapshot file of a collection", () => {
  const read = async (from?: TestServer, collection = "clientes") => {
    const path = `historical_snapshots/default/${collection}/latest.json`;
    const { response, bytes } = await download(path, from);
    // With this header fetch would unpack the body itself, and gunzipSync would fail on the plain
    // JSON.
    expect(response.headers.get("content-encoding")).toBeNull();
    return JSON.parse(gunzipSync(bytes).toString());
  };

  test("holds every change committed before it, and a new moment each time", async () => {
    const { store } = server.host();
    expect(await read()).toMatchObject({
      version: 1,
      scope: "default",
      collection: "clientes",
      count: 1,
      documents: [{ id: "MOSTRADOR" }],
    });
    // C2 is written before C1, yet the file must list C1 first, since it's ordered by id.
    const written = await store.commit(async (tx) => {
      tx.set("clientes", "C2", { nombre: "Autoservicio Niño" });
      tx.set("clientes", "C1", { nombre: "Tienda La Esquina" });
      return tx.moment;
    });
    const first = await read(copy);
    expect(first).toMatchObject({
      count: 3,
      documents: [{ id: "C1" }, { id: "C2", data: { nombre: "Autoservicio Niño" } }, { id: "MOSTRADOR" }],
    });
    expect(first.generatedAtMillis).toBeGreaterThan(written);
    // Nothing was written in between, so the kept body serves again and only the end with the
    // moment is new.
    const second = await read(copy);
    expect(second.generatedAtMillis).toBeGreaterThan(first.generatedAtMillis);
    expect(second.documents).toEqual(first.documents);
    // The count in the version falls from 3 to 2, so the kept body no longer matches and is built
    // again.
    await store.commit(async (tx) => tx.delete("clientes", "C1"));
    expect(await read(copy)).toMatchObject({ count: 2, documents: [{ id: "C2" }, { id: "MOSTRADOR" }] });
  });

  test("of planned routes holds those that a seller still sees: from yesterday on", async () => {
    const hoy = diaEnBogota(Date.now());
    const ayer = sumarDias(hoy, -1);
    const anteayer = sumarDias(hoy, -2);
    // The later of the two dates decides, cut to ten characters so that an hour doesn't matter.
    // Routes 1 and 2 end the day before yesterday and drop out; 3 is saved by its second field, 4
    // lies ahead, and 5 has no date at all, which counts as still shown.
    await server.host().store.commit(async (tx) => {
      tx.set("rutas", "1", { fecha: anteayer, fecha_vigencia: anteayer });
      tx.set("rutas", "2", { fecha: `${anteayer}T08:00:00` });
      tx.set("rutas", "3", { fecha: anteayer, fecha_vigencia: `${ayer}T08:00:00` });
      tx.set("rutas", "4", { fecha: sumarDias(hoy, 30) });
      tx.set("rutas", "5", {});
    });
    const { count, documents } = await read(server, "rutas");
    expect([count, documents.map(({ id }: { id: string }) => id)]).toEqual([3, ["3", "4", "5"]]);
  });
});

describe("the orders snapshot", () => {
  const MANIFEST = "historical_snapshots/v2/default/pedidos/latest.manifest.json";
  const manifest = async (from?: TestServer) => JSON.parse((await download(MANIFEST, from)).bytes.toString());

  test("is there for a company without orders", async () => {
    expect(await manifest()).toMatchObject({
      count: 0,
      chunks: [],
      sha256: createHash("sha256").digest("hex"),
    });
  });

  test("is made anew when it has fallen behind, in pieces that prove themselves", async () => {
    const { store } = server.host();
    const before = await manifest();
    await store.commit(async (tx) => {
      const items = [{ sku: "A1", unidades: 2, precio: 0, subtotal: 0 }];
      // They fill three pieces of 500, 500 and 100, and leave the manifest read above too far
      // behind to be kept.
      for (let i = 0; i < 1100; i++)
        tx.set("pedidos", `P${i}`, { total: i, items, novedadGestionadaAt: Timestamp.fromMillis(5) });
    });
    // The copy makes the new snapshot; the first server must then find it in the database and not
    // make another.
    const now = await manifest(copy);
    expect(await manifest(server)).toEqual(now);
    expect(now.generationId).not.toBe(before.generationId);
    expect(now).toMatchObject({ schemaVersion: 2, environment: "production", count: 1100 });
    const stream = await store.get("sistema_sync", "pedidos_v2_stream");
    expect(now.feedPosition).toEqual({ streamId: stream?.streamId, sequence: stream?.lastSequence });

    // The manifest's hash is taken over the raw digests of the pieces in their order, not over
    // their text.
    const digests = createHash("sha256");
    const ids = new Set<string>();
    for (const { path, count, compressedBytes, sha256 } of now.chunks) {
      const { bytes } = await download(path);
      expect(bytes).toHaveLength(compressedBytes);
      const text = gunzipSync(bytes);
      // The digest is that of the unpacked text, whereas compressedBytes measures the file as it
      // is sent.
      const digest = createHash("sha256").update(text).digest();
      expect(digest.toString("hex")).toBe(sha256);
      digests.update(digest);
      const orders = text
        .toString()
        .split("\n")
        .map((line) => JSON.parse(line));
      expect(orders).toHaveLength(count);
      for (const { id, data, sourceVersion } of orders) {
        ids.add(id);
        // Five milliseconds are 5,000,000 nanoseconds. The mark that tells a timestamp from a
        // plain map must be gone.
        expect(data.novedadGestionadaAt).toEqual({ seconds: 0, nanoseconds: 5_000_000 });
        expect(sourceVersion).toEqual(data.syncV2Version);
      }
    }
    // The manifest counts 1100 as well, so no order is missing and none stands in two pieces.
    expect(ids.size).toBe(1100);
    expect(digests.digest("hex")).toBe(now.sha256);
  });

  test("is made anew for a stream that began anew, also when nobody lived to publish it", async () => {
    const { store } = server.host();
    // A new stream id alone makes the manifest outdated, however few events there are. Nobody
    // calls publish here: asking for the manifest has to do it.
    await startStreamAnew(store);
    const stream = await store.get("sistema_sync", "pedidos_v2_stream");
    expect((await manifest()).feedPosition).toMatchObject({ streamId: stream?.streamId });
  });
});

test("a file is sent once while it stays the same", async () => {
  const path = "historical_snapshots/v2/default/pedidos/latest.manifest.json";
  const { response } = await download(path);
  const etag = response.headers.get("etag") ?? "";
  expect(response.headers.get("cache-control")).toBe("private, no-cache");
  // The device may keep the file but must ask each time; with the same tag it gets 304 and no
  // body.
  expect((await download(path, server, { "If-None-Match": etag })).response.status).toBe(304);
});
