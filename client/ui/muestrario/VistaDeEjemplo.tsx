/*
 * Shows the controls of the kit working together on a made-up list of receivables. The view holds
 * three pieces of state: the chosen status, the search text and the period. Status and search are
 * applied to the fixed invoices on each render, and what is left goes to the table, while the
 * period is held for its own menu. Nothing is loaded or saved, and the sums in the header are
 * fixed texts.
 */
import { Download } from "lucide-react";
import { useState } from "react";
import { AdminViewHeader } from "../frames/AdminViewHeader";
import { ModuleIcon } from "../icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../icons/moduleColors";
import { joinClasses } from "../joinClasses";
import reportTableStyles from "../styles/reportTableStyles.module.css";
import { BarraControles, BotonAccion, BotonIcono, Buscador, MenuTexto, ResumenCabecera } from "../toolbar";
import { RangoFechaMenu } from "../toolbar/dateMenus";
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

/**
 * The header sums and the counters in VISTAS are written by hand to agree with these rows: the
 * four balances add up to 6.048.650, and the one overdue row gives 1.284.500. Whoever changes a
 * row has to change those as well. The table takes its row type from this list.
 */
const FACTURAS = [
  {
    numero: "FV-10482",
    cliente: "Tienda La Esquina",
    vence: "12/03/2025",
    saldo: "$ 1.284.500",
    estado: "vencida",
  },
  {
    numero: "FV-10491",
    cliente: "Minimercado San Martín",
    vence: "18/03/2025",
    saldo: "$ 642.000",
    estado: "vigente",
  },
  {
    numero: "FV-10503",
    cliente: "Autoservicio El Portal",
    vence: "21/03/2025",
    saldo: "$ 3.906.250",
    estado: "vigente",
  },
  {
    numero: "FV-10517",
    cliente: "Droguería Santa Ana",
    vence: "28/03/2025",
    saldo: "$ 215.900",
    estado: "vigente",
  },
] as const;

/**
 * Apart from "todas", each id is compared as it stands with the `estado` of an invoice, so a new
 * status needs the same spelling in both lists. The counters don't follow the search.
 */
const VISTAS = [
  { id: "todas", etiqueta: "Todas", contador: 4 },
  { id: "vencida", etiqueta: "Vencidas", contador: 1 },
  { id: "vigente", etiqueta: "Vigentes", contador: 3 },
] as const;

/** How the parts look together, in a view that people work in all day. */
export function VistaDeEjemplo() {
  const [vista, setVista] = useState("todas");
  const [busqueda, setBusqueda] = useState("");
  // These are year-month-day keys, while `vence` is written day/month/year, so the two can't be
  // compared as texts. Each end is set by an updater that starts from the latest value: if both
  // ends are reported in one event, spreading the rendered `periodo` would let the second report
  // restore the old first end.
  const [periodo, setPeriodo] = useState({ start: "2025-03-01", end: "2025-03-31" });
  // Both conditions must hold. "san" finds Minimercado San Martín and Droguería Santa Ana under
  // "vigente", and nothing under "vencida". Case is ignored but accents count, so "drogueria"
  // doesn't find Droguería.
  const visibles = FACTURAS.filter(
    ({ estado, cliente }) =>
      (vista === "todas" || estado === vista) && cliente.toLowerCase().includes(busqueda.toLowerCase()),
  );

  // The accent is set as a custom property on the column, so that everything inside can inherit
  // it; the header gets the same colour as a prop.
  return (
    <Seccion
      id="vista"
      titulo="En conjunto"
      descripcion="Cabecera, herramientas y lista, como en una vista de trabajo."
    >
      <Muestra titulo="Cartera" amplia suelta>
        <div className={styles.columna} style={{ "--view-accent": MODULE_ACCENT_COLORS.CARTERA }}>
          <AdminViewHeader
            variant="internal"
            mobileActionsBelow
            headingLevel={2}
            title="Cartera"
            subtitle="Facturas por cobrar"
            color={MODULE_ACCENT_COLORS.CARTERA}
            icon={<ModuleIcon name="CARTERA" />}
            actions={
              <ResumenCabecera
                etiquetaAccesible="Resumen de cartera"
                tono="morado"
                elementos={[
                  { etiqueta: "Por cobrar", valor: "$ 6.048.650" },
                  { etiqueta: "Vencido", valor: "$ 1.284.500" },
                ]}
              />
            }
          />
          <BarraControles
            buscador={
              <Buscador
                etiquetaAccesible="Buscar cliente"
                value={busqueda}
                onChange={(event) => setBusqueda(event.target.value)}
                onClear={() => setBusqueda("")}
              />
            }
            menu={
              <MenuTexto
                etiquetaAccesible="Estado de las facturas"
                tono="morado"
                opciones={VISTAS}
                valorActivo={vista}
                alSeleccionar={setVista}
              />
            }
            acciones={
              <>
                <RangoFechaMenu
                  tono="morado"
                  ariaLabel="Periodo de vencimiento"
                  start={periodo.start}
                  end={periodo.end}
                  onChangeStart={(start) => setPeriodo((antes) => ({ ...antes, start }))}
                  onChangeEnd={(end) => setPeriodo((antes) => ({ ...antes, end }))}
                />
                <BotonIcono etiquetaAccesible="Descargar" tono="morado">
                  <Download aria-hidden />
                </BotonIcono>
                <BotonAccion principal tono="morado">
                  Registrar abono
                </BotonAccion>
              </>
            }
          />
          <TablaFacturas facturas={visibles} />
        </div>
      </Muestra>
    </Seccion>
  );
}

/**
 * Rows come already filtered, in the order of FACTURAS; when none is left, the column heads stay
 * above an empty body. `numero` is the React key and must not repeat.
 */
function TablaFacturas({ facturas }: { facturas: readonly (typeof FACTURAS)[number][] }) {
  const { list, scroll, reportPanel, table } = reportTableStyles;
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reachable by keyboard
    <section className={joinClasses(list, scroll, reportPanel)} tabIndex={0} aria-label="Facturas por cobrar">
      <table className={table}>
        <thead data-colores-fijos>
          <tr>
            <th>Factura</th>
            <th>Cliente</th>
            <th>Vence</th>
            <th className={reportTableStyles.right}>Saldo</th>
          </tr>
        </thead>
        <tbody>
          {facturas.map(({ numero, cliente, vence, saldo }) => (
            <tr key={numero}>
              <td className={reportTableStyles.nowrap}>{numero}</td>
              <td>
                <span className={reportTableStyles.title}>{cliente}</span>
              </td>
              <td className={reportTableStyles.nowrap}>{vence}</td>
              <td className={joinClasses(reportTableStyles.right, reportTableStyles.nowrap)}>
                <span className={reportTableStyles.amount}>{saldo}</span>
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
}
