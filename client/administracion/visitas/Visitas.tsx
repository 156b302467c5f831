/*
 * Lists visits in tabs by their situation and opens the dialogs for the steps that can be taken on
 * them. The visits of the connection are first narrowed to visibles by kind, client, person and
 * search text; de() then shares them out among the tabs, with those whose report still waits on
 * this device under PROGRAMADA. The tab in view also decides the sort direction and some of the
 * columns. What is open lives in the single state abierto: a new visit goes into the frame's form,
 * any other step goes to Paso.
 */
import { CalendarPlus } from "lucide-react";
import { useDeferredValue, useEffect, useMemo, useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { puedeRecibir } from "#domain/identidad/encargos";
import { isMerchandiserRoleName } from "#domain/permisos/categoriaRol";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { diaEscrito, horaEscrita } from "#domain/tiempo";
import {
  esDeMercaderista,
  esNoVenta,
  type SituacionDeVisita,
  situacionDeVisita,
} from "#domain/visitas/visita";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import type { Visita } from "../../data";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion, Buscador, MenuTexto } from "../../ui/toolbar";
import { DestinoDeVisita } from "../../visitas/DestinoDeVisita";
import { FormularioVisita, type Mercaderista } from "../../visitas/FormularioVisita";
import { FotoDeVisita } from "../../visitas/FotoDeVisita";
import { Marco, Volver } from "../Marco";
import { AccionesDeVisita, type PasoDeVisita } from "./AccionesDeVisita";
import { AsignarVisita } from "./AsignarVisita";
import { CancelarVisita } from "./CancelarVisita";
import { CompletarVisita, CorregirInforme } from "./CompletarVisita";
import { olvidarLlegados, type QuienInforma, visitasConInforme } from "./informes";

const useDatos = () =>
  useOficina(
    "adminView",
    "selectedClientId",
    "allVisitas",
    "porLlegar",
    "clientes",
    "motivosVisita",
    "adminUsers",
    "currentUser",
    "onSaveVisit",
    "onAssignVisit",
    "onCompleteVisit",
    "onUpdateVisitaStatus",
    "onDeleteVisita",
    "onAddComentario",
    "onViewLocation",
    "goBackAdmin",
  );
/**
 * Follows the names listed in useDatos, so a handler that Paso picks from here must be asked for
 * there first.
 */
type Props = ReturnType<typeof useDatos>;

/**
 * The satisfies clause makes a new SituacionDeVisita fail to compile until it has a label here,
 * and likewise in QUIEN.
 */
const PESTANAS = {
  POR_ASIGNAR: "Por asignar",
  PROGRAMADA: "Programadas",
  HECHA: "Hechas",
  CANCELADA: "Canceladas",
} as const satisfies Readonly<Record<SituacionDeVisita, string>>;

/**
 * Heading of the person column, whose meaning changes with the tab: who asked for the visit, who
 * is to go, or who completed it. The cell of that column must choose its name to match.
 */
const QUIEN = {
  POR_ASIGNAR: "La pidió",
  PROGRAMADA: "Mercaderista",
  HECHA: "La hizo",
  CANCELADA: "Mercaderista",
} as const satisfies Readonly<Record<SituacionDeVisita, string>>;

const POR_VEZ = 60;

/**
 * The visit is held as it stood when its step was opened, so newer data in allVisitas doesn't
 * replace it under an open dialog.
 */
type Abierto = { forma: "NUEVA" } | { forma: PasoDeVisita; visita: Visita };

/** The merchandisers' visits, to everybody or to one client: a merchandiser who doesn't plan them sees his own. */
export default function Visitas() {
  const props = useDatos();
  const { allVisitas, porLlegar, clientes, motivosVisita, adminUsers, currentUser } = props;
  const { has, hasAny } = usePermissions();
  const esMercaderista = isMerchandiserRoleName(currentUser.roleId);
  // Anyone who isn't a merchandiser sees every visit, whatever his permissions. A merchandiser
  // does so only if he may create or edit visits.
  const veTodas = !esMercaderista || hasAny(["visitas:crear", "visitas:editar"]);
  // Null until somebody picks a tab. Until then the tab follows the data, so it can move from
  // PROGRAMADA to POR_ASIGNAR when visits arrive; a picked tab stays.
  const [pestana, setPestana] = useState<SituacionDeVisita | null>(null);
  const [abierto, setAbierto] = useState<Abierto | null>(null);
  const [texto, setTexto] = useState("");
  // The search field shows texto at once, while the filtering uses this later copy, so that typing
  // doesn't wait for a long list.
  const buscado = useDeferredValue(texto);
  const mercaderistas = useMemo(
    () => adminUsers.filter((persona) => puedeRecibir(persona, "VISITAS")),
    [adminUsers],
  );
  // Empty means that no single client was chosen, and the conditions on deCliente below then let
  // every client through.
  const deCliente = props.adminView === "CLIENTE_VISITAS_LIST" ? props.selectedClientId : "";
  // A client goes by his codigo, or by his id when he has none; porCodigo uses the same key. While
  // the client isn't found the list is still narrowed by deCliente, and only the subtitles fall
  // back on the general ones.
  const cliente = clientes.find(({ id, codigo }) => deCliente !== "" && (codigo || id) === deCliente);
  const visibles = useMemo(() => {
    const palabras = palabrasDeBusqueda(buscado);
    // Somebody who doesn't see all still gets two sorts of visits: those he is to make
    // (mercaderistaId) and those he asked for himself (usuarioId). The search folds client,
    // merchandiser and motive into one text, so the words may come from different fields.
    return allVisitas.filter(
      (visita) =>
        // A client's own list also tells of the visits on which he bought nothing.
        (esDeMercaderista(visita) || (deCliente !== "" && esNoVenta(visita))) &&
        (deCliente === "" || visita.clienteCodigo === deCliente) &&
        (veTodas || visita.mercaderistaId === currentUser.id || visita.usuarioId === currentUser.id) &&
        contienePalabras(
          plegar(`${visita.clienteNombre} ${visita.mercaderistaNombre} ${visita.motivo}`),
          palabras,
        ),
    );
  }, [allVisitas, buscado, veTodas, currentUser.id, deCliente]);
  const porCodigo = useMemo(() => new Map(clientes.map((uno) => [uno.codigo || uno.id, uno])), [clientes]);
  const cerrar = () => setAbierto(null);

  const puedenIr = useMemo(() => new Set(mercaderistas.map(({ id }) => id)), [mercaderistas]);
  // The situation as this screen counts it, used for the tabs and for the actions alike. For
  // example, a PROGRAMADA visit of a merchandiser missing from puedenIr becomes POR_ASIGNAR for a
  // planner, but stays PROGRAMADA for somebody who sees only his own. While the people are still
  // to come nobody is taken for missing, or every programmed visit would look unassigned for a
  // moment.
  const situacionDe = (visita: Visita) => {
    const situacion = situacionDeVisita(visita);
    // Whoever was to go has left, or does other work by now: without somebody else nobody ever goes.
    const sinNadie = veTodas && !porLlegar.personas && !puedenIr.has(visita.mercaderistaId ?? "");
    return situacion === "PROGRAMADA" && sinNadie ? "POR_ASIGNAR" : situacion;
  };
  // Runs again with each new set of visits, since only they can show that a report has arrived and
  // its copy here may go.
  useEffect(() => olvidarLlegados(allVisitas, currentUser.id), [allVisitas, currentUser.id]);
  // What somebody has written waits for him with his work, whatever has become of the visit.
  const conInforme = porLlegar.visitas ? [] : visitasConInforme(allVisitas);
  // Keeps a visit from being listed twice. One that is already HECHA but has a report waiting here
  // leaves that tab and appears under PROGRAMADA alone.
  const sinEnviar = new Set(conInforme.map(({ id }) => id));
  // The waiting reports come from allVisitas and not from visibles, so neither the search text nor
  // the person filter hides an unsent one; only the chosen client narrows them.
  const de = (buscada: SituacionDeVisita) => [
    ...visibles.filter((visita) => !sinEnviar.has(visita.id) && situacionDe(visita) === buscada),
    ...(buscada === "PROGRAMADA"
      ? conInforme.filter(({ clienteCodigo }) => deCliente === "" || clienteCodigo === deCliente)
      : []),
  ];
  // The order of this list is the order of the tabs. Somebody who doesn't plan gets POR_ASIGNAR
  // only when it would hold something for him.
  const situaciones = (["POR_ASIGNAR", "PROGRAMADA", "HECHA", "CANCELADA"] as const).filter(
    (situacion) => situacion !== "POR_ASIGNAR" || veTodas || de(situacion).length > 0,
  );
  // What somebody waits for comes first.
  const actual = pestana ?? (veTodas && de("POR_ASIGNAR").length > 0 ? "POR_ASIGNAR" : "PROGRAMADA");
  // Compared as text, which follows time as long as day and hour are written with the largest unit
  // first and a fixed width. Without a fecha the key starts with a space, which sorts before any
  // digit, so undated visits lead the coming ones and end the past ones.
  const cuando = ({ fecha = "", hora = "" }: Visita) => `${fecha} ${hora}`;
  // Finished and cancelled visits read from the latest back, the others from the earliest on.
  const sentido = actual === "HECHA" || actual === "CANCELADA" ? -1 : 1;
  // With sentido 1 an earlier visit a gives -1 and goes first; with sentido -1 it gives 1 and goes
  // last.
  const filas = de(actual).toSorted((a, b) => (cuando(a) < cuando(b) ? -sentido : sentido));

  const columnas: Columna<Visita>[] = [
    { titulo: "Cliente", principal: true, celda: ({ clienteNombre }) => clienteNombre },
    {
      titulo: "Cuándo",
      sola: true,
      celda: ({ fecha, hora }) => `${diaEscrito(fecha ?? "")} ${horaEscrita(hora ?? "")}`,
    },
    {
      titulo: "Motivo",
      sola: true,
      celda: (visita) => (
        <span>
          {esNoVenta(visita) ? `No venta: ${visita.motivoNoVenta || visita.motivo || ""}` : visita.motivo}
          {visita.comentario && <small>{visita.comentario}</small>}
          {sinEnviar.has(visita.id) && <small>Informe sin enviar</small>}
          <FotoDeVisita direccion={visita.imageUrl} texto="Foto de la visita" />
        </span>
      ),
    },
    ...(actual === "PROGRAMADA"
      ? [
          {
            titulo: "Dónde",
            sola: true,
            // The visit carries only the client's code, so the full record is looked up here; it
            // is undefined when no client has that code.
            celda: (visita: Visita) => (
              <DestinoDeVisita
                visita={visita}
                cliente={porCodigo.get(visita.clienteCodigo ?? "")}
                onViewLocation={props.onViewLocation}
              />
            ),
          },
        ]
      : []),
    {
      titulo: QUIEN[actual],
      // An empty usuario or completedByNombre falls through to mercaderistaNombre, so a visit that
      // doesn't tell who asked for it still shows a name if it has one.
      celda: ({ usuario, completedByNombre, mercaderistaNombre }) =>
        (actual === "POR_ASIGNAR" && usuario) ||
        (actual === "HECHA" && completedByNombre) ||
        mercaderistaNombre,
    },
    {
      titulo: "Acciones",
      acciones: true,
      // porAsignar comes from situacionDe and not from the visit alone, so the actions agree with
      // the tab in which the row stands.
      celda: (visita) => (
        <AccionesDeVisita
          visita={visita}
          usuarioId={currentUser.id}
          veTodas={veTodas}
          porAsignar={situacionDe(visita) === "POR_ASIGNAR"}
          conInforme={sinEnviar.has(visita.id)}
          abrir={(forma) => setAbierto({ forma, visita })}
          onDeleteVisita={props.onDeleteVisita}
        />
      ),
    },
  ];
  // The form gets mercaderistas only with visitas:crear, since spreading false adds no prop.
  // Counters stay undefined until the visits have come, lest a 0 be read as none. The key gives
  // the table a fresh start for each tab and search, dropping any state it kept. In Paso the order
  // of props matters: porLlegar and mercaderistas must follow the spread of props, whose porLlegar
  // is an object and not the boolean that Paso expects.
  return (
    <Marco
      formulario={
        abierto?.forma === "NUEVA" && (
          <FormularioVisita
            clientes={clientes}
            motivosVisita={motivosVisita}
            {...(has("visitas:crear") && { mercaderistas })}
            porLlegar={porLlegar.personas}
            cliente={cliente}
            onSaveVisit={props.onSaveVisit}
            alCerrar={cerrar}
          />
        )
      }
      modulo="GESTOR_VISITAS"
      titulo="Visitas"
      subtitulo={
        (cliente && nombreALaVista(cliente)) ||
        (veTodas ? "Lo que hacen los mercaderistas donde los clientes" : "Los clientes que te esperan")
      }
      subtituloCorto={(cliente && nombreALaVista(cliente)) || "Donde los clientes"}
      acciones={
        (has("visitas:crear") || esMercaderista) && (
          <BotonAccion
            principal
            tono="azul"
            icono={<CalendarPlus size={15} />}
            onClick={() => setAbierto({ forma: "NUEVA" })}
          >
            {has("visitas:crear") ? "Programar visita" : "Pedir visita"}
          </BotonAccion>
        )
      }
      otrasAcciones={deCliente !== "" && <Volver a="Volver" alVolver={props.goBackAdmin} />}
      busqueda={
        <Buscador
          etiquetaAccesible="Buscar visita"
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
          onClear={() => setTexto("")}
        />
      }
      pestanas={
        <MenuTexto
          etiquetaAccesible="Estado de las visitas"
          mantenerSeleccionVisibleEnMovil
          opciones={situaciones.map((id) => ({
            id,
            etiqueta: PESTANAS[id],
            contador: porLlegar.visitas ? undefined : de(id).length,
          }))}
          valorActivo={actual}
          alSeleccionar={(elegida) => setPestana(situaciones.find((id) => id === elegida) ?? null)}
        />
      }
    >
      <Tabla
        key={`${actual}-${buscado}`}
        etiqueta={PESTANAS[actual]}
        columnas={columnas}
        filas={filas}
        tramo={POR_VEZ}
        vacia={porLlegar.visitas ? <PorLlegar lista="las visitas" /> : "No hay visitas aquí."}
      />
      {abierto && abierto.forma !== "NUEVA" && (
        <Paso
          {...abierto}
          {...props}
          informada={conInforme.find(({ id }) => id === abierto.visita.id) ?? abierto.visita}
          quien={{ id: currentUser.id, terminaOtras: hasAny(["visitas:finalizar", "visitas:editar"]) }}
          porLlegar={porLlegar.personas}
          mercaderistas={mercaderistas}
          alCerrar={cerrar}
        />
      )}
    </Marco>
  );
}

/** The dialog of one step of a visit. */
function Paso({
  forma,
  informada,
  quien,
  ...paso
}: Pick<Props, "onAddComentario" | "onAssignVisit" | "onCompleteVisit" | "onUpdateVisitaStatus"> & {
  forma: PasoDeVisita;
  visita: Visita;
  /** The same as it is by now: whoever writes his report hears what others have done to it. */
  informada: Visita;
  /**
   * Tells the report's dialog who is writing, and whether his permissions let him complete visits
   * that belong to others.
   */
  quien: QuienInforma;
  mercaderistas: readonly Mercaderista[];
  /** The people haven't come. */
  porLlegar: boolean;
  alCerrar: () => void;
}) {
  // COMPLETAR alone works on informada. With a report waiting here that is the visit as it is now,
  // or, if it was deleted meanwhile, the copy kept with the report, marked Cancelada. Without one
  // it is the visit as it was opened, which the other steps use in any case.
  switch (forma) {
    case "ASIGNAR":
      return <AsignarVisita {...paso} />;
    case "CANCELAR":
      return <CancelarVisita {...paso} />;
    case "CORREGIR":
      return <CorregirInforme {...paso} />;
    case "COMPLETAR":
      return <CompletarVisita {...paso} visita={informada} quien={quien} />;
  }
}
