/*
 * Shows the dialog that moves an order to another state, and works out on each render what that
 * change involves. The listed order gives the first proposal; the fresh one, its visits and its
 * routes then decide which fields and warnings appear. What the person hasn't touched stays
 * `null`, so proposals keep following the data that arrives. `cambiar` checks the fields, sends
 * the change and closes; if it fails, the form stays open with the error. An order already in the
 * chosen state leaves nothing to send.
 */
import { useRef, useState } from "react";
import { formatCopExacto } from "#domain/dinero";
import { avisoDeRutaCerrada, sePuedeDespachar } from "#domain/entregas/pedidoRuta";
import { razonDeLaVisita } from "#domain/entregas/registroEntrega";
import { dejoMercancia } from "#domain/entregas/visitas";
import { apruebaEntregaParcial } from "#domain/pedidos/cambios";
import { motivoParaNoCorregir } from "#domain/pedidos/correccion";
import { haLlegado } from "#domain/pedidos/devoluciones";
import { dineroQueVuelve } from "#domain/pedidos/dineroQueVuelve";
import { estadosPosibles, estaPorRevisar, significadoDe } from "#domain/pedidos/estados";
import { conPagoAcordado, retomaPago } from "#domain/pedidos/pagoAcordado";
import { estadoDePedido, mismoEstado, type Pedido } from "#domain/pedidos/pedido";
import { diaCorto } from "#domain/tiempo";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import type { LocalOrder } from "../../data/pedidos";
import { usePedidoAlDia } from "../../pedidos/usePedidoAlDia";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { Aviso } from "../../ui/forms/Aviso";
import { sonPosibles } from "../../ui/forms/sonPosibles";
import { AdminModal } from "../../ui/frames/AdminModal";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { BotonAccion } from "../../ui/toolbar";
import { useLeaveDialog, useUnsavedWork } from "../../ui/unsavedWork";
import type { RutaDeEntrega } from "../manifiestos/useRutasDeEntrega";
import { CobroDeOficina, loQueFaltaCobrar, recibidoEn } from "./CobroDeOficina";
import { NADA, type Recibido, recaudoEnviado } from "./DineroRecibido";
import { PagoDeNuevo } from "./PagoDeNuevo";
import styles from "./pedidos.module.css";
import { QuienEntrego } from "./QuienEntrego";
import { type EntregasDelPedido, useEntregasDelPedido } from "./useEntregasDelPedido";

interface Props extends Pick<PropsAdministracion, "onUpdatePedidoStatus"> {
  /** As the list has it, without its lines. */
  pedido: LocalOrder;
  /** Its client may buy on credit. */
  conCupo: boolean;
  /** The better way for one that was delivered. */
  alCorregir: (pedido: LocalOrder) => void;
  alCerrar: () => void;
}

/** Moves an order to another state by hand: why, and with which money when the client has it. */
export function CambiarEstado({ pedido: listado, onUpdatePedidoStatus, ...props }: Props) {
  const { conCupo, alCorregir, alCerrar } = props;
  const { has } = usePermissions();
  // Three answers: `undefined` while it is being read, `null` once deleted, or the order. The next
  // line folds the first two together, and `yaNoEsta` keeps them apart.
  const alDia = usePedidoAlDia(listado.id);
  const pedido = alDia ?? undefined;
  // Computed once, from the listed order: when the fresh one arrives, the state already proposed
  // or chosen stays.
  const [estado, setEstado] = useState(() => loQueSeDecide(listado, has));
  /** What is null here nobody has typed or chosen yet: what is proposed holds. */
  const [porque, setPorque] = useState<string | null>(null);
  const [escrito, setEscrito] = useState<Recibido | null>(null);
  // An empty text is a choice too: the office delivered it. It differs from `null`, which lets the
  // latest visit be proposed.
  const [elegida, setElegida] = useState<string | null>(null);
  // Here the empty text means that no route was wanted, while `null` keeps the order's own.
  const [rutaElegida, setRutaElegida] = useState<string | null>(null);
  /** He pays in money also what he had a reward or a credit balance for. */
  const [completo, setCompleto] = useState(false);
  const [enviando, setEnviando] = useState(false);
  const [error, setError] = useState("");
  const campos = useRef<HTMLFieldSetElement>(null);
  // `??` gives way for `null` alone, so a comment that somebody erased stays empty and the
  // driver's reason doesn't come back.
  const comentario = porque ?? (pedido && estaPorRevisar(pedido) ? razonDeLaVisita(pedido) : "");
  const actual = estadoDePedido(pedido ?? listado);
  /** By this change, whose answer was lost, or by somebody else's: then nothing is left to change or to pay. */
  const yaEsta = estado !== "" && mismoEstado(estado, actual);
  // Widened to plain strings because the select also lists `estado`, which is one.
  const posibles: string[] = estadosPosibles(pedido ?? listado, has);
  const yaNoEsta = alDia === null;
  const entregado = estado === "ENTREGADO" && !yaEsta;
  const aprueba = pedido !== undefined && apruebaEntregaParcial(pedido, estado);
  // Approving a partial delivery is excluded: its money was booked at the visit, and asking for it
  // here would collect it twice.
  const seCobra = entregado && !aprueba;
  const retoma = pedido !== undefined && !yaEsta && retomaPago(pedido, estado);
  // With a total of 5000 of which 1500 were to come from the credit balance, this asks for 3500;
  // once `completo` is ticked, for the whole 5000.
  const porCobrar = pedido && (retoma && !completo ? conPagoAcordado(pedido) : pedido);
  // The goods had arrived and the new state sends them out again, as from ENTREGADO to FACTURADO.
  const saleDeNuevo = pedido !== undefined && !yaEsta && haLlegado(pedido) && sePuedeDespachar({ estado });
  // Correcting is offered as the better way under the same permissions as in `AccionesDePedido`,
  // and when the domain gives no reason against it.
  const seCorrige =
    saleDeNuevo &&
    motivoParaNoCorregir(pedido) === "" &&
    has("pedidos:editar") &&
    has("pedidos:cambiar_estado");
  const entregas = useEntregasDelPedido(pedido);
  const { visitas = [], abiertas = [] } = entregas ?? {};
  // Proposes the first visit if it left goods; otherwise the office.
  const ultima = visitas[0] && dejoMercancia(visitas[0]) ? visitas[0].id : "";
  // Looked for while there is money to collect, so for another state no visit goes along with the
  // change, even if one was chosen before.
  const visita = seCobra ? visitas.find(({ id }) => id === (elegida ?? ultima)) : undefined;
  // Typed money wins over that of the visit, also after another visit is chosen.
  const recibido = escrito ?? (visita ? recibidoEn(visita) : NADA);
  // The order's route counts if it is still open. A closed one isn't among the options, so the
  // field would have nothing to show for it.
  const suRuta = abiertas.find(({ id }) => id === pedido?.manifiestoId)?.id ?? "";
  const manifiestoId = rutaElegida ?? suRuta;
  const saleEnRuta = estado === "EN RUTA" && !yaEsta && abiertas.length > 0;
  // Leaving the order on its own route is no change and sends nothing; passing it to another
  // route, or to none, is.
  const cambiaDeRuta = saleEnRuta && manifiestoId !== suRuta;
  // `avisosDe` gets an empty state when the order is already there, and so has nothing to warn of.
  const avisos = pedido && entregas && avisosDe(pedido, yaEsta ? "" : estado, entregas, { cambiaDeRuta });
  // An empty list of warnings is truthy and counts as an answer; what is awaited is the order or
  // its deliveries. Until then the button stays off, so nobody confirms before reading what the
  // change costs.
  const consultando = estado !== "" && !avisos && !yaNoEsta;
  const leaveDialog = useLeaveDialog();
  // A proposed comment or amount doesn't count as work to lose, nor does a comment that was
  // erased.
  useUnsavedWork(!yaEsta && (Boolean(porque) || escrito !== null) && { porque, escrito });

  async function cambiar() {
    // The state and the comment come first, and the money is checked when there is some to
    // collect. Each check gives an empty or false value when nothing is missing.
    const falta =
      loQueFalta(estado, comentario) ||
      (seCobra && porCobrar && loQueFaltaCobrar(porCobrar, visita, recibido));
    if (falta) return setError(falta);
    // On credit any amount will do, also the one that was read before the field held something else.
    if (!sonPosibles(campos.current)) return;
    // Disables the fields and both buttons and blocks closing, so the change can't be sent twice.
    // Success doesn't reset it, since the dialog closes.
    setEnviando(true);
    setError("");
    try {
      // Each field goes along just when it applies. `sinPagoAcordado` is sent as `false` too,
      // which says that the agreed payment is taken up again, unlike leaving it out.
      const acuerdo = {
        ...(retoma && { sinPagoAcordado: completo }),
        ...(visita && { registroEntregaId: visita.id }),
        ...(cambiaDeRuta && { manifiestoId }),
      };
      await onUpdatePedidoStatus(
        listado.id,
        estado,
        comentario,
        seCobra ? recaudoEnviado(recibido) : undefined,
        acuerdo,
      );
      alCerrar();
    } catch (fallo) {
      // Everything typed is still there, and the fields open again for another try. If the order
      // reached the state after all, the render shows that instead of this error.
      setError(mensajeDeError(fallo));
      setEnviando(false);
    }
  }
  return (
    <AdminModal
      open
      onClose={() => !enviando && alCerrar()}
      title="Cambiar estado"
      subtitle={`${listado.facturaNum || listado.id} · ${listado.clienteNombre} · ${actual}`}
      maxWidth="460px"
      useSheetMobile
      footer={
        <div className={styles.pie}>
          <BotonAccion disabled={enviando} onClick={() => leaveDialog(alCerrar)}>
            {yaEsta ? "Cerrar" : "Cancelar"}
          </BotonAccion>
          <BotonAccion
            principal
            tono="azul"
            disabled={enviando || yaEsta || yaNoEsta || consultando}
            onClick={() => void cambiar()}
          >
            {enviando ? "Cambiando…" : "Cambiar estado"}
          </BotonAccion>
        </div>
      }
    >
      <fieldset ref={campos} className={styles.campos} disabled={enviando}>
        <CampoSeleccion
          etiqueta="Nuevo estado *"
          value={estado}
          onValueChange={setEstado}
          opciones={[
            { valor: "", etiqueta: "Elige el estado" },
            // What was chosen stays in sight, also once the order has got there.
            ...(yaEsta ? [estado, ...posibles] : posibles).map((valor) => ({ valor, etiqueta: valor })),
          ]}
        />
        {consultando && <p className={styles.nota}>Consultando el pedido…</p>}
        {saleDeNuevo && (
          <Aviso>
            <p>Vuelve a salir a entrega y se le cobra otra vez al cliente.</p>
            {seCorrige && (
              <BotonAccion onClick={() => leaveDialog(() => alCorregir(pedido))}>Corregir</BotonAccion>
            )}
          </Aviso>
        )}
        {avisos && avisos.length > 0 && (
          <Aviso>
            {avisos.map((frase) => (
              <p key={frase}>{frase}</p>
            ))}
          </Aviso>
        )}
        {aprueba && <p className={styles.nota}>{comoSeCobro(pedido)}</p>}
        {retoma && <PagoDeNuevo pedido={pedido} completo={completo} alCambiar={setCompleto} />}
        {saleEnRuta && (
          <CampoSeleccion
            etiqueta="Ruta"
            nota={manifiestoId === "" && "Ningún entregador lo ve en su teléfono."}
            value={manifiestoId}
            onValueChange={setRutaElegida}
            opciones={[
              ...abiertas.map((ruta) => ({ valor: ruta.id, etiqueta: nombreDeRuta(ruta) })),
              { valor: "", etiqueta: "Ninguna ruta" },
            ]}
          />
        )}
        {seCobra && visitas.length > 0 && (
          <QuienEntrego
            visitas={visitas}
            elegida={visita?.id ?? ""}
            ruta={entregas?.rutas.get(visita?.manifiestoId ?? "")}
            alElegir={setElegida}
          />
        )}
        {seCobra && porCobrar && (
          <CobroDeOficina
            pedido={porCobrar}
            visita={visita}
            conCupo={conCupo}
            recibido={recibido}
            alCambiar={setEscrito}
          />
        )}
        <CampoArea
          etiqueta="Comentario *"
          rows={3}
          maxLength={500}
          value={comentario}
          onValueChange={setPorque}
        />
        {yaNoEsta && <Aviso>El pedido ya no existe: lo eliminaron.</Aviso>}
        {yaEsta
          ? !enviando && <p role="status">{`El pedido ya está en estado ${actual}.`}</p>
          : error && <Aviso>{error}</Aviso>}
      </fieldset>
    </AdminModal>
  );
}

/** The state that is proposed. Each state that waits for a decision has a usual one. */
function loQueSeDecide(pedido: Pedido, tiene: Parameters<typeof estadosPosibles>[1]): string {
  // For RECHAZADO the usual decision is ANULADO, for PARCIAL it is ENTREGADO. A state that awaits
  // nothing has none.
  const usual = significadoDe(pedido.estado)?.seDecide ?? "";
  // Proposed if this person may choose it; otherwise the select starts on "Elige el estado".
  return estadosPosibles(pedido, tiene).some((estado) => estado === usual) ? usual : "";
}

/** What to know before the change. */
function avisosDe(
  pedido: Pedido,
  hacia: string,
  { rutas }: EntregasDelPedido,
  { cambiaDeRuta }: { cambiaDeRuta: boolean },
): string[] {
  if (hacia === "") return [];
  // An order without a route finds nothing here, and `ruta` stays undefined for the two lines
  // below.
  const ruta = rutas.get(pedido.manifiestoId ?? "");
  // The warning is about the route that the order is on, so it doesn't apply when the same change
  // takes it off that route.
  const sinRuta = cambiaDeRuta ? "" : avisoDeRutaCerrada(hacia, ruta?.estado);
  const enRuta = ruta?.estado === "EN_CURSO";
  // What happens to the money comes first, then the closed route if there is one to mention.
  return [...dineroQueVuelve(pedido, hacia, { enRuta }), ...(sinRuta ? [sinRuta] : [])];
}

/**
 * Missing parts are dropped before joining, so a route with a driver and a date alone reads as
 * those two with a single dot between them. The city stands in when there is no zone.
 */
function nombreDeRuta({ numeroManifiesto, entregadorNombre, zona, ciudadRuta, fecha = "" }: RutaDeEntrega) {
  return [entregadorNombre, zona || ciudadRuta, diaCorto(fecha), numeroManifiesto]
    .filter(Boolean)
    .join(" · ");
}

/** What is booked of a delivery in part: its approval changes nothing of that. */
function comoSeCobro({ registroEntrega, creditoUsar, creditoSaldoPendiente = 0 }: Pedido): string {
  const cobrado = `En la entrega se cobraron ${formatCopExacto(registroEntrega?.recaudo.monto ?? 0)}.`;
  // The pending balance counts if the order uses credit: 2000 pending with `creditoUsar` off reads
  // as "no debe nada".
  const debe = creditoUsar ? creditoSaldoPendiente : 0;
  const saldo = debe > 0 ? `El cliente debe ${formatCopExacto(debe)}.` : "El cliente no debe nada.";
  return `${cobrado} ${saldo} La factura queda por lo que se entregó.`;
}

/**
 * Gives the first thing missing, or an empty text when both are there. A comment of blanks alone
 * counts as missing.
 */
function loQueFalta(estado: string, comentario: string): string {
  if (estado === "") return "Elige el nuevo estado.";
  return comentario.trim() === "" ? "Escribe por qué cambia de estado." : "";
}
