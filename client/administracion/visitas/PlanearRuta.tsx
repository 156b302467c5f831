/*
 * Plans which clients a seller visits on a day, in order, and stores that route for one or more
 * days. The route on screen is derived: the edited ids if there are any, otherwise the stored
 * ones, without those missing from the client list. Adding, moving, removing and sorting change it
 * through cambiar, which keeps the edit with the version it started from. Another seller, day or
 * kind drops the edit by way of salir. Saving sends clients, days and versions together through
 * useGuardado and then leaves the form.
 */
import { ArrowDown, ArrowUp, X } from "lucide-react";
import { useMemo, useState } from "react";
import { type Cliente, nombreALaVista, seLeVende } from "#domain/clientes/cliente";
import { ordenarPorCercania } from "#domain/entregas/ordenRuta";
import { contactoDeCliente } from "#domain/entregas/pedidoRuta";
import { opcionesDePersonas } from "#domain/identidad/usuario";
import { moduloDeRol } from "#domain/permisos/categoriaRol";
import { MAX_CLIENTES_PLAN, senasDeVendedor, type TipoDePlan } from "#domain/rutas/planVendedor";
import { compararTextos } from "#domain/texto";
import { diaEscrito, sumarDias } from "#domain/tiempo";
import type { UsuarioBase } from "../../app/estado/registros";
import type { PropsAdministracion } from "../../app/modulos";
import { SelectorClienteBuscable } from "../../clientes/selector/SelectorClienteBuscable";
import { useTodayKey } from "../../data";
import { leerPartidaDeRutas, planearRuta } from "../../services/rutas";
import { Campo } from "../../ui/fields/Campo";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { Bloque, EnFila, Formulario, Seccion } from "../../ui/forms/Formulario";
import { Falla } from "../../ui/lists/Falla";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { showConfirm, showSuccess, showWarning } from "../../ui/notifier";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { useGuardado } from "../useGuardado";
import { useDiasPlaneados, useRutaPlaneada } from "./useRutaPlaneada";

type Props = Pick<PropsAdministracion, "clientes" | "adminUsers" | "displayedRoute"> & {
  /** The people haven't come. */
  sinPersonas: boolean;
  alCerrar: () => void;
};
type ClienteConId = Cliente & { id: string };

/** Whom a seller visits on a day, in which order. A day that is planned already opens as it is. */
export function PlanearRuta({ clientes, adminUsers, displayedRoute, sinPersonas, alCerrar }: Props) {
  const hoy = useTodayKey();
  const [vendedorId, setVendedorId] = useState("");
  // Empty until a day is picked; dia below then stands for it.
  const [elegido, setDia] = useState("");
  const [tipo, setTipo] = useState<TipoDePlan>("NORMAL");
  // Other days that get the same clients when the route is saved.
  const [copias, setCopias] = useState<readonly string[]>([]);
  /** Null: as it is stored. */
  const [cambiados, setCambiados] = useState<{ version: number; ids: readonly string[] } | null>(null);
  const { guardando, error, setError, enviar } = useGuardado();
  // An edited route or a chosen copy day is enough to count as unsaved work.
  const salir = useUnsavedWork((cambiados || copias.length > 0) && [cambiados, copias]);
  const leaveSaved = useLeaveSaved();

  // Tomorrow unless a day was picked: with hoy at 2027-01-04 this gives 2027-01-05. It isn't
  // stored, so it moves along when hoy changes.
  const dia = elegido || sumarDias(hoy, 1);
  // activo is compared with false, so a person without that field counts as active.
  const vendedores = useMemo(
    () => adminUsers.filter(({ roleId, activo }) => activo !== false && moduloDeRol(roleId) === "vendedor"),
    [adminUsers],
  );
  // Undefined when nobody is chosen, and also when the chosen person drops out of vendedores; the
  // form can't be sent then.
  const vendedor = vendedores.find(({ id }) => id === vendedorId);
  const { guardada, falla, reintentar } = useRutaPlaneada({ vendedor, dia, tipo }, clientes);
  const planeados = useDiasPlaneados(vendedorId, tipo, hoy);
  // Built from all clients and not from elegibles, so that somebody in a stored route still shows
  // there after he stops being one to sell to.
  const porId = useMemo(() => new Map(clientes.map((cliente) => [cliente.id, cliente])), [clientes]);
  const elegibles = useMemo(() => clientes.filter(seLeVende), [clientes]);
  // A client who is deleted meanwhile leaves the list, and must leave the route too.
  const ids = (cambiados?.ids ?? guardada?.clientes ?? []).filter((id) => porId.has(id));
  // ids was filtered with the same map, so a place in enRuta is the same place in ids. The buttons
  // of a row rely on this when they pass lugar to mover.
  const enRuta = ids.flatMap((id) => porId.get(id) ?? []);
  const sugeridos = useMemo(
    () => (vendedor ? sugeridosDe(vendedor, displayedRoute, elegibles) : []),
    [vendedor, displayedRoute, elegibles],
  );
  // The version of the edit goes before that of the stored route. If the stored route is loaded
  // again meanwhile, the edit still goes out with the version it was based on.
  const version = cambiados?.version ?? guardada?.version ?? 0;

  const cambiar = (nuevos: readonly string[]) => {
    setError("");
    // The first edit takes the version from guardada; later ones find it in cambiados and pass on
    // the same one.
    setCambiados({ version, ids: nuevos });
  };
  const agregar = (otros: readonly ClienteConId[]) => {
    // A Set keeps the first occurrence, so clients already in the route hold their place and new
    // ones go to the end: A, B with B, C added gives A, B, C.
    const todos = [...new Set([...ids, ...otros.map(({ id }) => id)])];
    // All or nothing: a group that would go over the limit adds nobody, while one that reaches it
    // exactly is accepted.
    if (todos.length <= MAX_CLIENTES_PLAN) return cambiar(todos);
    showWarning(
      `Un día lleva máximo ${MAX_CLIENTES_PLAN} clientes, y con estos serían ${todos.length}. Agrégalos uno a uno, o repártelos antes en rutas más cortas: cada cliente tiene la suya en su ficha.`,
    );
  };
  const mover = (desde: number, hasta: number) => {
    // The client is taken out first, so hasta is a place in the shortened list and also his final
    // one. With A, B, C, mover(0, 1) leaves B, C and puts A back after B, giving B, A, C.
    const otros = ids.filter((_, lugar) => lugar !== desde);
    cambiar([...otros.slice(0, hasta), ...ids.slice(desde, desde + 1), ...otros.slice(hasta)]);
  };
  /** Another seller or day has a route of its own. */
  const abrirOtra = (abrir: () => void) =>
    salir(() => {
      // The edit and the copies have to go together with the change that abrir makes; otherwise
      // the clients of one seller or day would show, and could be saved, under another.
      setCambiados(null);
      setCopias([]);
      setError("");
      abrir();
    });

  async function ordenar() {
    const paradas = enRuta.map((cliente) => ({ id: cliente.id, ...contactoDeCliente(cliente) }));
    // At least one client needs a location to sort by. A latitude or longitude of 0 counts as
    // missing.
    const conLugar = paradas.find(({ lat, lng }) => lat && lng);
    if (!conLugar) return showWarning("Ninguno de estos clientes tiene su ubicación.");
    // The starting point is the stored place of departure. If it can't be read or there is none,
    // the first client with a location takes its part, so a failed request doesn't stop the
    // sorting.
    const { lat = 0, lng = 0 } = (await leerPartidaDeRutas().catch(() => null)) ?? conLugar;
    cambiar(ordenarPorCercania(paradas, { lat, lng }).map(({ id }) => id));
  }

  // An empty nuevos deletes the route: the Eliminar button passes one, without copies, and the
  // message afterwards changes with it.
  function guardar(nuevos: readonly string[], dias: readonly string[]) {
    // The day on screen goes first with its own version, and each copy goes with 0. For 2027-01-05
    // at version 3, copied to 2027-01-06, dias holds the 5th with 3 and the 6th with 0.
    const ruta = {
      vendedorId,
      tipo,
      clientes: nuevos,
      dias: [{ dia, version }, ...dias.map((otro) => ({ dia: otro, version: 0 }))],
    };
    // ruta is also what useGuardado compares to choose the request id. Sending the same route
    // again keeps the id; a change of seller, kind, clients, their order, days or version gets a
    // new one.
    enviar(
      ruta,
      (requestId, anteriores) => planearRuta(ruta, requestId, anteriores),
      () => {
        // Day keys are written year first, so comparing them as text follows the calendar. Today
        // and earlier days get the message that the route is already on the phone.
        showSuccess(
          nuevos.length > 0
            ? `Ruta de ${vendedor?.displayName} guardada. ${dia <= hoy ? "Ya está en su teléfono" : `La verá en su teléfono el ${diaEscrito(dia)}`}.`
            : `Ruta de ${vendedor?.displayName} eliminada.`,
        );
        // The edit is still in the state at this point although it has been stored, hence
        // leaveSaved and not salir.
        leaveSaved(alCerrar);
      },
    );
  }

  // Each row carries its place as lugar, from which the cells take the number shown and the target
  // of a move.
  const columnas: Columna<ClienteConId & { lugar: number }>[] = [
    {
      titulo: "Cliente",
      principal: true,
      // lugar starts at 0, so the first client reads as 1.
      celda: ({ lugar, ...cliente }) => `${lugar + 1}. ${nombreALaVista(cliente)}`,
    },
    {
      titulo: "Dirección",
      sola: true,
      // Missing parts are dropped before joining, so they leave no stray commas.
      celda: ({ direccion, barrio, ciudad }) => [direccion, barrio, ciudad].filter(Boolean).join(", "),
    },
    {
      titulo: "Acciones",
      acciones: true,
      celda: ({ lugar, ...cliente }) => {
        const nombre = nombreALaVista(cliente);
        return (
          <>
            <BotonIcono
              etiquetaAccesible={`Subir a ${nombre}`}
              disabled={lugar === 0}
              onClick={() => mover(lugar, lugar - 1)}
            >
              <ArrowUp size={15} aria-hidden />
            </BotonIcono>
            <BotonIcono
              etiquetaAccesible={`Bajar a ${nombre}`}
              disabled={lugar === enRuta.length - 1}
              onClick={() => mover(lugar, lugar + 1)}
            >
              <ArrowDown size={15} aria-hidden />
            </BotonIcono>
            <BotonIcono
              etiquetaAccesible={`Quitar a ${nombre}`}
              onClick={() => cambiar(ids.filter((id) => id !== cliente.id))}
            >
              <X size={15} aria-hidden />
            </BotonIcono>
          </>
        );
      },
    },
  ];
  // Stays true after a failed query as well, since guardada is still missing; falla then chooses
  // between the waiting text and the retry. It also blocks saving, so a route that couldn't be
  // read isn't sent over with version 0.
  const cargando = vendedor !== undefined && !guardada;
  // An untouched stored route can't be sent unless it is being copied to other days. An emptied
  // list can't be sent either: deleting has its own button, which shows when version is above 0
  // and asks first.
  return (
    <Formulario
      modulo="GESTOR_RUTAS"
      titulo="Planear ruta"
      detenido={guardando}
      guardando={guardando}
      enviable={
        vendedor !== undefined && !cargando && enRuta.length > 0 && (cambiados !== null || copias.length > 0)
      }
      texto="Guardar ruta"
      error={error}
      onEnviar={() => guardar(ids, copias)}
      onCancelar={alCerrar}
    >
      <Seccion titulo="De quién y cuándo">
        <CampoSeleccion
          etiqueta="Vendedor *"
          nota={
            vendedores.length === 0 &&
            (sinPersonas ? <PorLlegar lista="las personas" /> : "Nadie tiene un rol de vendedor.")
          }
          value={vendedorId}
          onValueChange={(id) => abrirOtra(() => setVendedorId(id))}
          opciones={[{ valor: "", etiqueta: "Elige el vendedor" }, ...opcionesDePersonas(vendedores)]}
        />
        <CampoFecha
          etiqueta="Día *"
          value={dia}
          markedDates={planeados}
          onValueChange={(otro) => abrirOtra(() => setDia(otro))}
        />
        <CampoSeleccion
          etiqueta="Ruta"
          value={tipo}
          onValueChange={(otro) => abrirOtra(() => setTipo(otro === "REPASO" ? "REPASO" : "NORMAL"))}
          opciones={[
            { valor: "NORMAL", etiqueta: "Del día" },
            { valor: "REPASO", etiqueta: "De repaso" },
          ]}
        />
      </Seccion>
      {cargando && !falla && <Vacia>Consultando la ruta de ese día…</Vacia>}
      {cargando && falla && (
        <Falla texto="No se pudo consultar la ruta de ese día." alReintentar={reintentar} />
      )}
      {vendedor && guardada && (
        <>
          <Seccion titulo="Agregar clientes">
            <Campo etiqueta="Buscar">
              {() => (
                <SelectorClienteBuscable
                  incluirTodos={false}
                  clientes={elegibles}
                  value=""
                  onChange={(id) => agregar(elegibles.filter((cliente) => cliente.id === id))}
                />
              )}
            </Campo>
            <Grupo etiqueta="De una ruta" campo="ruta" clientes={elegibles} alElegir={agregar} />
            <Grupo etiqueta="De una zona" campo="zona" clientes={elegibles} alElegir={agregar} />
            <Bloque>
              <EnFila>
                <BotonAccion disabled={sugeridos.length === 0} onClick={() => agregar(sugeridos)}>
                  Agregar los sugeridos de hoy
                </BotonAccion>
                <BotonAccion disabled={enRuta.length < 2} onClick={() => void ordenar()}>
                  Ordenar por cercanía
                </BotonAccion>
              </EnFila>
            </Bloque>
          </Seccion>
          <Tabla
            etiqueta="Clientes de la ruta"
            columnas={columnas}
            filas={enRuta.map((cliente, lugar) => ({ ...cliente, lugar }))}
            vacia="Ese día no tiene ruta. Agrega los clientes que visitará."
          />
          <Seccion titulo="Los mismos clientes en otros días">
            <CampoFecha
              etiqueta="Copiar también al"
              value=""
              markedDates={[...planeados, ...copias]}
              onValueChange={(otro) =>
                otro && otro !== dia && setCopias([...new Set([...copias, otro])].sort())
              }
            />
            <Bloque>
              <EnFila>
                {copias.map((otro) => (
                  <BotonAccion
                    key={otro}
                    icono={<X size={13} />}
                    aria-label={`No copiar al ${diaEscrito(otro)}`}
                    onClick={() => setCopias(copias.filter((una) => una !== otro))}
                  >
                    {diaEscrito(otro)}
                  </BotonAccion>
                ))}
                {version > 0 && (
                  <BotonAccion
                    peligro
                    onClick={() =>
                      showConfirm(
                        `¿Eliminar la ruta de ${vendedor.displayName} del ${diaEscrito(dia)}?`,
                        () => guardar([], []),
                      )
                    }
                  >
                    Eliminar ruta
                  </BotonAccion>
                )}
              </EnFila>
            </Bloque>
          </Seccion>
        </>
      )}
    </Formulario>
  );
}

/** Adds all clients who share a route or a zone. */
function Grupo({
  etiqueta,
  campo,
  clientes,
  alElegir,
}: {
  etiqueta: string;
  campo: "ruta" | "zona";
  clientes: readonly ClienteConId[];
  alElegir: (clientes: readonly ClienteConId[]) => void;
}) {
  // Clients without the field give an empty text, which is filtered out; repeated names merge in
  // the Set before sorting.
  const nombres = useMemo(
    () => [...new Set(clientes.map((cliente) => cliente[campo] ?? ""))].filter(Boolean).sort(compararTextos),
    [clientes, campo],
  );
  // Stands after useMemo because React needs the same hooks to run on every render, also when
  // there is no name to offer.
  if (nombres.length === 0) return null;
  // The value stays empty, so the field works like a button: it shows Elegir… again after a
  // choice. Clients of the group who are already in the route aren't doubled, since agregar merges
  // by id.
  return (
    <CampoSeleccion
      etiqueta={etiqueta}
      value=""
      onValueChange={(nombre) => alElegir(clientes.filter((cliente) => cliente[campo] === nombre))}
      opciones={[
        { valor: "", etiqueta: "Elegir…" },
        ...nombres.map((nombre) => ({ valor: nombre, etiqueta: nombre })),
      ]}
    />
  );
}

/**
 * Picks from the suggested route the clients that fit this seller, in the order of the suggestion.
 */
function sugeridosDe(
  vendedor: UsuarioBase,
  sugerida: Props["displayedRoute"],
  elegibles: readonly ClienteConId[],
): ClienteConId[] {
  const { ids, nombres } = senasDeVendedor(vendedor.id, vendedor);
  // Holds just those who can be sold to, so a suggested client outside elegibles isn't found and
  // falls out in flatMap.
  const porId = new Map(elegibles.map((cliente) => [cliente.id, cliente]));
  // A client's vendedor_id decides if he has one; if it is missing or empty the name does, and a
  // client with neither fits whichever seller is being planned. For a seller Vera with id vera, a
  // client marked v2 and Vera is left out, unless v2 is among ids, although the name matches.
  return sugerida
    .flatMap(({ cliente_id }) => porId.get(cliente_id) ?? [])
    .filter(({ vendedor_id: id = "", vendedor: nombre = "" }) => {
      // Another seller may be called alike.
      return id !== "" ? ids.has(id) : nombre === "" || nombres.has(nombre);
    });
}
