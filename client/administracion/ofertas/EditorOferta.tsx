/*
 * Edits an offer, new or existing, and saves it. escribir turns the offer into the form's state,
 * the fields change that state through cambiar, and porGuardar turns it back into the record that
 * is sent. Before sending, guardar checks the reasons against saving and the end date; afterwards
 * it either leaves the form or shows the changes that others made meanwhile. What was first
 * opened, what was last seen and what was already sent are kept beside the state, because
 * guardarOferta is given all three.
 */
import { useMemo, useRef, useState } from "react";
import { aNumero } from "#domain/numero";
import { beneficioActual } from "#domain/ofertas/beneficioActual";
import { leerLista } from "#domain/ofertas/lectura";
import { haTerminado } from "#domain/ofertas/patronesCompra";
import { politicaDeEstrategia, politicasComerciales } from "#domain/ofertas/politicas";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { aTexto } from "#domain/texto";
import { diaEnBogota, diaEscrito } from "#domain/tiempo";
import type { PropsAdministracion } from "../../app/modulos";
import { serverNow } from "../../data";
import { CatalogoElegible } from "../../productos/catalogoElegible";
import { newClientRequestId } from "../../services";
import { guardarOferta } from "../../services/ofertas";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Interruptor } from "../../ui/fields/Interruptor";
import { Bloque, EnFila, Formulario, Seccion } from "../../ui/forms/Formulario";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { CamposDeOferta, EmpresaContext } from "./CamposDeOferta";
import { conIniciales, type Registro, sinOcultos } from "./campos";
import { choqueDeOferta } from "./choques";
import { campoDeCondiciones, motivosDeOferta, reglasPorGuardar } from "./condiciones";
import type { EmpresaDeOfertas } from "./empresa";
import { type Oferta, tipoDeOferta } from "./ListaOfertas";
import { MECANICAS } from "./mecanicas";

interface Props extends Pick<PropsAdministracion, "catalogo" | "tiposOfertas"> {
  empresa: EmpresaDeOfertas;
  /** Null: a new one. */
  oferta: Oferta | null;
  alCerrar: () => void;
}

/** An offer while it is edited: its settings in their present form, its conditions as records. */
interface Escrita {
  /**
   * The id is there from the start, also for a new offer, so each attempt to save names the same
   * record.
   */
  datos: EstrategiaComercial & { id: string };
  estrategia: string;
  /** What was filled in for each strategy that was chosen in this form. */
  beneficios: { readonly [estrategia: string]: Registro };
  condiciones: Registro;
}

/** What the company offers: to whom, for how long, and what comes of it. */
export function EditorOferta({ oferta, catalogo, tiposOfertas, empresa, alCerrar }: Props) {
  // Made once, at the first render: a later change in the oferta prop doesn't overwrite what is
  // being written.
  const [inicial] = useState(() => escribir(oferta));
  const [escrita, setEscrita] = useState(inicial);
  const [guardando, setGuardando] = useState(false);
  const [error, setError] = useState("");
  // Versions sent from this form, oldest first. They live in a ref because drawing doesn't depend
  // on them.
  const enviadas = useRef<Oferta[]>([]);
  const vista = useRef<object | null>(oferta);
  // Compared by identity: cambiar makes a new object each time, so a letter typed and then erased
  // still counts as unsaved work.
  useUnsavedWork(escrita !== inicial && escrita);
  const leaveSaved = useLeaveSaved();
  const cambiar = (cambios: Partial<Escrita>) => {
    // The message speaks of what was written before, so any change takes it away.
    setError("");
    // Only the parts named in cambios are replaced; the rest comes from the latest state.
    setEscrita((antes) => ({ ...antes, ...cambios }));
  };
  const { datos, estrategia, beneficios, condiciones } = escrita;
  const cambiarDatos = (cambios: EstrategiaComercial) => cambiar({ datos: { ...datos, ...cambios } });
  // Each strategy allows its own kinds of condition. One without a known policy allows none, which
  // the empty set says.
  const condicionesPosibles = useMemo(
    () => campoDeCondiciones(politicasComerciales[estrategia]?.reglasPermitidas ?? new Set()),
    [estrategia],
  );

  async function guardar() {
    // Checks and sending use this same record, so what was judged is exactly what goes out.
    const siguiente = porGuardar(escrita);
    const motivo = porQueNo(siguiente);
    if (motivo !== "") return setError(motivo);
    // One that ended while it was on may still be described better.
    const yaEstaba = oferta?.activo === true && oferta.fecha_fin === siguiente.fecha_fin;
    // Today is the day in Bogotá by the server's clock, not by the device's. An offer that was on
    // and ended yesterday can have its name corrected; switching on one that was off, with that
    // same last day, is refused.
    if (siguiente.activo && !yaEstaba && haTerminado(siguiente, diaEnBogota(serverNow()))) {
      return setError(
        `Su último día fue el ${diaEscrito(siguiente.fecha_fin ?? "")}. Elige otro para activarla.`,
      );
    }
    setGuardando(true);
    setError("");
    try {
      const antes = enviadas.current;
      // Noted before waiting for the answer: if the call fails, the version stays in the list and
      // the next attempt passes it along. This attempt gets only the earlier ones, from antes.
      enviadas.current = [...antes, siguiente];
      // The untouched offer goes through porGuardar too, so that tidying up isn't taken for an
      // edit: a stored name with a space at its end loses it on both sides of the comparison.
      const ajenos = await guardarOferta({
        oferta: siguiente,
        sinTocar: porGuardar(inicial),
        vista: vista.current,
        enviadas: antes,
        revisar: porQueNo,
      });
      if (ajenos) {
        // He has been told of these changes: if he saves again, his own take their place.
        vista.current = { ...vista.current, ...ajenos };
        // What he wrote stays in the form, which is freed so that he can change it or save again.
        setError(choqueDeOferta(ajenos));
        setGuardando(false);
        return;
      }
      showSuccess("Oferta guardada.");
      // guardando is left on after a success, so the form can't be sent again while it closes.
      leaveSaved(alCerrar);
    } catch (fallo) {
      // A failure leaves the form open with its content and lets him try again.
      setError(mensajeDeError(fallo));
      setGuardando(false);
    }
  }

  // Choosing another strategy spreads the earlier beneficios last, so what was filled in before
  // wins over fresh initial values: going from one strategy to another and back finds the first as
  // it was left. The key on its fields mounts them anew for each strategy. An empty final date
  // means that the offer has no end, and how conditions combine is asked only when there are
  // several.
  return (
    <CatalogoElegible value={catalogo}>
      <EmpresaContext value={empresa}>
        <Formulario
          modulo="OFERTAS"
          titulo={oferta ? `Editar ${oferta.nombre}` : "Nueva oferta"}
          detenido={guardando}
          guardando={guardando}
          texto="Guardar oferta"
          // One that is switched off may be incomplete; what is missing is told in sentences.
          admiteVacios
          error={error}
          onEnviar={() => void guardar()}
          onCancelar={alCerrar}
        >
          <Seccion titulo="Oferta">
            <CampoTexto
              etiqueta="Nombre *"
              maxLength={100}
              value={datos.nombre ?? ""}
              onValueChange={(nombre) => cambiarDatos({ nombre })}
            />
            <CampoSeleccion
              etiqueta="Tipo de oferta"
              opciones={MECANICAS.map(({ id }) => ({
                valor: id,
                etiqueta: tipoDeOferta({ id, tipo: id }, tiposOfertas),
              }))}
              value={estrategia}
              onValueChange={(elegida) =>
                cambiar({
                  estrategia: elegida,
                  beneficios: { [elegida]: conIniciales({}, camposDe(elegida)), ...beneficios },
                })
              }
            />
            <CampoFecha
              etiqueta="Desde"
              value={datos.fecha_inicio ?? ""}
              onValueChange={(fecha_inicio) => cambiarDatos({ fecha_inicio })}
            />
            <CampoFecha
              etiqueta="Hasta"
              nota={datos.fecha_fin ? undefined : "Sin fecha final, la oferta es permanente."}
              accion={
                datos.fecha_fin && (
                  <BotonAccion onClick={() => cambiarDatos({ fecha_fin: "" })}>Sin fecha final</BotonAccion>
                )
              }
              value={datos.fecha_fin ?? ""}
              onValueChange={(fecha_fin) => cambiarDatos({ fecha_fin })}
            />
            <CampoCantidad
              etiqueta="Prioridad"
              nota="La más alta se aplica primero."
              min={1}
              value={aNumero(datos.prioridad, 100)}
              onValueChange={(prioridad) => cambiarDatos({ prioridad })}
            />
            <Bloque>
              <CampoArea
                etiqueta="Lo que lee el cliente"
                rows={2}
                maxLength={500}
                value={datos.beneficios_cliente ?? ""}
                onValueChange={(beneficios_cliente) => cambiarDatos({ beneficios_cliente })}
              />
              <EnFila>
                <Interruptor
                  etiqueta="Activa"
                  value={datos.activo === true}
                  onValueChange={(activo) => cambiarDatos({ activo })}
                />
                <Interruptor
                  etiqueta="Se combina con otras ofertas"
                  value={datos.combinable !== false}
                  onValueChange={(combinable) => cambiarDatos({ combinable })}
                />
              </EnFila>
            </Bloque>
          </Seccion>
          <Seccion titulo="Qué compra y qué recibe">
            <CamposDeOferta
              key={estrategia}
              campos={camposDe(estrategia)}
              registro={beneficios[estrategia] ?? {}}
              alCambiar={(cambiado) => cambiar({ beneficios: { ...beneficios, [estrategia]: cambiado } })}
            />
          </Seccion>
          <Seccion titulo="A quién aplica" nota="Sin condiciones, la oferta es para todos los clientes.">
            <CamposDeOferta
              campos={[condicionesPosibles]}
              registro={condiciones}
              alCambiar={(cambiadas) => cambiar({ condiciones: cambiadas })}
            />
            {leerLista(condiciones.regla_activacion).length > 1 && (
              <CampoSeleccion
                etiqueta="Deben cumplirse"
                opciones={[
                  { valor: "AND", etiqueta: "Todas las condiciones" },
                  { valor: "OR", etiqueta: "Al menos una" },
                ]}
                value={datos.operadorRegla === "OR" ? "OR" : "AND"}
                onValueChange={(operadorRegla) => cambiarDatos({ operadorRegla })}
              />
            )}
          </Seccion>
        </Formulario>
      </EmpresaContext>
    </CatalogoElegible>
  );
}

function camposDe(estrategia: string) {
  // A strategy that isn't among the mechanics has no fields, so its section is empty instead of
  // failing.
  return MECANICAS.find(({ id }) => id === estrategia)?.campos ?? [];
}

function escribir(oferta: Oferta | null): Escrita {
  // An existing offer is used as it comes, without a copy; edits build new objects by spreading
  // and leave it untouched.
  const datos: Escrita["datos"] = oferta ?? {
    // Sent again after a lost answer, it is still the same offer.
    id: newClientRequestId(),
    activo: true,
    combinable: true,
    prioridad: 100,
    fecha_inicio: diaEnBogota(serverNow()),
    fecha_fin: "",
  };
  // Without a policy for the offer, as when no strategy is recognised, the form starts at the
  // first mechanic.
  const estrategia = politicaDeEstrategia(datos)?.estrategia ?? MECANICAS[0]?.id ?? "";
  // Only the present strategy has a record at first; the others get theirs when they are chosen.
  // The benefit is copied before its initial values are filled in.
  return {
    datos,
    estrategia,
    beneficios: { [estrategia]: conIniciales({ ...beneficioActual(datos) }, camposDe(estrategia)) },
    condiciones: { regla_activacion: datos.regla_activacion ?? [] },
  };
}

/** Why an offer can't be saved; empty when it can. One that is switched off may be incomplete. */
function porQueNo(oferta: EstrategiaComercial): string {
  // The reasons are sentences, joined with a space into one message; without reasons the join
  // gives the empty text that means it can be saved.
  return oferta.activo ? motivosDeOferta(oferta).join(" ") : "";
}

function porGuardar({ datos, estrategia, beneficios, condiciones }: Escrita): Escrita["datos"] {
  // The old parameters are left out of the record: the benefit travels in beneficio alone, and
  // just the chosen strategy's, without its hidden fields.
  const { parametros_mecanica: _anterior, ...resto } = datos;
  // Each flag is settled once and its companion field derived from it, so the pairs can't
  // disagree: a missing combinable gives true and MEJOR_PRECIO, a missing activo gives false and
  // PAUSADO.
  const combinable = datos.combinable !== false;
  const activo = datos.activo === true;
  // The operator is decided by how many rules remain here, not by how many are in the form.
  const reglas = reglasPorGuardar(condiciones.regla_activacion);
  return {
    ...resto,
    nombre: aTexto(datos.nombre).trim(),
    estrategia_id: estrategia,
    beneficio: sinOcultos(beneficios[estrategia] ?? {}, camposDe(estrategia)),
    regla_activacion: reglas,
    // Asked only of several: one that is left over would be refused by an answer that nobody sees.
    operadorRegla: reglas.length > 1 && datos.operadorRegla === "OR" ? "OR" : "AND",
    combinable,
    modo_concurrencia: combinable ? "MEJOR_PRECIO" : "EXCLUSIVA",
    activo,
    estado: activo ? "ACTIVA" : "PAUSADO",
  };
}
