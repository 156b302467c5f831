/*
 * Lists receipts, narrows them by the words typed and saves one as a PDF. Pages gather in one
 * list, the search filters that list in memory, and the table shows what remains. Loading more
 * therefore widens what is searched, and a receipt that was not found may turn up after the next
 * page. Saving goes through the mesa, whose busy state disables the buttons of all rows.
 */
import { useMemo, useState } from "react";
import type { ReciboCartera } from "#domain/cartera/consultas";
import { formatCopCentavos } from "#domain/dinero";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { aMilisegundos, diaEnBogota, diaEscrito } from "#domain/tiempo";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { VerMas } from "../../ui/lists/VerMas";
import { BotonAccion, Buscador } from "../../ui/toolbar";
import { useListaCartera } from "../consultas";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";

/** The receipts of payments over several invoices. The search looks through those that are loaded. */
export function RecibosCobro({ clienteId }: { clienteId: string }) {
  const { ocupado, ejecutar } = useMesa();
  const [texto, setTexto] = useState("");
  const lista = useListaCartera(
    "recibos",
    (cursor) => [clienteId, cursor],
    ({ recibos, siguiente }) => ({ filas: recibos, siguiente }),
  );
  const { filas, loading } = lista;
  // Stays undefined until rows have arrived, which keeps a list still loading apart from one that
  // is empty.
  const hallados = useMemo(() => {
    const palabras = palabrasDeBusqueda(texto);
    // Number and name form one text, so the words of a search can be met by either of them.
    return filas?.filter(({ numero, clienteNombre }) =>
      contienePalabras(plegar(`${numero} ${clienteNombre}`), palabras),
    );
  }, [filas, texto]);

  // Wrapping both the import and the saving in one action means that a failure of either is
  // handled in the same place.
  const guardarPdf = (recibo: ReciboCartera) =>
    ejecutar({
      hacer: async () => {
        // Loaded at the click, so the code that draws the PDF costs nothing to those who only look
        // at the list.
        const { guardarReciboPdf } = await import("./reciboPdf");
        await guardarReciboPdf(recibo);
      },
    });
  const columnas: Columna<ReciboCartera>[] = [
    ...COLUMNAS,
    {
      titulo: "Documento",
      acciones: true,
      celda: (recibo) => (
        <>
          <BotonAccion
            disabled={ocupado}
            aria-label={`PDF del recibo ${recibo.numero}`}
            onClick={() => guardarPdf(recibo)}
          >
            PDF
          </BotonAccion>
        </>
      ),
    },
  ];

  // A failed refresh shows its notice above the rows and does not remove them. A search of blanks
  // alone counts as no search when the message for an empty list is chosen.
  return (
    <Apartado
      titulo="Recibos de cobro"
      acciones={
        <Buscador
          etiquetaAccesible="Buscar recibos por número o cliente"
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
          onClear={() => setTexto("")}
        />
      }
    >
      {lista.error !== undefined && (
        <Falla
          texto="No pudimos actualizar los recibos."
          boton="Reintentar recibos"
          ocupado={loading}
          alReintentar={lista.retry}
        />
      )}
      {loading && !filas && <Vacia>Consultando los recibos…</Vacia>}
      {hallados?.length === 0 && (
        <Vacia>
          {texto.trim() === ""
            ? "No hay recibos de cobros agrupados registrados."
            : "No hay coincidencias entre los recibos cargados."}
        </Vacia>
      )}
      {hallados && hallados.length > 0 && (
        <Tabla etiqueta="Listado de recibos de cobro" columnas={columnas} filas={hallados} />
      )}
      <VerMas texto="Más recibos" lista={lista} bloqueado={ocupado} />
    </Apartado>
  );
}

/**
 * Kept outside the component because nothing here changes between renders; the PDF column is added
 * inside, as it needs the busy state.
 */
const COLUMNAS: Columna<ReciboCartera>[] = [
  { titulo: "Recibo", principal: true, celda: ({ numero }) => numero },
  {
    titulo: "Fecha",
    sola: true,
    // The day is the one in Bogotá, whatever the zone of the device: a receipt made at 02:00 UTC
    // on 5 March belongs to 4 March there.
    celda: ({ createdAt }) => diaEscrito(diaEnBogota(aMilisegundos(createdAt))),
  },
  { titulo: "Cliente", sola: true, celda: ({ clienteNombre }) => clienteNombre },
  { titulo: "Registrado por", celda: ({ createdByName }) => createdByName || "Sin identificar" },
  { titulo: "Recibido", importe: true, celda: ({ importe }) => formatCopCentavos(importe) },
  { titulo: "Anulado", derecha: true, celda: ({ importeAnulado }) => formatCopCentavos(importeAnulado) },
  {
    titulo: "Vigente",
    derecha: true,
    // What still counts of the receipt: 150000 received with 50000 voided leaves 100000, and a
    // receipt voided entirely leaves 0.
    celda: ({ importe, importeAnulado }) => formatCopCentavos(importe - importeAnulado),
  },
];
