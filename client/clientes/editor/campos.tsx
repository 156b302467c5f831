import { type InputHTMLAttributes, type ReactNode, useId } from "react";
import type { FormularioCliente } from "#domain/clientes/formulario";
import { joinClasses } from "../../ui/joinClasses";
import styles from "./editor.module.css";
import type { Seleccion } from "./opciones";
import type { EditorCliente } from "./useEditorCliente";

type CampoDeTexto =
  | "codigo"
  | "nit"
  | "nombre"
  | "nombre_negocio"
  | "encargado_compras"
  | "celular"
  | "correo"
  | "direccion"
  | "barrio"
  | "ciudad"
  | "horario_recepcion"
  | "gps_url";

interface TextoProps
  extends Pick<InputHTMLAttributes<HTMLInputElement>, "placeholder" | "type" | "inputMode" | "autoComplete"> {
  editor: EditorCliente;
  campo: CampoDeTexto;
  label: string;
  bloqueado?: boolean;
  /** What else a typed text changes. */
  alEscribir?: (texto: string) => Partial<FormularioCliente>;
  /** Beside the field. */
  accion?: ReactNode;
  /** Under it. */
  nota?: ReactNode;
  ancho?: boolean;
}

export function Texto({
  editor,
  campo,
  label,
  bloqueado = editor.modo === "ver",
  alEscribir,
  accion,
  nota,
  ancho = false,
  ...input
}: TextoProps) {
  const id = useId();
  return (
    <div className={joinClasses(styles.campo, ancho && styles.ancho)}>
      <Etiqueta htmlFor={id} label={label} />
      <div className={styles.control}>
        <input
          {...input}
          id={id}
          name={campo}
          className="input"
          data-control-size="standard"
          value={editor.formulario[campo] ?? ""}
          // Not disabled: a phone number or an address is there to be copied.
          readOnly={bloqueado}
          aria-invalid={editor.falta(campo)}
          aria-required={label.endsWith("*")}
          onChange={({ target: { value } }) => editor.cambiar({ [campo]: value, ...alEscribir?.(value) })}
        />
        {accion}
      </div>
      {nota}
    </div>
  );
}

export function Lista({
  editor,
  campo,
  label,
  seleccion,
  alElegir,
  bloqueado = editor.modo === "ver",
}: {
  editor: EditorCliente;
  campo: "segmento" | "canal" | "ruta" | "lista_precios" | "exige" | "vendedor" | "forma_de_pago_id";
  label: string;
  seleccion: Seleccion;
  alElegir?: (valor: string) => Partial<FormularioCliente>;
  bloqueado?: boolean;
}) {
  const id = useId();
  return (
    <div className={styles.campo}>
      <Etiqueta htmlFor={id} label={label} />
      <select
        id={id}
        name={campo}
        data-control-size="standard"
        value={seleccion.valor}
        disabled={bloqueado}
        aria-invalid={editor.falta(campo)}
        aria-required={label.endsWith("*")}
        onChange={({ target: { value } }) => editor.cambiar(alElegir?.(value) ?? { [campo]: value })}
      >
        {seleccion.opciones.map(({ valor, etiqueta }, lugar) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: masters may name two choices alike
          <option key={`${lugar}-${valor}`} value={valor}>
            {etiqueta}
          </option>
        ))}
      </select>
    </div>
  );
}

function Etiqueta({ htmlFor, label }: { htmlFor: string; label: string }) {
  const requerido = label.endsWith("*");
  return (
    <label htmlFor={htmlFor}>
      {requerido ? label.slice(0, -1) : label}
      {requerido && <span className={styles.requerido}>*</span>}
    </label>
  );
}

export function Interruptor({
  label,
  activo,
  bloqueado,
  onCambiar,
}: {
  label: string;
  activo: boolean;
  bloqueado: boolean;
  onCambiar: (activo: boolean) => void;
}) {
  return (
    <label className={styles.interruptor}>
      <input
        type="checkbox"
        role="switch"
        className={styles.palanca}
        aria-checked={activo}
        checked={activo}
        disabled={bloqueado}
        onChange={({ target }) => onCambiar(target.checked)}
      />
      {label}
    </label>
  );
}
