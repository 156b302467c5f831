/*
 * Takes a payment on one invoice from the form to the server. `abonoNuevo` turns the fields into a
 * request with an id of its own, `registrarAbonoFactura` sends it through `sendKept`, and the
 * outcome goes to the screen as a step of `ir`. With `pendiente` the same component sends the kept
 * request again, and the fields have no part in it. `useReportesPerdidos` offers reported money of
 * the same amount, and the report that is ticked travels with the request.
 */
import { useState } from "react";
import { importeCobrable, medioEnviado } from "#domain/cartera/cobros";
import type { FilaFactura, MedioCobro } from "#domain/cartera/consultas";
import { formatCopExacto } from "#domain/dinero";
import { aMilisegundos, diaCorto, diaEnBogota } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import {
  consultarReportesPerdidos,
  isFinalRefusal,
  newClientRequestId,
  registrarAbonoCliente,
  sendKept,
} from "../../services";
import { mensajeErrorCartera } from "../../services/cartera/errores";
import { invalidarCacheCartera } from "../../services/cartera/preparar";
import {
  type AbonoPendiente,
  abonoPendiente as guardian,
  leerAbonoPendiente,
} from "../../services/cartera/solicitudes";
import { bringFormIntoSight } from "../../ui/bringIntoSight";
import { CampoCasilla } from "../../ui/fields/CampoCasilla";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { showSuccess, showWarning } from "../../ui/notifier";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useLectura } from "../../ui/useLectura";
import { useConsultaCartera, useRevisionCartera } from "../consultas";
import type { AbonoEscrito } from "../lugar";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Cifras } from "../piezas/Cifras";
import { Formulario } from "../piezas/Formulario";
import { EN_EFECTIVO, MedioDeCobro } from "../piezas/MedioDeCobro";
import styles from "./cobros.module.css";

interface Props {
  factura: FilaFactura;
  /** What stands in the form from its beginning. */
  inicial: AbonoEscrito | null;
  /** One that has left, here or in another window, and whose answer is missing. */
  pendiente?: AbonoPendiente;
}

/**
 * A payment on one invoice. Once it has left, it stays on the device until the server has answered. If the answer is
 * lost, this form makes way for one that only asks what became of the payment: a second one would be another payment.
 */
export function AbonoFactura({ factura: elegida, inicial, pendiente }: Props) {
  const { ocupado, ejecutar, ir } = useMesa();
  const { has } = usePermissions();
  const { clienteId, pedidoId } = elegida;
  // Others collect as well while the form is open.
  const alDia = useConsultaCartera("facturas", [clienteId, "", "TODAS", pedidoId]).data?.facturas;
  // The row read anew goes before the chosen one, so the balance and the maximum follow what
  // others collect. Until it has arrived, or if the answer doesn't contain it, the chosen row
  // serves.
  const factura = alDia?.find(({ id }) => id === elegida.id) ?? elegida;
  const maximo = importeCobrable(factura);
  /** Until somebody types another amount, all that is owed. */
  const [escrito, setEscrito] = useState(inicial ? inicial.importe : null);
  // Null means untouched, and the field then follows the maximum: if that falls from 100 to 60, so
  // does the amount. A typed 80 stays 80, and a typed 0 stays 0, because `??` gives way only to
  // null.
  const importe = escrito ?? maximo;
  const [medio, setMedio] = useState<MedioCobro>(inicial ?? EN_EFECTIVO);
  const { perdidos, elegido, elegir } = useReportesPerdidos(factura.pedidoId, importe);
  // A form that opens with `inicial` counts as unsaved from the start, since its amount isn't
  // null. A pending payment doesn't count: it has left already, and is no draft.
  const dejar = useUnsavedWork(
    !pendiente && (escrito !== null || medio !== EN_EFECTIVO) && { importe, medio },
  );

  function abonoNuevo(): AbonoPendiente {
    const requestId = newClientRequestId();
    const solicitud = {
      pedidoId: factura.pedidoId,
      importe,
      ...medioEnviado(medio),
      ...(elegido && { reporteId: elegido }),
      requestId,
    };
    // The invoice is kept beside the request because `Cartera` draws the verifying form from it,
    // with `solicitud` as what stands in the fields.
    return { requestId, clienteId: factura.clienteId, factura, solicitud };
  }

  function registrarAbonoFactura() {
    // Settled before anything is sent, so that `alFallar` can compare this very id with what is
    // still kept. A pending request goes out again with its old `requestId`.
    const request = pendiente ?? abonoNuevo();
    return ejecutar({
      hacer: () =>
        sendKept({
          request,
          keeper: guardian,
          send: ({ solicitud }) => registrarAbonoCliente(solicitud),
          isFinal: (error) => isFinalRefusal("registrarAbonoCliente", error),
          busyText: "Hay un cobro pendiente de confirmación. Revísalo desde Cartera antes de registrar otro.",
        }),
      alLograr: () => {
        // `ir` lets both steps through even while the payment still counts as running or pending.
        ir(pendiente ? { tipo: "abonoVerificado" } : { tipo: "terminarAbono", abonado: true });
        invalidarCacheCartera();
        showSuccess("Abono registrado. Se liberó el cupo correspondiente.");
      },
      alFallar: (error) => {
        showWarning(mensajeErrorCartera(error));
        // Whether this request is still kept decides what follows. New and kept: the answer is
        // open, so the form closes and the verifying one can take over. New and not kept: the form
        // stays, with what was typed. Pending and no longer kept: its invoice and contents are
        // handed back to be edited. Pending and still kept: nothing moves, and it can be verified
        // once more.
        const conservado = leerAbonoPendiente()?.requestId === request.requestId;
        if (!pendiente && conservado) ir({ tipo: "terminarAbono" });
        if (pendiente && !conservado) ir({ tipo: "abonoRechazado", factura, escrito: pendiente.solicitud });
      },
    });
  }

  // A maximum of zero blocks only a new payment. The pending one may itself be what brought the
  // balance to zero, and must still be verifiable. It has no cancel action, since closing the form
  // wouldn't settle it.
  return (
    <div ref={bringFormIntoSight}>
      <Apartado superficie titulo={`Abono · ${factura.facturaNum || factura.pedidoId}`}>
        <Formulario
          etiqueta="Registrar abono"
          ocupado={ocupado}
          bloqueado={pendiente !== undefined}
          boton={textoDelBoton(ocupado, pendiente !== undefined)}
          botonBloqueado={!has("contabilidad:registrar_cobros") || (!pendiente && maximo === 0)}
          alCancelar={pendiente ? undefined : () => dejar(() => ir({ tipo: "terminarAbono" }))}
          alEnviar={registrarAbonoFactura}
          cabecera={
            <>
              <Cifras
                cifras={[
                  ["Cliente", factura.clienteNombre],
                  ["Saldo pendiente", formatCopExacto(factura.saldoPendiente)],
                ]}
              />
              {!pendiente && maximo === 0 && (
                <p className={styles.pendiente} role="status">
                  Ya no queda nada por cobrar de esta factura.
                </p>
              )}
              {pendiente && !ocupado && (
                <p className={styles.pendiente} role="status">
                  Este cobro está pendiente de confirmación. Verifícalo para continuar; se conserva la misma
                  solicitud para evitar duplicados.
                </p>
              )}
            </>
          }
        >
          <CampoImporte
            etiqueta="Importe *"
            required
            emptyZero
            min={0.01}
            max={maximo}
            propuesto={escrito === null}
            value={importe}
            onValueChange={setEscrito}
          />
          <MedioDeCobro medio={medio} onChange={setMedio} />
          {!pendiente &&
            perdidos.map(({ id, reportadoPorNombre, createdAt }) => (
              <CampoCasilla
                key={id}
                etiqueta={`Es el dinero que ${reportadoPorNombre} reportó el ${diaCorto(diaEnBogota(aMilisegundos(createdAt)))}`}
                value={elegido === id}
                onValueChange={(es) => elegir(es ? id : "")}
              />
            ))}
        </Formulario>
      </Apartado>
    </div>
  );
}

/** Reported money that couldn't be found: an equal amount may be that, or another payment. Only somebody can say. */
function useReportesPerdidos(pedidoId: string, importe: number) {
  const [elegido, elegir] = useState("");
  const revision = useRevisionCartera();
  const { data } = useLectura({
    key: pedidoId,
    revision,
    ask: async () => (await consultarReportesPerdidos(pedidoId)).reportes,
  });
  // Only reports of exactly this amount are offered: with 50 in the field one of 50 appears, one
  // of 49 doesn't.
  const perdidos = (data ?? []).filter((reporte) => reporte.importe === importe);
  // A choice counts only while its report is on offer. If the amount goes from 50 to 60, the id
  // given out is empty and no `reporteId` is sent; back at 50 the remembered choice counts again.
  return { perdidos, elegido: perdidos.some(({ id }) => id === elegido) ? elegido : "", elegir };
}

/**
 * The running operation is asked about first, so a verification under way also reads
 * "Confirmando…".
 */
function textoDelBoton(ocupado: boolean, pendiente: boolean): string {
  if (ocupado) return "Confirmando…";
  return pendiente ? "Verificar cobro" : "Registrar abono";
}
