/*
 * Switches between the seller's client list and one client's record, by the code that
 * useClienteAbierto keeps in the browser's history. The search and the list both open a client
 * through the same abrir, which adds a history entry; closing the record steps back.
 */
import { useMemo } from "react";
import { esSoloContacto } from "#domain/clientes/cliente";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { FilasDeClientes } from "../../clientes/lista/FilasDeClientes";
import { porNombreALaVista } from "../../clientes/lista/orden";
import { SelectorClienteBuscable } from "../../clientes/selector/SelectorClienteBuscable";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import styles from "./clientes.module.css";
import { FichaCliente } from "./FichaCliente";
import { useClienteAbierto } from "./useClienteAbierto";

/** The way to a client's record: found by any of his names, or in the list of all. */
export default function Clientes() {
  const { clientes: todos, porLlegar } = useVendedor("clientes", "porLlegar");
  const { codigo, abrir, cerrar } = useClienteAbierto();
  // Whoever is only a contact is left out here; his record offers no order either.
  const clientes = useMemo(
    () => porNombreALaVista(todos.filter((cliente) => !esSoloContacto(cliente))),
    [todos],
  );
  // This return has to stay below the hooks: React needs the same ones on each render, with or
  // without an open record.
  if (codigo !== "") return <FichaCliente codigo={codigo} alCerrar={cerrar} />;
  return (
    <div className={styles.clientes}>
      <SelectorClienteBuscable incluirTodos={false} clientes={clientes} onChange={abrir} />
      {clientes.length > 0 ? (
        <FilasDeClientes clientes={clientes} onAbrir={abrir} />
      ) : (
        <p role="status" className={styles.vacio}>
          {porLlegar.clientes ? <PorLlegar lista="los clientes" /> : "Aún no tienes clientes."}
        </p>
      )}
    </div>
  );
}
