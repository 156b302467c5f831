/*
 * Decides what a person gets to see of the loyalty programmes: a refusal or nothing without the
 * permission, the rewards for one invoice, or the full view with its sections. `useFidelizacion`
 * builds one `vista` object from the props and the client in question; the sections, the summary
 * and the panels read from it and ask for changes through it. Just the client picked in the header
 * and the current section are kept here. The editor, the control panel and the guide are loaded
 * lazily, and appear once `borrador`, `enControl` or `guiaAbierta` is set in `vista`.
 */
import { Info } from "lucide-react";
import { Suspense, useState } from "react";
import type { VistaCuenta } from "#domain/fidelizacion/consultas";
import { borradorProgramaNuevo } from "#domain/fidelizacion/edicion";
import { aNumero, enCifras } from "#domain/numero";
import { usePermissions } from "../../auth";
import { SelectorClienteBuscable } from "../../clientes/selector/SelectorClienteBuscable";
import { sessionScope } from "../../services";
import { hoyBogota } from "../../services/fidelizacion";
import { lazyView } from "../../shell/lazyView";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { joinClasses } from "../../ui/joinClasses";
import { Datos } from "../../ui/lists/Datos";
import { BotonAccion, BotonIcono, MenuTexto } from "../../ui/toolbar";
import { PanelRevision } from "../canjes/PanelRevision";
import { RecompensasDeFactura } from "../canjes/RecompensasDeFactura";
import styles from "../fidelizacion.module.css";
import { SeccionClientes } from "./SeccionClientes";
import { SeccionHistorial } from "./SeccionHistorial";
import { SeccionProgramas } from "./SeccionProgramas";
import { SeccionRecompensas } from "./SeccionRecompensas";
import { useFidelizacion } from "./useFidelizacion";
import type { FidelizacionClientesViewProps, Seccion, VistaFidelizacion } from "./vista";

/**
 * `satisfies` makes the compiler ask for an entry here when `Seccion` gains a member, while each
 * component keeps its own type.
 */
const SECCIONES = {
  PROGRAMAS: SeccionProgramas,
  CLIENTES: SeccionClientes,
  RECOMPENSAS: SeccionRecompensas,
  HISTORIAL: SeccionHistorial,
} satisfies { [Una in Seccion]: unknown };

/** Only for the office: whoever looks at an invoice doesn't load them. */
const Editor = lazyView(() => import("../editor/EditorProgramaFidelizacion"));
const Control = lazyView(() => import("../seguimiento/ControlProgramaFidelizacion"));
const Guia = lazyView(() => import("../editor/GuiaProgramaFidelizacion"));

/** The loyalty of all clients or of one; or, given an invoice, the rewards that its client can use on it. */
export default function FidelizacionClientesView(props: FidelizacionClientesViewProps) {
  // The check stands in a component of its own, so that `Vista` and the `useFidelizacion` in it
  // don't run at all without the permission. A hook couldn't be skipped by a condition inside one
  // component.
  const { has } = usePermissions();
  if (has("fidelizacion:ver")) return <Vista {...props} />;
  // Within an invoice the rewards are an extra, so they are left out silently; on its own page the
  // view has to say why it is empty.
  return props.facturaParaCanje ? null : <p>No tienes permiso para consultar Fidelización.</p>;
}

function Vista(props: FidelizacionClientesViewProps) {
  const { clienteFijoId = "", facturaParaCanje } = props;
  // "" means that no client is picked.
  const [elegido, setElegido] = useState("");
  const [seccion, setSeccion] = useState<Seccion>("PROGRAMAS");
  // A client fixed by the props wins over one picked in the header. The hook has to run before the
  // return for an invoice below, because the order of hooks must be the same on every render.
  const vista = useFidelizacion(props, clienteFijoId || elegido);
  if (facturaParaCanje) return <RecompensasDeFactura vista={vista} factura={facturaParaCanje} />;

  // Made once for two places: by itself when the client is fixed, or among the actions of the
  // header.
  const menu = <MenuSecciones fijo={vista.fijo} seccion={seccion} onChange={setSeccion} />;
  const SeccionActual = SECCIONES[seccion];
  return (
    <section
      className={joinClasses(styles.vista, vista.fijo && styles.enBlanco)}
      aria-label="Fidelización de clientes"
      aria-busy={vista.cargando && !vista.datos}
    >
      {vista.fijo ? (
        menu
      ) : (
        <AdminViewHeader
          title="Fidelización"
          subtitle="Programas, puntos, niveles y recompensas de clientes."
          mobileSubtitle="Recompensas de clientes"
          icon={<ModuleIcon name="FIDELIZACION" />}
          color="#ec4899"
          mobileActionsBelow
          controlsOverflowVisible
          actions={
            <div className={styles.controles}>
              {props.onBack && (
                <BotonAccion disabled={vista.ocupada} onClick={props.onBack}>
                  Volver a acciones
                </BotonAccion>
              )}
              <div className={styles.cliente}>
                <SelectorClienteBuscable
                  key={sessionScope()}
                  compacto
                  clientes={props.clientes}
                  value={elegido}
                  onChange={setElegido}
                  onClear={() => setElegido("")}
                  disabled={vista.ocupada}
                />
              </div>
              {menu}
              {vista.puedeGestionar && <AccionesDeGestion vista={vista} alAbrir={setSeccion} />}
            </div>
          }
        />
      )}
      {vista.error !== "" && (
        <p role="status" className={styles.aviso}>
          {vista.error}{" "}
          <BotonAccion onClick={() => void vista.recargarFidelizacion()}>Reintentar consulta</BotonAccion>
        </p>
      )}
      {vista.clienteId !== "" && <ResumenDeCliente vista={vista} />}
      <SeccionActual vista={vista} />
      <Suspense fallback={null}>
        {!vista.fijo && vista.enControl && (
          <Control
            programa={vista.enControl}
            clientes={props.clientes}
            canManage={vista.puedeGestionar}
            canRedeem={vista.puedeCanjear}
            onClose={() => vista.cambiar({ enControl: null })}
            onMutation={vista.recargarFidelizacion}
          />
        )}
        {vista.puedeGestionar && vista.borrador && <Editor vista={vista} inicial={vista.borrador} />}
        {vista.puedeGestionar && vista.guiaAbierta && (
          <Guia onClose={() => vista.cambiar({ guiaAbierta: false })} />
        )}
      </Suspense>
      {vista.puedeGestionar && <PanelRevision vista={vista} />}
    </section>
  );
}

function MenuSecciones({
  fijo,
  seccion,
  onChange,
}: {
  fijo: boolean;
  seccion: Seccion;
  onChange: (seccion: Seccion) => void;
}) {
  // With a fixed client there is just one account holder to speak of, so the second section is
  // named after the points and the level instead of the clients.
  const opciones: { id: Seccion; etiqueta: string }[] = [
    { id: "PROGRAMAS", etiqueta: "Programas" },
    { id: "CLIENTES", etiqueta: fijo ? "Puntos y nivel" : "Clientes y niveles" },
    { id: "RECOMPENSAS", etiqueta: "Recompensas" },
    { id: "HISTORIAL", etiqueta: "Historial" },
  ];
  return (
    <div className={styles.secciones}>
      <MenuTexto
        tono="rosa"
        mantenerSeleccionVisibleEnMovil
        etiquetaAccesible="Secciones de fidelización"
        opciones={opciones}
        valorActivo={seccion}
        alSeleccionar={(id) => {
          // Looking the id up among the options gives it back with the type `Seccion`, without a
          // cast; an id that isn't there changes nothing.
          const elegida = opciones.find((opcion) => opcion.id === id);
          if (elegida) onChange(elegida.id);
        }}
      />
    </div>
  );
}

function AccionesDeGestion({
  vista,
  alAbrir,
}: {
  vista: VistaFidelizacion;
  alAbrir: (seccion: Seccion) => void;
}) {
  return (
    <>
      <BotonAccion
        principal
        tono="rosaProfundo"
        disabled={vista.ocupada}
        onClick={() => {
          // Setting `borrador` is what brings up the editor. The new programme gets today's date
          // in Bogotá rather than that of the person's device, and the section changes to the
          // programmes, whichever was open before.
          vista.cambiar({ borrador: borradorProgramaNuevo(hoyBogota()) });
          alAbrir("PROGRAMAS");
        }}
      >
        Nuevo programa
      </BotonAccion>
      <BotonIcono
        tono="neutro"
        etiquetaAccesible="Cómo configurar un programa de fidelización"
        disabled={vista.ocupada}
        onClick={() => vista.cambiar({ guiaAbierta: true })}
      >
        <Info size={16} aria-hidden />
      </BotonIcono>
    </>
  );
}

/**
 * Shown above the sections once a client is known, fixed or picked. The figures for points add up
 * the accounts in `cuentas`.
 */
function ResumenDeCliente({ vista }: { vista: VistaFidelizacion }) {
  const { datos, fijo, programas, cuentas } = vista;
  const publicados = programas.filter(({ estado }) => estado === "ACTIVO").length;
  // With a fixed client the active programmes are counted from `programas`. Otherwise the figure
  // in `datos` goes first, and the count serves only when it is missing: `??` keeps a 0, so 0
  // there with 3 counted still shows 0.
  const cifras: readonly [titulo: string, valor: number][] = [
    ["Programas activos", fijo ? publicados : (datos?.activos ?? publicados)],
    ["Puntos disponibles", sumar(cuentas, "puntosDisponibles")],
    ["Programas del cliente", cuentas.length],
    ["Puntos canjeados", sumar(cuentas, "puntosCanjeados")],
  ];
  // Without `datos` the figures would look like real zeros, so a dash takes the place of all four.
  return (
    <Datos
      className={styles.resumen}
      datos={cifras.map(([titulo, valor]) => [titulo, datos ? enCifras(valor) : "—"])}
    />
  );
}

/**
 * Each amount goes through `aNumero` before it is added. Accounts with 120 and 30 points give 150,
 * and no accounts give 0.
 */
function sumar(cuentas: readonly VistaCuenta[], campo: "puntosDisponibles" | "puntosCanjeados"): number {
  return cuentas.reduce((suma, cuenta) => suma + aNumero(cuenta[campo]), 0);
}
