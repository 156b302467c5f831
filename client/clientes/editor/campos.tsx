import type { InputHTMLAttributes, ReactNode } from "react";
import type { FormularioCliente } from "#domain/clientes/formulario";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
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

type CampoDeLista =
  "segmento" | "canal" | "ruta" | "lista_precios" | "exige" | "vendedor" | "forma_de_pago_id";

/** Every field of a client that somebody fills in. */
export type CampoDelFormulario = CampoDeTexto | CampoDeLista | "activo" | "es_proveedor";

interface TextoProps
  extends Pick<
    InputHTMLAttributes<HTMLInputElement>,
    "placeholder" | "type" | "inputMode" | "autoComplete" | "onBlur"
  > {
  editor: EditorCliente;
  campo: CampoDeTexto;
  label: string;
  bloqueado?: boolean;
  /** What else a typed text changes. */
  alEscribir?: (texto: string) => Partial<FormularioCliente>;
  /** Beside the field. */
  accion?: ReactNode;
  accionDebajoEnTelefono?: boolean;
  /** Under it. */
  nota?: ReactNode;
  /** Why its text can't stay. */
  error?: string | undefined;
}

/** Lists show these texts whole: a page pasted into a name by mistake would bury all other clients. */
const LARGO_MAXIMO = 200;
/** Links of maps carry a good deal more than the position. */
const LARGO_MAXIMO_DE_ENLACE = 1000;

export function Texto({
  editor,
  campo,
  label,
  bloqueado = editor.modo === "ver",
  alEscribir,
  ...texto
}: TextoProps) {
  return (
    <CampoTexto
      {...texto}
      etiqueta={label}
      name={campo}
      maxLength={campo === "gps_url" ? LARGO_MAXIMO_DE_ENLACE : LARGO_MAXIMO}
      value={editor.formulario[campo] ?? ""}
      readOnly={bloqueado}
      invalido={editor.falta(campo)}
      onValueChange={(valor) => editor.cambiar({ [campo]: valor, ...alEscribir?.(valor) })}
    />
  );
}

export function Lista({
  editor,
  campo,
  label,
  seleccion,
  alElegir,
  bloqueado = editor.modo === "ver",
  nota,
}: {
  editor: EditorCliente;
  campo: CampoDeLista;
  label: string;
  seleccion: Seleccion;
  alElegir?: (valor: string) => Partial<FormularioCliente>;
  bloqueado?: boolean;
  /** Under it. */
  nota?: string;
}) {
  return (
    <CampoSeleccion
      etiqueta={label}
      nota={nota}
      name={campo}
      opciones={seleccion.opciones}
      value={seleccion.valor}
      disabled={bloqueado}
      invalido={editor.falta(campo)}
      onValueChange={(valor) => editor.cambiar(alElegir?.(valor) ?? { [campo]: valor })}
    />
  );
}
