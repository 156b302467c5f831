/*
 * Shows the delivery routes of one day in a table, and opens either one of them or the form for a
 * new one. Permission decides first: without "entregas:ver" the form stands alone. Otherwise the
 * chosen day goes to useRutasDeEntrega, whose rows fill the table, while the buttons write to the
 * single state `abierta`, which formulario() turns into what Marco gets as its form. Closing sets
 * that state back to null; the chosen day survives, because it lives in the list component, which
 * stays mounted throughout.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { formatCopExacto } from "#domain/dinero";
import { entregadorDe } from "#domain/entregas/entregador";
import { NO_VE_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import { MEDIOS_DE_RECAUDO } from "#domain/tesoreria/medios";
import { diaEscrito } from "#domain/tiempo";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import { Aviso } from "../../ui/forms/Aviso";
import { Estado } from "../../ui/lists/Estado";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion } from "../../ui/toolbar";
import { FechaMenu } from "../../ui/toolbar/dateMenus";
import { Marco } from "../Marco";
import NuevoManifiesto from "./NuevoManifiesto";
import { type RutaDeEntrega, type RutaResumida, useRutasDeEntrega } from "./useRutasDeEntrega";
import { estadoDeRuta, PagoDeRuta, VerRuta } from "./VerRuta";

/**
 * Props follows from the keys asked for here, so a further key reaches both screens without a type
 * to edit by hand.
 */
const useDatos = () => useOficina("adminUsers", "porLlegar");
type Props = ReturnType<typeof useDatos>;

/** The delivery persons' routes: who is where, and with how much money. */
export default function Entregas() {
  // The lone form gets no alCerrar from here, so it shows no way back and stays open, emptied,
  // after a route is created.
  const props = useDatos();
  // Whoever only sends orders out has no list to come back to.
  return usePermissions().has("entregas:ver") ? <ListaDeRutas {...props} /> : <NuevoManifiesto {...props} />;
}

function ListaDeRutas(props: Props) {
  const { adminUsers } = props;
  const { has } = usePermissions();
  const hoy = useTodayKey();
  const [elegido, setDia] = useState("");
  // The empty string means that nobody has picked a day, so the list follows useTodayKey until
  // somebody does.
  const dia = elegido || hoy;
  // One state for three cases, so the new form and a route can't be open together. A route kept
  // here is the row as it was when clicked; VerRuta looks up its current form.
  const [abierta, setAbierta] = useState<"NUEVA" | RutaDeEntrega | null>(null);
  const { rutas, cargando, falla, reintentar, sinAcceso } = useRutasDeEntrega(dia);
  const cerrar = () => setAbierta(null);
  // Undefined means that no figure is known and gives a dash, while a true zero is written as an
  // amount.
  const pesos = (valor: number | undefined) => (valor === undefined ? "—" : formatCopExacto(valor));

  const columnas: Columna<RutaResumida>[] = [
    {
      titulo: "Ruta",
      principal: true,
      // The zone wins over the city, and empty parts are dropped before joining, so a route
      // without either shows its day with no stray separator.
      celda: ({ numeroManifiesto, fecha, zona, ciudadRuta }) => (
        <span>
          {numeroManifiesto}
          <small>{[zona || ciudadRuta, diaEscrito(fecha ?? "")].filter(Boolean).join(" · ")}</small>
        </span>
      ),
    },
    { titulo: "Entregador", sola: true, celda: (ruta) => entregadorDe(ruta, adminUsers) },
    { titulo: "Estado", sola: true, celda: (ruta) => <Estado estado={estadoDeRuta(ruta)} /> },
    {
      titulo: "Visitados",
      derecha: true,
      // Without a summary the total falls back on the number of ids: a route with three of them
      // reads "— de 3".
      celda: ({ resumen, pedidosIds }) =>
        `${resumen?.visitados ?? "—"} de ${resumen?.pedidos ?? pedidosIds?.length}`,
    },
    ...MEDIOS_DE_RECAUDO.map(
      ({ clave, enTotal }): Columna<RutaResumida> => ({
        titulo: enTotal,
        derecha: true,
        // When the summary is missing, the optional chain ends before the lookup by `clave`, so
        // pesos gets undefined and writes a dash.
        celda: ({ resumen }) => pesos(resumen?.recaudado[clave]),
      }),
    ),
    { titulo: "Pago", derecha: true, celda: (ruta) => <PagoDeRuta ruta={ruta} /> },
    {
      titulo: "Acciones",
      acciones: true,
      // The buttons look alike, so the label carries the route number to tell them apart for a
      // screen reader.
      celda: (ruta) => (
        <BotonAccion aria-label={`Ver la ruta ${ruta.numeroManifiesto}`} onClick={() => setAbierta(ruta)}>
          Ver
        </BotonAccion>
      ),
    },
  ];
  return (
    <Marco
      formulario={formulario()}
      modulo="ENTREGAS"
      titulo="Entregas"
      subtitulo="Las rutas abiertas, y las cerradas de un día"
      subtituloCorto="Las rutas del día"
      acciones={
        has("entregas:crear_manifiesto") && (
          <BotonAccion principal tono="azul" icono={<Plus size={15} />} onClick={() => setAbierta("NUEVA")}>
            Nuevo manifiesto
          </BotonAccion>
        )
      }
      pestanas={<FechaMenu nivel="primario" buttonLabel="Día" value={dia} onChange={setDia} />}
    >
      {sinAcceso && <Aviso>{NO_VE_LOS_PEDIDOS}</Aviso>}
      {falla && <Falla texto="No se pudieron consultar las rutas." alReintentar={reintentar} />}
      <Tabla
        etiqueta="Rutas de entrega"
        columnas={columnas}
        filas={rutas ?? []}
        ocupada={cargando}
        vacia={cargando ? !falla && "Consultando las rutas…" : "No hay rutas abiertas ni de este día."}
      />
    </Marco>
  );

  // Called from the JSX above its own declaration, which works because function declarations are
  // hoisted.
  function formulario() {
    if (abierta === "NUEVA") {
      // Here the form does get alCerrar, and so closes itself after a successful creation.
      return <NuevoManifiesto {...props} alCerrar={cerrar} />;
    }
    return abierta && <VerRuta ruta={abierta} adminUsers={adminUsers} alCerrar={cerrar} />;
  }
}
