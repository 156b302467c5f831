/*
 * Reads the chosen till from the shared state and works out, from it and the user's permissions,
 * which means of payment can be used.
 */
import { useMemo } from "react";
import type { MedioDePago } from "#domain/punto-venta/medios";
import { mediosHabilitados } from "#domain/punto-venta/pago";
import { usePermissions } from "../../auth";
import { cajaElegida } from "../caja/estado";
import { useMostrador } from "../caja/mostrador";

/**
 * One array for all renders, so the result keeps its identity without a till.
 */
const NINGUNO: readonly MedioDePago[] = [];

/** The means of payment that this cashier takes at this register. */
export function useMediosDeCobro(): readonly MedioDePago[] {
  const caja = useMostrador(cajaElegida);
  const { has } = usePermissions();
  return useMemo(() => (caja ? mediosHabilitados(caja, has) : NINGUNO), [caja, has]);
}
