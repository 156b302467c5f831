import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import { recordsIn } from "#domain/documents";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { esquemaDeTarifas, esRutaViajera } from "#domain/entregas/tarifa";
import { aNumero } from "#domain/numero";
import { comoPedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import type { Distribuidora } from "./distribuidora";
import { ERRORES_DE_OFICINA } from "./erroresDeOficina";

type Azar = ReturnType<typeof azarCon>;

/** What somebody does, and under which name it counts. */
type Error = [que: string, hacer: () => Promise<unknown>];

/** What people type wrongly, and how they put it right: at once, or after others have gone on. */
export function errorAlAzar(empresa: Distribuidora, azar: Azar): Error {
  const errores: readonly [Error, ...Error[]] = [
    ["ponerNumero", () => ponerNumero(empresa, azar)],
    ["darAOtro", () => darAOtro(empresa, azar)],
    ["corregirKilometros", () => corregirKilometros(empresa, azar)],
    ["corregirTarifas", () => corregirTarifas(empresa, azar)],
    ...Object.entries(ERRORES_DE_OFICINA).map(([que, hacer]): Error => [que, () => hacer(empresa, azar)]),
  ];
  return errores[azar(errores.length)] ?? errores[0];
}

/** A route was given to the wrong person, who has touched "Iniciar", or does so now, and has been nowhere. */
async function darAOtro(empresa: Distribuidora, azar: Azar): Promise<void> {
  const { admin, entregador, relevo, writeAs } = empresa;
  const abiertas = await rutasCon(empresa, ({ estado }) => estado !== "FINALIZADO");
  const pedidos = await empresa.store.query({ collection: "pedidos" });
  const visitadas = new Set(
    pedidos
      .filter(({ id, data }) => pedidoGestionado(comoPedido(id, data)))
      .map(({ data }) => data.manifiestoId),
  );
  const sinVisitas = abiertas.filter(({ id }) => !visitadas.has(id));
  const ruta = sinVisitas[azar(sinVisitas.length)];
  if (ruta?.estado === "ASIGNADO") {
    const quien = ruta.entregadorId === "rosa" ? relevo : entregador;
    const inicio = { type: "update", collection: "manifiestos_entrega", id: ruta.id } as const;
    await writeAs(quien, { ...inicio, data: { estado: "EN_CURSO" } });
  }
  await empresa.call(admin, "actualizarEntregadorManifiestoSeguro", {
    requestId: randomUUID(),
    manifiestoId: ruta?.id ?? "X",
    entregadorId: ruta?.entregadorId === "rosa" ? "ener" : "rosa",
    kmRecorridos: 0,
    kmPendientes: 40,
  });
}

/** Somebody has typed 400 kilometres for 40, and sees it in the pay: on the way or after the close. */
async function corregirKilometros(empresa: Distribuidora, azar: Azar): Promise<void> {
  const viajeras = await rutasCon(empresa, esRutaViajera);
  const ruta = viajeras[azar(viajeras.length)];
  await empresa.call(empresa.admin, "editarManifiestoSeguro", {
    requestId: randomUUID(),
    manifiestoId: ruta?.id ?? "X",
    kmRuta: ruta?.kmRuta === 400 ? azar(2) * 40 : 400,
  });
}

/** Routes were given out by wrong rates: some have closed by now, or are the rest of others. */
async function corregirTarifas(empresa: Distribuidora, azar: Azar): Promise<void> {
  const rutas = await rutasCon(empresa, () => true);
  const ruta = rutas[azar(rutas.length)] ?? { id: "X" };
  const tarifas = { pagoBase: 10_000 * azar(3), porcentajeRecaudo: azar(3), valorPunto: 500 * azar(4) };
  await empresa.write("configuracion", esquemaDeTarifas(ruta), {
    ...tarifas,
    valorKm: 300 * azar(4),
    bonoDispersion: 5_000 * azar(2),
  });
  await empresa.call(empresa.admin, "editarManifiestoSeguro", {
    requestId: randomUUID(),
    manifiestoId: ruta.id,
    tarifasDeHoy: true,
  });
}

async function rutasCon(
  { store }: Distribuidora,
  sirve: (ruta: ManifiestoEntrega) => boolean,
): Promise<(ManifiestoEntrega & { id: string })[]> {
  const guardadas = await store.query({ collection: "manifiestos_entrega" });
  return guardadas.map(({ id, data }) => comoRegistro(id, data)).filter(sirve);
}

/** The next invoice gets a zero too many, or loses it again. */
async function ponerNumero({ store, writeAs, admin }: Distribuidora, azar: Azar): Promise<void> {
  const id = "maestroNumeraciones";
  const guardadas = recordsIn((await store.get("configuracion", id))?.numeraciones);
  const numeraciones = guardadas.map((una) => {
    const siguiente = aNumero(una.siguienteNum);
    // Whoever takes the zero away again finds the number that was given out, or one above it.
    const otro = azar(3) === 0 && siguiente < 1e6 ? siguiente * 10 : Math.ceil(siguiente / 10);
    return { ...una, siguienteNum: otro };
  });
  await writeAs(admin, { type: "merge", collection: "configuracion", id, data: { numeraciones } });
}
