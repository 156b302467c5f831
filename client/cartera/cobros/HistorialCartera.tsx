/*
 * Lists the movements of a client's credit page by page, for all invoices or for one, and opens
 * the form that edits or voids a payment under its own row. The server is asked by client, cursor
 * and invoice, and the cursors passed so far are kept so that one can go back. Opening a form
 * freezes the page it was opened from, which then stands in for the live answer until the form
 * closes. Turning the page, choosing another invoice or finishing a correction closes the form,
 * and the first two ask before a typed reason for voiding is lost.
 */
import { useState } from "react";
import type { AbonoEditable, HistorialCredito } from "#domain/cartera/consultas";
import { etiquetaDeMovimiento } from "#domain/cartera/historial";
import { formatCopExacto } from "#domain/dinero";
import { momentoEscrito } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { consultarAbonoCliente } from "../../services";
import { mensajeErrorCartera } from "../../services/cartera/errores";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { BotonAccion, SelectorMenu } from "../../ui/toolbar";
import { leave, useUnsavedWork } from "../../ui/unsavedWork";
import { useConsultaCartera, useListaCartera } from "../consultas";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Paginas } from "../piezas/Paginas";
import { AnularAbono } from "./AnularAbono";
import styles from "./cobros.module.css";
import { EditarAbono } from "./EditarAbono";

type Movimiento = HistorialCredito["movimientos"][number];

/**
 * The payment that is being corrected. Its page stays as it was while the form is open: what others collect meanwhile
 * must not push the row away in which somebody is typing.
 */
type Abierto = { pagina: HistorialCredito; abonoId: string } & (
  | { para: "anular"; motivo: string }
  | { para: "editar"; abono: AbonoEditable }
);

/**
 * Serves the paging figures alone. The query carries no page size, so this has to agree with the
 * number of movements the server puts on a page.
 */
const POR_PAGINA = 5;
/**
 * A menu value that asks for more invoices instead of naming one. It must differ from every
 * pedidoId and from the empty text, which stands for all invoices.
 */
const MAS_FACTURAS = "+";

/** Everything that happened to a client's credit, five movements a page, and the payments that can be corrected. */
export function HistorialCartera({ clienteId }: { clienteId: string }) {
  const { lugar, ocupado, abonoPendiente, ejecutar, ir } = useMesa();
  const { has } = usePermissions();
  const [pedidoId, setPedidoId] = useState("");
  /** The cursor of each page from the first to the one that is shown. */
  const [cursores, setCursores] = useState<readonly string[]>([""]);
  const [abierto, setAbierto] = useState<Abierto | null>(null);
  // The last cursor belongs to the page on screen. With [""] that is the first page, with ["",
  // "a"] the second, and dropping the last entry leads back to the first.
  const cursor = cursores.at(-1) ?? "";
  const consulta = useConsultaCartera("historial", [clienteId, cursor, pedidoId]);
  const { loading, error, retry } = consulta;
  // The frozen page wins over a newer answer, for the totals and the paging as well as for the
  // rows.
  const data = abierto?.pagina ?? consulta.data;
  const bloqueado = ocupado || abonoPendiente !== null;
  // Only the reason for voiding is watched here, since EditarAbono watches its own fields. An
  // empty reason is falsy and so does not count as work.
  const dejarAnulacion = useUnsavedWork(abierto?.para === "anular" && abierto.motivo);
  const editando = abierto?.para === "editar";

  // Movements of a later page may have gone since: then there is nothing to show there.
  if (consulta.data?.movimientos.length === 0 && !loading && cursor !== "") setCursores([""]);

  // The form has to close together with the change of page: while one is open its frozen page is
  // what shows, and the new page would stay hidden behind it.
  function irAPagina(siguientes: readonly string[]) {
    setCursores(siguientes);
    setAbierto(null);
  }

  // Whoever has just registered a payment looks for it, and the last movement stands first.
  const [abonos, setAbonos] = useState(lugar.abonos);
  // Compared while rendering and not in an effect, so React renders again with the filter and the
  // cursors reset before the old page reaches the screen. Storing the new value first makes the
  // next pass compare equal, which ends the repetition.
  if (abonos !== lugar.abonos) {
    setAbonos(lugar.abonos);
    setPedidoId("");
    setCursores([""]);
  }

  // Reads the payment anew, because the form needs its limit and revisions. The page is the one
  // that was on screen at the click, so the row is still there when the answer comes, even if the
  // list has changed meanwhile.
  const cargarAbonoParaEditar = (pagina: HistorialCredito, abonoId: string) =>
    ejecutar({
      hacer: async () => {
        const abono = await consultarAbonoCliente(abonoId);
        // A payment of another client becomes an error instead of opening under this client's
        // history.
        if (abono.clienteId === clienteId) return abono;
        throw new Error("El abono pertenece a otro cliente. Actualiza la cartera.");
      },
      alLograr: (abono) => {
        ir({ tipo: "terminarAbono" });
        setAbierto({ para: "editar", pagina, abonoId, abono });
      },
    });

  // Voiding needs no reading beforehand. The reason lives in this state and not in the form, which
  // lets the guard above see it.
  const anular = (pagina: HistorialCredito, abonoId: string) =>
    setAbierto({ para: "anular", pagina, abonoId, motivo: "" });

  const columnas: Columna<Movimiento>[] = [
    ...COLUMNAS,
    {
      titulo: "Acción",
      acciones: true,
      // The actions appear only on payments in force, each under its own permission. An open edit
      // disables them on every row, but an open voiding does not: another payment may take its
      // place once the guard has let go of the typed reason.
      celda: (movimiento) =>
        data &&
        esAbonoVigente(movimiento) && (
          <>
            {has("contabilidad:editar_cobros") && (
              <BotonAccion
                disabled={bloqueado || editando}
                // It takes the place of whatever form is open.
                onClick={() => leave(() => void cargarAbonoParaEditar(data, movimiento.abonoId))}
              >
                Editar abono
              </BotonAccion>
            )}
            {has("contabilidad:anular_cobros") && (
              <BotonAccion
                disabled={bloqueado || editando}
                onClick={() => dejarAnulacion(() => anular(data, movimiento.abonoId))}
              >
                Anular abono
              </BotonAccion>
            )}
          </>
        ),
    },
  ];

  // The table calls this for each row, and only the row of the open payment gets a form. Checking
  // the movement as well keeps the form away from a row of another type that carries the same
  // abonoId.
  function formularioDe(movimiento: Movimiento) {
    if (!abierto || !esAbonoVigente(movimiento) || movimiento.abonoId !== abierto.abonoId) return null;
    const alCerrar = () => setAbierto(null);
    // Back to the first page, where the newest movements stand.
    const alTerminar = () => irAPagina([""]);
    return abierto.para === "editar" ? (
      <EditarAbono abono={abierto.abono} alCerrar={alCerrar} alTerminar={alTerminar} />
    ) : (
      <AnularAbono
        key={abierto.abonoId}
        abono={movimiento}
        motivo={abierto.motivo}
        alEscribir={(motivo) => setAbierto({ ...abierto, motivo })}
        alCerrar={() => dejarAnulacion(alCerrar)}
        alTerminar={alTerminar}
      />
    );
  }

  return (
    <Apartado
      titulo="Historial de cartera"
      detalle={data && <span aria-live="polite">Total de abonos {formatCopExacto(data.totalAbonos)}</span>}
      acciones={
        <FiltroDeFactura
          clienteId={clienteId}
          value={pedidoId}
          bloqueado={bloqueado || editando}
          onChange={(elegida) =>
            dejarAnulacion(() => {
              // The cursors were handed out for the previous choice of invoice, so the new one has
              // to start again from the first page.
              setPedidoId(elegida);
              irAPagina([""]);
            })
          }
        />
      }
    >
      {error !== undefined && (
        <Falla
          texto={mensajeErrorCartera(error)}
          boton="Reintentar historial"
          ocupado={loading}
          alReintentar={retry}
        />
      )}
      {loading && !data && (
        <progress className={styles.progreso} aria-label="Consultando historial de cartera" />
      )}
      {data?.movimientos.length === 0 && (
        <Vacia>{`No hay movimientos ${pedidoId ? "para esta factura" : "de cartera para este cliente"}.`}</Vacia>
      )}
      {data && data.movimientos.length > 0 && (
        <>
          <Tabla
            etiqueta="Movimientos de cartera"
            columnas={columnas}
            filas={data.movimientos}
            bajoFila={formularioDe}
          />
          <Paginas
            etiqueta="Páginas del historial"
            mostrados={data.movimientos.length}
            total={data.totalMovimientos}
            porPagina={POR_PAGINA}
            nombres={["movimiento", "movimientos"]}
            anterior={
              cursores.length > 1 ? () => dejarAnulacion(() => irAPagina(cursores.slice(0, -1))) : undefined
            }
            siguiente={
              data.siguiente
                ? () => dejarAnulacion(() => irAPagina([...cursores, data.siguiente]))
                : undefined
            }
            bloqueadas={ocupado || editando}
          />
        </>
      )}
    </Apartado>
  );
}

/**
 * A payment can be corrected while it has an id and has not been voided. Movements that record an
 * edit or a voiding are of other types and fail the first test.
 */
const esAbonoVigente = ({ tipo, abonoId, abonoAnulado }: Movimiento) =>
  tipo === "ABONO" && abonoId !== "" && !abonoAnulado;

/** Narrows the history to one invoice of the client; there may be hundreds, so they come in pages. */
function FiltroDeFactura({
  clienteId,
  value,
  bloqueado,
  onChange,
}: {
  clienteId: string;
  value: string;
  bloqueado: boolean;
  /**
   * Gets the empty text for all invoices, and is not called for the entry that loads more.
   */
  onChange: (pedidoId: string) => void;
}) {
  const lista = useListaCartera(
    "facturas",
    (cursor) => [clienteId, cursor, "TODAS", ""],
    ({ facturas, siguiente }) => ({ filas: facturas, siguiente }),
  );
  const { filas = [], error, errorAlCargarMas, retry, cargarMas, cargandoMas, loading, hayMas } = lista;
  // A failure puts a button in the place of the menu. If the list itself failed it is asked again;
  // if only a further page failed, loading goes on from there and the invoices already loaded are
  // kept.
  if (error !== undefined || errorAlCargarMas !== undefined) {
    return (
      <BotonAccion disabled={loading} onClick={error === undefined ? cargarMas : retry}>
        Reintentar facturas del historial
      </BotonAccion>
    );
  }
  // Two loaded invoices with more to come give four entries: all, the two invoices, and the one
  // that loads more. An invoice without a number shows its pedidoId.
  const opciones = [
    { valor: "", etiqueta: "Todas las facturas" },
    ...filas.map((factura) => ({
      valor: factura.pedidoId,
      etiqueta: factura.facturaNum || factura.pedidoId,
    })),
    ...(hayMas ? [{ valor: MAS_FACTURAS, etiqueta: "Cargar más facturas…" }] : []),
  ];
  // Picking the last entry loads a page and leaves the chosen invoice as it is, because value is
  // still what the parent holds.
  return (
    <SelectorMenu
      etiquetaAccesible="Factura del historial"
      opciones={opciones}
      value={value}
      disabled={bloqueado || cargandoMas}
      onChange={({ target }) => (target.value === MAS_FACTURAS ? cargarMas() : onChange(target.value))}
    />
  );
}

/** Whoever answers the client says why his payment counts otherwise, or no longer. */
const PIDE_MOTIVO: ReadonlySet<string> = new Set(["EDICION_ABONO", "ANULACION_ABONO"]);

/**
 * These columns depend on nothing in the component, which adds the actions to them. A movement
 * without an invoice number shows the pedidoId, and a dash if it has neither.
 */
const COLUMNAS: Columna<Movimiento>[] = [
  { titulo: "Fecha", principal: true, celda: ({ createdAt }) => momentoEscrito(createdAt) },
  { titulo: "Factura", sola: true, celda: ({ facturaNum, pedidoId }) => facturaNum || pedidoId || "—" },
  {
    titulo: "Movimiento",
    sola: true,
    celda: (movimiento) => (
      <>
        {etiquetaDeMovimiento(movimiento)}
        {PIDE_MOTIVO.has(movimiento.tipo) && movimiento.motivo && (
          <span className={styles.detalle}>{movimiento.motivo}</span>
        )}
      </>
    ),
  },
  { titulo: "Importe", importe: true, celda: ({ importe }) => formatCopExacto(importe) },
  { titulo: "Responsable", celda: ({ createdByName }) => createdByName },
];
