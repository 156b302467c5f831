/*
 * Asks who takes over a delivery route and sends the change. The route is frozen as it was when
 * the dialog opened, while the number of visited stops keeps coming in from outside. From these
 * and the typed kilometres each render derives whether the route passes whole, who may be chosen
 * and what is sent. The same derived values pick the explanation shown, so the text and the
 * request agree.
 */
import { useState } from "react";
import { MAX_KM_RUTA } from "#domain/entregas/limites";
import { pasaEntera } from "#domain/entregas/resumenRuta";
import { esRutaViajera } from "#domain/entregas/tarifa";
import { puedeRecibir } from "#domain/identidad/encargos";
import { opcionesDePersonas } from "#domain/identidad/usuario";
import type { PropsOficina } from "../../app/modulos";
import { cambiarEntregador } from "../../services";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess } from "../../ui/notifier";
import { useIdDeEnvio } from "../useGuardado";
import type { RutaDeEntrega } from "./useRutasDeEntrega";

interface Props extends Pick<PropsOficina, "adminUsers"> {
  ruta: RutaDeEntrega;
  /** Undefined while nobody here knows. */
  visitados: number | undefined;
  alCerrar: () => void;
}

/** Gives a route to somebody else, as when its delivery person fell ill. */
export function CambiarEntregador({ ruta, visitados = 1, adminUsers, alCerrar }: Props) {
  // As it was when the dialog opened: the route closes when it is shared out.
  const [{ id: manifiestoId, estado, entregadorId: actual, entregadorNombre, ...antes }] = useState(ruta);
  // What was picked, which may no longer be allowed; read entregadorId below instead.
  const [elegido, setElegido] = useState("");
  const [kmRecorridos, setKmRecorridos] = useState(0);
  // Starts from the planned kilometres, or 0 when the route has none.
  const [kmPendientes, setKmPendientes] = useState(antes.kmRuta ?? 0);
  const identificar = useIdDeEnvio();
  const empezada = estado === "EN_CURSO";
  // Kilometres matter for a travelling route that is under way; otherwise they are neither asked
  // for nor sent.
  const porKilometros = empezada && esRutaViajera(antes);
  // Unknown visits count as 1 by the default above. Until the number is known the route is
  // therefore taken as partly done, and isn't promised as whole.
  const entera = pasaEntera({ estado }, { visitados, kmRecorridos });
  // Who has started the wrong one of his routes gets it back, not begun. He may be at the first door meanwhile.
  const puedeVolver = empezada && entera;
  // A choice that has lost its ground is hidden, not erased. If the current person was picked at 0
  // visits and the first visit then arrives, this becomes "" and the button is disabled.
  const entregadorId = elegido === actual && !puedeVolver ? "" : elegido;
  // Besides having the task of routes, the current person has to be able to get this one back;
  // else he is left out.
  const entregadores = opcionesDePersonas(
    adminUsers.filter((persona) => puedeRecibir(persona, "RUTAS")),
  ).filter(({ valor }) => valor !== actual || puedeVolver);
  const cambio = { manifiestoId, entregadorId, ...(porKilometros ? { kmRecorridos, kmPendientes } : {}) };

  // Turns a failure into a message and false, so the form dialog gets an answer and not a rejected
  // promise.
  async function guardar(): Promise<boolean> {
    try {
      // The request id is asked for with the very object that is sent, so both always speak of the
      // same change.
      const numero = await cambiarEntregador(cambio, identificar(cambio).requestId);
      const nombre = adminUsers.find(({ id }) => id === entregadorId)?.displayName;
      showSuccess(`${nombre} tiene la ruta ${numero} en su teléfono.`);
      return true;
    } catch (error) {
      showError(mensajeDeError(error));
      return false;
    }
  }
  // The return to the same person is tested first, because the route passes whole in that case too
  // and would get the wrong explanation.
  return (
    <DialogoFormulario
      titulo="Cambiar entregador"
      subtitulo={`Ruta ${antes.numeroManifiesto} de ${entregadorNombre}`}
      texto="Cambiar"
      listo={entregadorId !== ""}
      guardar={guardar}
      alCerrar={alCerrar}
    >
      {empezada && (
        <p aria-live="polite">
          {entregadorId === actual
            ? `La ruta queda sin empezar, y ${entregadorNombre} puede iniciar otra.`
            : entera
              ? "Nadie fue visitado: la ruta pasa entera, y quien la tenía no cobra por ella."
              : `La ruta se cierra con lo que ${entregadorNombre} ya visitó, y ese dinero sigue a su cargo. Lo que falta pasa a una ruta nueva.`}
        </p>
      )}
      <CampoSeleccion
        etiqueta="Nuevo entregador *"
        nota={
          entregadores.length === 0 &&
          "Nadie más puede llevar rutas. Crea a quien la termine en Personas y roles."
        }
        value={entregadorId}
        onValueChange={setElegido}
        opciones={[
          { valor: "", etiqueta: "Seleccionar…" },
          ...entregadores.map(({ valor, etiqueta }) => ({
            valor,
            etiqueta: valor === actual ? `${etiqueta}, otra vez sin empezar` : etiqueta,
          })),
        ]}
      />
      {porKilometros && (
        <>
          <CampoCantidad
            etiqueta={`Kilómetros que recorrió ${entregadorNombre}`}
            decimales={1}
            fueraDeLimites="seAjusta"
            max={MAX_KM_RUTA}
            value={kmRecorridos}
            onValueChange={setKmRecorridos}
          />
          <CampoCantidad
            etiqueta="Kilómetros que faltan"
            decimales={1}
            fueraDeLimites="seAjusta"
            max={MAX_KM_RUTA}
            value={kmPendientes}
            onValueChange={setKmPendientes}
          />
        </>
      )}
    </DialogoFormulario>
  );
}
