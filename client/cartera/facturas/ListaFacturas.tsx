/*
 * Shows one page after another of credit invoices and sends the user's choices to the shared
 * screen state. The rows come in from outside; picking a state or a payment only calls ir, and the
 * list itself keeps nothing. While an operation runs or a payment awaits verification, neither the
 * filter nor a new payment can be used. The columns that describe an invoice are built apart from
 * the one that acts on it, which depends on permission and context.
 */
import { importeCobrable, situacionDeFactura, vencimientoEscrito } from "#domain/cartera/cobros";
import type { FilaFactura } from "#domain/cartera/consultas";
import { ESTADOS_FACTURA_CREDITO } from "#domain/cartera/facturaCredito";
import { formatCopExacto } from "#domain/dinero";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import { Estado } from "../../ui/lists/Estado";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { VerMas } from "../../ui/lists/VerMas";
import { BotonAccion, SelectorMenu } from "../../ui/toolbar";
import type { LecturaPaginada } from "../../ui/useLecturaPaginada";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { ExportarEstadoCuenta } from "./ExportarEstadoCuenta";
import styles from "./facturas.module.css";

/**
 * The empty value is the default view, of what is pending or reserved, and has a label of its own.
 * The other states are shown by their value.
 */
const ESTADOS = [
  { valor: "", etiqueta: "Pendientes y reservas" },
  ...(["TODAS", ...ESTADOS_FACTURA_CREDITO] as const).map((valor) => ({ valor, etiqueta: valor })),
] as const;

const SIN_DEUDA = "No hay facturas con cupo reservado ni saldo pendiente";
/** Of another state: what is owed stands elsewhere. */
const SIN_FACTURAS = "No hay facturas con este estado";

/** The invoices sold on credit, and the way to a payment on each. */
export function ListaFacturas({ lista }: { lista: Omit<LecturaPaginada<FilaFactura>, "primera"> }) {
  // An open payment comes from here as abonoPendiente. It blocks the filter as well as the
  // buttons, so the user can't move on to other invoices before it is settled.
  const { lugar, ocupado, abonoPendiente, ir } = useMesa();
  const { has } = usePermissions();
  const hoy = useTodayKey();
  // No filas means that nothing has been read yet, and loading picks the text for it. An empty
  // array is a real answer and gets a message that depends on state and client. Only a filled one
  // gives a table.
  const { filas, loading } = lista;
  const puedeCobrar = has("contabilidad:registrar_cobros");

  const columnas: Columna<FilaFactura>[] = [
    ...columnasDeFactura(hoy),
    {
      titulo: "Acción",
      acciones: true,
      // The button needs both the permission to record collections and an amount that can be
      // collected. Otherwise the cell gets false, which React renders as nothing.
      celda: (factura) =>
        puedeCobrar &&
        importeCobrable(factura) > 0 && (
          <BotonAccion
            disabled={ocupado || abonoPendiente !== null}
            onClick={() => ir({ tipo: "abonar", factura })}
          >
            Registrar abono
          </BotonAccion>
        ),
    },
  ];

  return (
    <Apartado
      titulo="Facturas y saldos pendientes"
      acciones={
        <>
          {lugar.destino?.pedidoId && (
            <BotonAccion disabled={ocupado} onClick={() => ir({ tipo: "estado", estado: "" })}>
              Ver todas las facturas
            </BotonAccion>
          )}
          <SelectorMenu
            etiquetaAccesible="Estado de facturas de cartera"
            opciones={ESTADOS}
            value={lugar.estado}
            disabled={ocupado || abonoPendiente !== null}
            onChange={({ target }) => {
              // The select gives back a plain string. Looking it up among the options yields the
              // narrower type that ir expects, and a value that isn't there changes nothing.
              const elegido = ESTADOS.find(({ valor }) => valor === target.value);
              if (elegido) ir({ tipo: "estado", estado: elegido.valor });
            }}
          />
          <ExportarEstadoCuenta />
        </>
      }
    >
      {!filas && <Vacia>{loading ? "Consultando cartera…" : "La consulta aún no está disponible."}</Vacia>}
      {filas?.length === 0 && (
        <Vacia>
          {`${lugar.estado === "" ? SIN_DEUDA : SIN_FACTURAS}${lugar.clienteId ? " para este cliente" : ""}.`}
        </Vacia>
      )}
      {filas && filas.length > 0 && <Tabla etiqueta="Facturas" columnas={columnas} filas={filas} />}
      <VerMas texto="Más facturas" lista={lista} bloqueado={ocupado} />
    </Apartado>
  );
}

/**
 * Takes the day as a parameter, so that all rows are judged against the same date and the columns
 * follow when the day changes.
 */
function columnasDeFactura(hoy: string): Columna<FilaFactura>[] {
  return [
    {
      titulo: "Factura",
      principal: true,
      // The order id stands in when the invoice has no number yet. Reported money is shown only
      // above 0 and as still to be confirmed; it isn't part of the column for what has been paid.
      celda: ({ facturaNum, pedidoId, modalidad, reportadoPendiente }) => (
        <>
          {facturaNum || pedidoId}
          {modalidad === "PLAZO_FACTURA" && <span className={styles.bajoNumero}>Plazo puntual</span>}
          {reportadoPendiente > 0 && (
            <span className={styles.bajoNumero}>Por confirmar: {formatCopExacto(reportadoPendiente)}</span>
          )}
        </>
      ),
    },
    { titulo: "Cliente", sola: true, celda: ({ clienteNombre }) => clienteNombre },
    {
      titulo: "Estado",
      sola: true,
      // The situation is worked out from the invoice and the day, so it can say that an invoice is
      // overdue where the stored state alone is PARCIAL.
      celda: (factura) => <Estado estado={situacionDeFactura(factura, hoy)} />,
    },
    { titulo: "Vencimiento", celda: vencimientoEscrito },
    { titulo: "Valor", derecha: true, celda: ({ importe }) => formatCopExacto(importe) },
    { titulo: "Abonado", derecha: true, celda: ({ abonado }) => formatCopExacto(abonado) },
    {
      titulo: "Pendiente / reserva",
      importe: true,
      // One figure for both meanings of the title: for a delivered invoice what is still owed, for
      // a reserved one the credit that is held. A reservation of 100 shows 100 although its
      // saldoPendiente is 0.
      celda: ({ comprometido }) => formatCopExacto(comprometido),
    },
  ];
}
