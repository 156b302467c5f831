import { useMemo } from "react";
import { create } from "zustand";
import { esRegistro } from "#domain/registro";
import type { Dia, Hora } from "#domain/tiempo";
import type { NoVenta } from "#domain/visitas/funciones";
import { leerSesionGuardada } from "../../auth";
import {
  readScopedJson,
  type ScopedStorageOptions,
  scopedStorageKey,
  type Visita,
  writeScopedJson,
} from "../../data";
import { GUARDADO_AQUI } from "../../services/enEspera";
import { showConfirm } from "../../ui/notifier";

/** The visits without a sale that wait for the network. Each keeps the day on which its client was seen. */

export interface NoVentaPorEnviar extends NoVenta {
  clienteNombre: string;
  fecha: Dia;
  hora: Hora;
}

const CLAVE = GUARDADO_AQUI.noVentas;
let propias: ScopedStorageOptions = {};

export const useNoVentas = create<{ porEnviar: readonly NoVentaPorEnviar[] }>()(() => ({ porEnviar: [] }));

export function cargarNoVentas(): void {
  propias = { scopeUser: leerSesionGuardada()?.user ?? "" };
  useNoVentas.setState({ porEnviar: leer() });
}

/** Follows what this person does in other windows. */
export function seguirNoVentas(): () => void {
  const clave = scopedStorageKey(CLAVE, undefined, propias.scopeUser);
  const alCambiar = ({ key }: StorageEvent) => {
    if (key === clave) useNoVentas.setState({ porEnviar: leer() });
  };
  window.addEventListener("storage", alCambiar);
  return () => window.removeEventListener("storage", alCambiar);
}

/** Answers whether the device has kept it: what isn't kept can't wait. */
export function guardarNoVenta(noVenta: NoVentaPorEnviar): boolean {
  escribir([...leer().filter(esOtra(noVenta)), noVenta]);
  return leer().some(({ requestId }) => requestId === noVenta.requestId);
}

export function olvidarNoVenta(noVenta: Pick<NoVenta, "requestId">): void {
  escribir(leer().filter(esOtra(noVenta)));
}

/** It was noted for the wrong shop, and where there is no signal the office can't help: nobody could sell there today. */
export function ofrecerQuitar(noVenta: NoVentaPorEnviar): void {
  showConfirm(
    `${noVenta.clienteNombre || noVenta.clienteId}: anotaste que no compró. Si la quitas, le puedes vender. Si ya llegó a la oficina, pídele que la cancele.`,
    () => olvidarNoVenta(noVenta),
    [],
    "¿Quitar la no venta?",
  );
}

/** All visits, with those that only this phone knows. */
export function useVisitasConPropias(visitas: readonly Visita[], usuarioId: string): readonly Visita[] {
  const { porEnviar } = useNoVentas();
  return useMemo(
    () =>
      porEnviar.length === 0 ? visitas : [...visitas, ...porEnviar.map((una) => comoVisita(una, usuarioId))],
    [visitas, porEnviar, usuarioId],
  );
}

function comoVisita(
  { requestId: id, clienteId, clienteNombre, ...resto }: NoVentaPorEnviar,
  usuarioId: string,
): Visita {
  const { fecha, hora, motivo, comentario } = resto;
  return {
    id,
    clienteCodigo: clienteId,
    clienteNombre,
    tipo: "NO VENTA",
    estado: "Finalizada",
    motivoNoVenta: motivo,
    comentario,
    fecha,
    hora,
    usuarioId,
    completedById: usuarioId,
  };
}

function esOtra({ requestId }: Pick<NoVenta, "requestId">) {
  return (una: NoVentaPorEnviar) => una.requestId !== requestId;
}

function escribir(porEnviar: readonly NoVentaPorEnviar[]): void {
  writeScopedJson(CLAVE, porEnviar, propias);
  useNoVentas.setState({ porEnviar: leer() });
}

function leer(): readonly NoVentaPorEnviar[] {
  const guardadas = readScopedJson(CLAVE, propias);
  return Array.isArray(guardadas) ? guardadas.filter(esNoVentaGuardada) : [];
}

/** It was written here; only a cut record is none. */
function esNoVentaGuardada(valor: unknown): valor is NoVentaPorEnviar {
  return esRegistro(valor) && typeof valor.clienteId === "string" && typeof valor.requestId === "string";
}
