/*
 * Edits one POS offer and hands the result over to be saved. `EditorOferta` owns a working copy,
 * and the parts of the form read it from `oferta` and send partial changes through `cambiar`,
 * which merges them into the latest copy. `MecanicaOferta` works with the same two props. Nothing
 * is handed to `guardado` until the form is submitted; then the whole copy goes out with an action
 * name and a new request id.
 */
import { useState } from "react";
import type { OfertaPosEditada } from "#domain/punto-venta/ofertaEditada";
import { newClientRequestId } from "../../../services";
import { Campo } from "../../../ui/fields/Campo";
import { CampoImporteOpcional } from "../../../ui/fields/CampoImporteOpcional";
import { CampoSeleccion } from "../../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../../ui/fields/CampoTexto";
import { Bloque, Formulario, MenuSecciones, Seccion, useSecciones } from "../../../ui/forms/Formulario";
import { ElegirVarios } from "../../../ui/forms/opciones";
import { DateRangePicker } from "../../../ui/pickers/DateRangePicker";
import { BotonAccion } from "../../../ui/toolbar";
import { useUnsavedWork } from "../../../ui/unsavedWork";
import { useMostrador, usePos } from "../../caja/mostrador";
import { CamposDeMeta } from "../CamposDeMeta";
import { MecanicaOferta } from "./MecanicaOferta";
import type { OfertaAbierta } from "./Ofertas";
import type { GuardadoDeComercial } from "./useGuardadoComercial";

/**
 * These ids are the ones passed to `secciones.en` below, which ties a rendered section to its menu
 * entry. `Identidad` has no entry and stands above the sections that do.
 */
const SECCIONES = [
  { id: "CONFIGURACION", etiqueta: "Configuración" },
  { id: "APLICA", etiqueta: "A quién aplica" },
  { id: "LIMITES", etiqueta: "Límites" },
  { id: "RETOS", etiqueta: "Retos" },
] as const;

/** What every part of the editor gets. */
export interface ParteDeOferta {
  oferta: OfertaPosEditada;
  /**
   * Merges at the top level only. A nested object such as `retos` has to be sent whole, or its
   * other keys are lost.
   */
  cambiar: (cambios: Partial<OfertaPosEditada>) => void;
}

export function EditorOferta({
  oferta,
  guardado,
  onCancelar,
}: {
  oferta: OfertaAbierta;
  guardado: GuardadoDeComercial;
  onCancelar: () => void;
}) {
  // The prop is read on the first render only. Passing another offer to a mounted editor leaves
  // the copy as it was, so the editor has to be mounted anew for each offer.
  const [copia, setCopia] = useState(oferta);
  const secciones = useSecciones(SECCIONES);
  // The comparison is by identity, and `cambiar` makes a new object each time. After one edit the
  // copy counts as changed, even if the user types the old value back.
  useUnsavedWork(copia !== oferta && copia);
  // The updater function is what lets two changes in the same event add up. Spreading the `copia`
  // of this render instead would let the end date overwrite the start date just set.
  const parte: ParteDeOferta = {
    oferta: copia,
    // A picked period arrives as two changes.
    cambiar: (cambios) => setCopia((antes) => ({ ...antes, ...cambios })),
  };
  return (
    <Formulario
      titulo={copia.id === undefined ? "Nueva oferta POS" : "Editar oferta POS"}
      cabeza={
        <MenuSecciones etiquetaAccesible="Secciones de configuración comercial POS" secciones={secciones} />
      }
      detenido={guardado.ocupado}
      guardando={guardado.guardando}
      onEnviar={() => {
        // The copy is spread first, so `accion` and `requestId` win over fields of the same name.
        // Each submission gets its own id, a second attempt included.
        guardado.guardar({ ...copia, accion: "GUARDAR_OFERTA_POS", requestId: newClientRequestId() });
      }}
      onCancelar={onCancelar}
    >
      <Identidad {...parte} />
      <Seccion ref={secciones.en("CONFIGURACION")} titulo="Qué compra y qué recibe">
        <MecanicaOferta {...parte} />
      </Seccion>
      <Seccion ref={secciones.en("APLICA")} titulo="A quién aplica">
        <Alcance {...parte} />
      </Seccion>
      <Seccion
        ref={secciones.en("LIMITES")}
        titulo="Límites de la oferta"
        nota="Deja en blanco los límites que no quieras aplicar."
      >
        <Limites {...parte} />
      </Seccion>
      <Seccion
        ref={secciones.en("RETOS")}
        titulo="Retos y logros"
        nota="Cajeros y clientes acumulan por separado las ventas con esta oferta desde que se activa el reto. Las devoluciones restan; los regalos no suman unidades. Mostrador no acumula retos de cliente."
      >
        <Retos {...parte} />
      </Seccion>
    </Formulario>
  );
}

/**
 * The select works with strings, so `activo` goes in as "SI" or "" and comes back as a boolean
 * through `elegido !== ""`.
 */
const ESTADOS = [
  { valor: "SI", etiqueta: "Activada" },
  { valor: "", etiqueta: "Desactivada" },
];

function Identidad({ oferta, cambiar }: ParteDeOferta) {
  // An empty end date means that the offer doesn't expire, and the button that clears it appears
  // only while there is one.
  const { fecha_inicio: inicio, fecha_fin: fin } = oferta;
  return (
    <Seccion titulo="Oferta">
      <CampoTexto
        etiqueta="Nombre de la oferta"
        required
        minLength={2}
        maxLength={100}
        value={oferta.nombre}
        onValueChange={(nombre) => cambiar({ nombre })}
      />
      <Campo
        etiqueta="Vigencia"
        accion={
          fin !== "" && <BotonAccion onClick={() => cambiar({ fecha_fin: "" })}>Sin vencimiento</BotonAccion>
        }
      >
        {() => (
          <DateRangePicker
            start={inicio}
            end={fin}
            onChangeStart={(dia) => cambiar({ fecha_inicio: dia })}
            onChangeEnd={(dia) => cambiar({ fecha_fin: dia })}
            buttonLabel="Fecha de inicio y final"
            active={inicio !== "" || fin !== ""}
          />
        )}
      </Campo>
      <CampoSeleccion
        etiqueta="Estado"
        opciones={ESTADOS}
        value={oferta.activo ? "SI" : ""}
        onValueChange={(elegido) => cambiar({ activo: elegido !== "" })}
      />
    </Seccion>
  );
}

function Alcance({ oferta, cambiar }: ParteDeOferta) {
  // `registro` can be absent, and then there are no registers to choose from. The fallback sits
  // outside the selector, so the selector itself doesn't build a new array on each call.
  const cajas = useMostrador((estado) => estado.registro?.cajas) ?? [];
  const { listasDePrecios } = usePos().datos;
  return (
    <>
      <Bloque titulo="Cajas disponibles">
        <ElegirVarios
          etiqueta="Cajas disponibles"
          todas="Todas"
          opciones={cajas}
          elegidas={oferta.cajasIds}
          onChange={(cajasIds) => cambiar({ cajasIds })}
        />
      </Bloque>
      <Bloque titulo="Listas de precios">
        <ElegirVarios
          etiqueta="Listas de precios"
          todas="Todas"
          opciones={listasDePrecios}
          elegidas={oferta.listasPreciosIds}
          onChange={(listasPreciosIds) => cambiar({ listasPreciosIds })}
        />
      </Bloque>
    </>
  );
}

/**
 * `paso` serves both as the step and as the minimum: uses start at 1 and the budget at 0.01. A
 * limit of 0 is therefore below the range, and having no limit is expressed by leaving the field
 * blank.
 */
const LIMITES = [
  { campo: "maxCliente", etiqueta: "Usos por cliente", paso: 1 },
  { campo: "maxPedidos", etiqueta: "Usos totales", paso: 1 },
  { campo: "maxDia", etiqueta: "Usos por día", paso: 1 },
  { campo: "presupuesto", etiqueta: "Presupuesto de beneficios", paso: 0.01 },
] as const;

function Limites({ oferta, cambiar }: ParteDeOferta) {
  return LIMITES.map(({ campo, etiqueta, paso }) => (
    <CampoImporteOpcional
      key={campo}
      etiqueta={etiqueta}
      step={paso}
      min={paso}
      value={oferta[campo]}
      onValueChange={(limite) => cambiar({ [campo]: limite })}
    />
  ));
}

const METRICAS = {
  VENTAS: "Ventas con la oferta",
  UNIDADES: "Unidades pagadas de la oferta",
  IMPORTE: "Importe neto de la oferta",
};

/**
 * Sends both challenges each time, because `cambiar` replaces `retos` as a whole. With `{ cajero:
 * reto }` alone, the client's challenge would disappear from the copy.
 */
function Retos({ oferta, cambiar }: ParteDeOferta) {
  return (["cajero", "cliente"] as const).map((quien) => (
    <CamposDeMeta
      key={quien}
      etiqueta={`Reto para ${quien}`}
      nombre={quien}
      metricas={METRICAS}
      etiquetaMeta="Meta"
      value={oferta.retos[quien]}
      onValueChange={(reto) => cambiar({ retos: { ...oferta.retos, [quien]: reto } })}
    />
  ));
}
