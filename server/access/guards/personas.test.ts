/*
 * Writes straight to profiles, roles, orders and sign-in entries as different people, and checks
 * for each write whether it gets "ok" or the code of a refusal. One server is opened for the file,
 * and its helpers make the people, seed the records a case needs, send the writes and read back
 * what was stored. A write that gets "ok" may still be stored otherwise than it was sent, so
 * several cases read the record afterwards. Within a case the order counts: later writes start
 * from what the earlier ones left, and a refused one is expected to leave nothing behind.
 */
import { describe, expect, test } from "vitest";
import { diaEnBogota } from "#domain/tiempo";
import { type Data, merge, openWritingServer, remove, set, update } from "../../testing/directWrites";
import { forThisFile } from "../../testing/forThisFile";
import type { Person } from "../../testing/testCompany";

const server = await forThisFile(openWritingServer);
const { admin, read, seed, somebody, write } = server;

describe("people", () => {
  test("are renamed, moved and switched off together with their sign-in entry", async () => {
    const person = await somebody(["x:y"], { userId: "rosa" });
    const entry = () => read("auth_users", person.uid);
    expect(await write(admin, update("usuarios", "rosa", { username: "Rosa Díaz" }))).toBe("ok");
    // The sign-in name is derived from the new username: "Rosa Díaz" loses its capitals and its
    // accent, and the space becomes a dot, which gives "rosa.diaz".
    expect(await entry()).toMatchObject({
      username: "Rosa Díaz",
      authEmail: "rosa.diaz@usuarios.talvo.local",
    });
    expect(await write(admin, update("usuarios", "rosa", { activo: false }))).toBe("ok");
    expect(await entry()).toMatchObject({ active: false });
    // The day ends his pay: no page moves it.
    const seFue = (await read("usuarios", "rosa"))?.inactivoDesde;
    // Without this check, a day that was never noted would pass below, as undefined equals
    // undefined.
    expect(seFue).toBeTruthy();
    // The emptied day doesn't get the write refused: the name beside it is accepted, and the day
    // stays as it was.
    expect(await write(admin, update("usuarios", "rosa", { displayName: "Rosa", inactivoDesde: "" }))).toBe(
      "ok",
    );
    expect((await read("usuarios", "rosa"))?.inactivoDesde).toEqual(seFue);
    // As text this differs from "Rosa Díaz", but both lead to the same sign-in name. Being
    // switched off doesn't free it; the same write passes once she is deleted.
    expect(await write(admin, merge("usuarios", "otra", { username: "ROSA.DIAZ" }))).toBe("already-exists");
    expect(await write(admin, remove("usuarios", "rosa"))).toBe("ok");
    expect(await write(admin, merge("usuarios", "otra", { username: "ROSA.DIAZ" }))).toBe("ok");
  });

  test("who sold until today and gets other work have sold until today, whatever a page writes", async () => {
    await seed("usuarios", { pedro: { username: "pedro", roleId: "vendedor" } });
    const etapas = async () => (await read("usuarios", "pedro"))?.etapasDeVenta;
    // The day is reckoned in Bogotá, so a machine in another time zone expects the same one.
    const hoy = diaEnBogota(Date.now());
    expect(await write(admin, update("usuarios", "pedro", { roleId: "entregador" }))).toBe("ok");
    // The entry bears the role he leaves, not the one he gets: going from vendedor to entregador
    // closes a stage as vendedor that ends today.
    const vendio = [{ desde: "", hasta: hoy, roleId: "vendedor" }];
    expect(await etapas()).toEqual(vendio);
    const escrito = { etapasDeVenta: [], activo: false, encargos: ["TURNOS"] };
    expect(await write(admin, update("usuarios", "pedro", escrito))).toBe("ok");
    expect(await etapas()).toEqual(vendio);
    // The task came in the same write that switched him off: the write passes, but the task isn't
    // stored.
    expect(await read("usuarios", "pedro")).toMatchObject({ encargos: [] });
  });

  test("can't lose their profile to a sign-in that tidies it", async () => {
    const person = await somebody([]);
    // A set replaces the whole record, so these same data would wipe out the role. The merge below
    // touches nothing but the field it sends.
    expect(await write(person, set("usuarios", person.userId, { activo: true }))).toBe("permission-denied");
    expect(await write(person, merge("usuarios", person.userId, { activo: true }))).toBe("ok");
    expect(await read("usuarios", person.userId)).toMatchObject({ roleId: person.roleId });
  });

  test("don't become somebody else by giving him their own name", async () => {
    const clerk = await somebody(["usuarios:editar"], { userId: "iris" });
    await seed("roles", { jefe: { permissions: ["admin:full_access"] } });
    await seed("usuarios", { jefa: { username: "jefa", roleId: "jefe" } });
    expect(await write(clerk, update("usuarios", "iris", { username: "" }))).toBe("ok");
    // "iris" is the clerk's id. With her username emptied, it still can't become the username of
    // another.
    expect(await write(admin, update("usuarios", "jefa", { username: "iris" }))).toBe("already-exists");
    expect(await write(admin, update("usuarios", "jefa", { username: "usuario" }))).toBe("ok");
    const authEmail = String((await read("auth_users", clerk.uid))?.authEmail);
    // The link names the boss's profile, role and username but keeps the clerk's own sign-in
    // address. It goes to the clerk's own entry: that the entry is hers doesn't let her point it
    // at another profile.
    const link = { userId: "jefa", roleId: "jefe", username: "usuario", authEmail, active: true };
    expect(await write(clerk, merge("auth_users", clerk.uid, link))).toBe("permission-denied");
  });

  test("are known by no colleague's id: her sales would be paid to them", async () => {
    const clerk = await somebody(["usuarios:editar"]);
    const as = { id: "vera", uid: "vera", userId: "vera", displayName: "Iris" };
    expect(await write(clerk, merge("usuarios", clerk.userId, as))).toBe("ok");
    const profile = await read("usuarios", clerk.userId);
    expect(profile).toMatchObject({ displayName: "Iris" });
    // Looking through the values finds "vera" under whatever field it might be stored. A missing
    // profile would pass here, which is why the name is checked first.
    expect(Object.values(profile ?? {})).not.toContain("vera");
  });

  test("let nobody give more of a discount than they may themselves", async () => {
    const clerk = await somebody(["roles:editar"]);
    const boss = await somebody(["roles:editar", "pedidos:editar_descuentos"]);
    const permissions = ["pos:ver", "pedidos:editar_descuentos"];
    // The limit starts at 20. The clerk, who lacks the right to discounts, may lower it to 15 but
    // not raise it to 100; the boss, who has it, then goes from 15 to 30.
    await seed("roles", { jefa: { nombre: "Jefa", tipo: "POS", descuentoMaximo: 20, permissions } });
    const change = (who: Person, data: Data) => write(who, update("roles", "jefa", data));
    expect(await change(clerk, { descuentoMaximo: 100 })).toBe("permission-denied");
    // Only the counter has a limit.
    expect(await change(clerk, { tipo: "" })).toBe("permission-denied");
    expect(await change(clerk, { nombre: "Jefa de caja", descuentoMaximo: 15 })).toBe("ok");
    expect(await change(boss, { descuentoMaximo: 30 })).toBe("ok");
  });

  test("never keep a password in their profile", async () => {
    expect(
      await write(admin, merge("usuarios", "p", { username: "p", password: "secreta", authUid: "x" })),
    ).toBe("ok");
    const profile = await read("usuarios", "p");
    // The full list of keys is compared, so any further field that slips into the profile fails
    // the test. It is sorted because the order of the keys doesn't matter.
    expect(Object.keys(profile ?? {}).sort()).toEqual(["createdAt", "encargos", "updatedAt", "username"]);
  });

  test("give nobody more rights than they have", async () => {
    const clerk = await somebody(["roles:crear", "usuarios:crear", "pos:ver"]);
    await seed("roles", { jefe: { permissions: ["admin:full_access"] } });
    // The joined permissions serve as the id, so each call makes a role of its own instead of
    // changing the one before.
    const role = (permissions: string[]) =>
      write(clerk, merge("roles", permissions.join(), { nombre: "N", permissions }));
    expect(await role(["pos:ver", "roles:crear"])).toBe("ok");
    expect(await role(["pos:ver", "roles:eliminar"])).toBe("permission-denied");
    // Handing out a role is measured like making one: "jefe" carries full access, which the clerk
    // doesn't have.
    expect(await write(clerk, merge("usuarios", "q", { username: "q", roleId: "jefe" }))).toBe(
      "permission-denied",
    );
  });

  test("don't touch whoever may do more than they", async () => {
    const clerk = await somebody(["usuarios:editar", "usuarios:eliminar", "roles:editar"], {
      rol: { nombre: "Recursos humanos" },
    });
    // The seller has no permissions at all, yet the name of his role puts him out of the clerk's
    // reach. The third holds one of the clerk's own rights and nothing more, so she may move him.
    const [boss, seller, equal] = [
      await somebody(["admin:full_access"]),
      await somebody([], { rol: { nombre: "Vendedor" } }),
      await somebody(["usuarios:editar"]),
    ];
    // This role gives nothing, so the refusals below come from whom the clerk touches, not from
    // what she hands out.
    await seed("roles", { aparte: { nombre: "Aparte", permissions: [] } });
    for (const { userId } of [boss, seller]) {
      const changes: Data[] = [
        { roleId: "aparte" },
        { activo: false },
        { username: "" },
        { displayName: "X" },
      ];
      for (const change of changes) {
        expect(await write(clerk, update("usuarios", userId, change))).toBe("permission-denied");
      }
      expect(await write(clerk, remove("usuarios", userId))).toBe("permission-denied");
    }
    // Taking rights away is refused too, when the role holds more than the clerk does.
    expect(await write(clerk, update("roles", boss.roleId, { permissions: [] }))).toBe("permission-denied");
    expect(await write(clerk, update("usuarios", clerk.userId, { displayName: "Iris" }))).toBe("ok");
    expect(await write(clerk, update("usuarios", equal.userId, { roleId: "aparte" }))).toBe("ok");
    expect(await write(admin, update("usuarios", boss.userId, { roleId: "aparte" }))).toBe("ok");
  });

  test("can't rename a role into rights that they don't have", async () => {
    const clerk = await somebody(["roles:crear", "roles:editar", "usuarios:editar"], {
      rol: { nombre: "Supervisor" },
    });
    await seed("roles", { entregador_2: { nombre: "Conductor", permissions: [] } });
    const rename = (nombre: string) => write(clerk, update("roles", "entregador_2", { nombre }));
    expect(await rename("Repartidor")).toBe("ok");
    // The name brings the orders of the whole company.
    expect(await rename("Vendedor de ruta")).toBe("permission-denied");
    // It moves nobody into the office: the place of work does.
    expect(await rename("Asistente")).toBe("ok");
    // Name and permissions are the same in both calls, so the id alone decides: it counts like a
    // name.
    const make = (id: string) => write(clerk, merge("roles", id, { nombre: "Equipo 1", permissions: [] }));
    expect(await make("supervisor_2")).toBe("ok");
    expect(await make("oficina")).toBe("permission-denied");
    await seed("roles", { ventas: { nombre: "Ventas", permissions: [] } });
    expect(await write(clerk, update("usuarios", clerk.userId, { roleId: "ventas" }))).toBe(
      "permission-denied",
    );
  });

  test("are switched off, not deleted, once orders bear their name", async () => {
    const boss = await somebody(["usuarios:eliminar"]);
    const [seller, driver, idle] = [await somebody([]), await somebody([]), await somebody([])];
    // Two different fields tie a person to an order, as its seller and as its delivery person, and
    // either one is enough to block the deletion.
    await seed("pedidos", {
      uno: { vendedorId: seller.userId },
      dos: { entregadorAsignadoId: driver.userId },
    });
    expect(await write(boss, remove("usuarios", seller.userId))).toBe("failed-precondition");
    expect(await write(boss, remove("usuarios", driver.userId))).toBe("failed-precondition");
    expect(await write(boss, remove("usuarios", idle.userId))).toBe("ok");
  });

  test("don't lose the role that they have, and get none that is gone", async () => {
    const boss = await somebody(["roles:eliminar"]);
    const person = await somebody([]);
    expect(await write(boss, remove("roles", person.roleId))).toBe("failed-precondition");
    await seed("roles", { vacio: { nombre: "Vacío", permissions: [] } });
    expect(await write(boss, remove("roles", "vacio"))).toBe("ok");
    // Even the administrator is refused, and not for want of a right: the role was deleted just
    // before.
    expect(await write(admin, update("usuarios", person.userId, { roleId: "vacio" }))).toBe(
      "failed-precondition",
    );
  });

  test("don't open all orders to themselves", async () => {
    const clerk = await somebody(["usuarios:editar"], { rol: { nombre: "Recursos humanos" } });
    const open = (who: Person) =>
      write(who, update("usuarios", clerk.userId, { puede_ver_todos_pedidos: true }));
    expect(await open(clerk)).toBe("permission-denied");
    expect(await open(admin)).toBe("ok");
  });

  test("don't open the expenses of further accounts to themselves", async () => {
    // The account stands encoded in the permission: with %20 read as a space, it is "Fletes y
    // aseo", the name that the role lists below.
    const permissions = ["roles:editar", "gastos:ver_por_cuenta", "gastos:cuenta:Fletes%20y%20aseo"];
    const clerk = await somebody(permissions);
    const see = (...expenseAccounts: string[]) =>
      write(clerk, update("roles", clerk.roleId, { expenseAccounts }));
    expect(await see("Fletes y aseo")).toBe("ok");
    expect(await see("Fletes y aseo", "Nómina")).toBe("permission-denied");
    const boss = await somebody(["roles:editar", "gastos:ver"]);
    // The boss has no right that names "Nómina": the general one to see expenses covers it.
    expect(await write(boss, update("roles", clerk.roleId, { expenseAccounts: ["Nómina"] }))).toBe("ok");
  });

  test("keep an administrator among them", async () => {
    const { roleId, userId } = admin;
    const other = await somebody([]);
    // Five ways to lose the last administrator: his role loses its rights or is deleted, or he is
    // switched off, moved to another role or deleted. All are refused, so each meets him
    // unchanged.
    for (const last of [
      update("roles", roleId, { permissions: ["roles:editar"] }),
      remove("roles", roleId),
      update("usuarios", userId, { activo: false }),
      update("usuarios", userId, { roleId: other.roleId }),
      remove("usuarios", userId),
    ]) {
      expect(await write(admin, last)).toBe("failed-precondition");
    }
    // He shares the administrator's role, so now one of the two can be switched off.
    const second = await somebody([], { roleId, permissions: undefined });
    expect(await write(second, update("usuarios", userId, { activo: false }))).toBe("ok");
    expect(await write(second, update("usuarios", userId, { activo: true }))).toBe("ok");
    // Whoever was let in again has to sign in again.
    expect(await write(admin, update("usuarios", second.userId, { activo: false }))).toBe("unauthenticated");
  });
});
