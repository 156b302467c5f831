/*
 * Shows the registers in a table with their state and the account behind each means of payment,
 * and starts the two actions on a row. Editing is passed up to the parent, whereas reviewing a
 * pending close goes straight to the counter's state. The filter is local, but picking a register
 * in it also makes that register the counter's chosen one.
 */
import { useState } from "react";
import { type Caja, estadoDeCaja } from "#domain/punto-venta/caja";
import { MEDIOS_DE_PAGO } from "#domain/punto-venta/medios";
import { cuentaDeMedio } from "#domain/punto-venta/pago";
import { Estado } from "../../../ui/lists/Estado";
import { type Columna, Tabla } from "../../../ui/lists/Tabla";
import { FiltroColumna } from "../../../ui/menus/FiltroColumna";
import { BotonAccion } from "../../../ui/toolbar";
import { ventaBloqueada } from "../../caja/estado";
import { useMostrador, usePos } from "../../caja/mostrador";

export function DirectorioCajas({
  cajas,
  onEditar,
}: {
  cajas: readonly Caja[];
  onEditar: (caja: Caja) => void;
}) {
  const { despachar } = usePos().mostrador;
  // Before the registry has arrived there are no accounts, so a configured code reads as
  // unavailable for the moment.
  const cuentas = useMostrador((estado) => estado.registro?.cuentas) ?? [];
  const bloqueada = useMostrador(ventaBloqueada);
  const [filtro, setFiltro] = useState("");
  // Tells two gaps apart: an empty code was never set up, while a code that is not in the list was
  // set up but its account can't be found.
  const cuenta = (codigo: string) => {
    if (codigo === "") return "Sin configurar";
    return cuentas.find((una) => una.codigo === codigo)?.nombre ?? "Cuenta no disponible";
  };

  function filtrar(cajaId: string) {
    setFiltro(cajaId);
    // Going back to all registers only clears the filter; the register chosen last remains chosen.
    if (cajaId !== "") despachar({ tipo: "cajaElegida", cajaId });
  }

  function revisar({ id }: Caja) {
    // The register is chosen before the operation opens, since the operation carries no id of its
    // own.
    despachar({ tipo: "cajaElegida", cajaId: id });
    despachar({ tipo: "operacionAbierta", operacion: { tipo: "REVISAR_CIERRE" } });
  }

  const columnas: Columna<Caja>[] = [
    {
      titulo: "Caja",
      principal: true,
      cabecera: (
        <FiltroColumna
          titulo="Caja"
          etiquetaAccesible="Filtrar cajas"
          opciones={[
            { valor: "", etiqueta: "Todas las cajas" },
            ...cajas.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre })),
          ]}
          value={filtro}
          onChange={filtrar}
        />
      ),
      celda: ({ nombre }) => nombre,
    },
    { titulo: "Sede", sola: true, celda: ({ sede }) => sede || "—" },
    {
      titulo: "Estado",
      sola: true,
      celda: (caja) => <Estado estado={estadoDeCaja(caja)} />,
    },
    ...MEDIOS_DE_PAGO.map((medio) => ({
      titulo: medio.nombre,
      celda: (caja: Caja) => cuenta(cuentaDeMedio(caja, medio)),
    })),
    {
      titulo: "Configuración",
      acciones: true,
      // A register with a shift under way can't be edited, and the button's title says why. The
      // review button depends on `cierrePendiente` and on the general lock, not on the shift.
      celda: (caja) => (
        <>
          <BotonAccion
            data-pos-action="editar-caja"
            disabled={bloqueada || Boolean(caja.sesionActual)}
            title={caja.sesionActual ? "Cierra el turno para cambiar la caja" : undefined}
            onClick={() => onEditar(caja)}
          >
            Editar caja
          </BotonAccion>
          {caja.cierrePendiente && (
            <BotonAccion
              tono="violeta"
              principal
              data-pos-action="editar-caja"
              disabled={bloqueada}
              onClick={() => revisar(caja)}
            >
              Revisar cierre
            </BotonAccion>
          )}
        </>
      ),
    },
  ];
  // Filters by id, so two registers of the same name stay apart.
  const visibles = cajas.filter(({ id }) => filtro === "" || id === filtro);
  return <Tabla etiqueta="Cajas del punto de venta" columnas={columnas} filas={visibles} />;
}
