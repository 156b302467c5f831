import { useCallback, useMemo, useRef } from "react";
import { resumenDeInicio } from "#domain/kpi/definiciones/inicio";
import type { TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import type { EdicionDeLugar } from "./KpiDashboardCard";
import { useArrastre } from "./useArrastre";
import type { EdicionDeTablero } from "./useEdicionDeTablero";

/** What may be done with the card of each place; nothing while nobody arranges them. */
export function useEdicionDeLugares(
  { editando, guardando, mover, abrir, eliminar }: EdicionDeTablero,
  { visibles, enCelular }: { visibles: readonly string[]; enCelular: boolean },
): (indice: number) => EdicionDeLugar | null {
  // Cards are drawn again only when what they get has changed: their order isn't part of it.
  const ahora = useRef(visibles);
  ahora.current = visibles;
  const llevar = useCallback((desde: number, hasta: number) => mover(ahora.current, desde, hasta), [mover]);
  const arrastre = useArrastre(llevar, guardando);
  const alMover = useCallback((indice: number, paso: number) => llevar(indice, indice + paso), [llevar]);
  const alEditar = useCallback(
    ({ definicion, tarjeta }: TarjetaDeTablero) => {
      const resumen = resumenDeInicio(definicion);
      abrir(resumen ? { tipo: "resumen", id: resumen } : { tipo: "tarjeta", id: tarjeta.id });
    },
    [abrir],
  );
  const alEliminar = useCallback(({ tarjeta }: TarjetaDeTablero) => eliminar(tarjeta.id), [eliminar]);
  const ultimo = visibles.length - 1;
  return useMemo(() => {
    if (!editando) return () => null;
    const comun = { enCelular, arrastrable: !guardando, alMover, alEditar, alEliminar, arrastre };
    // Three records for all places: a card is drawn again only when its own changes.
    const primera = { ...comun, puedeSubir: false, puedeBajar: !guardando && ultimo > 0 };
    const deEnMedio = { ...comun, puedeSubir: !guardando, puedeBajar: !guardando };
    const ultima = { ...comun, puedeSubir: !guardando && ultimo > 0, puedeBajar: false };
    return (indice: number) => (indice === 0 ? primera : indice === ultimo ? ultima : deEnMedio);
  }, [editando, enCelular, guardando, alMover, alEditar, alEliminar, arrastre, ultimo]);
}
