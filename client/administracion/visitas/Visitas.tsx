import { CalendarPlus } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { isMerchandiserRoleName } from "#domain/permisos/categoriaRol";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { diaEscrito, horaEscrita } from "#domain/tiempo";
import {
  esDeMercaderista,
  esNoVenta,
  type SituacionDeVisita,
  situacionDeVisita,
} from "#domain/visitas/visita";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import type { Visita } from "../../data";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion, BotonIcono, Buscador, MenuTexto } from "../../ui/toolbar";
import { DestinoDeVisita } from "../../visitas/DestinoDeVisita";
import { FormularioVisita } from "../../visitas/FormularioVisita";
import { FotoDeVisita } from "../../visitas/FotoDeVisita";
import { Marco } from "../Marco";
import { AsignarVisita } from "./AsignarVisita";
import { CancelarVisita } from "./CancelarVisita";
import { CompletarVisita } from "./CompletarVisita";

type Props = Pick<
  PropsAdministracion,
  | "allVisitas"
  | "visitsDataStatus"
  | "clientes"
  | "motivosVisita"
  | "adminUsers"
  | "currentUser"
  | "adminView"
  | "selectedClientId"
  | "onSaveVisit"
  | "onAssignVisit"
  | "onCompleteVisit"
  | "onUpdateVisitaStatus"
  | "onDeleteVisita"
  | "onViewLocation"
>;

const PESTANAS = {
  POR_ASIGNAR: "Por asignar",
  PROGRAMADA: "Programadas",
  HECHA: "Hechas",
  CANCELADA: "Canceladas",
} as const satisfies Readonly<Record<SituacionDeVisita, string>>;

const QUIEN = {
  POR_ASIGNAR: "La pidió",
  PROGRAMADA: "Mercaderista",
  HECHA: "La hizo",
  CANCELADA: "Mercaderista",
} as const satisfies Readonly<Record<SituacionDeVisita, string>>;

const POR_VEZ = 60;

type Abierto =
  { forma: "NUEVA" } | { forma: "ASIGNAR" | "COMPLETAR" | "CORREGIR" | "CANCELAR"; visita: Visita };

/** The merchandisers' visits, to everybody or to one client: whoever plans them sees all, a merchandiser his own. */
export default function Visitas(props: Props) {
  const { allVisitas, visitsDataStatus, clientes, motivosVisita, adminUsers, currentUser } = props;
  const { has, hasAny } = usePermissions();
  const veTodas = hasAny(["visitas:crear", "visitas:editar"]);
  const [pestana, setPestana] = useState<SituacionDeVisita | null>(null);
  const [abierto, setAbierto] = useState<Abierto | null>(null);
  const [texto, setTexto] = useState("");
  const buscado = useDeferredValue(texto);
  const mercaderistas = useMemo(
    () => adminUsers.filter(({ roleId, activo }) => activo !== false && isMerchandiserRoleName(roleId)),
    [adminUsers],
  );
  const deCliente = props.adminView === "CLIENTE_VISITAS_LIST" ? props.selectedClientId : "";
  const cliente = clientes.find(({ id, codigo }) => deCliente !== "" && (codigo || id) === deCliente);
  const visibles = useMemo(() => {
    const palabras = palabrasDeBusqueda(buscado);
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

  const de = (situacion: SituacionDeVisita) =>
    visibles.filter((visita) => situacionDeVisita(visita) === situacion);
  const situaciones = (["POR_ASIGNAR", "PROGRAMADA", "HECHA", "CANCELADA"] as const).filter(
    (situacion) => situacion !== "POR_ASIGNAR" || veTodas || de(situacion).length > 0,
  );
  // What somebody waits for comes first.
  const actual = pestana ?? (veTodas && de("POR_ASIGNAR").length > 0 ? "POR_ASIGNAR" : "PROGRAMADA");
  const cuando = ({ fecha = "", hora = "" }: Visita) => `${fecha} ${hora}`;
  const sentido = actual === "HECHA" || actual === "CANCELADA" ? -1 : 1;
  const filas = de(actual).toSorted((a, b) => (cuando(a) < cuando(b) ? -sentido : sentido));
  const abierta = actual === "POR_ASIGNAR" || actual === "PROGRAMADA";

  const columnas: Columna<Visita>[] = [
    { titulo: "Cliente", principal: true, celda: ({ clienteNombre }) => clienteNombre },
    {
      titulo: "Cuándo",
      celda: ({ fecha, hora }) => `${diaEscrito(fecha ?? "")} ${horaEscrita(hora ?? "")}`,
    },
    {
      titulo: "Motivo",
      celda: (visita) => (
        <span>
          {esNoVenta(visita) ? `No venta: ${visita.motivoNoVenta || visita.motivo || ""}` : visita.motivo}
          {visita.comentario && <small>{visita.comentario}</small>}
          <FotoDeVisita direccion={visita.imageUrl} texto="Foto de la visita" />
        </span>
      ),
    },
    ...(actual === "PROGRAMADA"
      ? [
          {
            titulo: "Dónde",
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
      celda: ({ usuario, completedByNombre, mercaderistaNombre }) =>
        (actual === "POR_ASIGNAR" && usuario) ||
        (actual === "HECHA" && completedByNombre) ||
        mercaderistaNombre,
    },
    {
      titulo: "Acciones",
      acciones: true,
      celda: (visita) => (
        <>
          {actual === "POR_ASIGNAR" && has("visitas:editar") && (
            <BotonAccion
              aria-label={`Asignar la visita a ${visita.clienteNombre}`}
              onClick={() => setAbierto({ forma: "ASIGNAR", visita })}
            >
              Asignar
            </BotonAccion>
          )}
          {actual === "PROGRAMADA" && has("visitas:editar") && (
            <BotonAccion
              aria-label={`Mover la visita a ${visita.clienteNombre}`}
              onClick={() => setAbierto({ forma: "ASIGNAR", visita })}
            >
              Mover
            </BotonAccion>
          )}
          {actual === "PROGRAMADA" &&
            (visita.mercaderistaId === currentUser.id || hasAny(["visitas:finalizar", "visitas:editar"])) && (
              <BotonAccion
                aria-label={`Completar la visita a ${visita.clienteNombre}`}
                onClick={() => setAbierto({ forma: "COMPLETAR", visita })}
              >
                Completar
              </BotonAccion>
            )}
          {actual === "HECHA" && esDeMercaderista(visita) && visita.completedById === currentUser.id && (
            <BotonAccion
              aria-label={`Corregir el informe de ${visita.clienteNombre}`}
              onClick={() => setAbierto({ forma: "CORREGIR", visita })}
            >
              Corregir
            </BotonAccion>
          )}
          {(abierta || (actual === "HECHA" && esNoVenta(visita))) && has("visitas:editar") && (
            <BotonAccion
              aria-label={`Cancelar la visita a ${visita.clienteNombre}`}
              onClick={() => setAbierto({ forma: "CANCELAR", visita })}
            >
              Cancelar
            </BotonAccion>
          )}
          {has("visitas:eliminar") && (
            <BotonIcono
              peligro
              tono="neutro"
              etiquetaAccesible={`Eliminar la visita a ${visita.clienteNombre}`}
              onClick={() => props.onDeleteVisita(visita.id)}
            />
          )}
        </>
      ),
    },
  ];
  return (
    <Marco
      formulario={
        abierto?.forma === "NUEVA" && (
          <FormularioVisita
            clientes={clientes}
            motivosVisita={motivosVisita}
            {...(has("visitas:crear") && { mercaderistas })}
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
      acciones={
        (has("visitas:crear") || isMerchandiserRoleName(currentUser.roleId)) && (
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
          opciones={situaciones.map((id) => ({ id, etiqueta: PESTANAS[id], contador: de(id).length }))}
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
        vacia={visitsDataStatus === "loading" ? "Cargando visitas…" : "No hay visitas aquí."}
      />
      {abierto?.forma === "ASIGNAR" && (
        <AsignarVisita
          visita={abierto.visita}
          mercaderistas={mercaderistas}
          onAssignVisit={props.onAssignVisit}
          alCerrar={cerrar}
        />
      )}
      {abierto?.forma === "CANCELAR" && (
        <CancelarVisita
          visita={abierto.visita}
          onUpdateVisitaStatus={props.onUpdateVisitaStatus}
          alCerrar={cerrar}
        />
      )}
      {abierto?.forma === "CORREGIR" && (
        <CompletarVisita
          visita={abierto.visita}
          escrito={abierto.visita.comentario ?? ""}
          onCompleteVisit={props.onCompleteVisit}
          alCerrar={cerrar}
        />
      )}
      {abierto?.forma === "COMPLETAR" && (
        <CompletarVisita visita={abierto.visita} onCompleteVisit={props.onCompleteVisit} alCerrar={cerrar} />
      )}
    </Marco>
  );
}
