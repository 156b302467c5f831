/*
 * Shows the clients, or the contacts, that match a search, with a menu to change between the two
 * groups. The data goes one way: the clients are sorted and prepared for searching, filtered by
 * the words typed, split into groups, and the chosen group goes to the table. Text and group start
 * from a remembered place and are written back to it, so that a later mount takes up where this
 * one stopped.
 */
import { type ReactNode, useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import { textoDeBusqueda } from "#domain/clientes/busqueda";
import { esSoloContacto } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { contienePalabras, palabrasDeBusqueda } from "#domain/texto";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { Vacia } from "../../ui/lists/Vacia";
import { BarraControles, Buscador, MenuTexto } from "../../ui/toolbar";
import { FilasDeClientes } from "./FilasDeClientes";
import styles from "./lista.module.css";
import { porNombreALaVista } from "./orden";
import { useLugarRecordado } from "./useLugarRecordado";

interface Props {
  clientes: readonly ClienteConId[];
  /** They haven't come to this device yet. */
  porLlegar?: boolean;
  /** Receives the client's code, else his id. */
  onAbrir: (clave: string) => void;
  /** Buttons that are needed now and then. */
  acciones?: ReactNode;
}

/** All clients by the name that one reads, and apart from them those who are paid or sell to the company. */
export function ListaDeClientes({ clientes, porLlegar = false, onAbrir, acciones }: Props): ReactNode {
  const marco = useRef<HTMLDivElement>(null);
  // One object that outlives the component; it is changed in place and a change to it renders
  // nothing, hence the two states beside it.
  const lugar = useLugarRecordado(marco);
  const [texto, setTexto] = useState(lugar.texto);
  // Holds the id of a menu option, which is also printed in the message for an empty group, so the
  // ids must read well in "Aún no hay …".
  const [grupo, setGrupo] = useState(lugar.grupo);
  // Sorting and building the search texts depend on the clients alone, so typing doesn't repeat
  // them.
  const filas = useMemo(() => porNombreALaVista(clientes).map(filaDe), [clientes]);
  // The field follows each keystroke at once, while the filtering of a long list may lag behind
  // it.
  const buscado = useDeferredValue(texto);
  useEffect(() => {
    // Written into the same object, since useLugarRecordado keeps that very one; a new object
    // would be forgotten on leaving.
    Object.assign(lugar, { texto, grupo });
  }, [lugar, texto, grupo]);
  const hallados = useMemo(() => {
    const palabras = palabrasDeBusqueda(buscado);
    return filas.filter(({ busqueda }) => contienePalabras(busqueda, palabras));
  }, [filas, buscado]);
  // Both groups are worked out, not just the one on view, because each counter in the menu tells
  // how many matches its group has. Filtering keeps the order by name.
  const [deClientes, deContactos] = useMemo(() => {
    const de = (grupo: boolean) =>
      hallados.filter(({ contacto }) => contacto === grupo).map(({ cliente }) => cliente);
    return [de(false), de(true)];
  }, [hallados]);
  const mostrados = grupo === "clientes" ? deClientes : deContactos;

  return (
    <div ref={marco}>
      <div className={styles.filtros}>
        <Buscador
          etiquetaAccesible="Buscar cliente"
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
          onClear={() => setTexto("")}
        />
        <BarraControles
          acciones={acciones}
          menu={
            <MenuTexto
              etiquetaAccesible="Tipo de registro"
              opciones={[
                { id: "clientes", etiqueta: "Clientes", contador: porLlegar ? undefined : deClientes.length },
                {
                  id: "proveedores",
                  etiqueta: "Proveedores",
                  contador: porLlegar ? undefined : deContactos.length,
                },
              ]}
              valorActivo={grupo}
              alSeleccionar={setGrupo}
            />
          }
        />
      </div>
      {mostrados.length === 0 ? (
        <Vacia>
          {porLlegar ? (
            <PorLlegar lista="los clientes" />
          ) : texto === "" ? (
            `Aún no hay ${grupo}.`
          ) : (
            "Nadie coincide con la búsqueda."
          )}
        </Vacia>
      ) : (
        <FilasDeClientes clientes={mostrados} onAbrir={onAbrir} />
      )}
    </div>
  );
}

/**
 * A client with what the search and the split need, worked out once for each list of clients.
 */
interface Fila {
  cliente: ClienteConId;
  busqueda: string;
  contacto: boolean;
}

function filaDe(cliente: ClienteConId): Fila {
  return {
    cliente,
    busqueda: textoDeBusqueda(cliente),
    contacto: esSoloContacto(cliente),
  };
}
