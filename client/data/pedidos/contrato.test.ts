/*
 * Checks the rules for scopes, manifests, stream events and checkpoints by changing one valid
 * sample of each. A table row spreads its change over the sample and names the expected message,
 * or null where the validator must accept it. As the rest of the sample stays valid, a row shows
 * which rule refuses the change. Digests, version order, retention and metadata keys are compared
 * with fixed values.
 */
import { expect, test } from "vitest";
import {
  compareSourceVersions,
  computeSecurityScopeHash,
  isCheckpointWithinFeedRetention,
  type LocalFirstScope,
  localFirstMetadataKey,
  validateCheckpoint,
  validateDelta,
  validateLocalFirstScope,
  validateSnapshotManifest,
} from "./contrato";

/**
 * Has the form of a SHA-256 in hex, 64 lower-case digits, which is all that the validators look
 * at.
 */
const HASH = "a".repeat(64);

const scope: LocalFirstScope = {
  schemaVersion: 2,
  environment: "production",
  tenantId: "default",
  userId: "ana",
  roleId: "vendedor",
  permissionRevision: HASH,
};

/**
 * The path lies in the folder of the tenant and domain used by `manifest`, and `index` has to
 * match the chunk's place in the array.
 */
const chunk = (index: number, count: number) => ({
  index,
  count,
  path: `historical_snapshots/v2/default/pedidos/g-1/0000${index}.ndjson.gz`,
  compressedBytes: 100,
  sha256: HASH,
});

/**
 * The counts agree: chunks of 3 and 4 rows make the 7 of the manifest. A row that changes one side
 * has to change the other, or it fails on the sum.
 */
const manifest = {
  schemaVersion: 2,
  environment: "production",
  tenantId: "default",
  audience: { type: "global" },
  domain: "pedidos",
  generationId: "g-1",
  feedPosition: { streamId: "p-1", sequence: 7 },
  count: 7,
  sha256: HASH,
  format: "ndjson+gzip-chunks",
  generatedAt: "2026-03-05T17:30:00.000Z",
  chunks: [chunk(0, 3), chunk(1, 4)],
};

const event = {
  schemaVersion: 2,
  environment: "production",
  tenantId: "default",
  domain: "pedidos",
  audience: { type: "global" },
  eventId: "p-1:8",
  entityId: "PED-1",
  position: { streamId: "p-1", sequence: 8 },
  sourceVersion: { seconds: 5, nanoseconds: 0 },
  operation: "upsert",
  payload: { total: 10 },
};

const checkpoint = {
  securityScopeHash: HASH,
  scopeHash: HASH,
  domain: "pedidos",
  generationId: "g-1",
  position: { streamId: "p-1", sequence: 7 },
  committedAt: "2026-03-05T17:30:00.000Z",
};

test("the digest of a scope is the same on every device and differs for every other scope", async () => {
  // The fixed digest pins the order of the members and their JSON form. A change in either would
  // give every scope a new name, and copies already on devices would not be found under it.
  const hash = await computeSecurityScopeHash(scope);
  // printf '[2,"production","default","ana","vendedor","aaa…"]' | sha256sum
  expect(hash).toBe("404521676b6e0cd81274e3668a23100d6e71835db457b01fb2d9f6d5821d659e");
  // Spaces around an id do not make another user.
  expect(await computeSecurityScopeHash({ ...scope, userId: " ana " })).toBe(hash);
  // Each variant changes one member. The schema version is not among them, since any other value
  // is refused before a digest is made.
  const others = await Promise.all(
    [
      { environment: "demo" as const },
      { tenantId: "otra" },
      { userId: "eva" },
      { roleId: "supervisor" },
      { permissionRevision: "b".repeat(64) },
    ].map((change) => computeSecurityScopeHash({ ...scope, ...change })),
  );
  // Six is the original and its five variants: a member left out of the digest would make two of
  // them equal.
  expect(new Set([hash, ...others]).size).toBe(6);
});

// The first row breaks two rules and expects the environment's message, which fixes the order of
// the checks. A value that is no text is "inválido", while a blank text is "obligatorio".
test.each([
  [{ environment: "test", schemaVersion: "2" }, "entorno inválido."],
  [{ schemaVersion: "2" }, "versión de esquema incompatible."],
  [{ tenantId: 1 }, "tenantId es inválido."],
  [{ userId: "  " }, "userId es obligatorio."],
  [{ permissionRevision: undefined }, "permissionRevision es inválido."],
])("a scope with %j is refused", (change, message) => {
  expect(() => validateLocalFirstScope({ ...scope, ...change })).toThrow(`Local-first: ${message}`);
});

// An empty snapshot is valid with count 0 and no chunks, yet `{ length: 0 }` is refused although
// its sum would fit, because it is no array. Role and user audiences pass without global access,
// and a global one fails without it. The digest in capitals shows that only lower-case hex counts.
test.each([
  [{}, true, null],
  [{ count: 0, chunks: [] }, true, null],
  [{ audience: { type: "role", roleId: " vendedor " } }, false, null],
  [{ audience: { type: "user", userId: "ana" } }, false, null],
  [{}, false, "manifest fuera del alcance de seguridad."],
  [{ audience: { type: "role", roleId: "supervisor" } }, true, "manifest fuera del alcance de seguridad."],
  [{ environment: "demo" }, true, "manifest fuera del alcance de seguridad."],
  [{ audience: { type: "team" } }, true, "audiencia desconocida."],
  [{ audience: undefined }, true, "audiencia desconocida."],
  [{ audience: { type: "role" } }, true, "audience.roleId es inválido."],
  [{ generationId: "" }, true, "generationId es obligatorio."],
  [{ feedPosition: undefined }, true, "streamId es inválido."],
  [{ feedPosition: { streamId: "p-1", sequence: -1 } }, true, "secuencia de feed inválida."],
  [{ sha256: HASH.toUpperCase() }, true, "manifest inválido."],
  [{ format: "json" }, true, "manifest inválido."],
  [{ generatedAt: "ayer" }, true, "manifest inválido."],
  [{ chunks: [chunk(0, 3), chunk(2, 4)] }, true, "fragmento de snapshot inválido."],
  [{ chunks: [chunk(0, 7), null] }, true, "fragmento de snapshot inválido."],
  [
    { chunks: [{ ...chunk(0, 7), path: "historical_snapshots/v2/otra/pedidos/0.ndjson.gz" }] },
    true,
    "fragmento de snapshot inválido.",
  ],
  [
    { chunks: [{ ...chunk(0, 7), path: "historical_snapshots/v2/default/pedidos/0.ndjson" }] },
    true,
    "fragmento de snapshot inválido.",
  ],
  [{ count: 8 }, true, "conteo de fragmentos distinto al manifest."],
  [{ chunks: { length: 0 }, count: 0 }, true, "conteo de fragmentos distinto al manifest."],
])("a manifest with %j, global access %s: %s", (change, granted, message) => {
  const check = () => validateSnapshotManifest({ ...manifest, ...change }, scope, granted);
  if (message === null) expect(check).not.toThrow();
  else expect(check).toThrow(`Local-first: ${message}`);
});

// A delete may lack a payload, but null already counts as having one. An upsert needs a map, so an
// array is refused. One billion nanoseconds is the first value above the range.
test.each([
  [{}, null],
  [{ operation: "delete", payload: undefined }, null],
  [{ operation: "delete", payload: null }, "tombstone con payload."],
  [{ payload: undefined }, "upsert sin payload."],
  [{ payload: [] }, "upsert sin payload."],
  [{ operation: "merge" }, "operación de delta desconocida."],
  [{ domain: "clientes" }, "delta fuera del alcance de seguridad."],
  [{ tenantId: "otra" }, "delta fuera del alcance de seguridad."],
  [{ entityId: "" }, "entityId es obligatorio."],
  [{ position: null }, "streamId es inválido."],
  [{ sourceVersion: undefined }, "versión canónica inválida."],
  [{ sourceVersion: { seconds: 5, nanoseconds: 1_000_000_000 } }, "versión canónica inválida."],
])("a stream event with %j: %s", (change, message) => {
  const check = () => validateDelta({ ...event, ...change }, scope, "pedidos", true);
  if (message === null) expect(check).not.toThrow();
  else expect(check).toThrow(`Local-first: ${message}`);
});

// The position itself is read only after scope, domain and generation fit; 1.5 is refused because
// sequences are whole numbers.
test.each([
  [{}, null],
  [{ generationId: "g-2" }, "checkpoint de otro scope o generación."],
  [{ securityScopeHash: "b".repeat(64) }, "checkpoint de otro scope o generación."],
  [{ position: { streamId: "p-1", sequence: 1.5 } }, "secuencia de feed inválida."],
  [{ committedAt: "" }, "fecha de checkpoint inválida."],
])("a checkpoint with %j: %s", (change, message) => {
  const check = () => validateCheckpoint({ ...checkpoint, ...change }, HASH, "pedidos", "g-1");
  if (message === null) expect(check).not.toThrow();
  else expect(check).toThrow(`Local-first: ${message}`);
});

test("versions are ordered by seconds, then by nanoseconds", () => {
  const version = (seconds: number, nanoseconds: number) => ({ seconds, nanoseconds });
  expect(compareSourceVersions(version(5, 1), version(5, 0))).toBe(1);
  // The seconds decide first: 999 nanoseconds do not lift second 5 above second 6.
  expect(compareSourceVersions(version(5, 999), version(6, 0))).toBe(-1);
  expect(compareSourceVersions(version(5, 1), version(5, 1))).toBe(0);
});

// What counts is the next event. A checkpoint at 9 needs event 10, which is still there; one at 8
// needs event 9, which is gone. At 0 nothing has been applied yet and event 1 is enough.
test.each([
  [0, 1, true],
  [9, 10, true],
  [8, 10, false],
])("a checkpoint at %i can go on while the first event kept is %i: %s", (sequence, first, expected) => {
  const window = { domain: "pedidos", streamId: "p-1", firstAvailableSequence: first, observedAt: "" };
  const at = { domain: "pedidos", position: { streamId: "p-1", sequence } };
  expect(isCheckpointWithinFeedRetention(at, window)).toBe(expected);
  // Numbers of another stream say nothing about this one, so even a fitting sequence gives false.
  expect(isCheckpointWithinFeedRetention(at, { ...window, streamId: "p-2" })).toBe(false);
});

// The domain is trimmed before it enters the key, and a digest one digit short is refused.
test("only a digest names a copy", () => {
  expect(localFirstMetadataKey(HASH, " pedidos ")).toBe(`${HASH}:pedidos`);
  expect(() => localFirstMetadataKey(HASH.slice(1), "pedidos")).toThrow("huella de seguridad inválida.");
});
