/*
 * Shows the history of a client's credit balance and offers to edit or void the entries that allow
 * it. Each stored movement first goes through comoMostrado, which fills the gaps of old records,
 * so the columns and the caller's handlers work with complete values. The reading and its paging
 * belong to the historial passed in, and the corrections themselves to the caller. The only state
 * kept here is which row is asking for confirmation.
 */
import { useState } from "react";
import type { HistorialSaldoFavor } from "#domain/cartera/historialSaldoFavor";
import { formatCop } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import { momentoEscrito } from "#domain/tiempo";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { VerMas } from "../../ui/lists/VerMas";
import { BotonAccion } from "../../ui/toolbar";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { nombreDeUsuario } from "../piezas/usuarios";
import styles from "./saldos.module.css";
import type { useHistorialSaldo } from "./useHistorialSaldo";

/** A movement as the list needs it: old ones lack some of their fields. */
export interface MovimientoMostrado {
  id: string;
  tipo: string;
  anticipo: number;
  /**
   * Whether the amount is shown with a minus sign; comoMostrado derives it from the type and the
   * delta.
   */
  resta: boolean;
  motivo: string;
  motivoTipo: string;
  explicacion: string;
  documentoOrigen: string;
  /** The order whose return left this amount, or which used it. */
  pedidoId: string;
  anulado: boolean;
  version: number;
  createdAt: string;
  createdBy: string;
  createdByName: string;
}

interface Props {
  historial: ReturnType<typeof useHistorialSaldo>;
  bloqueado: boolean;
  alEditar: (movimiento: MovimientoMostrado) => void;
  alAnular: (movimiento: MovimientoMostrado) => void;
}

/** What came into a credit balance and what left it. What came in can be corrected as long as it hasn't been used. */
export function MovimientosSaldo({ historial, bloqueado, alEditar, alAnular }: Props) {
  const { adminUsers } = useMesa();
  // Id of the movement whose confirmation is open under its row; empty for none. Holding a single
  // id means that asking about one row closes the question on another.
  const [anulando, setAnulando] = useState("");
  const { filas, loading, error, retry } = historial;

  const columnas: Columna<MovimientoMostrado>[] = [
    { titulo: "Fecha", principal: true, celda: ({ createdAt }) => momentoEscrito(createdAt) },
    {
      titulo: "Motivo",
      sola: true,
      celda: ({ motivo, anulado, explicacion, documentoOrigen }) => (
        <>
          {motivo}
          {anulado && " · Anulado"}
          {explicacion && <span className={styles.detalle}>{explicacion}</span>}
          {documentoOrigen && <span className={styles.detalle}>Origen: {documentoOrigen}</span>}
        </>
      ),
    },
    {
      titulo: "Importe",
      importe: true,
      // The sign comes from resta, and a voided movement shows its amount without any.
      celda: ({ anticipo, resta, anulado }) => {
        const signo = resta ? "− " : "+ ";
        return `${anulado ? "" : signo}${formatCop(anticipo)}`;
      },
    },
    { titulo: "Responsable", celda: (movimiento) => autorDe(movimiento, adminUsers) },
    {
      titulo: "Acción",
      acciones: true,
      celda: (movimiento) => {
        // Only a credit that came in and still stands can be corrected, so other types and voided
        // entries get no buttons.
        if (movimiento.tipo !== "ANTICIPO" || movimiento.anulado) return null;
        // A credit tied to an order is corrected through its invoice, so the cell names that
        // document instead of offering buttons.
        if (movimiento.pedidoId) return `Se corrige en la factura ${movimiento.documentoOrigen}`;
        return (
          <>
            <BotonAccion
              disabled={bloqueado}
              onClick={() => {
                // Closes a confirmation left open, so that a question about voiding doesn't stay
                // on screen while a movement is being edited.
                setAnulando("");
                alEditar(movimiento);
              }}
            >
              Editar
            </BotonAccion>
            <BotonAccion disabled={bloqueado} onClick={() => setAnulando(movimiento.id)}>
              Anular
            </BotonAccion>
          </>
        );
      },
    },
  ];

  // A failure doesn't replace the list: rows already read stay below the message. The two notices
  // for an empty list exclude each other, one while the first reading runs and the other once it
  // has ended with no rows.
  return (
    <Apartado titulo="Historial de saldo a favor">
      {error !== undefined && (
        <Falla
          texto={error instanceof Error ? error.message : "No se pudo consultar el saldo."}
          boton="Reintentar consulta"
          ocupado={loading}
          alReintentar={retry}
        />
      )}
      {loading && !filas && <Vacia>Consultando movimientos del saldo a favor…</Vacia>}
      {filas?.length === 0 && !loading && <Vacia>No hay saldos registrados.</Vacia>}
      {filas && filas.length > 0 && (
        <Tabla
          etiqueta="Movimientos de saldo a favor"
          columnas={columnas}
          filas={filas.map(comoMostrado)}
          bajoFila={(movimiento) =>
            movimiento.id === anulando && (
              <div className={styles.confirmacion}>
                <p>
                  ¿Anular este saldo de {formatCop(movimiento.anticipo)}? Se descontará del disponible y
                  quedará en el historial.
                </p>
                <BotonAccion disabled={bloqueado} onClick={() => setAnulando("")}>
                  Cancelar
                </BotonAccion>
                <BotonAccion
                  principal
                  tono="rojo"
                  disabled={bloqueado}
                  onClick={() => {
                    // The question closes before the caller takes over, so it doesn't stay open
                    // whether voiding then succeeds or fails.
                    setAnulando("");
                    alAnular(movimiento);
                  }}
                >
                  Confirmar anulación
                </BotonAccion>
              </div>
            )
          }
        />
      )}
      <VerMas texto="Ver más" lista={historial} bloqueado={bloqueado} />
    </Apartado>
  );
}

/**
 * Turns a stored movement into the shape shown. A record without a type counts as ANTICIPO. Any
 * other type subtracts whatever its delta, while an ANTICIPO does so only with a negative one: a
 * delta of −20 gives resta true, and 20 gives false. Only a literal true counts as voided.
 */
function comoMostrado(movimiento: HistorialSaldoFavor["movimientos"][number]): MovimientoMostrado {
  const tipo = aTexto(movimiento.tipo) || "ANTICIPO";
  return {
    id: movimiento.id,
    tipo,
    anticipo: movimiento.anticipo,
    createdAt: movimiento.createdAt,
    resta: tipo !== "ANTICIPO" || aNumero(movimiento.delta) < 0,
    motivo: movimiento.motivo,
    motivoTipo: aTexto(movimiento.motivoTipo),
    explicacion: aTexto(movimiento.explicacion),
    documentoOrigen: aTexto(movimiento.documentoOrigen),
    pedidoId: aTexto(movimiento.pedidoId),
    anulado: movimiento.anulado === true,
    version: aNumero(movimiento.version),
    createdBy: aTexto(movimiento.createdBy),
    createdByName: aTexto(movimiento.createdByName),
  };
}

/** Old movements name their author by his id only. */
function autorDe(
  { createdBy, createdByName }: MovimientoMostrado,
  usuarios: Parameters<typeof nombreDeUsuario>[0],
): string {
  const nombre = createdByName.trim();
  // Without an author id the name stands in for it, so the lookup and the fallback below still
  // have something to work with.
  const id = createdBy.trim() || nombre;
  // A name equal to the id tells nothing new, so the person is looked up. With "u7" in both fields
  // the list's name for u7 is shown, or "u7" itself if the list doesn't hold it; with both empty
  // and no match the result is "Sistema".
  if (nombre !== "" && nombre !== id) return nombre;
  return nombreDeUsuario(usuarios, id) || id || "Sistema";
}
