/*
 * Renders three short parts of a register's settings: payment methods, sales goals and receipt
 * printing. Each reads its own branch of `caja.configuracion` and reports an edit through
 * `cambiarSeccion` with the section's name and just the key that changed. The switches for payment
 * methods and the blocks for goals are built from domain lists, so a new entry there brings a new
 * field here.
 */
import type { Ref } from "react";
import { MEDIOS_DE_PAGO } from "#domain/punto-venta/medios";
import { type MetaPos, NOMBRES_META, PERIODOS_META } from "#domain/punto-venta/metas";
import { CampoImporte } from "../../../ui/fields/CampoImporte";
import { Seccion } from "../../../ui/forms/Formulario";
import { CampoActivado } from "../../../ui/forms/opciones";
import { CamposDeMeta } from "../CamposDeMeta";
import type { ParteDeCaja } from "./CajaConfigForm";

type Props = ParteDeCaja & { ref: Ref<HTMLElement> };

export function SeccionPagos({ ref, caja, cambiarSeccion }: Props) {
  const { pagos } = caja.configuracion;
  // Combining methods is one more switch after the domain's list, stored under `pagos.mixto`. `as
  // const` keeps `medio` a literal type; widened to string, it couldn't index `pagos` by a known
  // key.
  const medios = [...MEDIOS_DE_PAGO, { medio: "mixto", opcion: "Combinar medios de pago" } as const];
  return (
    <Seccion ref={ref} titulo="Medios de pago">
      {medios.map(({ medio, opcion }) => (
        <CampoActivado
          key={medio}
          etiqueta={opcion}
          value={pagos[medio]}
          onValueChange={(activado) => cambiarSeccion("pagos", { [medio]: activado })}
        />
      ))}
    </Seccion>
  );
}

const METRICAS = { IMPORTE: "Importe neto", VENTAS: "Ventas confirmadas", UNIDADES: "Unidades pagadas" };

/**
 * A change carries the complete goal of one period under a computed key, so the partial change
 * names no other period.
 */
export function SeccionMetas({ ref, caja, cambiarSeccion }: Props) {
  const { metas } = caja.configuracion;
  return (
    <Seccion
      ref={ref}
      titulo="Metas del punto de venta"
      nota="Se acumulan ventas desde su activación. Las devoluciones corrigen el avance del período original."
    >
      {PERIODOS_META.map((periodo) => (
        <CamposDeMeta
          key={periodo}
          etiqueta={NOMBRES_META[periodo]}
          nombre={periodo.toLowerCase()}
          metricas={METRICAS}
          etiquetaMeta="Objetivo"
          value={metas[periodo]}
          onValueChange={(meta: MetaPos) => cambiarSeccion("metas", { [periodo]: meta })}
        />
      ))}
    </Seccion>
  );
}

export function SeccionImpresion({ ref, caja, cambiarSeccion }: Props) {
  // Copies run from 1 to 10 in whole steps. Emptying the field stores NaN, which `revisarCaja`
  // reports as a missing figure instead of taking it for a number.
  const { automatica, copias } = caja.configuracion.impresion;
  return (
    <Seccion ref={ref} titulo="Comprobantes">
      <CampoActivado
        etiqueta="Imprimir al confirmar el cobro"
        value={automatica}
        onValueChange={(activada) => cambiarSeccion("impresion", { automatica: activada })}
      />
      <CampoImporte
        etiqueta="Copias por impresión"
        step={1}
        min={1}
        max={10}
        vacio={Number.NaN}
        value={copias}
        onValueChange={(cuantas) => cambiarSeccion("impresion", { copias: cuantas })}
      />
    </Seccion>
  );
}
