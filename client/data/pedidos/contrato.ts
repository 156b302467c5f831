/*
 * Defines the shapes of scope, manifest, event and checkpoint together with the checks that turn
 * unknown input into them. The validators are assertions: they throw a `LocalFirstError` or leave
 * the value untouched with a narrower type. Manifests and events take the same path, first the
 * scope, then owner and audience, then the remaining fields, so foreign data is refused before its
 * contents are looked at. The scope's digest names the copy and, joined with a domain, gives the
 * metadata key. No state is held here.
 */
import type { Fields } from "#domain/documents";
import { esRegistro } from "#domain/registro";
import { isHuella, sha256HexOfJson } from "./huella";

/**
 * What every participant of the device's order copy agrees on: whose copy it is, and which snapshots, events and
 * checkpoints it accepts. All of it comes from outside, so the rules read it as unknown.
 */

export const SCHEMA_VERSION = 2;
export const PEDIDOS = "pedidos";
const SNAPSHOT_FORMAT = "ndjson+gzip-chunks";

export type Environment = "production" | "demo" | "local";

/** Whose copy it is. A change of any member gives another, empty copy: rights that ended leave nothing readable. */
export interface LocalFirstScope {
  schemaVersion: number;
  environment: Environment;
  tenantId: string;
  userId: string;
  roleId: string;
  permissionRevision: string;
}

/**
 * `type` decides which id is required: "role" needs `roleId`, "user" needs `userId`, and "global"
 * needs neither.
 */
interface SnapshotAudience {
  type: "global" | "role" | "user";
  roleId?: string;
  userId?: string;
}

/**
 * Sequences count within one stream, so two positions compare only when their `streamId` is the
 * same.
 */
export interface FeedPosition {
  streamId: string;
  sequence: number;
}

/** Versions of one order grow strictly, by seconds, then by nanoseconds. */
export interface SourceVersion {
  seconds: number;
  nanoseconds: number;
}

export interface FeedRetentionWindow {
  domain: string;
  streamId: string;
  /**
   * The oldest event still kept. With 10 here, a checkpoint must stand at 9 or later to go on.
   */
  firstAvailableSequence: number;
  observedAt: string;
}

export interface SyncCheckpoint {
  securityScopeHash: string;
  scopeHash: string;
  domain: string;
  generationId: string;
  position: FeedPosition;
  committedAt: string;
  /** When the server last said that nothing lies beyond `position`. */
  serverConfirmedAt?: string;
}

/**
 * `index` repeats the chunk's place in the manifest's array, which lets `validateChunk` notice a
 * gap or a changed order.
 */
export interface SnapshotChunk {
  index: number;
  path: string;
  count: number;
  compressedBytes: number;
  sha256: string;
}

export interface SnapshotManifestV2 {
  schemaVersion: number;
  environment: Environment;
  tenantId: string;
  audience: SnapshotAudience;
  domain: string;
  generationId: string;
  feedPosition: FeedPosition;
  /**
   * Must equal the sum of the chunks' counts; 0 goes with an empty array of chunks.
   */
  count: number;
  sha256: string;
  format: typeof SNAPSHOT_FORMAT;
  generatedAt: string;
  chunks: SnapshotChunk[];
}

interface SyncEventBase {
  schemaVersion: number;
  environment: Environment;
  tenantId: string;
  domain: string;
  audience: SnapshotAudience;
  eventId: string;
  entityId: string;
  position: FeedPosition;
  sourceVersion: SourceVersion;
}

/**
 * Testing `operation` tells the compiler whether there is a payload; `validateDelta` makes sure
 * that the data keeps to it.
 */
export type SyncEventV2 = SyncEventBase &
  ({ operation: "upsert"; payload: Fields } | { operation: "delete"; payload?: undefined });

/**
 * The class is not exported, so other modules can recognise it only by its name or by the prefix
 * of the message.
 */
class LocalFirstError extends Error {
  constructor(detail: string) {
    super(`Local-first: ${detail}`);
    this.name = "LocalFirstError";
  }
}

type Unread = { [member: string]: unknown };

/** The members of a nested map; of an absent one, none: the rule for its first member then refuses it. */
function membersOf(value: unknown): Unread {
  return esRegistro(value) ? value : {};
}

/**
 * Returns the trimmed text, but the validators drop that result and the checked object keeps its
 * spaces. This is why the digest and the audience check trim again.
 */
function requireField(value: unknown, field: string): string {
  if (typeof value !== "string") throw new LocalFirstError(`${field} es inválido.`);
  const text = value.trim();
  if (text === "") throw new LocalFirstError(`${field} es obligatorio.`);
  return text;
}

/**
 * Refuses texts such as "7", fractions, NaN and numbers beyond the safe range, where neighbouring
 * sequences could no longer be told apart.
 */
function isWhole(value: unknown, least: number): value is number {
  return typeof value === "number" && Number.isSafeInteger(value) && value >= least;
}

function validateFeedSequence(value: unknown): asserts value is number {
  // 0 is allowed: it is the position before the first event.
  if (!isWhole(value, 0)) throw new LocalFirstError("secuencia de feed inválida.");
}

/**
 * Accepts whatever `Date.parse` can read, so it proves a readable date and not one particular
 * notation.
 */
function isInstant(value: unknown): value is string {
  return typeof value === "string" && !Number.isNaN(Date.parse(value));
}

export function validateLocalFirstScope(scope: unknown): asserts scope is LocalFirstScope {
  // Only the members named here are checked; others in the object are ignored. With several
  // faults, the message names the first in this order: environment, schema version, then the four
  // texts.
  const { environment, schemaVersion, ...texts } = membersOf(scope);
  if (environment !== "production" && environment !== "demo" && environment !== "local") {
    throw new LocalFirstError("entorno inválido.");
  }
  if (schemaVersion !== SCHEMA_VERSION) throw new LocalFirstError("versión de esquema incompatible.");
  for (const field of ["tenantId", "userId", "roleId", "permissionRevision"])
    requireField(texts[field], field);
}

/** Browsers make no digests for pages without a certificate: to these no orders come, ever. */
export function canHoldOrders(): boolean {
  return Boolean(globalThis.crypto?.subtle);
}

export async function computeSecurityScopeHash(scope: LocalFirstScope): Promise<string> {
  validateLocalFirstScope(scope);
  // Without a digest there is no safe name for the copy, and a weaker one could mix the copies of two users.
  if (!canHoldOrders()) {
    throw new LocalFirstError("SHA-256 no disponible para aislar el caché.");
  }
  // An array fixes the order of the members, which an object would take from whoever built it. The
  // JSON quotes keep their borders, so "ab" and "c" differ from "a" and "bc".
  return sha256HexOfJson([
    scope.schemaVersion,
    scope.environment,
    scope.tenantId.trim(),
    scope.userId.trim(),
    scope.roleId.trim(),
    scope.permissionRevision.trim(),
  ]);
}

export function validateScopeHash(scopeHash: unknown): asserts scopeHash is string {
  if (!isHuella(scopeHash)) throw new LocalFirstError("huella de seguridad inválida.");
}

/** The key of the pointer to the active generation. */
export function localFirstMetadataKey(scopeHash: string, domain: string): string {
  validateScopeHash(scopeHash);
  return `${scopeHash}:${requireField(domain, "domain")}`;
}

/**
 * Gives false for a well-formed audience that is someone else's, but throws for an unknown type or
 * a missing id. The callers turn the false into their own message.
 */
function isAudienceAllowed(scope: LocalFirstScope, audience: unknown, grantedGlobalAccess: boolean): boolean {
  validateLocalFirstScope(scope);
  const { type, roleId, userId } = membersOf(audience);
  switch (type) {
    case "global":
      // Data marked as global is not enough: the caller has to have been granted global access as
      // well.
      return grantedGlobalAccess;
    case "role":
      return requireField(roleId, "audience.roleId") === scope.roleId.trim();
    case "user":
      return requireField(userId, "audience.userId") === scope.userId.trim();
    default:
      throw new LocalFirstError("audiencia desconocida.");
  }
}

export function validateSourceVersion(version: unknown): asserts version is SourceVersion {
  const { seconds, nanoseconds } = membersOf(version);
  // A billion nanoseconds would be a whole second, and 5 s with 1,000,000,000 ns would then sort
  // below 6 s with 0 ns although both are the same instant.
  if (!isWhole(seconds, 0) || !isWhole(nanoseconds, 0) || nanoseconds > 999_999_999) {
    throw new LocalFirstError("versión canónica inválida.");
  }
}

export function compareSourceVersions(a: SourceVersion, b: SourceVersion): -1 | 0 | 1 {
  validateSourceVersion(a);
  validateSourceVersion(b);
  // The nanoseconds count only when the difference in seconds is 0. For 5 s 999 ns against 6 s 0
  // ns it is -1 and the rest is not looked at.
  const difference = a.seconds - b.seconds || a.nanoseconds - b.nanoseconds;
  if (difference === 0) return 0;
  return difference > 0 ? 1 : -1;
}

/** Whether the stream still holds the event that follows the checkpoint. */
export function isCheckpointWithinFeedRetention(
  checkpoint: Pick<SyncCheckpoint, "domain" | "position">,
  window: FeedRetentionWindow,
): boolean {
  // Another domain or stream is an ordinary no and not an error, whereas an invalid sequence
  // throws below.
  if (checkpoint.domain !== window.domain || checkpoint.position.streamId !== window.streamId) return false;
  validateFeedSequence(checkpoint.position.sequence);
  validateFeedSequence(window.firstAvailableSequence);
  // The checkpoint's own event may be gone, since only the next one is needed: with 10 as the
  // first, 9 is enough. `Math.max` keeps the bound at 0 when the first is 0.
  return checkpoint.position.sequence >= Math.max(0, window.firstAvailableSequence - 1);
}

export function validateCheckpoint(
  checkpoint: unknown,
  scopeHash: string,
  domain: string,
  generationId: string,
): asserts checkpoint is SyncCheckpoint {
  // Called for its checks alone: a bad digest or an empty domain from the caller fails here,
  // before the checkpoint is read.
  localFirstMetadataKey(scopeHash, domain);
  const read = membersOf(checkpoint);
  if (read.securityScopeHash !== scopeHash || read.domain !== domain || read.generationId !== generationId) {
    throw new LocalFirstError("checkpoint de otro scope o generación.");
  }
  validatePosition(read.position);
  if (!isInstant(read.committedAt)) throw new LocalFirstError("fecha de checkpoint inválida.");
}

function validatePosition(position: unknown): void {
  const { streamId, sequence } = membersOf(position);
  requireField(streamId, "streamId");
  validateFeedSequence(sequence);
}

export function validateSnapshotManifest(
  manifest: unknown,
  scope: LocalFirstScope,
  grantedGlobalAccess: boolean,
): asserts manifest is SnapshotManifestV2 {
  // Has to come before the comparison with the manifest: a member absent on both sides would
  // otherwise count as equal.
  validateLocalFirstScope(scope);
  const read = membersOf(manifest);
  // The audience is looked at only when schema version, environment and tenant fit, so a foreign
  // manifest gets this message even if its audience is malformed.
  if (!belongsTo(read, scope) || !isAudienceAllowed(scope, read.audience, grantedGlobalAccess)) {
    throw new LocalFirstError("manifest fuera del alcance de seguridad.");
  }
  requireField(read.domain, "domain");
  requireField(read.generationId, "generationId");
  validatePosition(read.feedPosition);
  if (
    !isWhole(read.count, 0) ||
    !isHuella(read.sha256) ||
    read.format !== SNAPSHOT_FORMAT ||
    !isInstant(read.generatedAt)
  ) {
    throw new LocalFirstError("manifest inválido.");
  }
  // Null marks a value that is no array. Its sum stays 0, so without the test for null below it
  // would pass for an empty snapshot when `count` is 0.
  const chunks = Array.isArray(read.chunks) ? read.chunks : null;
  // The slash at the end keeps apart a domain whose name merely begins with the same letters.
  const folder = `historical_snapshots/v2/${read.tenantId}/${read.domain}/`;
  let total = 0;
  chunks?.forEach((chunk: unknown, position) => {
    // Each chunk is checked before it is counted, so the sum is made of whole numbers from 1 up: 3
    // + 4 must meet a `count` of 7.
    total += validateChunk(chunk, position, folder).count;
  });
  if (chunks === null || total !== read.count) {
    throw new LocalFirstError("conteo de fragmentos distinto al manifest.");
  }
}

/**
 * Exact comparison without trimming: a tenant written with extra spaces in the data does not
 * match.
 */
function belongsTo(read: Unread, scope: LocalFirstScope): boolean {
  return (
    read.schemaVersion === scope.schemaVersion &&
    read.environment === scope.environment &&
    read.tenantId === scope.tenantId
  );
}

function validateChunk(chunk: unknown, position: number, folder: string): { count: number } {
  const { index, path, count, compressedBytes, sha256 } = membersOf(chunk);
  if (
    index !== position ||
    typeof path !== "string" ||
    !path.startsWith(folder) ||
    !path.endsWith(".ndjson.gz") ||
    !isWhole(count, 1) ||
    !isWhole(compressedBytes, 1) ||
    !isHuella(sha256)
  ) {
    throw new LocalFirstError("fragmento de snapshot inválido.");
  }
  return { count };
}

export function validateDelta(
  event: unknown,
  scope: LocalFirstScope,
  domain: string,
  grantedGlobalAccess: boolean,
): asserts event is SyncEventV2 {
  validateLocalFirstScope(scope);
  const read = membersOf(event);
  // An event has to be of the domain that the caller is reading, while a manifest only has to name
  // one.
  if (
    !belongsTo(read, scope) ||
    read.domain !== domain ||
    !isAudienceAllowed(scope, read.audience, grantedGlobalAccess)
  ) {
    throw new LocalFirstError("delta fuera del alcance de seguridad.");
  }
  requireField(read.eventId, "eventId");
  requireField(read.entityId, "entityId");
  validatePosition(read.position);
  validateSourceVersion(read.sourceVersion);
  switch (read.operation) {
    case "delete":
      // Only an absent payload passes; null is refused, so a delete has a single form.
      if (read.payload !== undefined) throw new LocalFirstError("tombstone con payload.");
      return;
    case "upsert":
      if (!esRegistro(read.payload)) throw new LocalFirstError("upsert sin payload.");
      return;
    default:
      throw new LocalFirstError("operación de delta desconocida.");
  }
}
