/*
 * Offers the account statement in two formats and runs the export through the operation runner of
 * the screen. The button is disabled while another operation is under way. Client and scope come
 * from the shared context, so the menu needs no props.
 */
import { useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { LAYERS } from "../../ui/layers";
import { MenuDesplegable } from "../../ui/menus/MenuDesplegable";
import { BotonAccion } from "../../ui/toolbar";
import { useMesa } from "../mesa";
import styles from "./facturas.module.css";

const FORMATOS = [
  ["EXCEL", "Hoja de cálculo"],
  ["PDF", "Documento PDF"],
] as const;

/** The account statement of the chosen client, or of all, as a file. */
export function ExportarEstadoCuenta() {
  const { lugar, cliente, ocupado, ejecutar } = useMesa();
  const [abierto, setAbierto] = useState(false);

  function exportar(formato: (typeof FORMATOS)[number][0]) {
    // Closed before the work starts, so the menu doesn't stand open while the pages are read.
    setAbierto(false);
    void ejecutar({
      hacer: async () => {
        // Loaded on the first export, so the screen opens without this code. It happens inside
        // hacer, so a failed load reaches ejecutar like any other failure.
        const { exportarEstadoCuenta } = await import("./estadoCuenta");
        // Without a client the name is empty, and the PDF then says that it covers all of them.
        await exportarEstadoCuenta(lugar.clienteId, cliente ? nombreALaVista(cliente) : "", formato);
      },
    });
  }

  return (
    <MenuDesplegable
      abierto={abierto}
      onCerrar={() => setAbierto(false)}
      etiquetaAccesible="Formato del estado de cuenta"
      // The whole screen may stand in a dialog.
      panelStyle={{ zIndex: LAYERS.listPanel }}
      boton={
        <BotonAccion
          disabled={ocupado}
          aria-haspopup="menu"
          aria-expanded={abierto}
          onClick={() => setAbierto(!abierto)}
        >
          Exportar
        </BotonAccion>
      }
    >
      {FORMATOS.map(([formato, texto]) => (
        <button
          key={formato}
          type="button"
          role="menuitem"
          data-control-size="menu"
          className={styles.formato}
          onClick={() => exportar(formato)}
        >
          {texto}
        </button>
      ))}
    </MenuDesplegable>
  );
}
