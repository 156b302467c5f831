import { cancelarCanjeFidelizacion } from "../../services/fidelizacion";
import { BotonAccion } from "../../ui/toolbar";
import styles from "../fidelizacion.module.css";
import { enNumeros } from "../formatos";
import { nombreDeCliente } from "../nombreDeCliente";
import { Tabla } from "../Tabla";
import { type Control, useSeccionDeControl } from "./control";
import { PaginaDeControl } from "./PaginaDeControl";

const COLUMNAS = ["Cupón / Cliente", "Recompensa", "Estado", "Vence", "Factura", "Aplicado", ""].map(
  (titulo) => ({ titulo }),
);

export function CuponesDelPrograma({ control }: { control: Control }) {
  const lectura = useSeccionDeControl(control, "CUPONES");
  const { clientes, canRedeem, ocupado, escribir } = control;
  const anular = (codigo: string) =>
    escribir(async () => {
      await cancelarCanjeFidelizacion(codigo);
    });
  return (
    <PaginaDeControl lectura={lectura} ocupado={ocupado}>
      {(filas) => (
        <Tabla
          columnas={COLUMNAS}
          filas={filas.map(({ id, codigo, clienteId, nombre, estado, vence, factura, descuento }) => ({
            id,
            celdas: [
              <div key="cupon">
                <strong className={styles.fuerte}>{codigo}</strong>
                <span className={styles.menor}>{nombreDeCliente(clientes, clienteId)}</span>
              </div>,
              nombre,
              <span key="estado" className={styles.estado} data-estado={estado}>
                {estado}
              </span>,
              vence,
              factura || "—",
              `$${enNumeros(descuento)}`,
              canRedeem && (estado === "DISPONIBLE" || estado === "VENCIDO") && (
                <BotonAccion key="anular" peligro disabled={ocupado} onClick={() => void anular(codigo)}>
                  Anular canje
                </BotonAccion>
              ),
            ],
          }))}
        />
      )}
    </PaginaDeControl>
  );
}
