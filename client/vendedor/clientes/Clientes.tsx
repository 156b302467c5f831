import { useMemo } from "react";
import { esSoloContacto } from "#domain/clientes/cliente";
import type { PropsVendedor } from "../../app/modulos";
import { FilasDeClientes } from "../../clientes/lista/FilasDeClientes";
import { porNombreALaVista } from "../../clientes/lista/orden";
import { SelectorClienteBuscable } from "../../clientes/selector/SelectorClienteBuscable";
import styles from "./clientes.module.css";
import { FichaCliente, type PropsFicha } from "./FichaCliente";
import { useClienteAbierto } from "./useClienteAbierto";

/** The way to a client's record: found by any of his names, or in the list of all. */
export default function Clientes(props: PropsFicha & Pick<PropsVendedor, "isLoadingClientes">) {
  const { codigo, abrir, cerrar } = useClienteAbierto();
  const clientes = useMemo(
    () => porNombreALaVista(props.clientes.filter((cliente) => !esSoloContacto(cliente))),
    [props.clientes],
  );
  if (codigo !== "") return <FichaCliente {...props} codigo={codigo} alCerrar={cerrar} />;
  return (
    <div className={styles.clientes}>
      <SelectorClienteBuscable incluirTodos={false} clientes={clientes} onChange={abrir} />
      {clientes.length > 0 ? (
        <FilasDeClientes clientes={clientes} onAbrir={abrir} />
      ) : (
        <p role="status" className={styles.vacio}>
          {props.isLoadingClientes ? "Cargando clientes…" : "Aún no tienes clientes."}
        </p>
      )}
    </div>
  );
}
