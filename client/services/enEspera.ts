import { contar } from "#domain/numero";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { GUARDADO_AQUI, othersWith, readScopedItem, readScopedJson } from "../data";
import { escritosAqui } from "./escritos";

/**
 * What goes on by itself, or waits for its person, on this device alone. Who leaves the session hears of it: without a
 * network he doesn't come back in.
 */
const cuentas = new Set<() => string>();

/** `contar` says how much there is and of what, such as "2 entregas sin finalizar"; nothing where there is none. */
export function contarEnEspera(cuenta: () => string): () => void {
  cuentas.add(cuenta);
  return () => void cuentas.delete(cuenta);
}

/** Texts don't go by themselves: they wait until their person opens them again, whatever screen he is on. */
const ESCRITOS = [
  () => contarEscritos(GUARDADO_AQUI.informes, "informe de visita", "informes de visita"),
  () => contarEscritos(GUARDADO_AQUI.comentarios, "comentario", "comentarios"),
];

function contarEscritos(clave: string, uno: string, varios: string): string {
  const cuantos = Object.keys(escritosAqui(clave).todos()).length;
  return cuantos === 0 ? "" : `${contar(cuantos, uno, varios)} sin enviar`;
}

export function loQueEspera(): string {
  return [...cuentas, ...ESCRITOS]
    .map((cuenta) => cuenta())
    .filter(Boolean)
    .join(" y ");
}

/** The name of a cashier whose sale waits on this device; empty for everybody else. */
export function cajeroEnEspera(usuario: string): string {
  const guardada = readScopedJson(GUARDADO_AQUI.ventaDeCaja, { scopeUser: usuario });
  return esRegistro(guardada) ? aTexto(guardada.cajero) : "";
}

/** Whether this person has worked so on this device: then something of it may have stayed. */
export function dejoAqui(usuario: string, ...que: readonly (keyof typeof GUARDADO_AQUI)[]): boolean {
  return que.some((clave) => readScopedItem(GUARDADO_AQUI[clave], { scopeUser: usuario }) !== null);
}

/**
 * How many orders, new clients, visits, reports of visits or of money and sales of the till of each of the others wait on
 * this device for the network: they go only while he is signed in here.
 */
export function loQueEsperaDeOtros(): ReadonlyMap<string, number> {
  const cuantos = new Map<string, number>();
  const contar = (clave: string, enEspera: (guardado: unknown) => number) => {
    for (const usuario of othersWith(clave)) {
      const suyos = enEspera(readScopedJson(clave, { scopeUser: usuario }));
      if (suyos > 0) cuantos.set(usuario, (cuantos.get(usuario) ?? 0) + suyos);
    }
  };
  contar(GUARDADO_AQUI.pedidos, (guardado) => {
    const borradores = esRegistro(guardado) && esRegistro(guardado.borradores) ? guardado.borradores : {};
    return Object.values(borradores).filter((uno) => esRegistro(uno) && esRegistro(uno.porEnviar)).length;
  });
  const lista = (guardadas: unknown) => (Array.isArray(guardadas) ? guardadas.length : 0);
  contar(GUARDADO_AQUI.noVentas, lista);
  contar(GUARDADO_AQUI.visitas, lista);
  contar(GUARDADO_AQUI.clientes, (guardados) =>
    Array.isArray(guardados) ? guardados.filter((uno) => esRegistro(uno) && uno.devuelto === "").length : 0,
  );
  contar(GUARDADO_AQUI.informes, (guardados) => (esRegistro(guardados) ? Object.keys(guardados).length : 0));
  const una = (guardada: unknown) => (esRegistro(guardada) ? 1 : 0);
  contar(GUARDADO_AQUI.dinero, una);
  contar(GUARDADO_AQUI.ventaDeCaja, una);
  return cuantos;
}
