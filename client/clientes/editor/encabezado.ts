/*
 * Holds the headings of the client editor as one constant table, read first by the form's shape
 * and then by its mode.
 */
import type { FormaCliente } from "#domain/clientes/formulario";

/**
 * `useEditorCliente` derives it: "ver" unless the form is being edited, then "editar" with a
 * record and "crear" without one.
 */
export type ModoEditor = "crear" | "editar" | "ver";

interface Titulos {
  title: string;
  subtitle: string;
  /** For phones. */
  mobileSubtitle?: string;
}

/**
 * Both keys are exhaustive, so a new shape or mode won't compile until it has its titles here.
 */
export const TITULOS: Readonly<Record<FormaCliente, Readonly<Record<ModoEditor, Titulos>>>> = {
  FULL: {
    crear: {
      title: "Crear Cliente",
      subtitle: "Registro y configuración inicial del cliente",
      mobileSubtitle: "Registro inicial",
    },
    editar: { title: "Editar Cliente", subtitle: "Gestión y corrección" },
    ver: { title: "Detalle del Cliente", subtitle: "Gestión y operación del módulo" },
  },
  CONTACT: {
    crear: { title: "Beneficiario", subtitle: "Beneficiario o proveedor" },
    editar: {
      title: "Editar Proveedor",
      subtitle: "Información del proveedor o persona natural",
      mobileSubtitle: "Información del beneficiario",
    },
    ver: { title: "Detalle del Proveedor", subtitle: "Información del proveedor o persona natural" },
  },
};
