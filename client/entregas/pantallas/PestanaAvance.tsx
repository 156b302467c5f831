/*
 * Shows the progress of the route in course: the percentage, the counts by outcome and a card for
 * each order, all taken from useJornada. Without a manifest in course, the loading state of the
 * manifests picks the card shown instead: waiting, failure or no route.
 */
import { ChartNoAxesColumn, PackageOpen } from "lucide-react";
import { EncabezadoPantalla } from "../../ui/frames/EncabezadoPantalla";
import { BarraAvance } from "../../ui/lists/BarraAvance";
import { ESTADOS_VISUALES, type EstadoVisual } from "../estadoVisual";
import { tituloDeManifiesto } from "../nombres";
import { PALETA_PANEL } from "../paleta";
import { useEstadoPanel } from "../panel/PanelContext";
import { type Jornada, useJornada } from "../panel/useJornada";
import { TarjetaCargandoRutas, TarjetaErrorRutas } from "../piezas/estadoRutas";
import { Tarjeta, TarjetaVacia } from "../piezas/Tarjeta";
import { TarjetaPedidoFinalizado } from "../tarjetas/TarjetaPedidoFinalizado";
import styles from "./avance.module.css";
import comunes from "./pantallas.module.css";
import { LineaDeRuta, RutaConfirmada } from "./RutaConfirmada";

/** How every order of the route stands. Nothing can be changed here. */
export function PestanaAvance() {
  const jornada = useJornada();
  // Read before the branch, though only the case without a route uses it, because hooks must run
  // in the same order at each render.
  const estadoManifiestos = useEstadoPanel((estado) => estado.estadoManifiestos);
  // A manifest in course comes before the loading state, so this tab doesn't swap the progress for
  // a loading or error card when the manifests are fetched again.
  if (jornada.manifiestoEnCurso) {
    return (
      <RutaConfirmada>
        <Encabezado />
        <AvanceDeRuta jornada={jornada} />
      </RutaConfirmada>
    );
  }
  // The empty card waits for "ready": until then it isn't known whether he has a route, and he
  // could be told wrongly that there is none.
  return (
    <>
      <Encabezado />
      {estadoManifiestos === "loading" && <TarjetaCargandoRutas />}
      {estadoManifiestos === "error" && <TarjetaErrorRutas />}
      {estadoManifiestos === "ready" && (
        <TarjetaVacia
          icono={<PackageOpen aria-hidden="true" />}
          titulo="Sin ruta en curso"
          texto="Inicia un manifiesto para consultar su avance"
        />
      )}
    </>
  );
}

/**
 * Shared by both branches, so the title stays the same with and without a route.
 */
function Encabezado() {
  return (
    <EncabezadoPantalla
      title="Avance de la ruta"
      subtitle={
        <span className={comunes.subtitulo}>
          <LineaDeRuta>Consulta el estado de tus pedidos antes de cerrar la jornada</LineaDeRuta>
        </span>
      }
      icon={<ChartNoAxesColumn />}
      tone="green"
      headingLevel={1}
    />
  );
}

/**
 * The bar measures progresoJornada against 100, so the value must be a percentage and not a
 * fraction: 40 reads as 40%, whereas 0.4 would leave the bar nearly empty.
 */
function AvanceDeRuta({ jornada }: { jornada: Jornada }) {
  // The parent has already checked manifiestoEnCurso, but the type Jornada still lets it be
  // absent, hence the second check at the heading.
  const { manifiestoEnCurso, pedidosRuta, estadisticasJornada: figuras } = jornada;
  // These entries are shared with other views. The card for Reenvíos needs another background, so
  // it spreads REENVIO into a new object and leaves the shared one as it is.
  const { ENTREGADO, PARCIAL, REENVIO, ANULADO } = ESTADOS_VISUALES;
  return (
    <>
      <Tarjeta className={styles.manifiesto}>
        <small>Manifiesto</small>
        <span className={comunes.chip}>{jornada.progresoJornada}%</span>
        <h2>{manifiestoEnCurso && tituloDeManifiesto(manifiestoEnCurso, "#")}</h2>
        <div>
          <BarraAvance avance={jornada.progresoJornada} meta={100} />
        </div>
        <small>{jornada.pedidosFinalizados} gestionados</small>
        <small>{pedidosRuta.length} pedidos</small>
      </Tarjeta>
      <div className={styles.estados}>
        <Estado nombre="Entregados" cuantos={figuras.entregadosTotal} visual={ENTREGADO} />
        <Estado nombre="Parciales" cuantos={figuras.entregadosParcial} visual={PARCIAL} />
        <Estado
          nombre="Reenvíos"
          cuantos={figuras.reenvios}
          visual={{ ...REENVIO, background: PALETA_PANEL.surface }}
        />
        <Estado nombre="Anulados" cuantos={figuras.anulados} visual={ANULADO} />
      </div>
      <h2 className={comunes.seccion}>
        Estado de los pedidos <span>SOLO CONSULTA</span>
      </h2>
      {pedidosRuta.map((pedido, posicion) => (
        <TarjetaPedidoFinalizado key={pedido.id} pedido={pedido} posicion={posicion} />
      ))}
    </>
  );
}

/**
 * Hands its colours to the stylesheet as custom properties, so the two names set here must match
 * those the stylesheet reads.
 */
function Estado({ nombre, cuantos, visual }: { nombre: string; cuantos: number; visual: EstadoVisual }) {
  return (
    <div
      className={styles.estado}
      data-colores-fijos
      style={{ "--estado-color": visual.color, "--estado-fondo": visual.background }}
    >
      <strong>{cuantos}</strong>
      <small>{nombre}</small>
    </div>
  );
}
