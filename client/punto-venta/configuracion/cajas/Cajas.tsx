/*
 * Switches between the directory of registers and the form for one of them. Which of the two is
 * seen depends on whether the counter's open operation is CONFIGURAR, while the draft itself lives
 * in `useConfiguracion`. Opening a form sets the draft and then dispatches the operation; closing
 * it only ends the operation, after which the effect loads the registers afresh.
 */
import { useEffect } from "react";
import { type Caja, cajaNueva, cajaVacia, normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import { Vacia } from "../../../ui/lists/Vacia";
import { showWarning } from "../../../ui/notifier";
import { BotonAccion } from "../../../ui/toolbar";
import { leave } from "../../../ui/unsavedWork";
import { cargarEstadoCaja } from "../../caja/carga";
import { ventaBloqueada } from "../../caja/estado";
import { ejecutarOperacionCaja } from "../../caja/flujo";
import { useMostrador, usePos } from "../../caja/mostrador";
import { Marco } from "../Marco";
import { useConfiguracion } from "../pestanas";
import { CajaConfigForm } from "./CajaConfigForm";
import { DirectorioCajas } from "./DirectorioCajas";

/** The registers, or the one that is being set up. */
export function Cajas() {
  const pos = usePos();
  const { mostrador } = pos;
  const { cajaAbierta, cajaEditada, setCajaEditada, abrirCaja } = useConfiguracion();
  const operacion = useMostrador((estado) => estado.operacion?.tipo);
  const cajaId = useMostrador((estado) => estado.cajaId);
  const bloqueada = useMostrador(ventaBloqueada);
  const cargando = useMostrador((estado) => estado.cargando);
  const cajas = useMostrador((estado) => estado.registro?.cajas);
  const configurando = operacion === "CONFIGURAR";
  // A draft without an id has never been stored. `guardar` sends it with an empty `cajaId`.
  const nueva = cajaEditada.id === undefined;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a register, or what was done with it, may have changed
  useEffect(() => {
    // Nothing is loaded while the form is open. Leaving it, ending another operation or changing
    // register each trigger a forced load, so the directory doesn't stay on old figures.
    if (!configurando) void cargarEstadoCaja(mostrador, { forzar: true });
  }, [mostrador, configurando, operacion, cajaId]);

  /** The same button closes the form that it has opened. */
  function alternar(caja?: Caja) {
    // For "Nueva caja" there is no `caja`, so undefined is compared with the draft's id: if a new
    // register is open the two match and the form closes, while with register 7 open they differ
    // and a new draft replaces it.
    if (configurando && cajaEditada.id === caja?.id) return cerrar();
    const { clientes, listasDePrecios } = pos.datos;
    // The order of the spreads matters: `cajaVacia` supplies fields the register lacks, the
    // register overrides them, and the normalized configuration replaces the stored one.
    abrirCaja(
      caja
        ? { ...cajaVacia, ...caja, configuracion: normalizarConfiguracionCaja(caja) }
        : cajaNueva(clientes, listasDePrecios),
    );
    // Comes after `abrirCaja`, because this operation brings up the form, which reads the draft.
    mostrador.despachar({ tipo: "operacionAbierta", operacion: { tipo: "CONFIGURAR" } });
  }

  function cerrar() {
    mostrador.despachar({ tipo: "operacionCerrada" });
  }

  function guardar() {
    // Stops before the operation starts, so the form stays open with the draft as it was.
    if (cajaEditada.cuentaEfectivo === "") {
      return showWarning("Selecciona la cuenta de efectivo de la caja.");
    }
    void ejecutarOperacionCaja(pos, {
      accion: "CONFIGURAR",
      ...cajaEditada,
      cajaId: cajaEditada.id ?? "",
    });
  }

  return (
    <Marco
      acciones={
        <BotonAccion
          principal
          tono="violeta"
          activo={configurando && nueva}
          aria-expanded={configurando && nueva}
          aria-controls={configurando ? "pos-configuracion-caja" : undefined}
          disabled={bloqueada}
          onClick={() => leave(() => alternar())}
        >
          Nueva caja
        </BotonAccion>
      }
    >
      {configurando ? (
        <CajaConfigForm
          original={cajaAbierta}
          value={cajaEditada}
          onChange={setCajaEditada}
          onSubmit={guardar}
          onCancel={cerrar}
          editando={!nueva}
        />
      ) : (
        <>
          {cajas?.length === 0 && !cargando && <Vacia>No hay cajas configuradas.</Vacia>}
          {cajas && cajas.length > 0 && <DirectorioCajas cajas={cajas} onEditar={alternar} />}
          {!cajas && cargando && <Vacia>Consultando el punto de venta…</Vacia>}
        </>
      )}
    </Marco>
  );
}
