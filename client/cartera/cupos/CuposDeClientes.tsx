/*
 * Lists clients with their credit, twenty a page, and opens the one that is chosen. Mere contacts
 * are left out. The order and the search text are prepared once for each list of clients; a search
 * then only filters, and figures are worked out for the rows of the shown page alone.
 */
import { useMemo, useState } from "react";
import { creditoDeCliente, cupoAprobado, cupoDisponible } from "#domain/cartera/configuracionCredito";
import { textoDeBusqueda } from "#domain/clientes/busqueda";
import { esSoloContacto, nombreALaVista } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { formatCopExacto } from "#domain/dinero";
import { contienePalabras, palabrasDeBusqueda } from "#domain/texto";
import { porNombreALaVista } from "../../clientes";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { BotonAccion } from "../../ui/toolbar";
import { claveDeCliente, useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Paginas } from "../piezas/Paginas";

const POR_PAGINA = 20;

/** The credit of every client, those who buy on credit first. `busqueda` is what stands in the search field of the header. */
export function CuposDeClientes({ busqueda }: { busqueda: string }) {
  const { clientes, clientesPorLlegar, ocupado, abonoPendiente, ir } = useMesa();
  // The page is remembered with the search it was chosen for. Once the search differs the page
  // counts as the first, without an effect to reset it.
  const [vista, setVista] = useState({ busqueda, pagina: 0 });
  // Sorting is stable, so within the buyers on credit and within the others the order given by
  // porNombreALaVista remains. The filter has made a new array by then, so sorting in place does
  // not touch the shared list.
  const preparados = useMemo(
    () =>
      porNombreALaVista(clientes)
        .filter((cliente) => !esSoloContacto(cliente))
        .sort((a, b) => Number(compraACredito(b)) - Number(compraACredito(a)))
        .map((cliente) => ({ cliente, texto: textoDeBusqueda(cliente) })),
    [clientes],
  );
  const hallados = useMemo(() => {
    const palabras = palabrasDeBusqueda(busqueda);
    return preparados.filter(({ texto }) => contienePalabras(texto, palabras)).map(({ cliente }) => cliente);
  }, [preparados, busqueda]);

  // Counted from 0: 40 clients end at page 1, 41 at page 2. With none found the result would be
  // -1, which is raised to 0.
  const ultima = Math.max(0, Math.ceil(hallados.length / POR_PAGINA) - 1);
  // The list may have shrunk since the page was chosen: a remembered page 3 becomes 1 if that is
  // now the last.
  const pagina = vista.busqueda === busqueda ? Math.min(vista.pagina, ultima) : 0;
  const filas = hallados.slice(pagina * POR_PAGINA, (pagina + 1) * POR_PAGINA).map(filaDe);
  const bloqueada = ocupado || abonoPendiente !== null;
  const elegir = ({ id }: Fila) => ir({ tipo: "cliente", clienteId: id });
  const columnas: Columna<Fila>[] = [
    ...COLUMNAS,
    {
      titulo: "Acción",
      acciones: true,
      celda: (fila) => (
        <BotonAccion
          disabled={bloqueada}
          onClick={(event) => {
            // The row can be chosen by itself, so without this the click would go on to the row
            // and choose the client a second time.
            event.stopPropagation();
            elegir(fila);
          }}
        >
          Ver cliente
        </BotonAccion>
      ),
    },
  ];

  // While clients are still to come an empty page says so, even during a search; that nothing
  // matches is said only when the list is complete.
  return (
    <Apartado titulo="Cupos de clientes">
      {filas.length === 0 ? (
        <Vacia>
          {clientesPorLlegar ? (
            <PorLlegar lista="los clientes" />
          ) : busqueda.trim() === "" ? (
            "No hay clientes disponibles."
          ) : (
            "No hay clientes que coincidan con la búsqueda."
          )}
        </Vacia>
      ) : (
        <>
          <Tabla
            etiqueta="Cupos de clientes"
            columnas={columnas}
            filas={filas}
            alElegir={{ nombre: ({ nombre }) => `Seleccionar ${nombre}`, elegir, bloqueada }}
          />
          <Paginas
            etiqueta="Páginas de clientes"
            mostrados={filas.length}
            total={hallados.length}
            porPagina={POR_PAGINA}
            nombres={["cliente", "clientes"]}
            anterior={pagina > 0 ? () => setVista({ busqueda, pagina: pagina - 1 }) : undefined}
            siguiente={pagina < ultima ? () => setVista({ busqueda, pagina: pagina + 1 }) : undefined}
            bloqueadas={bloqueada}
          />
        </>
      )}
    </Apartado>
  );
}

/**
 * An amount still committed counts even when credit is not enabled, so a client with 80000
 * outstanding stays among the first.
 */
function compraACredito(cliente: ClienteConId): boolean {
  return creditoDeCliente(cliente).habilitado || (cliente.creditoComprometido ?? 0) > 0;
}

interface Fila {
  /**
   * The key from claveDeCliente, which is also what the mesa receives as clienteId when the row is
   * chosen.
   */
  id: string;
  nombre: string;
  cupo: number;
  comprometido: number;
  disponible: number;
  dias: number;
}

function filaDe(cliente: ClienteConId): Fila {
  return {
    id: claveDeCliente(cliente),
    nombre: nombreALaVista(cliente),
    cupo: cupoAprobado(cliente),
    comprometido: cliente.creditoComprometido ?? 0,
    disponible: cupoDisponible(cliente),
    dias: creditoDeCliente(cliente).dias,
  };
}

/**
 * The cells only format figures that filaDe has already worked out.
 */
const COLUMNAS: Columna<Fila>[] = [
  { titulo: "Cliente", principal: true, celda: ({ nombre }) => nombre },
  { titulo: "Cupo aprobado", derecha: true, celda: ({ cupo }) => formatCopExacto(cupo) },
  { titulo: "Comprometido", derecha: true, celda: ({ comprometido }) => formatCopExacto(comprometido) },
  { titulo: "Disponible", derecha: true, celda: ({ disponible }) => formatCopExacto(disponible) },
  { titulo: "Plazo", derecha: true, celda: ({ dias }) => `${dias} días` },
];
