/*
 * Draws the start tab: a greeting and the routes to choose from. PestanaInicio finds out whether
 * there is a route and hands that down with the reload action, so the button in the header and the
 * one on the empty card ask for the same thing. RutasAsignadas then chooses between loading,
 * failure, nothing and the list, where a tap on the route in course opens the delivery tab.
 */
import { Check, Clock, PackageOpen, RotateCw } from "lucide-react";
import { EncabezadoPantalla } from "../../ui/frames/EncabezadoPantalla";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { useJornada } from "../panel/useJornada";
import { Boton } from "../piezas/Boton";
import { TarjetaCargandoRutas, TarjetaErrorRutas } from "../piezas/estadoRutas";
import { TarjetaVacia } from "../piezas/Tarjeta";
import { TarjetaManifiestoAsignado } from "../tarjetas/TarjetaManifiestoAsignado";
import { TarjetaRutaActiva } from "../tarjetas/TarjetaRutaActiva";
import styles from "./pantallas.module.css";

/** The routes given to the delivery person. */
export function PestanaInicio() {
  const { panel, quien } = usePanel();
  // An active manifest counts as well: with no assigned routes left but one active, the person
  // isn't told that he has none.
  const hayRutas = useEstadoPanel(
    ({ manifiestosAsignados, manifiestoActivo }) =>
      manifiestosAsignados.length > 0 || manifiestoActivo !== null,
  );
  const recargar = () => panel.despachar({ tipo: "recargaPedida" });
  return (
    <>
      <EncabezadoPantalla
        title={`Hola, ${nombreDePila(quien.nombre)}`}
        subtitle="Selecciona una ruta para iniciar"
        variant="context"
        tone="green"
        headingLevel={1}
        actions={
          hayRutas && (
            <Boton variante="claro" compacto onClick={recargar}>
              <RotateCw size={16} aria-hidden="true" />
              Recargar
            </Boton>
          )
        }
      />
      <RutasAsignadas hayRutas={hayRutas} recargar={recargar} />
    </>
  );
}

function RutasAsignadas({ hayRutas, recargar }: { hayRutas: boolean; recargar: () => void }) {
  const { panel } = usePanel();
  const estadoManifiestos = useEstadoPanel((estado) => estado.estadoManifiestos);
  const asignados = useEstadoPanel((estado) => estado.manifiestosAsignados);
  const jornada = useJornada();
  const { manifiestoEnCurso } = jornada;
  // Without signal the way to the route that this phone knows stays open.
  if (estadoManifiestos === "loading" && !manifiestoEnCurso) return <TarjetaCargandoRutas />;
  // Unlike loading, a failure takes the place of the list even when a route is in course.
  if (estadoManifiestos === "error") return <TarjetaErrorRutas />;
  // The header shows its reload button only when there are routes, so this card brings one of its
  // own.
  if (!hayRutas) {
    return (
      <TarjetaVacia
        icono={<PackageOpen aria-hidden="true" />}
        titulo="Sin rutas asignadas"
        texto="No tienes manifiestos de entrega pendientes"
      >
        <Boton variante="tinta" onClick={recargar}>
          Actualizar
        </Boton>
      </TarjetaVacia>
    );
  }
  // Only the pending orders decide the badge: one left gives "EN CURSO", none gives "COMPLETADA".
  const pendiente = jornada.pedidosPendientes.length > 0;
  return (
    <>
      {asignados.map((manifiesto) => (
        <TarjetaManifiestoAsignado key={manifiesto.id} manifiesto={manifiesto} />
      ))}
      {manifiestoEnCurso && (
        <button
          type="button"
          className={styles.rutaActiva}
          data-control-size="standard"
          onClick={() => panel.despachar({ tipo: "pestanaElegida", pestana: "ENTREGA" })}
        >
          <span className={styles.insigniaRuta}>
            {pendiente ? <Clock size={14} aria-hidden="true" /> : <Check size={14} aria-hidden="true" />}
            {pendiente ? "EN CURSO" : "COMPLETADA"}
          </span>
          <TarjetaRutaActiva manifiesto={manifiestoEnCurso} jornada={jornada} />
        </button>
      )}
    </>
  );
}

/**
 * Keeps what stands before the first space: "Vera Luna" gives "Vera", and a name without spaces
 * stays whole. split returns at least one piece here, so the fallback serves the type of the
 * indexed access.
 */
export function nombreDePila(nombre: string): string {
  return nombre.split(" ")[0] ?? nombre;
}
