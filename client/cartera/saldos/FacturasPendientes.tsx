/*
 * Lists a client's unpaid invoices with their balance, due date and the money already reported for
 * them. The caller supplies the rows and decides what reporting does; this table only works out
 * which rows offer it. That rests on porReportar, the balance less what already awaits
 * confirmation.
 */
import { diasDeAtraso } from "#domain/cartera/antiguedad";
import type { SaldoComercial } from "#domain/cartera/consultas";
import { enCentavos, formatCop } from "#domain/dinero";
import { diaEscrito } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./saldos.module.css";

export type FacturaPendiente = SaldoComercial["facturas"][number] & { id: string };

/** What may still be reported of an invoice. */
export function porReportar({ saldoPendiente, reportadoPendiente }: FacturaPendiente): number {
  // Subtracts in whole cents to avoid decimal residue: 100.10 owed with 30.05 reported is 10010 −
  // 3005 = 7005, so 70.05. If more was reported than is owed, the result is 0, not a negative
  // amount.
  return Math.max(0, enCentavos(saldoPendiente) - enCentavos(reportadoPendiente)) / 100;
}

/** The earlier invoices that a client hasn't paid. */
export function FacturasPendientes({
  facturas,
  bloqueadas,
  alReportar,
}: {
  facturas: readonly FacturaPendiente[];
  bloqueadas: boolean;
  /** Absent where nothing can be reported. */
  alReportar?: (factura: FacturaPendiente) => void;
}) {
  const hoy = useTodayKey();
  const puedeReportar = usePermissions().has("pedidos:crear");
  const columnas: Columna<FacturaPendiente>[] = [
    {
      titulo: "Factura anterior",
      principal: true,
      celda: ({ facturaNum, pedidoId }) => facturaNum || pedidoId,
    },
    { titulo: "Pendiente", importe: true, celda: ({ saldoPendiente }) => formatCop(saldoPendiente) },
    {
      titulo: "Vencimiento",
      celda: ({ vencimiento }) => {
        // Zero or fewer days leaves the date alone; 1 reads "Vencida hace 1 día" and 2 "Vencida
        // hace 2 días".
        const dias = diasDeAtraso(vencimiento, hoy);
        return (
          <>
            {diaEscrito(vencimiento)}
            {dias > 0 && (
              <span className={styles.vencido}>
                Vencida hace {dias} {dias === 1 ? "día" : "días"}
              </span>
            )}
          </>
        );
      },
    },
    {
      titulo: "Por confirmar",
      derecha: true,
      celda: ({ reportadoPendiente }) => formatCop(reportadoPendiente),
    },
    {
      titulo: "Acción",
      acciones: true,
      // The button needs all three: a handler from the caller, the permission to create orders,
      // and something left to report. An invoice whose whole balance already awaits confirmation
      // has none.
      celda: (factura) =>
        alReportar &&
        puedeReportar &&
        porReportar(factura) > 0 && (
          <BotonAccion disabled={bloqueadas} onClick={() => alReportar(factura)}>
            Reportar dinero recibido
          </BotonAccion>
        ),
    },
  ];
  return <Tabla etiqueta="Facturas pendientes" columnas={columnas} filas={facturas} />;
}
