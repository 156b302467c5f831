import { useCallback, useMemo } from "react";
import { resumenDeInicio } from "#domain/kpi/definiciones/inicio";
import type { TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import type { EdicionDeLugar } from "./KpiDashboardCard";
import { useArrastre } from "./useArrastre";
import type { EdicionDeTablero } from "./useEdicionDeTablero";

/** What may be done with the card of each place; nothing while nobody arranges them. */
export function useEdicionDeLugares(
  { editando, guardando, mover, abrir, eliminar }: EdicionDeTablero,
  { cuantas, enCelular }: { cuantas: number; enCelular: boolean },
): (indice: number) => EdicionDeLugar | null {
  const arrastre = useArrastre(mover, guardando);
  const alMover = useCallback((indice: number, paso: number) => mover(indice, indice + paso), [mover]);
  const alEditar = useCallback(
    ({ definicion, tarjeta }: TarjetaDeTablero) => {
      const resumen = resumenDeInicio(definicion);
      abrir(resumen ? { tipo: "resumen", id: resumen } : { tipo: "tarjeta", id: tarjeta.id });
    },
    [abrir],
  );
  const alEliminar = useCallback(({ tarjeta }: TarjetaDeTablero) => eliminar(tarjeta.id), [eliminar]);
  const ultimo = cuantas - 1;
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
