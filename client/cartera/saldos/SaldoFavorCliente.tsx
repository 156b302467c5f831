import { useEffect, useState } from "react";
import { esMotivoSaldoFavor, MOTIVOS_SALDO_FAVOR } from "#domain/cartera/motivosSaldoFavor";
import { nombreALaVista } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { formatCop } from "#domain/dinero";
import { aMilisegundos } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import {
  corregirSaldoFavorCliente,
  isFinalRefusal,
  mirror,
  newClientRequestId,
  registrarSaldoFavorCliente,
  sendKept,
} from "../../services";
import {
  leerSaldoFavorPendiente,
  type SolicitudSaldoFavor,
  saldoFavorPendiente,
} from "../../services/cartera/solicitudes";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { showWarning } from "../../ui/notifier";
import { claveDeCliente, useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Formulario } from "../piezas/Formulario";
import { usePendiente } from "../usePendiente";
import { type MovimientoMostrado, MovimientosSaldo } from "./MovimientosSaldo";
import styles from "./saldos.module.css";
import { useHistorialSaldo } from "./useHistorialSaldo";

interface Escrito {
  anticipo: number;
  motivoTipo: string;
  explicacion: string;
}

const VACIO: Escrito = { anticipo: 0, motivoTipo: "", explicacion: "" };
const OPCIONES = [
  { valor: "", etiqueta: "Seleccionar motivo" },
  ...MOTIVOS_SALDO_FAVOR.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre })),
];
const EXITO_MS = 4000;

/** Money that a client has in his favour: what comes in, its corrections, and what has become of it. */
export function SaldoFavorCliente({ cliente }: { cliente: ClienteConId }) {
  const clienteId = claveDeCliente(cliente);
  const { ocupado, ejecutar, ir } = useMesa();
  const puedeVer = usePermissions().has("contabilidad:ver_cartera");
  const [pendiente, releer] = usePendiente(() => leerSaldoFavorPendiente(clienteId));
  const [escrito, setEscrito] = useState(VACIO);
  const [editando, setEditando] = useState<MovimientoMostrado | null>(null);
  const [error, setError] = useState("");
  const [exito, setExito] = useTextoPasajero();
  const historial = useHistorialSaldo(clienteId, cliente.saldoFavorUpdatedAt ?? "");
  const mostrado: Escrito = pendiente ?? escrito;
  const cambiar = (cambios: Partial<Escrito>) => setEscrito({ ...escrito, ...cambios });

  function empezarDeNuevo() {
    setEscrito(VACIO);
    setEditando(null);
    setError("");
  }

  function registrarSaldoFavor(solicitud: SolicitudSaldoFavor) {
    const esNueva = pendiente === null && solicitud.accion !== "ANULAR";
    if (!(Number.isSafeInteger(solicitud.anticipo) && solicitud.anticipo > 0 && solicitud.motivo)) {
      return setError("Completa Anticipo y selecciona un motivo.");
    }
    if (esNueva && !esMotivoSaldoFavor(solicitud)) {
      return setError("Completa Anticipo y selecciona un motivo.");
    }
    setError("");
    setExito("");
    return ejecutar({
      hacer: () =>
        sendKept({
          request: solicitud,
          keeper: saldoFavorPendiente(clienteId),
          send: enviar,
          isFinal: (fallo) => isFinalRefusal("registrarSaldoFavorCliente", fallo),
          busyText: "Hay un registro pendiente de confirmar. Reintenta para consultar su resultado.",
        }),
      alLograr: ({ clienteActualizado, repetido = false }) => {
        releer();
        empezarDeNuevo();
        setExito(textoDeExito(solicitud, repetido));
        const { id, updatedAt } = clienteActualizado;
        // The newer balance makes the history read itself anew.
        mirror("clientes", id, clienteActualizado, { versionMillis: aMilisegundos(updatedAt) }).catch(() =>
          showWarning("El saldo se guardó. Su resumen se actualizará al sincronizar."),
        );
      },
      alFallar: (fallo) => {
        releer();
        const final = isFinalRefusal("registrarSaldoFavorCliente", fallo);
        if (final && solicitud.accion) {
          empezarDeNuevo();
          historial.retry();
        }
        const texto = fallo instanceof Error ? fallo.message : "No se confirmó el registro.";
        setError(final ? texto : `${texto} Reintenta para comprobarlo sin duplicarlo.`);
      },
    });
  }

  const deFormulario = (): SolicitudSaldoFavor => ({
    clienteId,
    anticipo: escrito.anticipo,
    motivoTipo: escrito.motivoTipo,
    motivo: MOTIVOS_SALDO_FAVOR.find(({ id }) => id === escrito.motivoTipo)?.nombre ?? "",
    explicacion: escrito.explicacion.trim(),
    documentoOrigen: "",
    requestId: newClientRequestId(),
    ...(editando && { accion: "EDITAR", movimientoId: editando.id, version: editando.version }),
  });
  const anulacionDe = (movimiento: MovimientoMostrado): SolicitudSaldoFavor => {
    const {
      id: movimientoId,
      version,
      anticipo,
      motivo,
      motivoTipo,
      explicacion,
      documentoOrigen,
    } = movimiento;
    return {
      clienteId,
      anticipo,
      motivo,
      motivoTipo,
      explicacion,
      documentoOrigen,
      requestId: newClientRequestId(),
      accion: "ANULAR",
      movimientoId,
      version,
    };
  };

  /** Whoever sees only balances has no other section to go to. */
  const salir = () =>
    ir(puedeVer ? { tipo: "seccion", seccion: "CLIENTES" } : { tipo: "cliente", clienteId: "" });

  const { primera } = historial;
  const deHistorial =
    primera &&
    aMilisegundos(cliente.saldoFavorUpdatedAt) <=
      aMilisegundos(primera.clienteActualizado?.saldoFavorUpdatedAt);
  const disponible = deHistorial ? primera.disponible : (cliente.saldoFavorDisponible ?? 0);

  return (
    <>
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
          boton={textoDelBoton({ ocupado, pendiente: pendiente !== null, editando: editando !== null })}
          alCancelar={() => (editando && !pendiente ? empezarDeNuevo() : salir())}
          alEnviar={() => registrarSaldoFavor(pendiente ?? deFormulario())}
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
              {error && (
                <p className={styles.error} role="alert">
                  {error}
                </p>
              )}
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
            value={mostrado.anticipo}
            onValueChange={(anticipo) => cambiar({ anticipo })}
          />
          <CampoSeleccion
            etiqueta="Motivo *"
            opciones={OPCIONES}
            value={mostrado.motivoTipo}
            onValueChange={(motivoTipo) => cambiar({ motivoTipo })}
          />
          <CampoTexto
            etiqueta="Explicación"
            maxLength={500}
            value={mostrado.explicacion}
            onValueChange={(explicacion) => cambiar({ explicacion })}
          />
        </Formulario>
      </Apartado>
      <MovimientosSaldo
        historial={historial}
        bloqueado={ocupado || pendiente !== null}
        alEditar={(movimiento) => {
          setEditando(movimiento);
          const { anticipo, motivoTipo, explicacion } = movimiento;
          setEscrito({ anticipo, motivoTipo, explicacion });
          setError("");
          setExito("");
        }}
        alAnular={(movimiento) => registrarSaldoFavor(anulacionDe(movimiento))}
      />
    </>
  );
}

function enviar(solicitud: SolicitudSaldoFavor) {
  const { accion, movimientoId = "", version = 0, ...saldo } = solicitud;
  return accion
    ? corregirSaldoFavorCliente({ ...saldo, accion, movimientoId, version })
    : registrarSaldoFavorCliente(saldo);
}

function textoDeExito({ accion }: SolicitudSaldoFavor, repetido: boolean): string {
  if (accion === "ANULAR") return "Saldo a favor anulado.";
  if (accion === "EDITAR") return "Saldo a favor actualizado.";
  return repetido ? "El saldo ya estaba registrado; no se duplicó." : "Saldo a favor registrado.";
}

function textoDelBoton(estado: { ocupado: boolean; pendiente: boolean; editando: boolean }): string {
  if (estado.ocupado) return "Guardando…";
  if (estado.pendiente) return "Reintentar";
  return estado.editando ? "Guardar cambios" : "Guardar";
}

/** A text that goes by itself. */
function useTextoPasajero(): [texto: string, mostrar: (texto: string) => void] {
  const [mostrado, setMostrado] = useState({ texto: "" });
  useEffect(() => {
    if (mostrado.texto === "") return;
    const espera = setTimeout(() => setMostrado({ texto: "" }), EXITO_MS);
    return () => clearTimeout(espera);
  }, [mostrado]);
  return [mostrado.texto, (texto) => setMostrado({ texto })];
}
