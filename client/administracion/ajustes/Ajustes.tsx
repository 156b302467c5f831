/*
 * Shows the company's settings as cards in groups, and the form of the one that was touched. A
 * single state holds the open section: null shows the cards, and anything else puts its form in
 * their place through Marco. The cards of the lists come from LISTAS_DE_AJUSTES, filtered by
 * permission and then by group, while the company, printing and messages have cards and forms of
 * their own. SeccionAbierta picks the form and gives it the data and setters that useDatos read.
 */
import { type ReactNode, useState } from "react";
import { type ClaveDeLista, LISTAS_DE_AJUSTES } from "#domain/configuracion/listas";
import { PERMISOS_DE_CONFIGURACION } from "#domain/configuracion/permisos";
import { INCENTIVES_PERMISSIONS } from "#domain/permisos/grupos";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { InnerPage } from "../../ui/frames/InnerPage";
import { Marco } from "../Marco";
import styles from "./ajustes.module.css";
import { EditorDeLista } from "./EditorDeLista";
import { Empresa } from "./Empresa";
import { guardarDe } from "./guardar";
import { Impresion } from "./Impresion";
import { Mensajes } from "./Mensajes";

/**
 * The type of the props is taken from this call, so a name added here reaches the list editor and
 * guardarDe without being written again.
 */
const useDatos = () =>
  useOficina(
    "adminUsers",
    "roles",
    "catalogo",
    "appMessages",
    "onOpenMap",
    "setRutas",
    "setSegmentos",
    "setCanales",
    "setMotivosVisita",
    "setMotivosNoVenta",
    "setListasDePrecios",
    "setFormasDePago",
    "setEmpaques",
    "setNumeraciones",
    "setTiposOfertas",
    "setRemuneracionRules",
    "setAchievements",
    "setAppSettings",
    "setAppMessages",
  );
type Props = ReturnType<typeof useDatos>;

/**
 * The three names beside the list keys have forms of their own; a list needs no entry here, as its
 * key comes with ClaveDeLista.
 */
type Seccion = ClaveDeLista | "empresa" | "impresion" | "mensajes";

/**
 * Sets the order of the headings. A list shows up under the heading that its grupo names, so a
 * group that is not written here would not be drawn.
 */
const GRUPOS = ["Clientes y visitas", "Ventas", "Equipo", "Entregas"] as const;

/**
 * Object.keys gives plain strings, and the check turns them into typed keys. Their order in
 * LISTAS_DE_AJUSTES is the order of the cards within a group.
 */
const CLAVES = Object.keys(LISTAS_DE_AJUSTES).filter(esClave);

function esClave(clave: string): clave is ClaveDeLista {
  return Object.hasOwn(LISTAS_DE_AJUSTES, clave);
}

/** Everything that the company decides once and all others work with. */
export default function Ajustes() {
  const props = useDatos();
  const { has, hasAny } = usePermissions();
  const [abierta, setAbierta] = useState<Seccion | null>(null);
  const alVolver = () => setAbierta(null);
  // A plain function and not a component: it gives a button with its key already set, for use in
  // the lists below and on its own.
  const tarjeta = (seccion: Seccion, titulo: string, descripcion: string) => (
    <button
      key={seccion}
      type="button"
      className={styles.tarjeta}
      data-control-size="custom"
      onClick={() => setAbierta(seccion)}
    >
      <strong>{titulo}</strong>
      <span>{descripcion}</span>
    </button>
  );
  // Pay is nobody's business but of those who keep it.
  const visibles = CLAVES.filter((clave) => {
    const { documento } = LISTAS_DE_AJUSTES[clave];
    // One of three ways is enough: a permission for the document itself, an incentives permission
    // for incentivosLista, or ajustes:ver for whatever is not remuneracionRules. So ajustes:ver
    // does not by itself open the rules of pay through the last way.
    return (
      hasAny(PERMISOS_DE_CONFIGURACION[documento]) ||
      (documento === "incentivosLista" && hasAny(INCENTIVES_PERMISSIONS)) ||
      (has("ajustes:ver") && documento !== "remuneracionRules")
    );
  });
  return (
    <Marco
      formulario={
        abierta && (
          <InnerPage onBack={alVolver}>
            <SeccionAbierta {...props} seccion={abierta} alVolver={alVolver} />
          </InnerPage>
        )
      }
      modulo="AJUSTES"
      titulo="Ajustes"
      subtitulo="Lo que la empresa decide una vez y todos usan"
    >
      {hasAny(["ajustes:ver", ...PERMISOS_DE_CONFIGURACION.ajustesApp]) && (
        <Grupo titulo="Empresa">
          {tarjeta("empresa", "Datos de la empresa", "Nombre, NIT, dirección y logos")}
          {tarjeta("impresion", "Impresión", "Qué muestran las facturas y los recibos")}
          {hasAny(["ajustes:ver", ...PERMISOS_DE_CONFIGURACION.maestroMensajes]) &&
            tarjeta("mensajes", "Mensajes", "Con qué palabras habla el sistema")}
        </Grupo>
      )}
      {GRUPOS.map((grupo) => {
        const listas = visibles.filter((clave) => LISTAS_DE_AJUSTES[clave].grupo === grupo);
        // A group of which this person may see nothing leaves no empty heading behind.
        if (listas.length === 0) return null;
        return (
          <Grupo key={grupo} titulo={grupo}>
            {listas.map((clave) => {
              const { titulo, descripcion } = LISTAS_DE_AJUSTES[clave];
              return tarjeta(clave, titulo, descripcion);
            })}
          </Grupo>
        );
      })}
    </Marco>
  );
}

function SeccionAbierta({ seccion, alVolver, ...props }: Props & { seccion: Seccion; alVolver: () => void }) {
  const { setAppSettings, setAppMessages, appMessages } = props;
  switch (seccion) {
    case "empresa":
      return <Empresa setAppSettings={setAppSettings} alVolver={alVolver} />;
    case "impresion":
      return <Impresion setAppSettings={setAppSettings} alVolver={alVolver} />;
    case "mensajes":
      return <Mensajes appMessages={appMessages} setAppMessages={setAppMessages} alVolver={alVolver} />;
    // With the three sections above ruled out, the type leaves a list key, so the definition can
    // be looked up directly. All lists share this one editor; what differs comes from the
    // definition and from what guardarDe gives for the key.
    default:
      return (
        <EditorDeLista
          definicion={LISTAS_DE_AJUSTES[seccion]}
          contexto={props}
          guardarLista={guardarDe(props, seccion)}
          alVolver={alVolver}
        />
      );
  }
}

function Grupo({ titulo, children }: { titulo: string; children: ReactNode }) {
  return (
    <section>
      <h2 className={styles.titulo}>{titulo}</h2>
      <div className={styles.tarjetas}>{children}</div>
    </section>
  );
}
