/*
 * Shows the movements of the registers in a table whose headers hold the filters, and reads them
 * page by page. What people choose stays in `elegidos` and `conArqueo`; each render derives
 * `filtros` from them, which both names the reading and goes with the query. Until the reading has
 * rows, those that `historialAdminPos.leer` gives for the same filters are shown. A close can be
 * printed from its row.
 */
import { useState } from "react";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { etiquetasMovimientoPos, type MovimientoCaja } from "#domain/punto-venta/turno";
import { diaEnBogota, diaEscrito, horaEnBogota, horaEscrita } from "#domain/tiempo";
import { printHtmlDocument } from "../../../impresion";
import { buildCashClosingReportHtml } from "../../../impresion/arqueo";
import type { Columna } from "../../../ui/lists/Tabla";
import { BotonAccion } from "../../../ui/toolbar";
import { useLecturaPaginada } from "../../../ui/useLecturaPaginada";
import { useMostrador } from "../../caja/mostrador";
import { historialAdminPos } from "../../datos/admin";
import { Marco } from "../Marco";
import { Filtro, FiltroDeDias } from "./filtros";
import { ListaAdmin } from "./ListaAdmin";
import { opcionesDeCaja, opcionesDeEtiquetas, useOpcionesDeCajero } from "./opciones";

/**
 * The filters before anything is chosen. Their shape is also the type of what `filtrar` accepts,
 * so a new filter has to be added here.
 */
const SIN_FILTROS = { cajaId: "", desde: "", hasta: "", tipo: "", cajero: "" };

const OPCIONES_MOVIMIENTO = opcionesDeEtiquetas("Todos los movimientos", etiquetasMovimientoPos);
const OPCIONES_ARQUEO = [
  { valor: "", etiqueta: "Todos" },
  { valor: "ARQUEO", etiqueta: "Con Arqueo" },
];

/** Everything that has happened at all registers. */
export function HistorialAdmin() {
  const [elegidos, setFiltros] = useState(SIN_FILTROS);
  const [conArqueo, setConArqueo] = useState("");
  const enLinea = useMostrador((estado) => estado.enLinea);
  const cajas = useMostrador((estado) => estado.registro?.cajas) ?? [];
  const cajeros = useOpcionesDeCajero();
  // Merges into the latest state and not into that of this render, so two changes in one event
  // both count.
  const filtrar = (cambios: Partial<typeof SIN_FILTROS>) => setFiltros((antes) => ({ ...antes, ...cambios }));

  // Somebody who is no cashier any more can't be taken out of the filter by hand: he isn't listed.
  const cajero = cajeros.some(({ valor }) => valor === elegidos.cajero) ? elegidos.cajero : "";
  // Only a close has a count to print.
  const imposible = conArqueo !== "" && !["", "CIERRE"].includes(elegidos.tipo);
  // Asking for counts forces CIERRE here and leaves `elegidos` alone, so taking that filter off
  // brings back the type chosen before. With no type chosen and "Con Arqueo" on, `tipo` is CIERRE
  // and the register and days stay as they were.
  const filtros = { ...elegidos, cajero, tipo: conArqueo === "" ? elegidos.tipo : "CIERRE" };
  // `filtros` is a new object at each render, so the key is its text: equal filters give equal
  // keys. Filters that contradict each other give null instead. `revision` goes from "false" to
  // "true" when the network comes back.
  const { filas, ...lectura } = useLecturaPaginada({
    key: imposible ? null : JSON.stringify(filtros),
    revision: String(enLinea),
    // Gives the page the shape the reading expects: `movimientos` becomes `filas`, and `siguiente`
    // is passed on.
    ask: async (cursor) => {
      const { movimientos, siguiente } = await historialAdminPos.consultar(filtros, cursor);
      return { filas: movimientos, siguiente };
    },
    idDe: ({ id }) => id,
  });
  // Contradictory filters show no rows at once, whatever was read before. With `??` an empty page
  // that has been read stays empty; `||` would do the same here, but only a missing one should
  // fall back to `leer`.
  const conocidas = imposible ? [] : (filas ?? historialAdminPos.leer(filtros)?.movimientos ?? []);

  const columnas: Columna<MovimientoCaja>[] = [
    {
      titulo: "Fecha",
      sola: true,
      cabecera: (
        <FiltroDeDias
          titulo="Fecha"
          shortcuts={["today", "week", "month", "year", "all"]}
          ariaLabel="Filtrar historial por rango de fechas"
          dias={elegidos}
          onChange={filtrar}
        />
      ),
      celda: ({ fecha }) => <Momento fecha={fecha} />,
    },
    {
      titulo: "Caja",
      sola: true,
      cabecera: (
        <Filtro
          titulo="Caja"
          opciones={opcionesDeCaja(cajas)}
          value={elegidos.cajaId}
          onChange={(cajaId) => filtrar({ cajaId })}
        />
      ),
      // The name carried by the movement goes before the one the register has now. The list of
      // registers is consulted just when the movement has none, and a dash stands for a register
      // that isn't found.
      celda: ({ cajaId, cajaNombre }) => cajaNombre || cajas.find(({ id }) => id === cajaId)?.nombre || "—",
    },
    {
      titulo: "Movimiento",
      principal: true,
      cabecera: (
        <Filtro
          titulo="Movimiento"
          opciones={OPCIONES_MOVIMIENTO}
          value={elegidos.tipo}
          onChange={(tipo) => filtrar({ tipo })}
        />
      ),
      // An annulled movement stays in the list and is told apart by the word after its label.
      celda: ({ tipo, anulado }) => `${etiquetasMovimientoPos[tipo]}${anulado ? " anulado" : ""}`,
    },
    {
      titulo: "Documento / detalle",
      sola: true,
      // Takes the first that has text, in this order: invoice number, reason, remark. The client
      // goes below in small type.
      celda: ({ facturaNum, motivo, observacion, clienteNombre }) => (
        <span>
          {facturaNum || motivo || observacion || "—"}
          {clienteNombre && <small>{clienteNombre}</small>}
        </span>
      ),
    },
    {
      titulo: "Cajero",
      cabecera: (
        <Filtro
          titulo="Cajero"
          opciones={cajeros}
          value={cajero}
          onChange={(elegido) => filtrar({ cajero: elegido })}
        />
      ),
      celda: ({ usuarioNombre }) => usuarioNombre,
    },
    { titulo: "Importe", importe: true, celda: ({ importe }) => formatoDineroPos(importe) },
    {
      titulo: "Acciones",
      acciones: true,
      cabecera: (
        <Filtro titulo="Acciones" opciones={OPCIONES_ARQUEO} value={conArqueo} onChange={setConArqueo} />
      ),
      // For other types this gives `false`, which React draws as nothing.
      celda: (movimiento) =>
        movimiento.tipo === "CIERRE" && (
          <BotonAccion onClick={() => printHtmlDocument(buildCashClosingReportHtml(movimiento))}>
            Arqueo
          </BotonAccion>
        ),
    },
  ];

  return (
    <Marco>
      <section aria-label="Historial consolidado del POS">
        <ListaAdmin
          etiqueta="Historial de movimientos POS"
          columnas={columnas}
          filas={conocidas}
          lectura={lectura}
          vacia="No hay movimientos para estos filtros."
          mas="Cargar movimientos anteriores"
        />
      </section>
    </Marco>
  );
}

/**
 * A date that can't be parsed is shown as it came. Otherwise day and hour are both worked out for
 * Bogotá, whatever the zone of the device: 03:30 UTC is 22:30 of the day before, as Bogotá is five
 * hours behind.
 */
function Momento({ fecha }: { fecha: string }) {
  const milisegundos = Date.parse(fecha);
  if (Number.isNaN(milisegundos)) return fecha;
  return (
    <span>
      {diaEscrito(diaEnBogota(milisegundos))}
      <small>{horaEscrita(horaEnBogota(milisegundos))}</small>
    </span>
  );
}
