/*
 * Draws the delivery tab. useJornada gives the manifest in course with its orders and figures;
 * without one, a card tells whether the routes are loading, failed, absent or waiting to be
 * started. With one, RutaConfirmada decides whether the route can be shown, and Ruta draws the
 * progress, the money and the queue of pending orders. The buttons keep no state here: they act on
 * the panel, and the screen follows the panel's state.
 */
import { ChartNoAxesColumn, MapPin, PackageOpen, Route, Trophy } from "lucide-react";
import { useState } from "react";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { aNumero } from "#domain/numero";
import { MEDIOS_DE_RECAUDO } from "#domain/tesoreria/medios";
import { EncabezadoPantalla } from "../../ui/frames/EncabezadoPantalla";
import { BarraAvance } from "../../ui/lists/BarraAvance";
import { formatoNumero, importe } from "../importe";
import { optimizarDesdePuntoPartida } from "../panel/jornada";
import { abrirMapaRuta } from "../panel/mapa";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { type Jornada, useJornada } from "../panel/useJornada";
import { Boton } from "../piezas/Boton";
import { TarjetaCargandoRutas, TarjetaErrorRutas } from "../piezas/estadoRutas";
import { Tarjeta, TarjetaVacia } from "../piezas/Tarjeta";
import { TarjetaPedidoPendiente } from "../tarjetas/TarjetaPedidoPendiente";
import { CierreJornada } from "./CierreJornada";
import { nombreDePila } from "./PestanaInicio";
import styles from "./pantallas.module.css";
import { LineaDeRuta, RutaConfirmada } from "./RutaConfirmada";

/** The route in course: how the day goes, and the next doors. */
export function PestanaEntrega({ incentivos }: { incentivos: readonly IncentiveRule[] }) {
  // The day is read once and handed down, so the choice of screen and the figures in Ruta rest on
  // the same reading.
  const jornada = useJornada();
  if (!jornada.manifiestoEnCurso) return <SinRutaEnCurso />;
  return (
    <RutaConfirmada>
      <Ruta jornada={jornada} incentivos={incentivos} />
    </RutaConfirmada>
  );
}

function SinRutaEnCurso() {
  const { panel } = usePanel();
  const estadoManifiestos = useEstadoPanel((estado) => estado.estadoManifiestos);
  const asignados = useEstadoPanel((estado) => estado.manifiestosAsignados.length);
  // Loading and failure are asked about before the count, because an empty list means "no routes"
  // only once the answer has come.
  if (estadoManifiestos === "loading") return <TarjetaCargandoRutas />;
  if (estadoManifiestos === "error") return <TarjetaErrorRutas />;
  const icono = <PackageOpen aria-hidden="true" />;
  if (asignados === 0) {
    return (
      <TarjetaVacia icono={icono} titulo="Sin rutas asignadas" texto="Aún no tienes manifiestos de entrega" />
    );
  }
  // At least one route is left here, since zero returned above. One gives "Tienes 1 ruta de
  // entrega", three give "Tienes 3 rutas de entrega".
  return (
    <TarjetaVacia
      icono={icono}
      titulo={`Tienes ${asignados} ruta${asignados > 1 ? "s" : ""} de entrega`}
      texto="Inicia una ruta para comenzar a entregar"
    >
      <Boton
        variante="principal"
        onClick={() => panel.despachar({ tipo: "pestanaElegida", pestana: "INICIO" })}
      >
        Iniciar ruta →
      </Boton>
    </TarjetaVacia>
  );
}

/**
 * The incentives get their place at the first render and keep it until Ruta unmounts, because
 * useState ignores later initial values. With two at the start they stand over the queue; with
 * none at the start and two later, they appear under it.
 */
function Ruta({ jornada, incentivos }: { jornada: Jornada; incentivos: readonly IncentiveRule[] }) {
  const { panel, quien } = usePanel();
  // Those that come when the doors are drawn already stand below them: a thumb may be on its way to the first one.
  const [sobreLosPedidos] = useState(incentivos.length > 0);
  // The manifest's type still allows null here although PestanaEntrega has checked it, hence the
  // optional access further down. `figuras` is also read by key: each entry of MEDIOS_DE_RECAUDO
  // names in `enJornada` the figure that holds its sum, so the card of collected money follows
  // that list.
  const { manifiestoEnCurso, pedidosPendientes, estadisticasJornada: figuras } = jornada;
  // Takes the tab and returns the handler. Calling elegir("INICIO") while drawing therefore
  // dispatches nothing; only the click does.
  const elegir = (pestana: "INICIO" | "AVANCE") => () => panel.despachar({ tipo: "pestanaElegida", pestana });
  // The progress is already a percentage, so it is written with % and measured against a goal of
  // 100. The orders are counted over the whole route: 3 finished of 8 reads "3 de 8". The closing
  // card needs an empty queue and at least one finished order, so a route with 0 pending and 0
  // finished doesn't offer it.
  return (
    <>
      <EncabezadoPantalla
        title={
          <>
            Hola, {nombreDePila(quien.nombre)} <span aria-hidden="true">›</span>
          </>
        }
        subtitle={<LineaDeRuta>Entregador · jornada activa</LineaDeRuta>}
        variant="context"
        tone="green"
        headingLevel={1}
        onActivate={elegir("INICIO")}
        activateLabel="Volver al inicio"
      />
      <Tarjeta oscura className={styles.avance}>
        <span className={styles.rotulo}>Progreso de jornada⌄</span>
        <span className={styles.porcentaje}>{jornada.progresoJornada}%</span>
        <BarraAvance avance={jornada.progresoJornada} meta={100} />
        <div className={styles.cifras}>
          <p>
            <small>Pedidos listos</small>
            <strong>
              {jornada.pedidosFinalizados} de {jornada.pedidosRuta.length}
            </strong>
          </p>
          <p>
            <small>Ganancia estimada</small>
            <strong>{importe(figuras.gananciaEstimada)}</strong>
          </p>
        </div>
      </Tarjeta>
      <div className={styles.parejas}>
        <Boton variante="claro" onClick={() => void optimizarDesdePuntoPartida(panel)}>
          <MapPin size={18} aria-hidden="true" />
          Optimizar
        </Boton>
        <Boton variante="claro" onClick={elegir("AVANCE")}>
          <ChartNoAxesColumn size={18} aria-hidden="true" />
          Avance
        </Boton>
      </div>
      <div className={styles.fichas}>
        <Ficha nombre="Pendientes" valor={formatoNumero.format(pedidosPendientes.length)} />
        <Ficha nombre="Valor carga" valor={importe(aNumero(manifiestoEnCurso?.totalValorDeclarado))} />
        <Ficha nombre="Recaudado" valor={importe(figuras.dineroRecaudado)} />
      </div>
      <Tarjeta className={styles.cifras}>
        {MEDIOS_DE_RECAUDO.map(({ clave, nombre, enJornada }) => (
          <p key={clave}>
            <small>{nombre}</small>
            <strong>{importe(figuras[enJornada])}</strong>
          </p>
        ))}
      </Tarjeta>
      {sobreLosPedidos && <IncentivosActivos incentivos={incentivos} />}
      <h2 className={styles.seccion}>
        Pedidos en cola
        {pedidosPendientes.length > 0 && (
          <Boton compacto variante="claro" onClick={() => abrirMapaRuta(panel)}>
            <Route size={18} aria-hidden="true" />
            Ver en el mapa
          </Boton>
        )}
      </h2>
      {pedidosPendientes.map((pedido, posicion) => (
        <TarjetaPedidoPendiente key={pedido.id} pedido={pedido} posicion={posicion} />
      ))}
      {pedidosPendientes.length === 0 && jornada.pedidosFinalizados > 0 && (
        <CierreJornada estadisticas={figuras} />
      )}
      {!sobreLosPedidos && <IncentivosActivos incentivos={incentivos} />}
    </>
  );
}

/**
 * Takes its value already written out, because the caller formats a count and a sum of money in
 * different ways.
 */
function Ficha({ nombre, valor }: { nombre: string; valor: string }) {
  return (
    <div className={styles.ficha}>
      <small>{nombre}</small>
      <strong>{valor}</strong>
    </div>
  );
}

/**
 * Draws nothing for an empty list, so Ruta can place it over or under the queue without asking
 * first. An incentive whose bonus is missing or 0 keeps its title and an empty chip.
 */
function IncentivosActivos({ incentivos }: { incentivos: readonly IncentiveRule[] }) {
  if (incentivos.length === 0) return null;
  return (
    <Tarjeta className={styles.incentivos}>
      <h2>
        <Trophy size={18} aria-hidden="true" />
        Incentivos Activos
      </h2>
      <ul>
        {incentivos.map(({ id, title, bonusAmount }) => (
          <li key={id}>
            • {title}
            <span className={styles.chip}>{bonusAmount ? importe(bonusAmount) : null}</span>
          </li>
        ))}
      </ul>
    </Tarjeta>
  );
}
