import { useRef, useState } from "react";
import { formatCopExacto } from "#domain/dinero";
import { avisoDeRutaCerrada, sePuedeDespachar } from "#domain/entregas/pedidoRuta";
import { calcularTotalACobrar } from "#domain/entregas/recaudo";
import { lineasDeEntrega } from "#domain/entregas/registroEntrega";
import { apruebaEntregaParcial } from "#domain/pedidos/cambios";
import { motivoParaNoCorregir } from "#domain/pedidos/correccion";
import { haLlegado } from "#domain/pedidos/devoluciones";
import { dineroQueVuelve } from "#domain/pedidos/dineroQueVuelve";
import { estadosPosibles } from "#domain/pedidos/estados";
import { conPagoAcordado, retomaPago } from "#domain/pedidos/pagoAcordado";
import { estadoDePedido, mismoEstado, type Pedido } from "#domain/pedidos/pedido";
import { DOCUMENT_ID } from "#domain/protocol";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { consultasPor, useConsultaViva } from "../../data";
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
import { DineroRecibido, loQueFaltaRecibir, NADA, type Recibido, recaudoEnviado } from "./DineroRecibido";
import { PagoDeNuevo } from "./PagoDeNuevo";
import styles from "./pedidos.module.css";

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
  const alDia = usePedidoAlDia(listado.id);
  const pedido = alDia ?? undefined;
  const [estado, setEstado] = useState("");
  const [comentario, setComentario] = useState("");
  const [recibido, setRecibido] = useState(NADA);
  /** He pays in money also what he had a reward or a credit balance for. */
  const [completo, setCompleto] = useState(false);
  const [enviando, setEnviando] = useState(false);
  const [error, setError] = useState("");
  const campos = useRef<HTMLFieldSetElement>(null);
  const actual = estadoDePedido(pedido ?? listado);
  /** By this change, whose answer was lost, or by somebody else's: then nothing is left to change or to pay. */
  const yaEsta = estado !== "" && mismoEstado(estado, actual);
  const posibles: string[] = estadosPosibles(pedido ?? listado, has);
  const yaNoEsta = alDia === null;
  const entregado = estado === "ENTREGADO" && !yaEsta;
  const aprueba = pedido !== undefined && apruebaEntregaParcial(pedido, estado);
  const seCobra = entregado && !aprueba;
  const retoma = pedido !== undefined && !yaEsta && retomaPago(pedido, estado);
  const porCobrar = pedido && (retoma && !completo ? conPagoAcordado(pedido) : pedido);
  const saleDeNuevo = pedido !== undefined && !yaEsta && haLlegado(pedido) && sePuedeDespachar({ estado });
  const seCorrige =
    saleDeNuevo &&
    motivoParaNoCorregir(pedido) === "" &&
    has("pedidos:editar") &&
    has("pedidos:cambiar_estado");
  const avisos = useAvisos(pedido, yaEsta ? "" : estado);
  const leaveDialog = useLeaveDialog();
  useUnsavedWork(!yaEsta && (comentario !== "" || recibido !== NADA) && { comentario, recibido });

  async function cambiar() {
    const falta =
      loQueFalta(estado, comentario) ||
      (!avisos && CONSULTANDO) ||
      (seCobra && loQueFaltaCobrar(porCobrar, recibido));
    if (falta) return setError(falta);
    // On credit any amount will do, also the one that was read before the field held something else.
    if (!sonPosibles(campos.current)) return;
    setEnviando(true);
    setError("");
    try {
      const acuerdo = retoma ? { sinPagoAcordado: completo } : undefined;
      await onUpdatePedidoStatus(
        listado.id,
        estado,
        comentario,
        seCobra ? recaudoEnviado(recibido) : undefined,
        acuerdo,
      );
      alCerrar();
    } catch (fallo) {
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
            disabled={enviando || yaEsta || yaNoEsta}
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
        {estado !== "" && !avisos && !yaNoEsta && <p className={styles.nota}>Consultando el pedido…</p>}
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
        {seCobra && porCobrar && (
          <CobroDeOficina pedido={porCobrar} conCupo={conCupo} recibido={recibido} alCambiar={setRecibido} />
        )}
        <CampoArea
          etiqueta="Comentario *"
          rows={3}
          maxLength={500}
          value={comentario}
          onValueChange={setComentario}
        />
        {yaNoEsta && <Aviso>El pedido ya no existe: lo eliminaron.</Aviso>}
        {yaEsta
          ? !enviando && <p role="status">{`El pedido ya está en estado ${actual}.`}</p>
          : error && <Aviso>{error}</Aviso>}
      </fieldset>
    </AdminModal>
  );
}

const CONSULTANDO = "Espera a que se consulte el pedido.";

/** What to know before the change. Null while the order isn't known, or whether its driver is still on his way. */
function useAvisos(pedido: Pedido | undefined, hacia: string): string[] | null {
  const rutas = pedido?.manifiestoId ? [pedido.manifiestoId] : [];
  const { data, loading } = useConsultaViva(consultasPor("manifiestos_entrega", DOCUMENT_ID, rutas));
  if (!pedido || loading) return null;
  if (hacia === "") return [];
  const ruta = data?.[0]?.data.estado;
  const sinRuta = avisoDeRutaCerrada(hacia, ruta);
  return [...dineroQueVuelve(pedido, hacia, { enRuta: ruta === "EN_CURSO" }), ...(sinRuta ? [sinRuta] : [])];
}

interface PropsCobro extends Pick<Props, "conCupo"> {
  pedido: Pedido;
  recibido: Recibido;
  alCambiar: (recibido: Recibido) => void;
}

function CobroDeOficina({ pedido, conCupo, recibido, alCambiar }: PropsCobro) {
  const porCobrar = totalPorCobrar(pedido);
  if (porCobrar === 0) return <p className={styles.nota}>No hay nada por cobrar.</p>;
  return (
    <>
      <p className={styles.nota}>
        Por cobrar: {formatCopExacto(porCobrar)}.{" "}
        {pedido.creditoUsar
          ? "Escribe lo que pagó el cliente; el resto lo queda debiendo."
          : `Escribe cómo lo pagó el cliente. Si queda debiendo, ${conCupo ? "edita antes" : "dale antes un cupo en Cartera, edita"} el pedido y márcalo como venta a crédito.`}
      </p>
      <DineroRecibido recibido={recibido} alCambiar={alCambiar} />
    </>
  );
}

/** What the office delivers is delivered whole. */
function totalPorCobrar(pedido: Pedido): number {
  return calcularTotalACobrar(pedido, lineasDeEntrega(pedido));
}

/** What is booked of a delivery in part: its approval changes nothing of that. */
function comoSeCobro({ registroEntrega, creditoUsar, creditoSaldoPendiente = 0 }: Pedido): string {
  const cobrado = `En la entrega se cobraron ${formatCopExacto(registroEntrega?.recaudo.monto ?? 0)}.`;
  const debe = creditoUsar ? creditoSaldoPendiente : 0;
  const saldo = debe > 0 ? `El cliente debe ${formatCopExacto(debe)}.` : "El cliente no debe nada.";
  return `${cobrado} ${saldo} La factura queda por lo que se entregó.`;
}

function loQueFalta(estado: string, comentario: string): string {
  if (estado === "") return "Elige el nuevo estado.";
  return comentario.trim() === "" ? "Escribe por qué cambia de estado." : "";
}

function loQueFaltaCobrar(pedido: Pedido | undefined, recibido: Recibido): string {
  if (!pedido) return CONSULTANDO;
  const acordado = { totalACobrar: totalPorCobrar(pedido), aCredito: pedido.creditoUsar === true };
  return loQueFaltaRecibir(recibido, acordado);
}
