import { randomInt } from "node:crypto";
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { RuleFailure } from "#domain/ruleFailure";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { Refusal } from "../../refusal";
import { enCajaAlAzar, mirarCajas, type Operacion } from "../../testing/cajasAlAzar";
import { estropear } from "../../testing/disparates";
import { type Mostrador, openMostrador } from "../../testing/mostrador";

const OPERACIONES = 500;
/** So many people press their buttons at the same moment. */
const A_LA_VEZ = 4;

/** Three tills that work differently, and offers of several kinds. */
async function abrirTiendas(): Promise<Mostrador> {
  const tienda = await openMostrador();
  const estricta = {
    ...{ conteoApertura: true, conteoCierre: true, arqueoCiego: true, cuadreMedios: true, relevo: true },
    ...{
      diferenciaMaxima: 1_000,
      aprobarDiferencias: true,
      denominaciones: [0.01, 1_000],
      topeEfectivo: 50_000,
    },
    ...{ entregaCierre: true, cuentaEntrega: "1105", contabilizarDiferencias: true },
    ...{ cuentaFaltante: CUENTAS_DEL_MOSTRADOR.faltantes, cuentaSobrante: CUENTAS_DEL_MOSTRADOR.sobrantes },
  };
  const metas = {
    DIARIO: { activo: true, metrica: "IMPORTE" as const, meta: 100_000 },
    SEMANAL: { activo: true, metrica: "UNIDADES" as const, meta: 100 },
  };
  await tienda.configurar({ nombre: "Simple", configuracion: { metas } });
  await tienda.configurar({
    ...{ nombre: "Estricta", cuentaEfectivo: "110511" },
    configuracion: { metas, controlCaja: estricta },
  });
  await tienda.configurar({
    ...{ nombre: "Con relevo", cuentaEfectivo: "110512" },
    configuracion: { controlCaja: { relevo: true, contabilizarDiferencias: true, ...CUENTAS_DE_AJUSTE } },
  });
  const reto = { activo: true, metrica: "IMPORTE" as const, meta: 50_000 };
  for (const campos of [
    {
      clase: "DESCUENTO" as const,
      skus: ["ARROZ"],
      porcentaje: 12.5,
      retos: { cajero: reto, cliente: reto },
    },
    { clase: "BONIFICACION" as const, sku: "JABON", skuRegalo: "JABON", cadaUnidades: 3, maxDia: 25 },
    { clase: "COMBO" as const, precioCombo: 11_333.33, componentes: COMBO },
  ]) {
    await tienda.operar(tienda.supervisora, {
      ...{ accion: "GUARDAR_OFERTA_POS", revision: 0 },
      ...{ ...ofertaPosNueva(Date.now()), nombre: campos.clase, ...campos },
    });
  }
  return tienda;
}

const CUENTAS_DE_AJUSTE = {
  cuentaFaltante: CUENTAS_DEL_MOSTRADOR.faltantes,
  cuentaSobrante: CUENTAS_DEL_MOSTRADOR.sobrantes,
};
const COMBO = [
  { sku: "ACEITE", cantidad: 1 },
  { sku: "ARROZ", cantidad: 0.5 },
];

/** How it went. Refusals are part of life; any other failure is a fault. */
async function resultadoDe(tienda: Mostrador, { quien, solicitud }: Operacion): Promise<string> {
  try {
    await tienda.call(quien, "operarPuntoVenta", solicitud);
    return "hecho";
  } catch (fallo) {
    if (fallo instanceof Refusal || fallo instanceof RuleFailure) return fallo.message;
    throw fallo;
  }
}

test("whatever cashiers do at once, tills, goods, money, offers and goals agree", {
  timeout: 120_000,
}, async () => {
  const seed = Number(process.env.SEED ?? randomInt(1_000_000));
  console.info(`The history has seed ${seed}: SEED=${seed} repeats it.`);
  const azar = azarCon(seed);
  const tienda = await abrirTiendas();
  try {
    const cuentas = new Map<string, number>();
    let anterior: Operacion | undefined;
    for (let n = 0; n < OPERACIONES; n += A_LA_VEZ) {
      const vista = await mirarCajas(tienda);
      const operaciones: Operacion[] = [];
      while (operaciones.length < A_LA_VEZ) {
        const { quien, solicitud } = await enCajaAlAzar(tienda, vista, azar);
        const rota = azar(15) === 0 ? { ...estropear(solicitud, azar), accion: solicitud.accion } : solicitud;
        operaciones.push({ quien, solicitud: rota });
      }
      // A till that has lost its answer asks again.
      if (anterior && azar(4) === 0) operaciones[0] = anterior;
      anterior = operaciones[1];
      const resultados = await Promise.all(operaciones.map((una) => resultadoDe(tienda, una)));
      for (const [i, resultado] of resultados.entries()) {
        const clave = `${operaciones[i]?.solicitud.accion}: ${resultado}`;
        cuentas.set(clave, (cuentas.get(clave) ?? 0) + 1);
      }
      if (process.env.PASO_A_PASO) {
        expect(await relacionesRotas(tienda.store), JSON.stringify(operaciones, null, 1)).toEqual([]);
      }
    }
    if (process.env.PASO_A_PASO) console.info([...cuentas].sort());
    expect(await relacionesRotas(tienda.store)).toEqual([]);
    // Histories in which nothing succeeds would prove nothing.
    for (const accion of ["ABRIR", "VENDER", "DEVOLVER", "MOVIMIENTO", "CERRAR"]) {
      expect(cuentas.get(`${accion}: hecho`), accion).toBeGreaterThan(4);
    }
  } finally {
    await tienda.stop();
  }
});
