/*
 * Lays out clients as a table of six columns and hands the chosen row back to the caller as a key.
 * The columns are a constant outside the component, so each render passes the same array to
 * TablaLarga. Nothing is sorted or filtered here; that is done before the rows come in.
 */
import type { ReactNode } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { Estado } from "../../ui/lists/Estado";
import type { Columna } from "../../ui/lists/Tabla";
import { TablaLarga } from "../../ui/lists/TablaLarga";

interface Props {
  clientes: readonly ClienteConId[];
  /** Receives the client's code, else his id. */
  onAbrir: (clave: string) => void;
}

const COLUMNAS: readonly Columna<ClienteConId>[] = [
  {
    titulo: "Cliente",
    principal: true,
    // The small line doesn't repeat the big one: where the name shown is exactly nombre, it gives
    // encargado_compras instead.
    celda: (cliente) => {
      const negocio = nombreALaVista(cliente);
      return (
        <>
          {negocio}
          <small>{cliente.nombre === negocio ? cliente.encargado_compras : cliente.nombre}</small>
        </>
      );
    },
  },
  { titulo: "Código", sola: true, celda: ({ codigo }) => codigo },
  {
    titulo: "Estado",
    sola: true,
    // Only an explicit false reads as Inactivo; a client without the field counts as active.
    celda: ({ activo }) => <Estado estado={activo === false ? "Inactivo" : "Activo"} />,
  },
  { titulo: "Celular", sola: true, celda: ({ celular, telefono }) => celular || telefono },
  // On a phone a long place is cut off, and nothing else.
  { titulo: "Ciudad", sola: true, celda: ({ ciudad }) => ciudad },
  { titulo: "Ruta", celda: ({ ruta }) => ruta },
];

/** One row a client, in the order given. */
export function FilasDeClientes({ clientes, onAbrir }: Props): ReactNode {
  // An empty code falls through to the id as well, and a client with neither reaches onAbrir as an
  // empty key.
  return (
    <TablaLarga
      etiqueta="Clientes"
      columnas={COLUMNAS}
      filas={clientes}
      alElegir={{ elegir: ({ codigo, id }) => onAbrir(codigo || id || "") }}
    />
  );
}
