import { sePuedeCanjear } from "#domain/fidelizacion/consultas";
import type { ProgramaFidelizacion, RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import { BotonAccion } from "../../ui/toolbar";
import { operacionesDeCanje } from "../canjes/operacionesDeCanje";
import { PanelCanje } from "../canjes/PanelCanje";
import styles from "../fidelizacion.module.css";
import { enNumeros } from "../formatos";
import { Tabla } from "../Tabla";
import type { VistaFidelizacion } from "./vista";

const COLUMNAS = [
  { titulo: "Programa" },
  { titulo: "Recompensa" },
  { titulo: "Puntos necesarios" },
  { titulo: "Puntos disponibles" },
  { titulo: "" },
];

/** What the client can have for his points. */
export function SeccionRecompensas({ vista }: { vista: VistaFidelizacion }) {
  const { programas, cuentaDe, fijo, ocupada, pendiente, puedeCanjear, cambiar } = vista;
  const { confirmarCanje } = operacionesDeCanje(vista);
  const paraFactura = fijo && vista.props.onSeleccionarCupon !== undefined;

  const filas = programas.flatMap((programa) =>
    programa.recompensas.map((recompensa) => {
      const cuenta = cuentaDe(programa.id);
      const seleccion = { programa, recompensa };
      return {
        id: `${programa.id}:${recompensa.id}`,
        celdas: [
          programa.nombre,
          <div key="recompensa">
            <span className={styles.fuerte}>{recompensa.nombre}</span>
            <Niveles programa={programa} recompensa={recompensa} />
          </div>,
          enNumeros(recompensa.puntos),
          cuenta ? enNumeros(cuenta.puntosDisponibles) : "—",
          puedeCanjear && (
            <BotonAccion
              key="canjear"
              disabled={ocupada || pendiente !== null || !sePuedeCanjear(programa, cuenta, recompensa)}
              onClick={() => (paraFactura ? void confirmarCanje(seleccion) : cambiar({ seleccion }))}
            >
              {paraFactura ? "Aplicar a esta factura" : "Preparar canje"}
            </BotonAccion>
          ),
        ],
      };
    }),
  );
  return (
    <>
      <Tabla columnas={COLUMNAS} filas={filas} />
      <PanelCanje vista={vista} />
    </>
  );
}

function Niveles({
  programa,
  recompensa,
}: {
  programa: ProgramaFidelizacion;
  recompensa: RecompensaFidelizacion;
}) {
  const { niveles = [] } = recompensa;
  if (niveles.length === 0) return null;
  const nombres = niveles.map((id) => programa.niveles.find((nivel) => nivel.id === id)?.nombre ?? id);
  return <span className={styles.menor}>Niveles: {nombres.join(", ")}</span>;
}
