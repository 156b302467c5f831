import { useEffect, useMemo, useState } from "react";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { tryNetworkNow } from "../../base/network";
import type { ClientesViewProps } from "../../clientes/editor/ClientesView";
import { leavesOutcomeOpen } from "../../services";
import { Aviso } from "../../ui/forms/Aviso";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess, showWarning } from "../../ui/notifier";
import { useLeaveSaved } from "../../ui/unsavedWork";
import { enSusManos } from "../pedido/enviarListas";
import { clientesNuevos, devolverNuevo, nombreDeNuevo, nuevoEnFormulario } from "./clientesNuevos";
import { FichaCliente } from "./FichaCliente";

const useDatos = () => useVendedor("clientes", "onCrearCliente", "setVendedorCurrentScreen");

/** A shop that wasn't known. Where there is no signal it stays on the phone, and is created as soon as there is one. */
export default function NuevoCliente() {
  const { clientes, onCrearCliente, setVendedorCurrentScreen } = useDatos();
  const [enEspera] = useState(nuevoEnFormulario);
  const nuevos = clientesNuevos.useLista();
  const darPorEscrito = useLeaveSaved();
  // Two shops that were found on one road don't get one code.
  const conNuevos = useMemo(() => [...clientes, ...nuevos.map(({ cliente }) => cliente)], [clientes, nuevos]);
  // A client isn't sent while his form is open. The timer waits until it has closed.
  useEffect(() => () => void setTimeout(() => clientesNuevos.lista().length > 0 && tryNetworkNow()), []);

  const crear: ClientesViewProps["onSave"] = async (cliente, { requestId, anteriores }) => {
    const nuevo = { requestId, anteriores, cliente, devuelto: "" };
    const olvidarAnteriores = () => {
      for (const id of anteriores) clientesNuevos.olvidar({ requestId: id });
    };
    enSusManos.add(requestId);
    const puedeEsperar = clientesNuevos.guardar(nuevo);
    if (puedeEsperar) {
      olvidarAnteriores();
      // Whoever goes on to the next shop now is asked nothing: this one stays on his phone, whatever comes of it.
      darPorEscrito(() => undefined);
    }
    try {
      await onCrearCliente(cliente, { requestId, anteriores });
      olvidarAnteriores();
      clientesNuevos.olvidar(nuevo);
      showSuccess("CLIENTE_CREADO_EXITO");
      return true;
    } catch (error) {
      const motivo = mensajeDeError(error);
      if (puedeEsperar && leavesOutcomeOpen(error)) {
        showWarning(
          `Sin señal: ${nombreDeNuevo(nuevo)} queda en tu teléfono y se crea solo. ${AUN_NO_COMPRA}`,
        );
        return true;
      }
      devolverNuevo(nuevo, motivo);
      showError("CLIENTE_GUARDAR_ERROR_CRITICO", [motivo]);
      return false;
    } finally {
      enSusManos.delete(requestId);
    }
  };
  return (
    <>
      {enEspera && (
        <Aviso>{enEspera.devuelto || `Este cliente solo está en tu teléfono. ${AUN_NO_COMPRA}`}</Aviso>
      )}
      <FichaCliente
        codigo=""
        clientes={conNuevos}
        onSave={crear}
        alCerrar={() => setVendedorCurrentScreen("DASHBOARD")}
      />
    </>
  );
}

/** An order would name him by a code that somebody else may get first. */
const AUN_NO_COMPRA = "Le podrás vender cuando haya señal.";
