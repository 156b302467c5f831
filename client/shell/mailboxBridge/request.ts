import type { MailboxSettings } from "#domain/protocol";

export interface AuthorizationRequest {
  clientId: string;
  /** The only window that hears the answer. */
  parentOrigin: string;
  /** The opener's own; it comes back with every answer. */
  state: string;
  title: string;
  email: string;
  scope: string;
}

const READ = "https://www.googleapis.com/auth/gmail.readonly";
const SEND = "https://www.googleapis.com/auth/gmail.send";

/** The two mailboxes of the company: invoices arrive in one, the other one also sends. */
const MAILBOXES = {
  electronica: { title: "Conectar Buzón ERP", scope: READ },
  erp: { title: "Conectar buzón ERP", scope: `${READ} ${SEND}` },
} as const;

/** Null for anything that isn't a complete request of a window that may ask. */
export function readRequest(search: string, settings: MailboxSettings): AuthorizationRequest | null {
  const parameters = new URLSearchParams(search);
  const parameter = (name: string) => parameters.get(name)?.trim() ?? "";
  const [clientId, parentOrigin] = [parameter("client_id"), parameter("parent_origin")];
  const [state, target] = [parameter("state"), parameter("target").toLowerCase()];
  if (target !== "electronica" && target !== "erp") return null;
  if (state === "" || !settings.openers.includes(parentOrigin)) return null;
  if (!/^[\w.-]+\.apps\.googleusercontent\.com$/.test(clientId)) return null;
  return { clientId, parentOrigin, state, email: settings.addresses[target], ...MAILBOXES[target] };
}
