/*
 * Plays random histories on three tills, with several requests at the same moment, and then looks
 * for broken relations between the stored records. It also requires a minimum of successes for the
 * essential operations.
 */
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import {
  CORRECCIONES_DE_CAJA,
  EN_LA_OFICINA,
  enCajaAlAzar,
  mirarCajas,
  type Operacion,
} from "../../testing/cajasAlAzar";
import { Resultados } from "../../testing/comoResulto";
import { conTresCajas } from "../../testing/conTresCajas";
import { estropear } from "../../testing/disparates";
import { openMostrador } from "../../testing/mostrador";

const OPERACIONES = 500;
/** So many at most, until everything that matters has succeeded. */
const COMO_MUCHO = 3_000;
/** So many people press their buttons at the same moment. */
const A_LA_VEZ = 4;

/** How often each has to succeed: histories in which nothing does would prove nothing. */
const IMPRESCINDIBLES = new Map([
  ...["ABRIR", "VENDER", "DEVOLVER", "MOVIMIENTO", "CERRAR", EN_LA_OFICINA].map((que) => [que, 5] as const),
  ...CORRECCIONES_DE_CAJA.map((que) => [que, 1] as const),
]);

test("whatever cashiers do at once, tills, goods, money, offers and goals agree", async () => {
  const azar = azarCon(Number(process.env.SEED));
  const tienda = await conTresCajas(await openMostrador());
  try {
    const resultados = new Resultados(tienda.store);
    const faltan = () =>
      [...IMPRESCINDIBLES].filter(([que, veces]) => (resultados.get(`${que}: hecho`) ?? 0) < veces);
    let anterior: Operacion | undefined;
    // This counts operations, not rounds: 500 in steps of 4 are 125 rounds. More follow, up to
    // 3,000, only while some operation hasn't succeeded often enough.
    for (let n = 0; n < OPERACIONES || (n < COMO_MUCHO && faltan().length > 0); n += A_LA_VEZ) {
      const vista = await mirarCajas(tienda);
      const operaciones: Operacion[] = [];
      while (operaciones.length < A_LA_VEZ) {
        const { solicitud, ...una } = await enCajaAlAzar(tienda, vista, azar);
        // A spoilt request keeps its action, so that the damage lies in the rest of what is sent.
        const rota = azar(15) === 0 ? { ...estropear(solicitud, azar), accion: solicitud.accion } : solicitud;
        operaciones.push({ ...una, solicitud: rota });
      }
      // A till that has lost its answer asks again.
      if (anterior && azar(4) === 0) operaciones[0] = anterior;
      // The second place is kept because the first may itself be a repeat. As it is replaced in
      // each round, a request is asked again in the next round or not at all.
      anterior = operaciones[1];
      await resultados.hacerALaVez(
        operaciones.map(({ nombre, quien, funcion = "operarPuntoVenta", solicitud }) => [
          nombre,
          () => tienda.call(quien, funcion, solicitud),
          solicitud,
        ]),
      );
    }
    if (process.env.PASO_A_PASO) console.info([...resultados].sort());
    expect(await relacionesRotas(tienda.store)).toEqual([]);
    expect(faltan()).toEqual([]);
  } finally {
    // The shop is stopped even if an expectation fails.
    await tienda.stop();
  }
});
