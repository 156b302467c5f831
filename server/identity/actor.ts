import type { Fields } from "#domain/documents";

/** The person behind a request, as the server knows him. */
export interface Actor {
  uid: string;
  /** Id of the profile in `usuarios`. */
  userId: string;
  /** The profile's display name. */
  nombre: string;
  roleId: string;
  usuario: Fields;
  /** With its id, by which its people are known to be of the office, sellers and so on. */
  rol: Fields;
  /** Whether the role grants a permission, old ids and point-of-sale profiles included. */
  holds(permission: string): boolean;
  holdsAny(permissions: readonly string[]): boolean;
  /** Refuses with `permission-denied` unless one of these is held. */
  require(permissions: readonly string[], message?: string): void;
}
