/*
 * Runs the permission popup from the request in its address to the answer for its opener. A valid
 * request fills in the account and loads the identity service's script; its load event enables the
 * button, and a click asks for the code. Success and failure both go through `post`, which
 * addresses the origin named in the request and returns its `state` with the message. The status
 * line and the button are shared by all steps: an error normally gives the button back, an invalid
 * request doesn't.
 */
import { type MailboxSettings, PAGE_SETTINGS_ELEMENT } from "#domain/protocol";
import { type AuthorizationRequest, readRequest } from "./request";

/**
 * A window of its own that has a mailbox's owner allow the company to read it, and hands the code of that permission to
 * the window that opened it. It can't check who allowed it: the server does.
 */

/** As much of the identity service as this page uses. */
interface IdentityService {
  initCodeClient(options: {
    client_id: string;
    scope: string;
    ux_mode: "popup";
    include_granted_scopes: boolean;
    select_account: boolean;
    prompt: string;
    callback(answer: { code?: string; error?: string; error_description?: string }): void;
    error_callback(failure: { type?: string }): void;
  }): { requestCode(): void };
}

declare global {
  interface Window {
    startGoogleAuthorization?: () => void;
  }
}

/** What the opener hears. */
type GmailOAuthBridgeMessage =
  | { type: "pelsun-gmail-oauth-success"; code: string; redirectUri: string }
  | { type: "pelsun-gmail-oauth-error"; message: string };

const SERVICE_SCRIPT = "https://accounts.google.com/gsi/client";
const LOAD_MS = 10_000;
const CLOSE_AFTER_MS = 250;

/**
 * Looked up before the request is read, because the error for an invalid request already needs
 * both. A page that lacks one of them stops here with an exception.
 */
const status = element("status");
const button = authorizeButton();
const request = readRequest(location.search, readSettings());

if (request) start(request);
else showError("La solicitud de conexión no es válida.", { canRetry: false });

function start(asked: AuthorizationRequest): void {
  document.title = asked.title;
  element("account-title").textContent = asked.title;
  element("account-email").textContent = asked.email;
  // Also covers a script that fails to load, since no error listener is set on it. The time limit
  // doesn't cancel anything: a script that arrives later still enables the button and replaces the
  // error text.
  const deadline = setTimeout(
    () => showError("Google tardó demasiado en cargar. Cierra esta ventana e intenta nuevamente."),
    LOAD_MS,
  );
  // Set before the script is added, as the script's load event calls it.
  window.startGoogleAuthorization = () => {
    clearTimeout(deadline);
    button.disabled = false;
    say(`Cuenta requerida: ${asked.email}`);
  };
  button.addEventListener("click", () => authorize(asked));
  const script = document.createElement("script");
  script.async = true;
  script.src = SERVICE_SCRIPT;
  script.addEventListener("load", () => window.startGoogleAuthorization?.());
  document.head.append(script);
}

function authorize(asked: AuthorizationRequest): void {
  // The service is looked up at the click and not kept from the load: the time limit enables the
  // button too, so a click can come before the service is there.
  const { google }: { google?: { accounts?: { oauth2?: IdentityService } } } = Object(window);
  const service = google?.accounts?.oauth2;
  if (!service) {
    showError("Google todavía está cargando.");
    return;
  }
  // Prevents a second request while one is open. `showError` enables it again, so a failed attempt
  // can be repeated in the same window.
  button.disabled = true;
  say("Esperando autorización de Google...");
  const fail = (message: string, shown = message) => {
    // Shown only if there was an opener to tell. Without one, `post` has already put its own error
    // on the page, and this text would overwrite it.
    if (post(asked, { type: "pelsun-gmail-oauth-error", message })) showError(shown);
  };
  try {
    const client = service.initCodeClient({
      client_id: asked.clientId,
      scope: asked.scope,
      ux_mode: "popup",
      include_granted_scopes: true,
      select_account: true,
      prompt: "consent select_account",
      callback({ code, error, error_description: description }) {
        if (code) succeed(asked, code);
        else {
          // The opener hears the most exact reason there is: the description, else the error code,
          // else a fixed sentence. The page itself shows a general text.
          const reason = description || error || "Google no entregó el código de autorización.";
          fail(reason, "Google no completó la autorización.");
        }
      },
      error_callback: ({ type }) =>
        fail(
          type === "popup_closed"
            ? "Se cerró la autorización de Google."
            : "No se pudo abrir la autorización de Google.",
        ),
    });
    client.requestCode();
  } catch (error) {
    fail((error instanceof Error && error.message) || "No se pudo iniciar la autorización de Google.");
  }
}

function succeed(asked: AuthorizationRequest, code: string): void {
  // Without an opener the window stays open, so that the error `post` has shown can be read.
  if (!post(asked, { type: "pelsun-gmail-oauth-success", code, redirectUri: location.origin })) return;
  say("Autorización completada.");
  setTimeout(() => window.close(), CLOSE_AFTER_MS);
}

/** Only to the window that asked: the code is worth the mailbox. */
function post({ parentOrigin, state }: AuthorizationRequest, message: GmailOAuthBridgeMessage): boolean {
  const opener: Window | null = window.opener;
  if (!opener) {
    showError("No se encontró una ventana segura del ERP.");
    return false;
  }
  // The browser delivers this only if the opener is still at that origin, and reports nothing
  // otherwise: true means handed over, not received.
  opener.postMessage({ state, ...message }, parentOrigin);
  return true;
}

function say(text: string): void {
  status.textContent = text;
  status.classList.remove("error");
}

function showError(text: string, { canRetry = true } = {}): void {
  status.textContent = text;
  status.classList.add("error");
  button.disabled = !canRetry;
}

function readSettings(): MailboxSettings {
  const written = document.getElementById(PAGE_SETTINGS_ELEMENT)?.textContent;
  // A missing or empty settings element gives settings without openers; text that isn't JSON
  // throws and ends the script before anything starts.
  return written ? JSON.parse(written) : { addresses: { electronica: "", erp: "" }, openers: [] };
}

function authorizeButton(): HTMLButtonElement {
  const found = element("authorize");
  if (!(found instanceof HTMLButtonElement)) throw new Error("The page lacks its button.");
  return found;
}

function element(id: string): HTMLElement {
  const found = document.getElementById(id);
  if (!found) throw new Error(`The page lacks #${id}.`);
  return found;
}
