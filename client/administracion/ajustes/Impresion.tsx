/*
 * Edits what invoices and receipts show, on the narrow roll and on the full page. The form keeps a
 * sparse set of changes, and con lays them over complete settings: over the ones that were read
 * for display, and over the current ones when saving. Both papers are drawn by the same Hoja,
 * which builds its switches and selects from the tables at the top. The keys of those tables are
 * the field names that are read and written.
 */
import { useState } from "react";
import type { PrintLayout, PrintSettings } from "#domain/configuracion/ajustesApp";
import { normalizarAjustesApp } from "../../app/ajustes/ajustesApp";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Interruptor } from "../../ui/fields/Interruptor";
import { Formulario, Seccion } from "../../ui/forms/Formulario";
import { showSuccess } from "../../ui/notifier";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { useGuardado } from "../useGuardado";
import styles from "./ajustes.module.css";
import { SinLeer, useDocumento } from "./lectura";

interface Props extends Pick<PropsAdministracion, "setAppSettings"> {
  alVolver: () => void;
}

/** What is there or isn't. */
type Visible = {
  /**
   * A boolean field keeps its own name as its type and another becomes never; indexing with all
   * the keys then leaves the union of the boolean names. So showLogo is in it and alignHeader
   * isn't.
   */
  [Campo in keyof PrintLayout]: PrintLayout[Campo] extends boolean ? Campo : never;
}[keyof PrintLayout];

/**
 * The Record type makes the compiler ask for a label for each boolean field of the layout and
 * refuse other names. The order here is the order of the switches on the screen.
 */
const MUESTRA: Readonly<Record<Visible, string>> = {
  showLogo: "Logo",
  showCompanyName: "Nombre de la empresa",
  showCompanyNit: "NIT",
  showCompanyAddress: "Dirección de la empresa",
  showCompanyPhone: "Teléfono de la empresa",
  showOrderId: "Número de la factura",
  showDateTime: "Fecha y hora",
  showClientName: "Nombre del cliente",
  showClientId: "Documento del cliente",
  showClientAddress: "Dirección del cliente",
  showClientPhone: "Teléfono del cliente",
  showSku: "Código del producto",
  showTags: "Marcas de la línea",
  showUnitPrice: "Precio unitario",
  showPresentation: "Presentación",
  showEmpaque: "Empaque",
};

/**
 * The keys are the values that get saved, the texts only what is read on the screen. The function
 * can be called above its own line because function declarations are hoisted.
 */
const TAMANOS = opciones({ small: "Pequeña", medium: "Mediana", large: "Grande" });
const LADOS = opciones({ left: "Izquierda", center: "Centro", right: "Derecha" });
/**
 * These keys and those of LUGARES are used as plain text to read and write the layout, so they
 * must stay equal to its field names.
 */
const LETRAS = {
  fontHeader: "Letra del encabezado",
  fontBody: "Letra del contenido",
  fontFooter: "Letra del pie",
} as const;
const LUGARES = { alignHeader: "Encabezado", alignFooter: "Pie" } as const;

/**
 * Turns { left: "Izquierda" } into [{ valor: "left", etiqueta: "Izquierda" }], in the order in
 * which the labels are written.
 */
function opciones(etiquetas: Readonly<Record<string, string>>) {
  return Object.entries(etiquetas).map(([valor, etiqueta]) => ({ valor, etiqueta }));
}

const PAPELES = [
  ["receipt", "Tirilla", "En el papel angosto de la caja."],
  ["letter", "Carta", "En hoja completa."],
] as const;

/**
 * Derived from the table, so it is "receipt" or "letter" and follows PAPELES when that changes.
 */
type Papel = (typeof PAPELES)[number][0];

/**
 * The papers are partial in themselves too. With a plain Partial of the settings, one changed
 * switch would call for a whole layout.
 */
interface Escrito extends Partial<Omit<PrintSettings, Papel>> {
  receipt?: Partial<PrintLayout>;
  letter?: Partial<PrintLayout>;
}

/** What invoices and receipts show, on either paper. */
export function Impresion({ setAppSettings, alVolver }: Props) {
  const lectura = useDocumento("ajustesApp");
  if (!lectura.data) {
    const textos = { titulo: "Impresión", subtitulo: "Qué muestran las facturas y los recibos" };
    return <SinLeer lectura={lectura} {...textos} alVolver={alVolver} />;
  }
  const { printSettings } = normalizarAjustesApp(lectura.data.documento);
  return <FormularioImpresion guardada={printSettings} setAppSettings={setAppSettings} alVolver={alVolver} />;
}

function FormularioImpresion({ guardada, setAppSettings, alVolver }: Props & { guardada: PrintSettings }) {
  const { has } = usePermissions();
  // Only what was touched. When saving it is laid over the settings of that moment, so the
  // untouched ones aren't set back to what they were when the form opened.
  const [escrito, setEscrito] = useState<Escrito>({});
  const { guardando, enviar } = useGuardado();
  useUnsavedWork(Object.keys(escrito).length > 0 && escrito);
  const leaveSaved = useLeaveSaved();
  const vista = con(guardada, escrito);
  // Merges only the top level, so a change to a paper must bring that paper's earlier changes
  // along, as the call for each Hoja does. Without them, switching off the logo and then the NIT
  // would leave only the NIT changed.
  const cambiar = (cambios: Escrito) => setEscrito((antes) => ({ ...antes, ...cambios }));
  return (
    <Formulario
      modulo="AJUSTES"
      titulo="Impresión"
      detenido={guardando || !has("ajustes:editar_impresion")}
      guardando={guardando}
      enviable={Object.keys(escrito).length > 0}
      texto="Guardar"
      onEnviar={() =>
        enviar(
          escrito,
          () =>
            setAppSettings((actuales) => ({
              ...actuales,
              printSettings: con(actuales.printSettings, escrito),
            })),
          () => {
            showSuccess("GENERIC_SUCCESS_GUARDAR", ["Impresión guardada."]);
            leaveSaved(alVolver);
          },
        )
      }
      onCancelar={alVolver}
    >
      <Seccion titulo="Textos">
        <CampoTexto
          etiqueta="Título"
          maxLength={80}
          value={vista.title}
          onValueChange={(title) => cambiar({ title })}
        />
        <CampoTexto
          etiqueta="Al pie"
          maxLength={200}
          value={vista.footerText}
          onValueChange={(footerText) => cambiar({ footerText })}
        />
        <div className={styles.opciones}>
          <Interruptor
            etiqueta="Vendedor"
            value={vista.showSeller}
            onValueChange={(showSeller) => cambiar({ showSeller })}
          />
          <Interruptor
            etiqueta="Comentarios"
            value={vista.showComments}
            onValueChange={(showComments) => cambiar({ showComments })}
          />
        </div>
      </Seccion>
      {PAPELES.map(([papel, titulo, nota]) => (
        <Hoja
          key={papel}
          titulo={titulo}
          nota={nota}
          hoja={vista[papel]}
          cambiar={(cambios) => cambiar({ [papel]: { ...escrito[papel], ...cambios } })}
        />
      ))}
    </Formulario>
  );
}

/**
 * The papers are taken out of the changes first, since spreading them with the rest would replace
 * whole layouts by partial ones. With showLogo and showSku both true in the saved receipt and a
 * change of { showSku: false }, showLogo stays true. A paper without changes is undefined, which
 * spreads as nothing.
 */
function con(guardada: PrintSettings, { receipt, letter, ...textos }: Escrito): PrintSettings {
  return {
    ...guardada,
    ...textos,
    receipt: { ...guardada.receipt, ...receipt },
    letter: { ...guardada.letter, ...letter },
  };
}

function Hoja({
  titulo,
  nota,
  hoja,
  cambiar,
}: {
  titulo: string;
  nota: string;
  hoja: PrintLayout;
  /**
   * Receives only the field that changed. The name is plain text because it comes from the tables
   * and not from the layout's type.
   */
  cambiar: (cambios: { readonly [campo: string]: string | boolean }) => void;
}) {
  // Draws one select per field. Reflect.get reads the layout by a name that is only known as text,
  // which the type wouldn't accept as an index.
  const deOpciones = (campos: Readonly<Record<string, string>>, lista: typeof TAMANOS) =>
    Object.entries(campos).map(([campo, etiqueta]) => (
      <CampoSeleccion
        key={campo}
        etiqueta={etiqueta}
        opciones={lista}
        value={String(Reflect.get(hoja, campo))}
        onValueChange={(valor) => cambiar({ [campo]: valor })}
      />
    ));
  // A switch is on only when the field is exactly true; a missing value shows as off.
  return (
    <Seccion titulo={titulo} nota={nota}>
      <div className={styles.opciones}>
        {Object.entries(MUESTRA).map(([campo, etiqueta]) => (
          <Interruptor
            key={campo}
            etiqueta={etiqueta}
            value={Reflect.get(hoja, campo) === true}
            onValueChange={(valor) => cambiar({ [campo]: valor })}
          />
        ))}
      </div>
      {deOpciones(LETRAS, TAMANOS)}
      {deOpciones(LUGARES, LADOS)}
    </Seccion>
  );
}
