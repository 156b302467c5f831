/*
 * Shows the header components with sample data, from the header of a whole view down to the one
 * inside a task. `AdminViewHeader` appears as a view's header with actions and a search, and as
 * the compact one of a section; `EncabezadoPantalla` appears as context, as workflow and once for
 * each tone. Nothing here keeps state: figures and amounts are fixed texts, already formatted.
 */
import { Plus, Truck } from "lucide-react";
import { AdminViewHeader } from "../frames/AdminViewHeader";
import { EncabezadoPantalla } from "../frames/EncabezadoPantalla";
import { ModuleIcon } from "../icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../icons/moduleColors";
import { BotonAccion, Buscador, ResumenCabecera } from "../toolbar";
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

/**
 * The position counts as well as the tone. The first one, neutral, gets the eyebrow and a title of
 * its own; even positions (neutral, violet, orange, pink) are drawn in default density and odd
 * ones (blue, green, red, teal) in compact, so moving a tone changes its sample. Each tone is also
 * a React key and may stand here once. `as const` keeps the exact names, which a plain array would
 * widen to `string`.
 */
const TONOS_ENCABEZADO = ["neutral", "blue", "violet", "green", "orange", "red", "pink", "teal"] as const;

/**
 * The pressable sample gets an `onActivate` that does nothing: it is there to show the header with
 * its action, and pressing it changes nothing on the page.
 */
export function Cabeceras() {
  return (
    <Seccion id="cabeceras" titulo="Cabeceras" descripcion="Dicen dónde se está y qué se puede hacer ahí.">
      <Muestra titulo="De una vista" amplia>
        <div className={styles.columna}>
          <AdminViewHeader
            headingLevel={2}
            title="Clientes"
            subtitle="1.284 clientes activos en 18 rutas"
            mobileSubtitle="1.284 activos"
            color={MODULE_ACCENT_COLORS.CLIENTES_LIST}
            icon={<ModuleIcon name="CLIENTES_LIST" />}
            actions={
              <BotonAccion principal tono="azul" icono={<Plus size={14} />}>
                Nuevo cliente
              </BotonAccion>
            }
            controles={<Buscador etiquetaAccesible="Buscar en clientes" />}
          />
        </div>
      </Muestra>
      <Muestra titulo="De una sección">
        <AdminViewHeader
          variant="internal"
          title="Gastos de la semana"
          subtitle="Por aprobar"
          titleSize="compact"
          color={MODULE_ACCENT_COLORS.GASTOS_GENERALES}
          icon={<ModuleIcon name="GASTOS_GENERALES" />}
        />
      </Muestra>
      <Muestra titulo="Cifras">
        <ResumenCabecera
          etiquetaAccesible="Resumen de la ruta"
          tono="verde"
          elementos={[
            { etiqueta: "Entregas", valor: "12 de 18" },
            { etiqueta: "Recaudo", valor: "$ 2.480.000" },
            { etiqueta: "Devoluciones", valor: 1 },
          ]}
        />
      </Muestra>
      <Muestra titulo="Que se puede pulsar">
        <EncabezadoPantalla
          variant="context"
          tone="violet"
          title="Ruta 07"
          subtitle="12 de 18 entregas"
          status="En camino"
          icon={<Truck aria-hidden />}
          onActivate={() => {}}
          activateLabel="Cambiar de ruta"
        />
      </Muestra>
      <Muestra titulo="Dentro de una tarea">
        <EncabezadoPantalla
          variant="workflow"
          tone="green"
          title="Recaudo"
          subtitle="Factura FV-10482"
          icon={<Truck aria-hidden />}
          actions={<BotonAccion>Volver</BotonAccion>}
          actionSizing="content"
        />
      </Muestra>
      <Muestra titulo="En la calle" amplia>
        <div className={styles.dosColumnas}>
          {TONOS_ENCABEZADO.map((tone, index) => (
            <EncabezadoPantalla
              key={tone}
              tone={tone}
              density={index % 2 === 0 ? "default" : "compact"}
              eyebrow={index === 0 ? "Ruta 07 · Norte" : undefined}
              title={index === 0 ? "Tienda La Esquina" : "Minimercado San Martín"}
              subtitle="Cra. 15 # 42-18, Bogotá"
              icon={<Truck aria-hidden />}
            />
          ))}
        </div>
      </Muestra>
    </Seccion>
  );
}
