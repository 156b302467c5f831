import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { PONE_PRECIOS } from "#domain/clientes/cliente";
import {
  cambiaSoloLaDireccion,
  esTelefono,
  type FormaCliente,
  type FormularioCliente,
  formularioDeCliente,
  formularioNuevo,
  listaQueLeToca,
  motivoCodigoRechazado,
  requeridosVacios,
  resolverOpcionPorIdONombre,
  siguienteCodigoLibre,
  terminarFormulario,
} from "#domain/clientes/formulario";
import { camposDeEnlace } from "#domain/mapas/enlaceMapa";
import { diaEnBogota } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { serverNow } from "../../data";
import { newClientRequestId } from "../../services";
import { showConfirm, showError, showWarning } from "../../ui/notifier";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { useViewportBelow } from "../../ui/viewport";
import type { ClientesViewProps } from "./ClientesView";
import { choqueDeCliente } from "./choques";
import {
  type ClienteEmpezado,
  type Envio,
  guardarClienteEmpezado,
  leerClienteEmpezado,
  olvidarClienteEmpezado,
} from "./clienteEmpezado";
import type { ModoEditor } from "./encabezado";
import { ubicarPorDireccion } from "./ubicarPorDireccion";

/** What the user has done to the form. The rest of it is the record as it stands, also while others change it. */
interface Estado {
  cambios: Partial<FormularioCliente>;
  /** The changed fields as they were before he changed them. */
  previos: Partial<FormularioCliente>;
  /** A contact of a provider is being made into a client. */
  convirtiendo: boolean;
  /** Refused for being empty. */
  faltan: ReadonlySet<string>;
}

const SIN_TOCAR: Estado = { cambios: {}, previos: {}, convirtiendo: false, faltan: new Set() };

/** What the form holds, and the way from there to a saved record. */
export function useEditorCliente(
  props: ClientesViewProps,
  registro: FormularioCliente | null,
  rutaPropia: string | undefined,
) {
  const { isEditing = false, formMode = "FULL", clientes = [] } = props;
  const { listasDePrecios = SIN_OPCIONES, segmentos = SIN_OPCIONES, formasDePago = SIN_OPCIONES } = props;
  // Whoever brings a name along has begun another client.
  const [empezado] = useState(() =>
    isEditing && !registro && !props.clientId && formMode === "FULL" && !props.initialName
      ? (leerClienteEmpezado() ?? NADIE)
      : null,
  );
  const [estado, setEstado] = useState({ ...SIN_TOCAR, cambios: empezado?.cambios ?? {} });
  const [guardando, setGuardando] = useState(false);
  const enCurso = useRef(false);
  const [rechazado, setRechazado] = useState(false);
  const [enviados, setEnviados] = useState<readonly Envio[]>(empezado?.enviados ?? []);
  const estrecha = useViewportBelow();

  const { cambios, previos, convirtiendo, faltan } = estado;
  const modo: ModoEditor = !isEditing ? "ver" : registro ? "editar" : "crear";
  const forma: FormaCliente = convirtiendo ? "FULL" : formMode;
  const base = useBase(props, registro, empezado?.contacto);
  const listaFija = !usePermissions().has(PONE_PRECIOS) && modo !== "ver" && forma === "FULL";
  const formulario: FormularioCliente = {
    ...base,
    ...cambios,
    ...(listaFija && { lista_precios: listaQueLeToca(registro, listasDePrecios) }),
  };
  // Fields that somebody else has changed as well. What this form has sent itself may have been stored although no
  // answer came.
  const propios = [formulario, ...enviados.map(({ cliente }) => cliente)];
  const choques = Object.entries(registro ? previos : {}).flatMap(([campo, antes]) => {
    const ahora = Reflect.get(base, campo);
    return ahora === antes || propios.some((propio) => Reflect.get(propio, campo) === ahora) ? [] : [campo];
  });
  const escribio = Object.entries(cambios).some(([campo, valor]) => Reflect.get(base, campo) !== valor);
  const dejar = useUnsavedWork(modo !== "ver" && escribio && cambios);
  const leaveSaved = useLeaveSaved();
  useEffect(() => {
    if (empezado) guardarClienteEmpezado({ ...empezado, cambios, enviados });
  }, [empezado, cambios, enviados]);
  // A page that is closed doesn't come here: only who leaves the form.
  useEffect(() => (empezado ? olvidarClienteEmpezado : undefined), [empezado]);

  /** Says what stands there now, and goes on from there: the next save decides. */
  function decirChoques() {
    const vistos = Object.fromEntries(choques.map((campo) => [campo, Reflect.get(base, campo)]));
    setEstado((antes) => ({ ...antes, previos: { ...antes.previos, ...vistos } }));
    setRechazado(false);
    showWarning(choqueDeCliente(choques, base, { listasDePrecios, formasDePago }));
  }
  // The server has refused the form before the other's change had come here.
  const decirTrasRechazo = useEffectEvent(() => rechazado && choques.length > 0 && decirChoques());
  // biome-ignore lint/correctness/useExhaustiveDependencies: what others change comes with the record
  useEffect(() => void decirTrasRechazo(), [base, rechazado]);

  function cambiar(cambio: Partial<FormularioCliente>) {
    const antes = Object.fromEntries(Object.keys(cambio).map((campo) => [campo, Reflect.get(base, campo)]));
    setEstado((anterior) => ({
      ...anterior,
      cambios: { ...anterior.cambios, ...cambio },
      previos: { ...antes, ...anterior.previos },
      faltan: new Set([...anterior.faltan].filter((campo) => !(campo in cambio))),
    }));
  }

  /**
   * The map must not go by an older place than the link. With the stored link the stored place comes back, and with one
   * that names no place as well.
   */
  function lugarDeEnlace(enlace: string): Partial<FormularioCliente> {
    const lugar = camposDeEnlace(enlace, base);
    if (enlace !== (base.gps_url ?? "")) return lugar;
    return Object.fromEntries(Object.keys(lugar).map((campo) => [campo, Reflect.get(base, campo)]));
  }

  function convertirEnCliente() {
    const lista = resolverOpcionPorIdONombre(formulario.lista_precios, listasDePrecios);
    const segmento = resolverOpcionPorIdONombre(formulario.segmento, segmentos);
    cambiar({
      lista_precios: lista?.id ?? "",
      segmento: segmento?.nombre ?? "",
      tipo_contacto: "CLIENTE",
      es_proveedor: false,
    });
    setEstado((antes) => ({ ...antes, convirtiendo: true }));
  }

  // Nobody knows by heart which number comes next.
  const codigoPropuesto = useMemo(
    () => (modo === "crear" && clientes.length > 0 ? siguienteCodigoLibre("", clientes) : ""),
    [modo, clientes],
  );

  /** Why the code of a new client can't stay; null when it can. */
  function motivoDelCodigo(): string | null {
    if (modo !== "crear" || forma !== "FULL") return null;
    // A form that was sent before may be the client who has this code by now.
    if (enviados.some(({ cliente }) => cliente.codigo === formulario.codigo?.trim())) return null;
    return motivoCodigoRechazado(formulario.codigo ?? "", clientes);
  }

  function guardarFormularioCliente() {
    if (enCurso.current) return;
    if (choques.length > 0) return decirChoques();
    const lista = resolverOpcionPorIdONombre(formulario.lista_precios, listasDePrecios);
    if (convirtiendo && !lista) {
      return showWarning("Selecciona una lista de precios válida para este cliente.");
    }
    // Chosen here and deleted since: he would have no prices at the till, and others' everywhere else.
    const perdida = cambios.lista_precios !== undefined && !lista && listasDePrecios.length > 0;
    const vacios = requeridosVacios(perdida ? { ...formulario, lista_precios: "" } : formulario, forma);
    if (vacios.length > 0) {
      setEstado({ ...estado, faltan: new Set(vacios.map(([campo]) => campo)) });
      return showWarning(`Faltan datos: ${vacios.map(([, label]) => label).join(", ")}`);
    }
    // What older records hold stays until somebody changes it.
    if (cambios.celular?.trim() && !esTelefono(cambios.celular)) {
      setEstado({ ...estado, faltan: new Set(["celular"]) });
      return showWarning("Revisa el celular: escribe el número completo.");
    }
    const codigoRechazado = motivoDelCodigo();
    if (codigoRechazado) return showWarning(codigoRechazado);

    const enviar = () => void enviarFormulario(convirtiendo ? lista?.id : undefined);
    // Whoever sends a form again has been asked.
    if (modo === "editar" && enviados.length === 0 && cambiaSoloLaDireccion(base, formulario)) {
      return showConfirm(MISMO_PUNTO, enviar, [], "Cambió la dirección");
    }
    enviar();
  }

  async function enviarFormulario(convertirConLista: string | undefined) {
    if (enCurso.current) return;
    enCurso.current = true;
    setGuardando(true);
    try {
      const envio = await prepararEnvio(convertirConLista);
      const resultado = await props.onSave(envio.cliente, {
        nuevo: modo === "crear",
        requestId: envio.requestId,
        anteriores: enviados.map(({ requestId }) => requestId).filter((id) => id !== envio.requestId),
      });
      setRechazado(resultado === false);
      if (resultado === false) return;
      setEnviados([]);
      leaveSaved(props.onClose);
    } catch (fallo) {
      showError((fallo instanceof Error && fallo.message) || "No se pudo guardar el cliente.");
    } finally {
      enCurso.current = false;
      setGuardando(false);
    }
  }

  /**
   * A save whose answer was lost may have been stored. The same form goes out again as the same request, or the server
   * would refuse a new client for already being there.
   */
  async function prepararEnvio(convertirConLista: string | undefined): Promise<Envio> {
    const contenido = JSON.stringify([formulario, cambios.ruta, convertirConLista]);
    const ultimo = enviados.at(-1);
    if (ultimo?.contenido === contenido) return ultimo;
    const ubicado =
      forma === "FULL" ? await ubicarPorDireccion(formulario, estrecha ? 1400 : 2200) : formulario;
    const ahora = serverNow();
    const cliente = terminarFormulario(ubicado, {
      forma,
      original: registro,
      ...(convertirConLista === undefined ? {} : { convertirConLista }),
      hoy: diaEnBogota(ahora),
      ahora,
    });
    // The form shows the route by which he is visited now. His own changes only where somebody has chosen another.
    const otraRuta = registro && cambios.ruta === undefined && cliente.ruta !== rutaPropia;
    if (otraRuta) cliente.ruta = rutaPropia ?? "";
    const envio = { contenido, cliente, requestId: newClientRequestId() };
    setEnviados([...enviados, envio]);
    return envio;
  }

  function cerrar() {
    dejar(() => {
      if (modo !== "crear") setEstado(SIN_TOCAR);
      props.onClose();
    });
  }

  return {
    modo,
    forma,
    /** Only who sets prices changes it. */
    listaFija,
    formulario,
    convirtiendo,
    guardando,
    /** Whether a field was left empty that must not be. */
    falta: (campo: string) => faltan.has(campo),
    motivoDelCodigo,
    codigoLibre: () => siguienteCodigoLibre(formulario.codigo ?? "", clientes),
    codigoPropuesto,
    cambiar,
    lugarDeEnlace,
    convertirEnCliente,
    guardarFormularioCliente,
    cerrar,
  };
}

export type EditorCliente = ReturnType<typeof useEditorCliente>;

const SIN_OPCIONES: readonly [] = [];
const NADIE: ClienteEmpezado = { cambios: {}, enviados: [] };
const MISMO_PUNTO =
  "¿Sigue en el mismo punto del mapa? Si se mudó, cancela y busca el punto nuevo con «Abrir Maps».";

/** The form before anybody touches it. */
function useBase(
  props: ClientesViewProps,
  registro: FormularioCliente | null,
  terminado: FormularioCliente | undefined,
) {
  const { formasDePago = SIN_OPCIONES, vendedores = SIN_OPCIONES } = props;
  const { rutas = SIN_OPCIONES, segmentos = SIN_OPCIONES, listasDePrecios = SIN_OPCIONES } = props;
  const [{ hoy, nombre, contacto }] = useState(() => ({
    hoy: diaEnBogota(serverNow()),
    nombre: props.initialName,
    contacto: terminado ?? props.initialContact,
  }));
  // The lists may come after the form has opened.
  const nuevo = useMemo(() => {
    const maestros = { rutas, segmentos, listasDePrecios, formasDePago };
    return formularioNuevo(hoy, maestros, nombre, contacto);
  }, [hoy, nombre, contacto, rutas, segmentos, listasDePrecios, formasDePago]);
  return useMemo(() => {
    if (!registro) return nuevo;
    const ahora = serverNow();
    return formularioDeCliente(registro, { formasDePago, vendedores }, { hoy: diaEnBogota(ahora), ahora });
  }, [registro, nuevo, formasDePago, vendedores]);
}
