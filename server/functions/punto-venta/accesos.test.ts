/*
 * Runs the actions that save cashiers, save profiles and list access, and checks both the answers
 * and what the store then holds. One `tienda` is opened for all tests, so roles and people written
 * by one test are still there for the next. Requests go through two helpers that fill in a valid
 * form, and each test overrides only the fields it is about. Where an administrator repeats a
 * refused request and succeeds, the refusal is shown to depend on who asks.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { signIn } from "../../identity/signIn";
import { forThisFile } from "../../testing/forThisFile";
import { openMostrador } from "../../testing/mostrador";

const tienda = await forThisFile(openMostrador);

/**
 * The sign-in name is the part before the domain, not always the username as typed: "José Pérez"
 * enters as jose.perez.
 */
const entrar = (nombre: string, password: string) => {
  const { loginDomain } = tienda.settings.page;
  return signIn(tienda.store, { email: `${nombre}@${loginDomain}`, password, address: "::1", loginDomain });
};

const accesoPos = { activo: true, todasCajas: true, cajas: [] };

/**
 * `campos` is spread last, so it wins over the defaults. The defaults hold neither a password nor
 * a `usuarioId`: new cashiers must bring the first, and changes to an existing person the second.
 */
const guardarCajero = (campos: object, quien = tienda.supervisora) =>
  tienda.operar(quien, {
    accion: "GUARDAR_CAJERO",
    username: "José Pérez",
    displayName: "José Pérez",
    roleId: "cajero",
    accesoPos,
    ...campos,
  });

test("a new cashier signs in with his password, which nothing of his request remembers", async () => {
  const requestId = randomUUID();
  const password = "una clave larga";
  const { cambios } = await guardarCajero({ password, requestId });
  expect(cambios?.usuario).toEqual({
    id: cambios?.usuario?.id,
    username: "José Pérez",
    displayName: "José Pérez",
    roleId: "cajero",
    activo: true,
    altaPosPendiente: false,
    accesoPos,
  });
  await expect(entrar("jose.perez", password)).resolves.toHaveProperty("token");
  // The stored request is found by the function's name and the request id. Both the plain password
  // and its hash must be missing from the whole record, hence the search through its JSON.
  const guardada = await tienda.read("solicitudes_servidor", `operarPuntoVenta:${requestId}`);
  expect(JSON.stringify(guardada)).not.toMatch(/clave larga|scrypt/);
  // The same request id gets the first answer again, marked as repeated. The next call has no such
  // id and is refused, because jose.perez is the sign-in name that "José Pérez" already took.
  expect(await guardarCajero({ password, requestId })).toMatchObject({ repetido: true, cambios });
  await expect(guardarCajero({ password, username: "jose.perez" })).rejects.toMatchObject({
    code: "already-exists",
  });
});

// Each message is matched as a part of the error's text, so the rows may quote only its beginning
// or middle. "12345" has five characters, one fewer than the minimum. The last two rows name an
// existing person instead of a new one, and sara is the supervisor who sends the request.
test.each<[que: string, campos: object, mensaje: string]>([
  ["without a password", { username: "nadia" }, "Escribe la contraseña del cajero."],
  [
    "with a hash in place of one",
    { username: "nadia", passwordHash: "scrypt$1$1$1$$" },
    "Escribe la contraseña",
  ],
  ["with a short one", { username: "nadia", password: "12345" }, "La contraseña debe tener entre 6 y 128"],
  [
    "as an administrator",
    { username: "nadia", password: "la de nadia", roleId: "administrador" },
    "Selecciona un perfil activo",
  ],
  [
    "for tills that don't exist",
    { username: "nadia", password: "la de nadia", accesoPos: { ...accesoPos, cajas: ["x"] } },
    "Selecciona cajas que existan.",
  ],
  ["who is an administrator", { usuarioId: "ana" }, "no tiene un perfil del punto de venta"],
  ["who is herself", { usuarioId: "sara" }, "No puedes cambiar tu propio acceso."],
])("nobody makes a cashier %s", async (_que, campos, mensaje) => {
  await expect(guardarCajero(campos)).rejects.toThrow(mensaje);
});

test("nobody signs in as a cashier of her own who may give more discount than she", async () => {
  const permissions = ["pos:ver", "pos:vender", "pedidos:editar_descuentos"];
  // The role allows 50 % while the supervisor's own limit is 10 %. The administrator's identical
  // request then succeeds, which also shows that the refused one left no user behind to occupy the
  // name.
  const gerente = { nombre: "Gerente", tipo: "POS", posVersion: 2, descuentoMaximo: 50, permissions };
  await tienda.write("roles", "gerente", gerente);
  const deGerente = { username: "otra yo", password: "la de nadia", roleId: "gerente" };
  await expect(guardarCajero(deGerente)).rejects.toThrow("un descuento mayor que el tuyo");
  await expect(guardarCajero(deGerente, tienda.admin)).resolves.toHaveProperty("cambios.usuario");
});

test("nobody moves a colleague to another profile who may do more than she", async () => {
  // Everything that jefe-caja may do plus one permission more, so that this single extra must be
  // what tips the check.
  const permissions = [
    ...((await tienda.read("roles", "jefe-caja")).permissions as string[]),
    "clientes:crear",
  ];
  await tienda.write("roles", "encargado", { nombre: "Encargado", tipo: "POS", posVersion: 2, permissions });
  await tienda.write("usuarios", "elena", { username: "elena", displayName: "Elena", roleId: "encargado" });
  // No role is given, so the helper asks for cajero. What counts here is the profile that Elena
  // holds now: even taking rights away from her is refused to somebody with fewer.
  const aCajera = { usuarioId: "elena", username: "elena", displayName: "Elena" };
  await expect(guardarCajero(aCajera)).rejects.toThrow("Esta persona puede hacer más que tú.");
  await expect(guardarCajero(aCajera, tienda.admin)).resolves.toHaveProperty("cambios.usuario");
});

test("somebody whose entry was never finished gets his way to sign in", async () => {
  // The person is stored as "marce" and the request gives no id, only the username with a capital
  // letter. Getting "marce" back proves that the unfinished entry was completed rather than a
  // second person created.
  const profile = { username: "marcela", altaPosPendiente: true, roleId: "cajero" };
  await tienda.write("usuarios", "marce", profile);
  const { cambios } = await guardarCajero({
    username: "Marcela",
    displayName: "Marcela",
    password: "clave nueva",
  });
  expect(cambios?.usuario).toMatchObject({ id: "marce", altaPosPendiente: false });
  await expect(entrar("marcela", "clave nueva")).resolves.toHaveProperty("token");
});

test("whom the office has switched off stays out whatever is changed of him, and has his tills when he is back", async () => {
  const { userId } = await tienda.addPerson({ roleId: "cajero", profile: { accesoPos } });
  // Switches off the account itself, directly in the store, while the access to the counter stays
  // active within the profile.
  await tienda.store.commit(async (tx) => tx.update("usuarios", userId, { activo: false }));
  const guardar = (activo: boolean) =>
    guardarCajero({ usuarioId: userId, username: userId, accesoPos: { ...accesoPos, activo } });
  await guardar(false);
  // Saving with the access off leaves the stored access on, because the account's own switch
  // already keeps him out. Otherwise switching him on again would have to restore two things.
  expect(await tienda.read("usuarios", userId)).toMatchObject({ activo: false, accesoPos: { activo: true } });
  await guardar(true);
  expect(await tienda.read("usuarios", userId)).toMatchObject({ activo: true, accesoPos: { activo: true } });
});

const guardarPerfil = (campos: object, quien = tienda.supervisora) =>
  tienda.operar(quien, {
    accion: "GUARDAR_PERFIL",
    perfilId: "",
    nombre: "Ayudante",
    descripcion: "",
    activo: true,
    descuentoMaximo: 5,
    posVersion: 2,
    permissions: ["pos:ver", "pos:vender"],
    ...campos,
  });

test("a profile grants what it says, and can't grant what its maker lacks", async () => {
  const { cambios } = await guardarPerfil({});
  const perfilId = cambios?.perfil?.id;
  expect(await tienda.read("roles", perfilId ?? "")).toMatchObject({ tipo: "POS", descuentoMaximo: 5 });
  // The new profile lacks pos:abrir. Permissions are checked before the request is read, so the
  // made-up register never matters.
  const ayudante = await tienda.addPerson({ roleId: perfilId ?? "" });
  await expect(
    tienda.operar(ayudante, { accion: "ABRIR", cajaId: "x", base: 0, aceptarRelevo: false }),
  ).rejects.toMatchObject({ code: "permission-denied" });

  await expect(guardarPerfil({ permissions: ["pos:ver", "clientes:crear"] })).rejects.toThrow(
    "que no tienes",
  );
  await expect(guardarPerfil({ permissions: ["pos:ver", "admin:full_access"] })).rejects.toThrow(
    "Selecciona acciones",
  );
  // 11 is one above the supervisor's 10. The limit is compared here because the profile also
  // includes the permission to edit discounts.
  const conDescuentos = { descuentoMaximo: 11, permissions: ["pos:ver", "pedidos:editar_descuentos"] };
  await expect(guardarPerfil(conDescuentos)).rejects.toThrow("mayor que el tuyo, que llega al 10 %");
  // What the form proposes, and locks while the profile gives no discounts.
  await expect(guardarPerfil({ descuentoMaximo: 100 })).resolves.toHaveProperty("cambios.perfil");
  await expect(guardarPerfil({ perfilId: "administrador" })).rejects.toThrow("no es del punto de venta");
  // The name of a seller would open all orders of the company.
  await expect(guardarPerfil({ nombre: "Vendedor" })).rejects.toThrow("Elige un nombre");
  await expect(guardarPerfil({}, tienda.cajera)).rejects.toMatchObject({ code: "permission-denied" });
});

test("the list of people holds those of the counter, and nothing secret", async () => {
  const { usuarios, perfiles } = await tienda.operar(tienda.supervisora, { accion: "CONSULTAR_ACCESOS" });
  expect(usuarios.map(({ id }) => id)).toEqual(expect.arrayContaining(["caro", "cira", "sara", "sol"]));
  // An administrator is left out, since her role is not one of the counter's.
  expect(usuarios.some(({ id }) => id === "ana")).toBe(false);
  expect(perfiles.map(({ id }) => id)).toEqual(expect.arrayContaining(["cajero", "jefe-caja"]));
  expect(JSON.stringify([usuarios, perfiles])).not.toMatch(/password|authUid|authEmail/);
});

test("whoever can close it hears of a shift whose cashier doesn't come in any more, by whatever road", async () => {
  const cajaId = await tienda.configurar({ nombre: "Caja del fondo" });
  await tienda.operar(tienda.cajera, { accion: "ABRIR", cajaId, base: 0, aceptarRelevo: false });
  // Gives the users who still have an unread notice of this title. A notice that has been read
  // drops out, so an empty list doesn't mean that none was ever written.
  const porLeer = async () => {
    const avisos = await tienda.store.query({
      collection: "crm_notificaciones",
      filters: [{ field: "titulo", operator: "==", value: "Turno sin cajero" }],
    });
    return avisos.filter(({ data }) => data.read === false).map(({ data }) => String(data.userId));
  };
  const cajero = { usuarioId: "caro", username: "caro", displayName: "caro" };
  const { permissions } = await tienda.read("roles", "cajero");
  // Keeps the role's permissions as they were before the test, so that every road can be undone
  // with the same values.
  const perfil = { perfilId: "cajero", nombre: "Cajero", permissions: permissions as string[] };
  const rolSin = (permiso: string) => ({ permissions: perfil.permissions.filter((id) => id !== permiso) });
  // Changes the role by a plain document write instead of the point-of-sale action; the notice has
  // to follow from this road too.
  const editarRol = (data: { permissions: string[] }) =>
    tienda.writeAs(tienda.admin, { type: "update", collection: "roles", id: "cajero", data });
  // Each pair first takes from the cashier the means to close her shift, then gives it back: by
  // her own access, by switching off her profile, and by removing one permission from it.
  const caminos: [quita: () => Promise<unknown>, devuelve: () => Promise<unknown>][] = [
    [
      () => guardarCajero({ ...cajero, accesoPos: { ...accesoPos, activo: false } }),
      () => guardarCajero(cajero),
    ],
    [() => guardarPerfil({ ...perfil, activo: false }), () => guardarPerfil(perfil)],
    [() => editarRol(rolSin("pos:cerrar")), () => editarRol({ permissions: perfil.permissions })],
  ];
  // The roads run one after another because they share one cashier and one role. The empty list
  // after each return also guarantees that notices found on the next road are new.
  for (const [quita, devuelve] of caminos) {
    await quita();
    expect(await porLeer()).toEqual(expect.arrayContaining(["sara", "sol"]));
    await devuelve();
    expect(await porLeer()).toEqual([]);
  }
});
