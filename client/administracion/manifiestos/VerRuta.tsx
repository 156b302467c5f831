/*
 * Shows one route with its orders and money, and offers what may still be changed on it. VerRuta
 * follows the current state of the chosen route and shows a notice once it no longer exists;
 * otherwise Ruta loads the orders and derives from them the summary, the orders still to visit and
 * those that can be taken off. Buttons depend on that, on the route's state and on permissions.
 * Changes go through one useOperacion, whose `ocupado` disables the buttons while one runs, and
 * the hooks then bring the new state back in.
 */
import { UserRoundPen } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatCop, formatCopExacto, getNetOrderTotal } from "#domain/dinero";
import { entregadorDe } from "#domain/entregas/entregador";
import { pagoSegunRecaudo } from "#domain/entregas/pagoManifiesto";
import { estadoVisibleDePedido, pedidoGestionado } from "#domain/entregas/pedidoRuta";
import { recaudadoEnRuta, resumirRuta, sigueEnLaRuta, visitasPropias } from "#domain/entregas/resumenRuta";
import { esRutaViajera } from "#domain/entregas/tarifa";
import { contar } from "#domain/numero";
import { NO_VE_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import { MEDIOS_DE_RECAUDO, type MedioDeRecaudo } from "#domain/tesoreria/medios";
import { diaEscrito } from "#domain/tiempo";
import type { PropsOficina } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { estadoVisualPedido } from "../../entregas/estadoVisual";
import { eliminarManifiesto, finalizeDeliveryManifest, quitarPedidosDeRuta } from "../../services";
import { useOperacion } from "../../services/useOperacion";
import { useBackSteps } from "../../ui/floating/useBackCloses";
import { Estado } from "../../ui/lists/Estado";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showSuccess, showWarning } from "../../ui/notifier";
import { BotonAccion, Casilla } from "../../ui/toolbar";
import { Ficha, Marco, PedidosElegidos, Volver } from "../Marco";
import { useIdDeEnvio } from "../useGuardado";
import { CambiarEntregador } from "./CambiarEntregador";
import { KilometrosRuta } from "./KilometrosRuta";
import { TarifasDeHoy } from "./TarifasDeHoy";
import { type PedidoDeRuta, type RutaDeEntrega, usePedidosDeRuta, useRutaAlDia } from "./useRutasDeEntrega";

const ESTADOS = new Map([
  ["ASIGNADO", "Sin empezar"],
  ["EN_CURSO", "En curso"],
  ["FINALIZADO", "Cerrada"],
]);

/**
 * A state without an entry in the map is shown as it is stored, and a missing one as empty text.
 */
export function estadoDeRuta({ estado = "" }: RutaDeEntrega): string {
  return ESTADOS.get(estado) ?? estado;
}

/** His phone tells what he has earned so far: the two are alike only once all is paid for. */
export function PagoDeRuta({ ruta }: { ruta: RutaDeEntrega }) {
  return (
    <span>
      {formatCop(ruta.tarifaBase ?? 0)}
      {pagoSegunRecaudo(ruta) && <small>si recauda todo</small>}
    </span>
  );
}

interface Props extends Pick<PropsOficina, "adminUsers"> {
  /**
   * For VerRuta this is the row that was clicked, perhaps out of date by now; Ruta gets the
   * current one, with the name of its delivery person filled in.
   */
  ruta: RutaDeEntrega;
  alCerrar: () => void;
}

/** One route with its orders, and what the office can put right on it. */
export function VerRuta({ ruta: elegida, ...props }: Props) {
  // Falsy once the route is gone, which may also happen while somebody is looking at it. The
  // notice below then takes its title from the chosen row, the one thing left that knows the
  // number.
  const ruta = useRutaAlDia(elegida);
  // Stands before the branch because hooks must run in each render, and the back button has to
  // work from the notice too.
  useBackSteps(1, props.alCerrar);
  if (ruta) {
    // The name is settled here once, so the title, the closing question and the dialogs below
    // agree on it.
    return <Ruta ruta={{ ...ruta, entregadorNombre: entregadorDe(ruta, props.adminUsers) }} {...props} />;
  }
  return (
    <Marco
      modulo="ENTREGAS"
      titulo={`Ruta ${elegida.numeroManifiesto}`}
      subtitulo=""
      acciones={<Volver a="Entregas" alVolver={props.alCerrar} />}
    >
      <Vacia>Esta ruta se eliminó. Sus pedidos esperan otra.</Vacia>
    </Marco>
  );
}

function Ruta({ ruta, adminUsers, alCerrar }: Props) {
  const { has } = usePermissions();
  const { pedidos, falla, sinAcceso, reintentar } = usePedidosDeRuta(ruta);
  // The raw marks, which may include orders that can't be taken off any more. Use `elegidos` for
  // whatever is shown or sent.
  const [marcados, setMarcados] = useState<readonly string[]>([]);
  const [cambiando, setCambiando] = useState(false);
  const { ocupado, ejecutar } = useOperacion(mensajeDeError);
  const identificar = useIdDeEnvio();

  const { id, numeroManifiesto = "", entregadorNombre = "", estado } = ruta;
  const abierta = estado !== "FINALIZADO";
  const resumen = resumirRuta(ruta, pedidos);
  // Zero also when there is no summary yet, so it doesn't prove that everything was visited; the
  // button to close the route asks for `resumen` besides.
  const faltan = resumen ? resumen.pedidos - resumen.visitados : 0;
  // Somebody may have been at the door since an order was marked.
  const quitables = new Set(
    abierta && has("entregas:editar") && pedidos
      ? pedidos.filter((uno) => !pedidoGestionado(uno)).map((uno) => uno.id)
      : [],
  );
  // With "a" and "b" marked and "b" visited in the meantime, just "a" is left, and the count, the
  // bar and the request all speak of one order.
  const elegidos = marcados.filter((uno) => quitables.has(uno));
  const cuantos = contar(elegidos.length, "pedido");

  function quitar() {
    const pregunta = `¿Quitar ${cuantos} de la ruta? Quedan facturados, para otra ruta.`;
    showConfirm(pregunta, () =>
      ejecutar({
        // The request id is derived from the route and these orders. Both come from the render in
        // which the question was asked, so what is sent is what was confirmed.
        hacer: () => quitarPedidosDeRuta(id, elegidos, identificar([id, elegidos]).requestId),
        // `cuantos` is from that same render, so it still gives the right number after the orders
        // have left the route.
        alLograr: () => showSuccess(`${cuantos} fuera de la ruta ${numeroManifiesto}.`),
      }),
    );
  }

  function finalizar() {
    // With 5 orders and 3 visited, 2 are missing and the route stays open: they have to be taken
    // off, visited or handed on first.
    if (faltan > 0) {
      return showWarning(
        `${faltan === 1 ? "Falta" : "Faltan"} ${contar(faltan, "pedido")} por visitar. ${faltan === 1 ? "Quítalo" : "Quítalos"} de la ruta o pásala a otro entregador, y se podrá cerrar.`,
      );
    }
    // The cash is named before closing because the route keeps the amount from then on, even when
    // a payment is corrected later.
    showConfirm(
      `¿Cerrar la ruta de ${entregadorNombre}? Queda con ${formatCopExacto(resumen?.recaudado.efectivo ?? 0)} en efectivo.`,
      () =>
        ejecutar({
          hacer: () => finalizeDeliveryManifest(id),
          alLograr: () => showSuccess(`Ruta ${numeroManifiesto} cerrada.`),
        }),
    );
  }

  function eliminar() {
    showConfirm(`¿Eliminar la ruta ${numeroManifiesto}? Sus pedidos quedan facturados, para otra ruta.`, () =>
      ejecutar({
        hacer: () => eliminarManifiesto(id),
        // Goes back to the list on success alone; after a failure the route stays open on the
        // screen.
        alLograr: () => {
          showSuccess(`Ruta ${numeroManifiesto} eliminada.`);
          alCerrar();
        },
      }),
    );
  }

  // Gives false, and so an empty cell, for an order that can't be taken off while others can.
  const marca = ({ id, facturaNum }: PedidoDeRuta) =>
    quitables.has(id) && (
      <Casilla
        etiquetaAccesible={`Marcar ${facturaNum || id}`}
        checked={elegidos.includes(id)}
        onChange={({ target }) =>
          setMarcados([...elegidos.filter((uno) => uno !== id), ...(target.checked ? [id] : [])])
        }
      />
    );
  // Sums a list of one order by the same rule as the route's totals. Nothing collected gives a
  // dash here, while the summary writes a zero as an amount.
  const cobrado = (pedido: PedidoDeRuta, medio: MedioDeRecaudo) => {
    const monto = recaudadoEnRuta([pedido], ruta, medio);
    return monto ? formatCopExacto(monto) : "—";
  };
  /** A closed route keeps the money that was counted then; what was corrected since stands in its orders. */
  const recaudado = (medio: MedioDeRecaudo) => {
    if (!resumen) return "—";
    // Hides the prop of the same name: inside this function it is an amount of money, not the way
    // back. For an open route it is the running total.
    const alCerrar = resumen.recaudado[medio.clave];
    // An open route, or one whose orders haven't arrived, is compared with itself, so no note
    // appears. Otherwise the orders are added up again: 10.000 at closing against 700 now shows
    // both amounts.
    const hoy = abierta || !pedidos ? alCerrar : recaudadoEnRuta(pedidos, ruta, medio);
    return (
      <span>
        {formatCopExacto(alCerrar)}
        {hoy !== alCerrar && <small>al cerrar; con lo corregido después, {formatCopExacto(hoy)}</small>}
      </span>
    );
  };
  // The column for marking exists just while some order can be taken off, so a closed route, or a
  // person without "entregas:editar", never sees it.
  const columnas: Columna<PedidoDeRuta>[] = [
    ...(quitables.size > 0 ? [{ titulo: "Marcar", marca: true, celda: marca }] : []),
    {
      titulo: "Cliente",
      principal: true,
      celda: ({ clienteNombre, clienteId }) => clienteNombre || clienteId,
    },
    { titulo: "Factura", sola: true, celda: ({ facturaNum }) => facturaNum },
    { titulo: "Resultado", sola: true, celda: (pedido) => <Resultado pedido={pedido} ruta={ruta} /> },
    { titulo: "Valor", importe: true, celda: (pedido) => formatCopExacto(getNetOrderTotal(pedido)) },
    ...MEDIOS_DE_RECAUDO.map(
      (medio): Columna<PedidoDeRuta> => ({
        titulo: medio.nombre,
        derecha: true,
        celda: (pedido) => cobrado(pedido, medio),
      }),
    ),
  ];
  // What is offered follows the route's state: deletion before it starts, closing while it is
  // under way, and another delivery person as long as it hasn't started or visits are missing.
  // Distance and rates can be corrected until gastosPagados is set, the distance just for a
  // travelling route. The dialog gets undefined for the visits while the orders are unknown, which
  // is not the same as none.
  return (
    <Marco
      modulo="ENTREGAS"
      titulo={`Ruta ${numeroManifiesto}`}
      subtitulo={[entregadorNombre, ruta.zona || ruta.ciudadRuta, diaEscrito(ruta.fecha ?? "")]
        .filter(Boolean)
        .join(" · ")}
      acciones={
        <>
          <Volver a="Entregas" alVolver={alCerrar} />
          {estado === "ASIGNADO" && has("entregas:eliminar_manifiesto") && (
            <BotonAccion peligro disabled={ocupado} onClick={eliminar}>
              Eliminar
            </BotonAccion>
          )}
          {estado === "EN_CURSO" && has("entregas:editar") && resumen && (
            <BotonAccion disabled={ocupado} onClick={finalizar}>
              Cerrar ruta
            </BotonAccion>
          )}
          {abierta && has("entregas:asignar") && (estado === "ASIGNADO" || faltan > 0) && (
            <BotonAccion
              principal
              tono="azul"
              icono={<UserRoundPen size={15} />}
              disabled={ocupado}
              onClick={() => setCambiando(true)}
            >
              Cambiar entregador
            </BotonAccion>
          )}
        </>
      }
    >
      <Ficha
        etiqueta="Resumen de la ruta"
        datos={[
          ["Estado", <Estado key="estado" estado={estadoDeRuta(ruta)} />],
          ["Visitados", resumen ? `${resumen.visitados} de ${resumen.pedidos}` : "—"],
          ...MEDIOS_DE_RECAUDO.map((medio): [string, ReactNode] => [medio.enTotal, recaudado(medio)]),
          ["Pago del entregador", <PagoDeRuta key="pago" ruta={ruta} />],
        ]}
      />
      {esRutaViajera(ruta) && !ruta.gastosPagados && has("entregas:editar") && <KilometrosRuta ruta={ruta} />}
      {!ruta.gastosPagados && has("entregas:editar") && <TarifasDeHoy ruta={ruta} />}
      {falla && <Falla texto="No se pudieron consultar los pedidos." alReintentar={reintentar} />}
      <Tabla
        etiqueta="Pedidos de la ruta"
        columnas={columnas}
        filas={pedidos ?? []}
        ocupada={!pedidos && !sinAcceso}
        vacia={textoVacio({ sinAcceso, falla, hanLlegado: pedidos !== null })}
      />
      {elegidos.length > 0 && (
        <PedidosElegidos cuantos={cuantos}>
          <BotonAccion disabled={ocupado} onClick={quitar}>
            Quitar de la ruta
          </BotonAccion>
        </PedidosElegidos>
      )}
      {cambiando && (
        <CambiarEntregador
          ruta={ruta}
          visitados={pedidos ? visitasPropias(ruta, pedidos) : undefined}
          adminUsers={adminUsers}
          alCerrar={() => setCambiando(false)}
        />
      )}
    </Marco>
  );
}

function Resultado({ pedido, ruta }: { pedido: PedidoDeRuta; ruta: RutaDeEntrega }) {
  // Comes first because the order's present result belongs to the other route and would mislead on
  // this one.
  if (!sigueEnLaRuta(pedido, ruta)) return <Estado estado="Salió en otra ruta" />;
  const { label } = estadoVisualPedido(pedido);
  const { registroEntrega: registro } = pedido;
  // The name of whoever recorded the visit is added when it isn't the route's present delivery
  // person, as after a change halfway through.
  return (
    <Estado estado={estadoVisibleDePedido(pedido)}>
      {registro && registro.entregadorId !== ruta.entregadorId
        ? `${label} · lo registró ${registro.entregadorNombre}`
        : label}
    </Estado>
  );
}

/**
 * The order of the questions matters: without access the orders stay null, which would otherwise
 * read as loading for good.
 */
function textoVacio(estado: { sinAcceso: boolean; falla: boolean; hanLlegado: boolean }) {
  if (estado.sinAcceso) return NO_VE_LOS_PEDIDOS;
  if (estado.hanLlegado) return "A esta ruta no le quedan pedidos.";
  // False after a failure, because the notice above the table already says so and offers the
  // retry.
  return !estado.falla && "Consultando los pedidos…";
}
