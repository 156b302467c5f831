/*
 * Offers a button and a dialog that turn the orders between two days into a CSV download. The
 * device's orders are read only when the user confirms, then joined with the office's lists of
 * clients, users, payment methods and numberings. The button stays disabled until both the orders
 * and the clients have arrived.
 */
import { Download } from "lucide-react";
import { useState } from "react";
import { ventasEnCsv } from "#domain/pedidos/archivoVentas";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { useTodayKey } from "../../data";
import { exportLocalOrdersByDate, porQueNoLlegan, usePedidosDelDispositivo } from "../../data/pedidos";
import { descargarTabla } from "../../ui/descargar";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { todaviaNoLlegan } from "../../ui/lists/PorLlegar";
import { showWarning } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";

/** The invoices of some days as a file, for whoever keeps the books. */
export function DescargarVentas() {
  const { clientes, adminUsers, formasDePago, numeraciones, porLlegar } = useOficina(
    "clientes",
    "adminUsers",
    "formasDePago",
    "numeraciones",
    "porLlegar",
  );
  const delDispositivo = usePedidosDelDispositivo();
  const { pedidos } = delDispositivo;
  const hoy = useTodayKey();
  // Null means the dialog is closed. It opens on the current month so far: on 2030-05-17 the first
  // eight characters plus "01" give 2030-05-01. Days in this form sort as text, which is why plain
  // comparisons can check the range.
  const [dias, setDias] = useState<{ desde: string; hasta: string } | null>(null);
  // Half a month would look like a whole one.
  const faltan = pedidos === null || porLlegar.clientes;

  async function descargar({ desde, hasta }: { desde: string; hasta: string }): Promise<boolean> {
    // Ends in one of three ways: null when the orders aren't there or couldn't be read, an empty
    // list when those days have none, or the orders found.
    const hallados =
      pedidos &&
      (await exportLocalOrdersByDate(pedidos.access.scope, undefined, {
        dateFrom: desde,
        dateTo: hasta,
      }).catch((fallo: unknown) => {
        // The user gets only the general warning below; the cause goes to the console.
        console.error("[ventas] the device's orders could not be read", fallo);
        return null;
      }));
    if (!hallados) showWarning("Los pedidos cambiaron mientras se leían. Descárgalos de nuevo.");
    else if (hallados.length === 0) showWarning("No hay pedidos en esos días.");
    else {
      const listas = { clientes, usuarios: adminUsers, formasDePago, numeraciones };
      // toReversed makes a copy, so the rows come out in the opposite order to the reading and the
      // list that was read stays as it is.
      const tabla = ventasEnCsv(hallados.toReversed(), listas);
      descargarTabla(`ventas_${desde}_${hasta}`, tabla);
      return true;
    }
    // Both warnings end here, and the chosen days stay in state for another try.
    return false;
  }
  return (
    <>
      <BotonAccion
        icono={<Download size={15} />}
        disabled={faltan}
        title={
          faltan
            ? (porQueNoLlegan(delDispositivo) ?? todaviaNoLlegan("todos los pedidos"))
            : "Las facturas de unos días"
        }
        onClick={() => setDias({ desde: `${hoy.slice(0, 8)}01`, hasta: hoy })}
      >
        Descargar
      </BotonAccion>
      {dias && (
        <DialogoFormulario
          titulo="Descargar ventas"
          subtitulo="Una factura por fila, con su cliente, su total y su forma de pago."
          texto="Descargar"
          listo={!faltan && dias.desde !== "" && dias.hasta !== "" && dias.desde <= dias.hasta}
          guardar={() => descargar(dias)}
          alCerrar={() => setDias(null)}
        >
          <CampoFecha
            etiqueta="Desde"
            value={dias.desde}
            onValueChange={(desde) => setDias({ ...dias, desde })}
          />
          <CampoFecha
            etiqueta="Hasta"
            value={dias.hasta}
            error={dias.desde > dias.hasta ? "Termina antes de empezar." : undefined}
            onValueChange={(hasta) => setDias({ ...dias, hasta })}
          />
        </DialogoFormulario>
      )}
    </>
  );
}
