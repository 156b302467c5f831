/*
 * Edits the company's name, contact data and logos, which are part of the document ajustesApp. The
 * outer component waits for the document and normalises it; the form keeps only the changed fields
 * and lays them over the saved ones for display. A chosen logo is uploaded at once, but its
 * address is just one more changed field, so it takes effect only with Guardar. Saving merges the
 * changes into the settings that are current at that moment, and success leads back to where the
 * user came from.
 */
import { useRef, useState } from "react";
import {
  AJUSTES_APP_PREDETERMINADOS,
  type AppSettings,
  normalizarAjustesApp,
} from "../../app/ajustes/ajustesApp";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { subirImagenReducida } from "../../services/imagenReducida";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { EnFila, Formulario, Seccion } from "../../ui/forms/Formulario";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { useGuardado } from "../useGuardado";
import styles from "./ajustes.module.css";
import { SinLeer, useDocumento } from "./lectura";

interface Props extends Pick<PropsAdministracion, "setAppSettings"> {
  alVolver: () => void;
}

/**
 * Ties the field of a logo's address to the field of its scale. The literal types from "as const"
 * let vistos[url] be read as text and vistos[escala] as a number without casts.
 */
const LOGOS = [
  ["logoUrl", "logoScale", "En facturas y recibos"],
  ["headerLogoUrl", "headerLogoScale", "Arriba en la pantalla"],
  ["menuCollapsedLogoUrl", "menuCollapsedLogoScale", "En el menú y en la pestaña del navegador"],
] as const;

/**
 * Steps of 5 from 50 to 150: step 0 gives "50", step 10 gives "100" and step 20 gives "150". They
 * are texts because the select works with texts; Logo turns the chosen one back into a number.
 */
const ESCALAS = Array.from({ length: 21 }, (_, paso) => String(50 + paso * 5));

/** Who the company is: on its documents and on every screen. */
export function Empresa({ setAppSettings, alVolver }: Props) {
  const lectura = useDocumento("ajustesApp");
  if (!lectura.data) {
    const textos = { titulo: "Datos de la empresa", subtitulo: "Nombre, NIT, dirección y logos" };
    return <SinLeer lectura={lectura} {...textos} alVolver={alVolver} />;
  }
  return (
    <FormularioEmpresa
      guardados={normalizarAjustesApp(lectura.data.documento)}
      setAppSettings={setAppSettings}
      alVolver={alVolver}
    />
  );
}

function FormularioEmpresa({ guardados, setAppSettings, alVolver }: Props & { guardados: AppSettings }) {
  const { has } = usePermissions();
  // Holds only touched fields, so saving doesn't write back the others as they were when the form
  // opened. A field typed back to its old value stays in here and still counts as a change.
  const [escrito, setEscrito] = useState<Partial<AppSettings>>({});
  const { guardando, enviar } = useGuardado();
  // The address field of the logo that is being uploaded, or null. While it is set the buttons of
  // all the logos are stopped, so there is one upload at a time and a single value is enough.
  const [subiendo, setSubiendo] = useState<string | null>(null);
  useUnsavedWork(Object.keys(escrito).length > 0 && escrito);
  const leaveSaved = useLeaveSaved();
  const vistos = { ...guardados, ...escrito };
  // Works on the latest state and not on the one of this render. An upload calls it after waiting,
  // and a name typed in the meantime would be lost otherwise.
  const cambiar = (cambios: Partial<AppSettings>) => setEscrito((antes) => ({ ...antes, ...cambios }));

  // Until the upload answers, the old logo stays on show. If it fails, nothing is changed and the
  // error is shown.
  async function subir(logo: (typeof LOGOS)[number][0], archivo: File) {
    setSubiendo(logo);
    try {
      cambiar({ [logo]: await subirImagenReducida("logos_empresa/logos", archivo) });
    } catch (fallo) {
      showError(mensajeDeError(fallo));
    }
    // Reached after success and after failure, since the catch doesn't throw again. If it were
    // skipped, Guardar and the logo buttons would stay disabled.
    setSubiendo(null);
  }
  // Gives a text field its value and its handler together, to be spread into it. The listed names
  // are all text fields, so a number can't slip in.
  const texto = (campo: "companyName" | "companyNit" | "companyAddress" | "companyPhone") => ({
    value: vistos[campo],
    onValueChange: (valor: string) => cambiar({ [campo]: valor }),
  });
  return (
    <Formulario
      modulo="AJUSTES"
      titulo="Datos de la empresa"
      detenido={guardando || !has("ajustes:editar_empresa")}
      guardando={guardando}
      // A logo that is still on its way would be left behind.
      enviable={Object.keys(escrito).length > 0 && subiendo === null}
      texto="Guardar"
      onEnviar={() =>
        enviar(
          escrito,
          () => setAppSettings((actuales) => ({ ...actuales, ...escrito })),
          () => {
            showSuccess("GENERIC_SUCCESS_GUARDAR", ["Datos de la empresa guardados."]);
            // Comes after the save has succeeded, when the written fields are no longer work that
            // could be lost.
            leaveSaved(alVolver);
          },
        )
      }
      onCancelar={alVolver}
    >
      <Seccion titulo="Empresa" nota="Así aparece en las facturas y los recibos.">
        <CampoTexto etiqueta="Nombre *" required maxLength={120} {...texto("companyName")} />
        <CampoTexto etiqueta="NIT" maxLength={40} {...texto("companyNit")} />
        <CampoTexto etiqueta="Dirección" maxLength={200} {...texto("companyAddress")} />
        <CampoTexto etiqueta="Teléfono" maxLength={60} type="tel" {...texto("companyPhone")} />
      </Seccion>
      <Seccion titulo="Logos">
        {LOGOS.map(([url, escala, titulo]) => (
          <Logo
            key={url}
            titulo={titulo}
            url={vistos[url]}
            escala={vistos[escala]}
            propio={vistos[url] !== AJUSTES_APP_PREDETERMINADOS[url]}
            subiendo={subiendo === url}
            poner={(archivo) => void subir(url, archivo)}
            detenido={subiendo !== null}
            quitar={() => cambiar({ [url]: AJUSTES_APP_PREDETERMINADOS[url] })}
            escalar={(valor) => cambiar({ [escala]: valor })}
          />
        ))}
      </Seccion>
    </Formulario>
  );
}

function Logo({
  titulo,
  url,
  escala,
  propio,
  subiendo,
  detenido,
  poner,
  quitar,
  escalar,
}: {
  titulo: string;
  url: string;
  /**
   * A percentage. It has to be one of ESCALAS for the select to find its option.
   */
  escala: number;
  /** Not the one that comes with the system. */
  propio: boolean;
  subiendo: boolean;
  /** This logo or another one is on its way. */
  detenido: boolean;
  poner: (archivo: File) => void;
  /**
   * Puts back the address that comes with the system. It is a change like the others and waits for
   * Guardar.
   */
  quitar: () => void;
  escalar: (escala: number) => void;
}) {
  // The file input is hidden; the visible button opens its dialog through this reference.
  const archivo = useRef<HTMLInputElement>(null);
  return (
    <div className={styles.logo}>
      <div className={styles.muestra}>
        <img src={url} alt={titulo} />
      </div>
      <CampoSeleccion
        etiqueta={titulo}
        value={String(escala)}
        onValueChange={(valor) => escalar(Number(valor))}
        opciones={ESCALAS.map((valor) => ({ valor, etiqueta: `Tamaño ${valor} %` }))}
      />
      <EnFila>
        <BotonAccion disabled={detenido} onClick={() => archivo.current?.click()}>
          {subiendo ? "Subiendo…" : "Cambiar logo"}
        </BotonAccion>
        {propio && (
          <BotonAccion disabled={detenido} onClick={quitar}>
            Quitar
          </BotonAccion>
        )}
      </EnFila>
      <input
        ref={archivo}
        type="file"
        hidden
        aria-label={`Archivo del logo: ${titulo}`}
        accept="image/jpeg,image/png,image/webp"
        onChange={({ target }) => {
          // The file is taken out before the value is cleared, because clearing also empties the
          // input's list of files. When nothing was chosen it is undefined, and no upload starts.
          const [elegido] = target.files ?? [];
          // The same file may be chosen again after a failure.
          target.value = "";
          if (elegido) poner(elegido);
        }}
      />
    </div>
  );
}
