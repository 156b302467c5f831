/*
 * Signs people in and out through the real login screen, against one test server and one browser
 * that all tests here share. Before the first test, the top-level awaits start both and store the
 * roles and an account for each person in the table. Each test opens a browser context of its own
 * through abrir, and afterEach closes it, so sessions don't pass from one test to the next. The
 * accounts do stay: a test that changes one has to put it back. Signing in doesn't wait for its
 * outcome, so the tests follow it with adentro or with the message they expect.
 */
import type { BrowserContext, Page } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import type { WriteFields } from "#domain/documents";
import { createAccount, createUser } from "../server/identity/accounts";
import { hashPassword } from "../server/identity/passwords";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { ingresar as ingresarCon } from "./ingresar";
import { boton, responder } from "./pantalla";

/** Everybody at the door: who comes in finds his module, who doesn't reads why. */

const CLAVE = "la puerta de la calle";

/**
 * Each key serves three times: as the id of the role, and as the user id and username of the
 * person that PERSONAS derives from it. A role added here therefore brings somebody who can sign
 * in with CLAVE.
 */
const ROLES = {
  asistente: { nombre: "Asistente", permissions: ["clientes:ver"] },
  vendedor: { nombre: "Vendedor", permissions: ["clientes:ver"] },
  mercaderista: { nombre: "Mercaderista", permissions: ["visitas:ver"] },
  entregador: { nombre: "Entregador", permissions: ["entregas:registrar"] },
  supervisor: { nombre: "Supervisor", permissions: ["supervision:ver"] },
  cajero: { nombre: "Cajero", permissions: ["pos:ver", "pos:vender"] },
  cobranza: { nombre: "Cobranza", permissions: ["contabilidad:ver_cartera"] },
};

/**
 * The spread gives one ordinary person for each role, such as cajero with roleId "cajero". Those
 * named below it are the exceptions: "sin rol" points to a role that ROLES doesn't have, so no
 * such role is stored. "bloqueado" looks like any seller here, because it is his account that gets
 * switched off, after the store has been filled, and not his profile.
 */
const PERSONAS: { [username: string]: { roleId: string; profile?: WriteFields } } = {
  ...Object.fromEntries(Object.keys(ROLES).map((roleId) => [roleId, { roleId }])),
  retirado: { roleId: "vendedor", profile: { activo: false } },
  bloqueado: { roleId: "vendedor" },
  insistente: { roleId: "vendedor" },
  "sin caja": { roleId: "cajero", profile: { accesoPos: { activo: false } } },
  "sin rol": { roleId: "vendedor de antes" },
};

/**
 * The contexts that the running test has opened; abrir adds them.
 */
const contextos: BrowserContext[] = [];

afterEach(async () => {
  // splice(0) empties the list while handing over its contents, so the next test starts with none
  // and no context is closed twice. Closing a context closes its tabs too, which is why
  // otraPestana keeps no list.
  for (const contexto of contextos.splice(0)) await contexto.close();
});

/**
 * The profiles are stored with this name and adentro looks for it on the page, so both must get it
 * from here.
 */
const nombreDe = (username: string) => `Sandra ${username}`;

/** Opens or closes somebody's account, whatever his profile says. */
async function activar(userId: string, active: boolean): Promise<void> {
  // The account's document is looked up by user id, because the merge below needs the id of the
  // document itself.
  const [entrada] = await store.query({
    collection: "auth_users",
    filters: [{ field: "userId", operator: "==", value: userId }],
  });
  await store.commit(async (tx) => tx.merge("auth_users", entrada?.id ?? "", { active }));
}

/**
 * Each call makes a new context, with cookies and storage of its own, so its first tab starts with
 * nobody signed in.
 */
async function abrir(): Promise<Page> {
  // A small window is drawn quickly, and this one is wide enough for the office's menu.
  const viewport = { width: 800, height: 600 };
  const contexto = await browser.newContext({ viewport, locale: "es-CO", reducedMotion: "reduce" });
  // Noted before the page is loaded, so that afterEach closes the context even if the navigation
  // fails.
  contextos.push(contexto);
  return otraPestana(contexto);
}

/**
 * A tab in the same context shares cookies and localStorage with the others but begins with an
 * empty sessionStorage. The tests about remembered sessions depend on that difference.
 */
async function otraPestana(contexto: BrowserContext): Promise<Page> {
  const page = await contexto.newPage();
  await page.goto(server.url);
  return page;
}

/**
 * Hides the imported helper behind the common password. A clave that is left out becomes CLAVE; an
 * empty one would be passed on as it is.
 */
const ingresar = (page: Page, tarjeta: string, usuario: string, { clave = CLAVE, recordar = false } = {}) =>
  ingresarCon(page, tarjeta, { usuario, clave, recordar });

async function salir(page: Page): Promise<void> {
  await page.getByRole("button", { name: /^Cerrar sesi[oó]n$/ }).click();
  // Who works on the road is asked first.
  const confirmar = boton(page, "Confirmar");
  // isVisible answers at once without waiting, so one of the two outcomes has to be on the screen
  // before it is asked; otherwise the question could be missed. first() keeps the wait valid
  // should both buttons match.
  await confirmar.or(boton(page, "Entregador")).first().waitFor();
  if (await confirmar.isVisible()) await responder(page, "¿Cerrar sesión?", "Confirmar");
  // The next ingresar begins by pressing a tile, so leaving is finished only when the tiles are
  // back.
  await enLaPuerta(page);
}

/**
 * One tile of the login screen stands for the whole screen.
 */
const enLaPuerta = (page: Page) => boton(page, "Entregador").waitFor();
/**
 * The name may appear in several places, and waiting on a locator with several matches fails
 * without first().
 */
const adentro = (page: Page, usuario: string) => page.getByText(nombreDe(usuario)).first().waitFor();

const server = await forThisFile(() => startTestServer({ environment: { DEMO: "false" } }));
const browser = await forThisFile(launchBrowser);
/**
 * One hash is enough for all accounts, since they share the password.
 */
const passwordHash = await hashPassword(CLAVE);
const { store, settings } = server.host();
const { loginDomain } = settings.page;
await store.commit(async (tx) => {
  for (const [id, rol] of Object.entries(ROLES)) tx.set("roles", id, rol);
  for (const [username, { roleId, profile }] of Object.entries(PERSONAS)) {
    // The profile comes last, so a displayName given in PERSONAS would win over the usual one.
    const persona = { displayName: nombreDe(username), ...profile };
    await createUser(tx, loginDomain, {
      userId: username,
      username,
      roleId,
      passwordHash,
      profile: persona,
    });
  }
  // An account without the user that createUser makes for the others: the password is right, but
  // no profile belongs to it.
  await createAccount(tx, loginDomain, { userId: "nadie", username: "nadie", passwordHash });
});
// Comes after the commit, because activar has to find the stored account.
await activar("bloqueado", false);

test("whoever comes in finds what he chose, and the door again when he leaves", async () => {
  const page = await abrir();
  // None of them may see figures: whoever asks for them nevertheless is refused, again and again.
  const cifrasPedidas: string[] = [];
  // Listens from before the first sign-in and through all seven, so the check at the end covers
  // every module.
  page.on("request", (pedido) => {
    if (pedido.url().includes("kpi_analytics")) cifrasPedidas.push(pedido.url());
  });
  for (const [tarjeta, usuario, seña] of [
    ["Administrativo", "asistente", "Clientes"],
    ["Vendedor", "vendedor", "Clientes"],
    ["Mercaderista", "mercaderista", "Visitas"],
    ["Entregador", "entregador", "Entregador"],
    ["Supervisor", "supervisor", "Notificaciones"],
    ["Punto de venta", "cajero", "Punto de venta"],
    ["Cartera", "cobranza", "Cartera"],
  ] as const) {
    await ingresar(page, tarjeta, usuario);
    await adentro(page, usuario);
    // For Entregador, Punto de venta and Cartera the sign reads the same as the tile just pressed.
    // It proves something only because adentro has already waited for the name inside.
    await page.getByText(seña, { exact: true }).first().waitFor();
    await salir(page);
  }
  expect(cifrasPedidas).toEqual([]);
});

test("whoever is refused reads why", async () => {
  const page = await abrir();
  const sinPermiso =
    "Tu usuario no tiene permiso para el módulo seleccionado. Solicita el acceso al administrador.";
  // An unknown name and a wrong password must give the same sentence. A row without a fourth value
  // signs in with CLAVE.
  for (const [tarjeta, usuario, frase, clave] of [
    ["Vendedor", "", "Ingresa tu nombre de usuario"],
    ["Vendedor", "vendedor", "Ingresa tu contraseña", " "],
    ["Vendedor", "vendedor", "Usuario o contraseña incorrectos.", "otra"],
    ["Vendedor", "quien sabe", "Usuario o contraseña incorrectos."],
    ["Vendedor", "retirado", "Este usuario esta inactivo."],
    ["Vendedor", "bloqueado", "Este usuario esta inactivo."],
    ["Supervisor", "vendedor", "El rol seleccionado no coincide con el usuario. Elige Vendedor."],
    ["Punto de venta", "sin caja", sinPermiso],
    ["Cartera", "vendedor", sinPermiso],
    ["Vendedor", "sin rol", "No fue posible cargar los permisos del rol asignado."],
    [
      "Vendedor",
      "nadie",
      "Sin permiso de perfil. Un admin debe enlazar este usuario (authUid/authEmail) en Usuarios.",
    ],
  ] as const) {
    // The password is passed on only if it is truthy. The single space of the second row gets
    // through and counts as no password, whereas an empty string would be dropped here and
    // replaced by CLAVE.
    await ingresar(page, tarjeta, usuario, { ...(clave && { clave }) });
    await responder(page, frase, "Entendido");
    // Back to the tiles, where ingresar starts for the next row.
    await boton(page, "Elegir otro rol").click();
  }
  await boton(page, "Demo").click();
  await responder(page, "El modo demo aun no esta configurado.", "Entendido");

  await page.context().setOffline(true);
  await ingresar(page, "Vendedor", "vendedor");
  await responder(page, /No fue posible iniciar sesion\. No hay conexión/, "Entendido");
  await page.context().setOffline(false);
  // The form still holds name and password after the failure, so pressing the button again is
  // enough.
  await boton(page, "Entrar").click();
  await adentro(page, "vendedor");
});

test("only who wants to stay signed in finds his session in another tab", async () => {
  const page = await abrir();
  await ingresar(page, "Vendedor", "vendedor");
  await adentro(page, "vendedor");
  // Without recordar the second tab of the same context finds the door, while the first is still
  // inside.
  await enLaPuerta(await otraPestana(page.context()));
  await salir(page);

  await ingresar(page, "Vendedor", "vendedor", { recordar: true });
  await adentro(page, "vendedor");
  await adentro(await otraPestana(page.context()), "vendedor");
});

test("two people work side by side in one browser, and each leaves for himself", async () => {
  const primera = await abrir();
  await ingresar(primera, "Vendedor", "vendedor", { recordar: true });
  await adentro(primera, "vendedor");
  const tambien = await otraPestana(primera.context());
  await adentro(tambien, "vendedor");

  // The second tab came in with the session of the first, so leaving in one ends it in both, and
  // the first is told.
  await salir(tambien);
  await responder(primera, "Tu sesión se cerró. Ingresa nuevamente.", "Entendido");
  await ingresar(primera, "Vendedor", "vendedor", { recordar: true });
  await adentro(primera, "vendedor");
  await ingresar(tambien, "Supervisor", "supervisor", { recordar: true });
  await adentro(tambien, "supervisor");
  for (const [page, usuario] of [
    [primera, "vendedor"],
    [tambien, "supervisor"],
  ] as const) {
    // A reload makes each tab find its session again from what the browser keeps. Both were
    // remembered in the same context, so this shows that the later sign-in didn't replace the
    // earlier one.
    await page.reload();
    await adentro(page, usuario);
  }
  await salir(primera);
  await tambien.reload();
  await adentro(tambien, "supervisor");
  // With the seller gone, a new tab takes up the remembered session that is left.
  await adentro(await otraPestana(primera.context()), "supervisor");
});

test("an account that is switched off is out at once, and told so", async () => {
  const page = await abrir();
  await ingresar(page, "Mercaderista", "mercaderista");
  await adentro(page, "mercaderista");
  try {
    await activar("mercaderista", false);
    await responder(page, "La sesión de seguridad no coincide con el usuario activo", "Entendido");
    // Being told isn't enough: the tab must also have dropped what it kept of the session.
    expect(await page.evaluate(() => sessionStorage.getItem("app_session_secure_v1"))).toBeNull();
  } finally {
    // The server is shared, so the account is opened again even when an expectation above has
    // failed.
    await activar("mercaderista", true);
  }
});
