import { useEffect, useRef, useState } from "react";
import { importeCobrable } from "#domain/cartera/cobros";
import type { FilaFactura } from "#domain/cartera/consultas";
import { formatCopExacto } from "#domain/dinero";
import { usePermissions } from "../../auth";
import { isFinalRefusal, newClientRequestId, registrarAbonoCliente, sendKept } from "../../services";
import { invalidarCacheCartera } from "../../services/cartera/preparar";
import { type AbonoPendiente, abonoPendiente as guardian } from "../../services/cartera/solicitudes";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { showSuccess } from "../../ui/notifier";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Cifras } from "../piezas/Cifras";
import { Formulario } from "../piezas/Formulario";
import { EN_EFECTIVO, MedioDeCobro, medioEnviado } from "../piezas/MedioDeCobro";
import styles from "./cobros.module.css";

/**
 * A payment on one invoice. Once it has left, it stays on the device until the server has answered, and until then this
 * form only asks what became of it: a second one would be another payment.
 */
export function AbonoFactura({ factura }: { factura: FilaFactura }) {
  const { ocupado, ejecutar, abonoPendiente: pendiente, ir } = useMesa();
  const { has } = usePermissions();
  const maximo = importeCobrable(factura);
  const [importe, setImporte] = useState(maximo);
  const [medio, setMedio] = useState(EN_EFECTIVO);
  const escrito = importe !== maximo || medio !== EN_EFECTIVO;
  useUnsavedWork(!pendiente && escrito && { importe, medio });
  const marco = useRef<HTMLDivElement>(null);

  // The button that opened the form may stand far below it.
  useEffect(() => {
    marco.current?.scrollIntoView({ block: "center" });
    marco.current?.querySelector<HTMLElement>("input:enabled")?.focus({ preventScroll: true });
  }, []);

  function abonoNuevo(): AbonoPendiente {
    const requestId = newClientRequestId();
    const solicitud = { pedidoId: factura.pedidoId, importe, ...medioEnviado(medio), requestId };
    return { requestId, clienteId: factura.clienteId, factura, solicitud };
  }

  const registrarAbonoFactura = () =>
    ejecutar({
      hacer: () =>
        sendKept({
          request: pendiente ?? abonoNuevo(),
          keeper: guardian,
          send: ({ solicitud }) => registrarAbonoCliente(solicitud),
          isFinal: (error) => isFinalRefusal("registrarAbonoCliente", error),
          busyText: "Hay un cobro pendiente de confirmación. Revísalo desde Cartera antes de registrar otro.",
        }),
      alLograr: () => {
        ir({ tipo: "terminarAbono" });
        invalidarCacheCartera();
        showSuccess("Abono registrado. Se liberó el cupo correspondiente.");
      },
    });

  return (
    <div ref={marco}>
      <Apartado superficie titulo={`Abono · ${factura.facturaNum || factura.pedidoId}`}>
        <Formulario
          etiqueta="Registrar abono"
          ocupado={ocupado}
          bloqueado={pendiente !== null}
          boton={textoDelBoton(ocupado, pendiente !== null)}
          botonBloqueado={!has("contabilidad:registrar_cobros")}
          alCancelar={pendiente ? undefined : () => ir({ tipo: "terminarAbono" })}
          alEnviar={registrarAbonoFactura}
          cabecera={
            <>
              <Cifras
                cifras={[
                  ["Cliente", factura.clienteNombre],
                  ["Saldo pendiente", formatCopExacto(factura.saldoPendiente)],
                ]}
              />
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
            value={pendiente?.solicitud.importe ?? importe}
            onValueChange={setImporte}
          />
          <MedioDeCobro medio={pendiente?.solicitud ?? medio} onChange={setMedio} />
        </Formulario>
      </Apartado>
    </div>
  );
}

function textoDelBoton(ocupado: boolean, pendiente: boolean): string {
  if (ocupado) return "Confirmando…";
  return pendiente ? "Verificar cobro" : "Registrar abono";
}
