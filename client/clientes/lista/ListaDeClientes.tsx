import { type ReactNode, useDeferredValue, useMemo, useState } from "react";
import { textoDeBusqueda } from "#domain/clientes/busqueda";
import { esSoloContacto } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { contienePalabras, palabrasDeBusqueda } from "#domain/texto";
import { Buscador, MenuTexto } from "../../ui/toolbar";
import { FilasDeClientes } from "./FilasDeClientes";
import styles from "./lista.module.css";

interface Props {
  clientes: readonly ClienteConId[];
  /** Receives the client's code, else his id. */
  onAbrir: (clave: string) => void;
}

/** All clients in the order given, and apart from them those who are paid or sell to the company. */
export function ListaDeClientes({ clientes, onAbrir }: Props): ReactNode {
  const [texto, setTexto] = useState("");
  const [grupo, setGrupo] = useState("clientes");
  const filas = useMemo(() => clientes.map(filaDe), [clientes]);
  const buscado = useDeferredValue(texto);
  const hallados = useMemo(() => {
    const palabras = palabrasDeBusqueda(buscado);
    return filas.filter(({ busqueda }) => contienePalabras(busqueda, palabras));
  }, [filas, buscado]);
  const [deClientes, deContactos] = useMemo(() => {
    const de = (grupo: boolean) =>
      hallados.filter(({ contacto }) => contacto === grupo).map(({ cliente }) => cliente);
    return [de(false), de(true)];
  }, [hallados]);
  const mostrados = grupo === "clientes" ? deClientes : deContactos;

  return (
    <>
      <div className={styles.filtros}>
        <Buscador
          etiquetaAccesible="Buscar cliente"
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
          onClear={() => setTexto("")}
        />
        <MenuTexto
          etiquetaAccesible="Tipo de registro"
          opciones={[
            { id: "clientes", etiqueta: "Clientes", contador: deClientes.length },
            { id: "proveedores", etiqueta: "Proveedores", contador: deContactos.length },
          ]}
          valorActivo={grupo}
          alSeleccionar={setGrupo}
        />
      </div>
      {mostrados.length === 0 ? (
        <p className={styles.vacia} role="status">
          {texto === "" ? "Aún no hay registros." : "Nadie coincide con la búsqueda."}
        </p>
      ) : (
        <FilasDeClientes clientes={mostrados} onAbrir={onAbrir} />
      )}
    </>
  );
}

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
