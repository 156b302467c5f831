import {
  type ChangeEvent,
  type ClipboardEvent,
  type FocusEvent,
  type InputHTMLAttributes,
  type Ref,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import {
  cursorTrasAgrupar,
  interpretarPunto,
  normalizarImportePegado,
  parsearImporte,
  sinCerosDelante,
} from "#domain/numeroTecleado";
import { Campo, type CampoProps } from "./Campo";

/** With a label it stands in a form like the other fields; without one, in a row of a table, it needs an `aria-label`. */
export type CampoNumericoProps = EntradaProps &
  Partial<Pick<CampoProps, "etiqueta" | "nota" | "error" | "accion">>;

interface EntradaProps
  extends Omit<
    InputHTMLAttributes<HTMLInputElement>,
    "value" | "defaultValue" | "onChange" | "type" | "inputMode" | "min" | "max" | "step"
  > {
  ref?: Ref<HTMLInputElement>;
  value: number;
  onValueChange: (valor: number) => void;
  min?: number | undefined;
  max?: number | undefined;
  /** An amount of 0 from the owner is shown as an empty field. */
  emptyZero?: boolean | undefined;
  /**
   * The number was proposed: whoever begins to type means another one, wherever in it he touched. A selection would say the
   * same, but the next touch undoes it.
   */
  propuesto?: boolean | undefined;
}

/** In what the fields for money and for quantities differ. */
interface Reglas {
  step: number;
  formatear: (valor: number) => string;
  /** What the owner is told of a typed number; null for nothing. */
  admitir: (valor: number) => number | null;
  /** What an emptied field counts as. */
  vacio?: number;
  /** What the field shows once it is left; null leaves it as it is. */
  alSalir: (texto: string) => string | null;
  /** A 0 in front of other digits goes: whoever types behind the one that was there means the new digits. */
  quitaCeros: boolean;
  /** The owner's number is always the one shown, also when he holds on to it against what was typed. */
  mandaElDueno: boolean;
  mensajeNoValido: string;
  /** A dot before three digits is a comma as well. */
  esPeso?: boolean;
}

interface Estado {
  texto: string;
  /** The last number told to the owner or received from him, and the one that he held when this was drawn. */
  ultimo: number;
  delDueno: number;
  /** Where the caret belongs after drawing. */
  cursor: number | null;
  comaDePunto: boolean;
  /** Why this text was refused when it was put in as a whole. */
  rechazo: string | null;
  /** Somebody has typed since the owner last said what stands here. */
  tecleado: boolean;
}

export const NOTACION_DUDOSA = "Usa puntos para los miles y coma para los decimales, por ejemplo 25.000,50.";

/**
 * A text field that holds a number: it groups the digits while they are typed and keeps the caret on its digit. Being
 * no number field, it is not changed by the wheel. Use `CampoImporte` or `CampoCantidad`.
 */
export function CampoNumerico({
  etiqueta,
  nota,
  error,
  accion,
  ...entrada
}: CampoNumericoProps & { reglas: Reglas }) {
  if (etiqueta === undefined) return <Entrada {...entrada} />;
  return (
    <Campo etiqueta={etiqueta} nota={nota} error={error} accion={accion}>
      {(control) => <Entrada data-control-size="standard" {...entrada} {...control} />}
    </Campo>
  );
}

function Entrada({
  ref,
  reglas,
  value,
  onValueChange,
  min,
  max,
  emptyZero: _,
  propuesto = false,
  onBlur,
  onPaste,
  ...campo
}: EntradaProps & { reglas: Reglas }) {
  const input = useRef<HTMLInputElement>(null);
  useImperativeHandle<HTMLInputElement | null, HTMLInputElement | null>(ref, () => input.current);
  const [estado, setEstado] = useState<Estado>(() => delDueno(value, reglas));

  const esNuevo = reglas.mandaElDueno || !Object.is(value, estado.delDueno);
  if (esNuevo && !Object.is(value, estado.ultimo)) setEstado(delDueno(value, reglas));
  else if (!Object.is(value, estado.delDueno)) setEstado({ ...estado, delDueno: value });

  const seReemplaza = propuesto && !estado.tecleado;

  useLayoutEffect(() => {
    if (estado.cursor !== null) input.current?.setSelectionRange(estado.cursor, estado.cursor);
  }, [estado]);
  useLayoutEffect(validar);

  function validar() {
    const { texto, rechazo } = estado;
    input.current?.setCustomValidity(rechazo ?? mensajeDe(texto, { ...reglas, min, max }));
  }

  function aplicar(tecleado: string, cursorTecleado: number, comaDePunto: boolean) {
    const escrito = reglas.quitaCeros ? sinCerosDelante(tecleado) : tecleado;
    const cursor = Math.max(0, cursorTecleado - (tecleado.length - escrito.length));
    const leido = parsearImporte(escrito);
    if (!leido) {
      setEstado({ ...estado, texto: escrito, cursor, comaDePunto, rechazo: null, tecleado: true });
      return;
    }
    const valor =
      leido.text === "" && reglas.vacio !== undefined ? reglas.vacio : reglas.admitir(leido.value);
    const limitado = valor !== null && valor !== leido.value;
    const texto = limitado ? reglas.formatear(valor) : leido.text;
    setEstado({
      ...estado,
      texto,
      cursor: limitado ? texto.length : cursorTrasAgrupar(escrito, cursor, texto),
      ultimo: valor ?? estado.ultimo,
      comaDePunto: comaDePunto && !limitado,
      rechazo: null,
      tecleado: true,
    });
    if (valor !== null) onValueChange(valor);
  }

  function alCambiar({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) {
    const cursor = target.selectionStart ?? target.value.length;
    const enSuLugar = seReemplaza ? cifrasPuestas(estado.texto, target.value, cursor) : "";
    if (enSuLugar) {
      aplicar(enSuLugar, enSuLugar.length, false);
      return;
    }
    const { inputType = "", data = null } = nativeEvent instanceof InputEvent ? nativeEvent : {};
    const tecleo = interpretarPunto({
      mostrado: estado.texto,
      escrito: target.value,
      cursor,
      tecla: data,
      comaDePunto: estado.comaDePunto,
      esPeso: reglas.esPeso,
    });
    if (tecleo.escrito === target.value && PUESTO_ENTERO.includes(inputType)) {
      const normal = normalizarImportePegado(target.value);
      if (normal === undefined) {
        const rechazo = NOTACION_DUDOSA;
        setEstado({ ...estado, texto: target.value, cursor, comaDePunto: false, rechazo, tecleado: true });
      } else aplicar(normal, Math.min(cursor, normal.length), false);
      return;
    }
    aplicar(tecleo.escrito, cursor, tecleo.comaDePunto);
  }

  function alPegar(evento: ClipboardEvent<HTMLInputElement>) {
    onPaste?.(evento);
    const { currentTarget: destino } = evento;
    if (evento.defaultPrevented || destino.readOnly || destino.disabled) return;
    evento.preventDefault();
    const pegado = normalizarImportePegado(evento.clipboardData.getData("text"));
    if (pegado === undefined) {
      destino.setCustomValidity(NOTACION_DUDOSA);
      destino.reportValidity();
      return;
    }
    const desde = seReemplaza ? 0 : (destino.selectionStart ?? destino.value.length);
    const hasta = seReemplaza ? destino.value.length : (destino.selectionEnd ?? desde);
    const escrito = destino.value.slice(0, desde) + pegado + destino.value.slice(hasta);
    aplicar(escrito, desde + pegado.length, false);
  }

  function alSalir(evento: FocusEvent<HTMLInputElement>) {
    // A refused paste left the text as it was: that one counts again.
    validar();
    const texto =
      evento.currentTarget.validity.valid || reglas.mandaElDueno ? reglas.alSalir(estado.texto) : null;
    if (texto !== null) setEstado({ ...estado, texto, cursor: null, comaDePunto: false, rechazo: null });
    onBlur?.(evento);
  }

  return (
    <input
      autoComplete="off"
      {...campo}
      ref={input}
      type="text"
      inputMode={reglas.step === 1 ? "numeric" : "decimal"}
      value={estado.texto}
      onChange={alCambiar}
      onPaste={alPegar}
      onBlur={alSalir}
    />
  );
}

/** The digits that were put into a text, which else is as it was; empty for any other change. */
function cifrasPuestas(antes: string, ahora: string, cursor: number): string {
  const puestas = ahora.slice(Math.max(0, cursor - (ahora.length - antes.length)), cursor);
  const sinEllas = ahora.slice(0, cursor - puestas.length) + ahora.slice(cursor);
  return /^\d+$/.test(puestas) && sinEllas === antes ? puestas : "";
}

/** Ways in which the browser itself puts a whole text into a field. */
const PUESTO_ENTERO = ["insertReplacementText", "insertFromPaste", "insertFromDrop"];

function delDueno(valor: number, { formatear }: Reglas): Estado {
  return {
    texto: formatear(valor),
    ultimo: valor,
    delDueno: valor,
    cursor: null,
    comaDePunto: false,
    rechazo: null,
    tecleado: false,
  };
}

interface Limites {
  min?: number | undefined;
  max?: number | undefined;
  step: number;
  mensajeNoValido: string;
}

let campoDeValidacion: HTMLInputElement | undefined;

/** What is wrong with a text, in the browser's own words where it is out of range; empty when nothing is. */
function mensajeDe(texto: string, { min, max, step, mensajeNoValido }: Limites): string {
  if (texto === "") return "";
  const leido = parsearImporte(texto);
  if (!leido) return mensajeNoValido;
  if (!campoDeValidacion) {
    campoDeValidacion = document.createElement("input");
    campoDeValidacion.type = "number";
  }
  for (const [limite, valor] of Object.entries({ min, max, step })) {
    if (valor === undefined) campoDeValidacion.removeAttribute(limite);
    else campoDeValidacion.setAttribute(limite, String(valor));
  }
  campoDeValidacion.value = String(leido.value);
  return campoDeValidacion.validationMessage;
}
