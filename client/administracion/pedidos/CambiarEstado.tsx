import { useState } from "react";
import { restarImporte } from "#domain/cartera/saldoFavor";
import { formatCop, getNetOrderTotal } from "#domain/dinero";
import { ESTADOS_PEDIDO, estadoDePedido, mismoEstado } from "#domain/pedidos/pedido";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import type { LocalOrder } from "../../data/pedidos";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Aviso } from "../../ui/forms/Aviso";
import { AdminModal } from "../../ui/frames/AdminModal";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./pedidos.module.css";

interface Props extends Pick<PropsAdministracion, "onUpdatePedidoStatus"> {
  pedido: LocalOrder;
  alCerrar: () => void;
}

/** Moves an order to another state by hand: why, and with how much money when the client has it. */
export function CambiarEstado({ pedido, onUpdatePedidoStatus, alCerrar }: Props) {
  const { has } = usePermissions();
  const [estado, setEstado] = useState("");
  const [comentario, setComentario] = useState("");
  const [efectivo, setEfectivo] = useState(0);
  const [transferencia, setTransferencia] = useState(0);
  const [banco, setBanco] = useState("");
  const [enviando, setEnviando] = useState(false);
  const [error, setError] = useState("");
  const actual = estadoDePedido(pedido);
  const posibles = (has("pedidos:cambiar_estado") ? ESTADOS_PEDIDO : (["ANULADO"] as const)).filter(
    (uno) => !mismoEstado(uno, actual),
  );
  const entregado = estado === "ENTREGADO";
  const porCobrar = restarImporte(getNetOrderTotal(pedido));

  async function cambiar() {
    const falta = loQueFalta({ estado, comentario, transferencia, banco, efectivo, porCobrar });
    if (falta) return setError(falta);
    setEnviando(true);
    setError("");
    const recaudo = { montoEfectivo: efectivo, montoTransferencia: transferencia, banco: banco.trim() };
    try {
      await onUpdatePedidoStatus(pedido.id, estado, comentario, entregado ? recaudo : undefined);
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
      subtitle={`${pedido.facturaNum || pedido.id} · ${pedido.clienteNombre} · ${actual}`}
      maxWidth="460px"
      mobileFullHeight={false}
      footer={
        <div className={styles.pie}>
          <BotonAccion disabled={enviando} onClick={alCerrar}>
            Cancelar
          </BotonAccion>
          <BotonAccion principal tono="azul" disabled={enviando} onClick={() => void cambiar()}>
            {enviando ? "Cambiando…" : "Cambiar estado"}
          </BotonAccion>
        </div>
      }
    >
      <div className={styles.campos}>
        <CampoSeleccion
          etiqueta="Nuevo estado *"
          value={estado}
          onValueChange={setEstado}
          opciones={[
            { valor: "", etiqueta: "Elige el estado" },
            ...posibles.map((valor) => ({ valor, etiqueta: valor })),
          ]}
        />
        {entregado && (
          <>
            <p className={styles.nota}>Por cobrar: {formatCop(porCobrar)}. Escribe lo que pagó el cliente.</p>
            <div className={styles.dos}>
              <CampoImporte
                min={0}
                emptyZero
                placeholder="0"
                etiqueta="Efectivo"
                value={efectivo}
                onValueChange={setEfectivo}
              />
              <CampoImporte
                min={0}
                emptyZero
                placeholder="0"
                etiqueta="Transferencia"
                value={transferencia}
                onValueChange={setTransferencia}
              />
            </div>
            {transferencia > 0 && <CampoTexto etiqueta="Banco *" value={banco} onValueChange={setBanco} />}
          </>
        )}
        <CampoArea
          etiqueta="Comentario *"
          rows={3}
          maxLength={500}
          value={comentario}
          onValueChange={setComentario}
        />
        {error && <Aviso>{error}</Aviso>}
      </div>
    </AdminModal>
  );
}

interface Escrito {
  estado: string;
  comentario: string;
  efectivo: number;
  transferencia: number;
  banco: string;
  porCobrar: number;
}

function loQueFalta({ estado, comentario, efectivo, transferencia, banco, porCobrar }: Escrito): string {
  if (estado === "") return "Elige el nuevo estado.";
  if (comentario.trim() === "") return "Escribe por qué cambia de estado.";
  if (estado !== "ENTREGADO") return "";
  if (transferencia > 0 && banco.trim() === "") return "Indica el banco de la transferencia.";
  return efectivo + transferencia > porCobrar ? "El recaudo no puede superar el valor del pedido." : "";
}
