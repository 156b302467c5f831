import { afterEach, expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { DIA_MS } from "#domain/tiempo";
import { relacionesRotas } from "./demo/relaciones/relaciones";
import { setServerClock } from "./serverClock";
import { CORRECCIONES_DE_CAJA, enCajaAlAzar, mirarCajas } from "./testing/cajasAlAzar";
import { cobroAlAzar, verCuentas } from "./testing/cobrosAlAzar";
import { Resultados } from "./testing/comoResulto";
import { conTodo } from "./testing/conTodo";
import { conTresCajas } from "./testing/conTresCajas";
import { abrirDosServidores, type DosServidores } from "./testing/dosServidores";
import { errorAlAzar } from "./testing/erroresAlAzar";
import { ERRORES_DE_OFICINA } from "./testing/erroresDeOficina";
import { type Mostrador, openMostrador } from "./testing/mostrador";
import { mirar, operacionAlAzar, pedir } from "./testing/operacionesAlAzar";
import { cambioDeReglasAlAzar } from "./testing/reglasAlAzar";
import type { TestServer } from "./testing/testServer";

const DIAS = 7;
const RONDAS = 25;
/** The last day goes on for so many at most, until everything that matters has succeeded once. */
const RONDAS_DEL_ULTIMO_DIA = 150;
/** So many people press their buttons at the same moment. */
const A_LA_VEZ = 9;

const IMPRESCINDIBLES = [
  "crearPedidoSeguro",
  "editarPedidoSeguro",
  "registrarEntregaSeguro",
  "editarManifiestoSeguro",
  "actualizarEntregadorManifiestoSeguro",
  "eliminarManifiestoSeguro",
  "finalizarManifiestoSeguro",
  "registrarAbonoCliente",
  "canjearRecompensaFidelizacion",
  "operarComprasInventario",
  ...["guardarCliente", "guardarOferta", "editarUnidades", "asignarVisita", "completarVisitaMercaderista"],
  "VENDER",
  "DEVOLVER",
  "CERRAR",
  "ponerNumero",
  ...CORRECCIONES_DE_CAJA,
  ...["darAOtro", "corregirKilometros", "corregirTarifas"],
  ...Object.keys(ERRORES_DE_OFICINA),
  ...["apagarPersona", "cambiarDeTrabajo", "corregirEfectivo", "cambiarOfertaDeCaja"],
  ...["cambiarNumeraciones", "planearRuta", "quitarCredito"],
];

type Azar = ReturnType<typeof azarCon>;

afterEach(() => setServerClock(0));

type Paso = [que: string, hacer: () => Promise<unknown>];

/** One of many by chance, rather of those that haven't succeeded yet. */
function preferir(alAzar: () => Paso, faltan: readonly string[]): Paso {
  const varios = Array.from({ length: faltan.length > 0 ? 20 : 0 }, alAzar);
  return varios.find(([que]) => faltan.includes(que)) ?? alAzar();
}

/** What everybody does next: in the office and on the road, with money that is owed, and at the tills. */
async function siguientes(empresa: Mostrador, azar: Azar, faltan: readonly string[]): Promise<Paso[]> {
  const [vista, cuentas, cajas] = await Promise.all([
    mirar(empresa),
    verCuentas(empresa),
    mirarCajas(empresa),
  ]);
  const pasos: Paso[] = [];
  while (pasos.length < A_LA_VEZ) {
    // The others go on meanwhile: what is missing may need what they do.
    const buscados = azar(2) === 0 ? faltan : [];
    if (azar(3) === 0) {
      const {
        nombre,
        quien,
        funcion = "operarPuntoVenta",
        solicitud,
      } = await enCajaAlAzar(empresa, cajas, azar);
      pasos.push([nombre, () => empresa.call(quien, funcion, solicitud)]);
      continue;
    }
    if (azar(8) === 0) {
      pasos.push(preferir(() => errorAlAzar(empresa, azar), buscados));
      continue;
    }
    if (azar(8) === 0) {
      pasos.push(preferir(() => cambioDeReglasAlAzar(empresa, azar), buscados));
      continue;
    }
    const enLaOficina = (): Paso => {
      const operacion = azar(3) === 0 ? cobroAlAzar(cuentas, azar) : operacionAlAzar(vista, azar);
      return [operacion.nombre, () => pedir(empresa, operacion)];
    };
    pasos.push(preferir(enLaOficina, buscados));
  }
  return pasos;
}

/** What the machines do meanwhile: mostly nothing, often figures, and in the middle of two days something breaks. */
async function trabajarEntretanto(servidores: DosServidores, azar: Azar, momento: string): Promise<void> {
  const [una, otra] = servidores.copias();
  const publicar = () => (azar(2) === 0 ? una : otra).host().summaries.publisher.publish();
  if (momento === "2.12") return servidores.relevar();
  if (momento === "4.12") {
    // What was being published is published later.
    await Promise.allSettled([publicar(), servidores.cortarSesiones()]);
    return;
  }
  if (azar(4) === 0) await publicar();
}

/** All that the published figures are made of. */
async function cifras({ database }: TestServer): Promise<unknown[]> {
  const { rows } = await database.pool.query(
    "SELECT * FROM production.kpi_contributions ORDER BY source, id",
  );
  return rows;
}

test("after a week in which everybody works at once, all books agree, and the figures are those of a full count", {
  timeout: 600_000,
}, async () => {
  const azar = azarCon(Number(process.env.SEED));
  const servidores = await abrirDosServidores(azar);
  try {
    const empresa = await conTresCajas(await conTodo(await openMostrador(servidores.empresa)));
    const resultados = new Resultados(empresa.store);
    const faltan = () => IMPRESCINDIBLES.filter((que) => !resultados.has(`${que}: hecho`));
    for (let dia = 0; dia < DIAS; dia++) {
      const hasta = () => (dia === DIAS - 1 && faltan().length > 0 ? RONDAS_DEL_ULTIMO_DIA : RONDAS);
      for (let ronda = 0; ronda < hasta(); ronda++) {
        // The clock is also set by the database's, once a minute.
        setServerClock(dia * DIA_MS);
        const pasos = await siguientes(empresa, azar, ronda < RONDAS ? [] : faltan());
        await resultados.hacerALaVez(pasos, trabajarEntretanto(servidores, azar, `${dia}.${ronda}`));
      }
    }
    if (process.env.PASO_A_PASO) console.info([...resultados].sort());

    for (const copia of servidores.copias()) expect(await relacionesRotas(copia.host().store)).toEqual([]);
    const [copia, otra] = servidores.copias();
    await otra.host().summaries.publisher.publish();
    const seguidas = await cifras(copia);
    await copia.host().summaries.publisher.startAnew();
    await copia.host().summaries.publisher.publish();
    expect(seguidas).toEqual(await cifras(copia));
    // Weeks in which nothing succeeds would prove nothing.
    for (const que of IMPRESCINDIBLES) {
      const comoFue = [...resultados.keys()].filter((clave) => clave.startsWith(`${que}: `));
      expect(comoFue).toContain(`${que}: hecho`);
    }
  } finally {
    await servidores.empresa.stop();
  }
});
