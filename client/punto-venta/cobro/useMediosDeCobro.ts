import { useMemo } from "react";
import { mediosHabilitados } from "#domain/punto-venta/pago";
import type { MedioPagoPos } from "#domain/punto-venta/turno";
import { usePermissions } from "../../auth";
import { cajaElegida } from "../caja/estado";
import { useMostrador } from "../caja/mostrador";

const NINGUNO: readonly MedioPagoPos[] = [];

/** The means of payment that this cashier takes at this register. */
export function useMediosDeCobro(): readonly MedioPagoPos[] {
  const caja = useMostrador(cajaElegida);
  const { has } = usePermissions();
  return useMemo(() => (caja ? mediosHabilitados(caja, has) : NINGUNO), [caja, has]);
}
