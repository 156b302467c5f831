/*
 * Shows a client's credit balance: the amount available, the form to register or correct credit,
 * and the list of movements below it. The form's hook owns what is typed and what is pending, and
 * the list hands it the movements to edit or void. While a request runs or awaits confirmation,
 * both form and list are locked. Cancelling first leaves an edit, and only without one, or with a
 * request pending, does it leave the client.
 */
import { useEffect, useRef } from "react";
import { MOTIVOS_SALDO_FAVOR } from "#domain/cartera/motivosSaldoFavor";
import { nombreALaVista } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { formatCop } from "#domain/dinero";
import { aMilisegundos } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { bringFormIntoSight } from "../../ui/bringIntoSight";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Aviso } from "../../ui/forms/Aviso";
import { claveDeCliente, useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Formulario } from "../piezas/Formulario";
import { MovimientosSaldo } from "./MovimientosSaldo";
import styles from "./saldos.module.css";
import { useFormularioSaldo } from "./useFormularioSaldo";
import { useHistorialSaldo } from "./useHistorialSaldo";

/**
 * The empty value stands for "nothing chosen" and matches the blank form, which can't be sent
 * without a reason.
 */
const OPCIONES = [
  { valor: "", etiqueta: "Seleccionar motivo" },
  ...MOTIVOS_SALDO_FAVOR.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre })),
];

/** Money that a client has in his favour: what comes in, its corrections, and what has become of it. */
export function SaldoFavorCliente({ cliente }: { cliente: ClienteConId }) {
  const clienteId = claveDeCliente(cliente);
  const { ir } = useMesa();
  // Decides only where leaving leads: to the section of clients, or to no client at all.
  const puedeVer = usePermissions().has("contabilidad:ver_cartera");
  // The client's balance date serves as the revision, so a newer client record has the history
  // read again.
  const historial = useHistorialSaldo(clienteId, cliente.saldoFavorUpdatedAt ?? "");
  // The history must exist before the form, which calls its `retry` when the server refuses a
  // correction: the movement shown may be out of date.
  const formulario = useFormularioSaldo(clienteId, historial.retry);
  const { escrito, cambiar, pendiente, ocupado, editando, error, exito } = formulario;

  const marco = useRef<HTMLDivElement>(null);
  // An edit starts from the list under the form, which may be out of view by then. `editando` is
  // an id, so passing from one movement to another scrolls again, while typing doesn't.
  useEffect(() => {
    if (editando) bringFormIntoSight(marco.current);
  }, [editando]);

  /** Whoever sees only balances has no other section to go to. */
  const salir = () =>
    ir(puedeVer ? { tipo: "seccion", seccion: "CLIENTES" } : { tipo: "cliente", clienteId: "" });

  // The balance reaches this screen by two ways, the client's record and the first page of the
  // history, and either may be the older one.
  const { primera } = historial;
  // The history wins when its date is the same or later. With the client at 1000 ms and the
  // history at 1000 or 2000, the history counts; with the client at 3000, the client's record
  // does. Until a first page has been read, the record is all there is.
  const deHistorial =
    primera &&
    aMilisegundos(cliente.saldoFavorUpdatedAt) <=
      aMilisegundos(primera.clienteActualizado?.saldoFavorUpdatedAt);
  // A client without a recorded balance shows as zero.
  const disponible = deHistorial ? primera.disponible : (cliente.saldoFavorDisponible ?? 0);

  return (
    <>
      <div ref={marco}>
        <Apartado
          superficie
          etiqueta="Ingresar saldo a favor del cliente"
          titulo="Ingresar saldo a favor"
          detalle={nombreALaVista(cliente)}
          acciones={
            <p className={styles.disponible}>
              Disponible: <strong>{formatCop(disponible)}</strong>
            </p>
          }
        >
          <Formulario
            etiqueta="Saldo a favor"
            ocupado={ocupado}
            bloqueado={pendiente !== null}
            boton={textoDelBoton({ ocupado, pendiente: pendiente !== null, editando: editando !== "" })}
            alCancelar={() => (editando && !pendiente ? formulario.dejarDeEditar() : salir())}
            alEnviar={formulario.guardar}
            cabecera={
              <>
                {editando && <p className={styles.nota}>Editando saldo a favor</p>}
                {pendiente && !ocupado && (
                  <p className={styles.nota} role="status">
                    Hay un registro pendiente de confirmar. Reintenta para consultar su resultado.
                    {pendiente.documentoOrigen &&
                      ` Origen del registro pendiente: ${pendiente.documentoOrigen}`}
                  </p>
                )}
              </>
            }
            pie={
              <>
                {error && <Aviso>{error}</Aviso>}
                {exito && (
                  <p className={styles.exito} role="status">
                    {exito}
                  </p>
                )}
              </>
            }
          >
            <CampoImporte
              etiqueta="Anticipo *"
              step={1}
              emptyZero
              value={escrito.anticipo}
              onValueChange={(anticipo) => cambiar({ anticipo })}
            />
            <CampoSeleccion
              etiqueta="Motivo *"
              opciones={OPCIONES}
              value={escrito.motivoTipo}
              onValueChange={(motivoTipo) => cambiar({ motivoTipo })}
            />
            <CampoTexto
              etiqueta="Explicación"
              maxLength={500}
              value={escrito.explicacion}
              onValueChange={(explicacion) => cambiar({ explicacion })}
            />
          </Formulario>
        </Apartado>
      </div>
      <MovimientosSaldo
        historial={historial}
        bloqueado={ocupado || pendiente !== null}
        alEditar={formulario.editar}
        alAnular={formulario.anular}
      />
    </>
  );
}

/**
 * The order follows what the button would do: a pending request is sent before anything typed, so
 * "Reintentar" comes before the texts for editing and for a new balance.
 */
function textoDelBoton(estado: { ocupado: boolean; pendiente: boolean; editando: boolean }): string {
  if (estado.ocupado) return "Guardando…";
  if (estado.pendiente) return "Reintentar";
  return estado.editando ? "Guardar cambios" : "Guardar";
}
