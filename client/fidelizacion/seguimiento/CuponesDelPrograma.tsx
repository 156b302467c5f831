/*
 * Lists a programme's coupons in a table and lets a coupon be cancelled from its row. The rows
 * come from the sections' common paginated reading and are drawn inside PaginaDeControl, while
 * cancelling goes through the panel's `escribir`. The table isn't edited here after a
 * cancellation: the panel raises its change counter, and the section reads its rows again.
 */
import { enCifras } from "#domain/numero";
import { diaEscrito } from "#domain/tiempo";
import { cancelarCanjeFidelizacion } from "../../services/fidelizacion";
import { Estado } from "../../ui/lists/Estado";
import { Tabla } from "../../ui/lists/Tabla";
import { BotonAccion } from "../../ui/toolbar";
import styles from "../fidelizacion.module.css";
import { nombreDeCliente } from "../nombreDeCliente";
import { type Control, useSeccionDeControl } from "./control";
import { PaginaDeControl } from "./PaginaDeControl";

export function CuponesDelPrograma({ control }: { control: Control }) {
  const lectura = useSeccionDeControl(control, "CUPONES");
  const { clientes, canRedeem, ocupado, escribir } = control;
  // Failures aren't caught here: `escribir` has a handler that turns them into the panel's
  // message.
  const anular = (codigo: string) =>
    escribir(async () => {
      await cancelarCanjeFidelizacion(codigo);
    });
  return (
    <PaginaDeControl lectura={lectura} ocupado={ocupado}>
      {(filas) => (
        <Tabla
          etiqueta="Cupones del programa"
          columnas={[
            {
              titulo: "Cupón / Cliente",
              principal: true,
              celda: ({ codigo, clienteId }) => (
                <div>
                  {codigo}
                  <span className={styles.menor}>{nombreDeCliente(clientes, clienteId)}</span>
                </div>
              ),
            },
            { titulo: "Recompensa", celda: ({ nombre }) => nombre },
            {
              titulo: "Estado",
              celda: ({ estado }) => <Estado estado={estado} />,
            },
            { titulo: "Vence", celda: ({ vence }) => diaEscrito(vence) },
            { titulo: "Factura", celda: ({ factura }) => factura || "—" },
            { titulo: "Aplicado", derecha: true, celda: ({ descuento }) => `$${enCifras(descuento)}` },
            {
              titulo: "Acciones",
              acciones: true,
              // Only a coupon that is available or expired can be cancelled, and only by somebody
              // who may redeem; otherwise the cell stays empty. During a write the button remains
              // in place but disabled, so a second cancellation can't be started from another row.
              celda: ({ codigo, estado }) =>
                canRedeem &&
                (estado === "DISPONIBLE" || estado === "VENCIDO") && (
                  <BotonAccion peligro disabled={ocupado} onClick={() => void anular(codigo)}>
                    Anular canje
                  </BotonAccion>
                ),
            },
          ]}
          filas={filas}
        />
      )}
    </PaginaDeControl>
  );
}
