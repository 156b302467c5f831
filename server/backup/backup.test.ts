/*
 * Saves a backup of a company while operations keep running, and checks that it can be recovered
 * whole into an empty database. The setup does the work once: it fills the company, notes what
 * must be found again, and leaves one backup file that all tests read. The tests then recover it,
 * try damaged copies, try databases that are in use or already filled, and make saving fail. None
 * of them may change that file or leave another beside it, as the folder's contents are compared.
 */
import { readdir, readFile, rm, stat, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { azarCon } from "#domain/azar";
import { RESTAURACION } from "#domain/configuracion/restauracion";
import { openDatabase } from "../database/database";
import { relacionesRotas } from "../demo/relaciones/relaciones";
import { openProjects } from "../project";
import { readSettings } from "../settings";
import { StartFailure } from "../start/startFailure";
import { comoResulto } from "../testing/comoResulto";
import { conTodo } from "../testing/conTodo";
import { openDistribuidora } from "../testing/distribuidora";
import { abrirDosServidores } from "../testing/dosServidores";
import { makeFolder, removeFolder } from "../testing/folder";
import { mirar, operacionAlAzar, pedir } from "../testing/operacionesAlAzar";
import { openTestDatabase, type TestDatabase } from "../testing/testDatabase";
import { startTestServer } from "../testing/testServer";
import { runBackupCommand } from "./command";
import { recoverBackup } from "./recover";
import { saveBackup } from "./save";

/** So many people press their buttons at the same moment. */
const A_LA_VEZ = 16;
/**
 * Stored as a picture before the backup and compared byte for byte after the recovery.
 */
const PNG = Buffer.from("89504e470d0a1a0a0000000d49484452000000010000000108060000001f15c489", "hex");

let folder: string;
let file: string;
/** What had been confirmed before the backup began. */
let confirmados: string[];
let foto: { path: string; key: string };
/**
 * The admin's token from before the backup; it has to work on the recovered company.
 */
let token: string;

beforeAll(async () => {
  folder = await makeFolder("backup");
  file = join(folder, "empresa.respaldo");
  const azar = azarCon(Number(process.env.SEED));
  const servidores = await abrirDosServidores(azar);
  try {
    const empresa = await conTodo(await openDistribuidora(servidores.empresa));
    const [copia] = servidores.copias();
    // All 16 operations are drawn from the same view and sent together, so they can get in each
    // other's way.
    const trabajar = async () => {
      const vista = await mirar(empresa);
      const operaciones = Array.from({ length: A_LA_VEZ }, () => operacionAlAzar(vista, azar));
      await Promise.all(operaciones.map((operacion) => comoResulto(pedir(empresa, operacion))));
    };
    // Ten rounds of 16 give 160 operations before the backup begins.
    for (let ronda = 0; ronda < 10; ronda++) await trabajar();
    const path = "visitas_images/admin/foto.png";
    const { actor } = await copia.host().callers.of(empresa.admin.token, "127.0.0.1");
    if (!actor) throw new Error("Nobody.");
    foto = { path, key: await copia.host().uploads.store(actor, path, PNG, "no-store") };
    ({ token } = empresa.admin);
    // Has to be read before `saveBackup` starts. An order confirmed while it runs may or may not
    // be in the file, so nothing could be expected of it.
    confirmados = (await copia.host().store.query({ collection: "pedidos" })).map(({ id }) => id);

    let guardando = true;
    // Not awaited here, so that the rounds below run during the backup. The flag falls on failure
    // too, which ends the loop, and the `await` after it then raises the error.
    const guardado = saveBackup(copia.database, file).finally(() => {
      guardando = false;
    });
    while (guardando) await trabajar();
    await guardado;
  } finally {
    await servidores.empresa.stop();
  }
});
afterAll(() => removeFolder(folder));

async function withFreshDatabase(work: (database: TestDatabase) => Promise<void>): Promise<void> {
  const database = await openTestDatabase();
  try {
    await work(database);
  } finally {
    await database.stop();
  }
}

/**
 * Counts which of the two schemas exist: 0 means that a failed recovery has left nothing.
 */
const schemas = async ({ pool }: TestDatabase) =>
  (await pool.query("SELECT nspname FROM pg_namespace WHERE nspname IN ('production', 'demo')")).rowCount;

test("what a backup saved while everybody worked is there again, and agrees", async () => {
  // The mask leaves only the permission bits: the owner may read and write, and nobody else may do
  // anything.
  expect((await stat(file)).mode & 0o777).toBe(0o600);
  // No temporary file stays beside the backup.
  expect(await readdir(folder)).toEqual(["empresa.respaldo"]);
  await withFreshDatabase(async (database) => {
    const open = () => openProjects(database, readSettings({ DEMO: "false" }));
    const system = { database, place: "DATABASE_URL", open };
    expect(await runBackupCommand(system, ["recuperar", file])).toBe(0);

    const restored = await startTestServer({ databaseUrl: database.url, environment: { DEMO: "false" } });
    const { store } = restored.host();
    // That an invoice was deleted stands in the journal alone.
    const rotas = (await relacionesRotas(store)).filter((rota) => !rota.endsWith("no sigue a la anterior."));
    expect(rotas).toEqual([]);
    // Orders from after the list was made don't disturb this, as only the noted ids are asked for.
    // A lost one would be missing on the left.
    expect([...(await store.getMany("pedidos", confirmados)).keys()].sort()).toEqual(confirmados.sort());
    expect(await store.get(...RESTAURACION)).toMatchObject({ momento: expect.any(Number) });
    // The key was issued before the backup and must still open the picture.
    const picture = await fetch(`${restored.base()}/files/${foto.path}?key=${foto.key}`);
    expect(Buffer.from(await picture.arrayBuffer())).toEqual(PNG);
    // Who was signed in still is.
    await restored.ask("query", { collection: "pedidos", limit: 1 }, token);
    await restored.stop();
  });
});

test("a file that was cut off or damaged changes nothing", async () => {
  const whole = await readFile(file);
  const damaged = Buffer.from(whole);
  // The length stays right, and everything before the damage is intact, so a recovery that wrote
  // as it read would leave something behind. The file must have at least 2,000 bytes, or `fill`
  // gets a negative start and throws.
  damaged.fill(7, whole.length - 2000, whole.length - 1000);
  const wrong = join(folder, "dañado");
  for (const bytes of [
    whole.subarray(0, whole.length / 2),
    whole.subarray(0, -9),
    damaged,
    Buffer.from("hola"),
  ]) {
    await writeFile(wrong, bytes);
    // A new database for each file, so that what one might leave is not blamed on the next.
    await withFreshDatabase(async (database) => {
      await expect(recoverBackup(database, wrong)).rejects.toBeInstanceOf(StartFailure);
      expect(await schemas(database)).toBe(0);
    });
  }
  // The last test expects the backup alone in this folder.
  await rm(wrong);
});

test("nothing is recovered over a company at work, nor over its products", async () => {
  const server = await startTestServer({ environment: { DEMO: "false" } });
  // A second way into the database that the server is using.
  const database = await openDatabase({ dataDir: "", databaseUrl: server.databaseUrl });
  const recover = () => recoverBackup(database, file);
  await expect(recover()).rejects.toThrow("Talvo One está en marcha.");
  await server.host().store.commit(async (tx) => tx.set("productos", "ARROZ", { sku: "ARROZ" }));
  // With the company closed the first obstacle is gone, and the product stored above becomes the
  // second.
  await server.host().close();
  await expect(recover()).rejects.toThrow("Aquí ya hay una empresa con productos o pedidos.");
  // Without products the recovery goes through, although the schema and its tables are already
  // there.
  await database.pool.query("DELETE FROM production.documents WHERE collection = 'productos'");
  await recover();
  await database.stop();
  await server.stop();
});

test("a backup that can't be written leaves the one before", async () => {
  await withFreshDatabase(async (database) => {
    const before = await readFile(file);
    // Saving must do without opening the projects; if it tried, this error would come up.
    const system = { database, place: "DATABASE_URL", open: () => Promise.reject(new Error("Not needed.")) };
    const save = (where: string) => runBackupCommand(system, ["guardar", where]);
    // Just enough for a search for products and orders, which finds none.
    await database.pool.query(
      "CREATE SCHEMA production; CREATE TABLE production.documents (collection text)",
    );
    const said = vi.spyOn(console, "error").mockImplementation(() => undefined);
    expect(await save(file)).toBe(1);
    expect(said.mock.calls.join()).toContain(`no tiene productos ni pedidos: "${file}" queda como estaba.`);
    said.mockRestore();
    // A company without all its tables can't be saved.
    await database.pool.query(
      "INSERT INTO production.documents VALUES ('productos'); CREATE TABLE production.migrations ()",
    );
    // Now there is a product, so saving gets past that check and fails on the tables. This failure
    // is thrown, not turned into an exit code.
    await expect(save(file)).rejects.toThrow();
    expect(await readFile(file)).toEqual(before);
    // With these columns the incomplete table no longer gets in the way, and the missing folder is
    // what the message names.
    await database.pool.query("ALTER TABLE production.migrations ADD name text, ADD ran_at text");
    // Beside a folder that isn't there, one that is a file.
    for (const lost of [join(folder, "no está", "a"), join(file, "a")]) {
      await expect(save(lost)).rejects.toThrow(`No se guardó "${lost}": esa carpeta no existe.`);
    }
    expect(await readdir(folder)).toEqual(["empresa.respaldo"]);
  });
});
