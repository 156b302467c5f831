import { useRef, useState } from "react";
import {
  type FormaCliente,
  type FormularioCliente,
  formularioDeCliente,
  formularioNuevo,
  motivoCodigoRechazado,
  requeridosVacios,
  resolverOpcionPorIdONombre,
  terminarFormulario,
} from "#domain/clientes/formulario";
import { diaUtc } from "#domain/tiempo";
import { newClientRequestId } from "../../services";
import { showError, showWarning } from "../../ui/notifier";
import { useViewportBelow } from "../../ui/viewport";
import type { ClientesViewProps } from "./ClientesView";
import type { ModoEditor } from "./encabezado";
import { ubicarPorDireccion } from "./ubicarPorDireccion";

/** Live changes of the record reach these fields until the user has chosen himself. */
type CampoVivo = "ruta" | "lista_precios";

interface Estado {
  campos: FormularioCliente;
  elegidos: ReadonlySet<CampoVivo>;
  /** A contact of a provider is being made into a client. */
  convirtiendo: boolean;
  /** Refused for being empty. */
  faltan: ReadonlySet<string>;
}

/** What the form holds, and the way from there to a saved record. */
export function useEditorCliente(props: ClientesViewProps, registro: FormularioCliente | null) {
  const { isEditing = false, formMode = "FULL", clientes = [], listasDePrecios = [] } = props;
  const [estado, setEstado] = useState(() => estadoInicial(props, registro));
  const [guardando, setGuardando] = useState(false);
  const enCurso = useRef(false);
  const enviado = useRef<Envio | null>(null);
  const estrecha = useViewportBelow();

  const { campos, elegidos, convirtiendo, faltan } = estado;
  const modo: ModoEditor = !isEditing ? "ver" : registro ? "editar" : "crear";
  const forma: FormaCliente = convirtiendo ? "FULL" : formMode;
  const formulario: FormularioCliente = registro
    ? {
        ...campos,
        ruta: elegidos.has("ruta") ? campos.ruta : (registro.ruta ?? ""),
        lista_precios: elegidos.has("lista_precios") ? campos.lista_precios : (registro.lista_precios ?? ""),
      }
    : campos;

  function cambiar(cambio: Partial<FormularioCliente>) {
    setEstado((antes) => ({
      ...antes,
      campos: { ...antes.campos, ...cambio },
      elegidos: new Set([...antes.elegidos, ...CAMPOS_VIVOS.filter((campo) => campo in cambio)]),
      faltan: new Set([...antes.faltan].filter((campo) => !(campo in cambio))),
    }));
  }

  function convertirEnCliente() {
    const lista = resolverOpcionPorIdONombre(formulario.lista_precios, listasDePrecios);
    cambiar({ lista_precios: lista?.id ?? "", tipo_contacto: "CLIENTE", es_proveedor: false });
    setEstado((antes) => ({ ...antes, convirtiendo: true }));
  }

  async function guardarFormularioCliente() {
    if (enCurso.current) return;
    const lista = resolverOpcionPorIdONombre(formulario.lista_precios, listasDePrecios);
    if (convirtiendo && !lista) {
      return showWarning("Selecciona una lista de precios válida para este cliente.");
    }
    const vacios = requeridosVacios(formulario, forma);
    if (vacios.length > 0) {
      setEstado({ ...estado, faltan: new Set(vacios.map(([campo]) => campo)) });
      return showWarning(`Faltan datos: ${vacios.map(([, label]) => label).join(", ")}`);
    }
    const codigoRechazado =
      modo === "crear" && forma === "FULL" && motivoCodigoRechazado(formulario.codigo ?? "", clientes);
    if (codigoRechazado) return showWarning(codigoRechazado);

    enCurso.current = true;
    setGuardando(true);
    try {
      const envio = await prepararEnvio(convirtiendo ? lista?.id : undefined);
      const resultado = await props.onSave(envio.cliente, {
        nuevo: modo === "crear",
        requestId: envio.requestId,
      });
      if (resultado === false) return;
      enviado.current = null;
      props.onClose();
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
    const contenido = JSON.stringify([formulario, convertirConLista]);
    if (enviado.current?.contenido === contenido) return enviado.current;
    const ubicado =
      forma === "FULL" ? await ubicarPorDireccion(formulario, estrecha ? 1400 : 2200) : formulario;
    const ahora = Date.now();
    const cliente = terminarFormulario(ubicado, {
      forma,
      original: registro,
      ...(convertirConLista === undefined ? {} : { convertirConLista }),
      hoy: diaUtc(ahora),
      ahora,
    });
    enviado.current = { contenido, cliente, requestId: newClientRequestId() };
    return enviado.current;
  }

  function cerrar() {
    if (modo !== "crear") setEstado(estadoInicial(props, registro));
    props.onClose();
  }

  return {
    modo,
    forma,
    formulario,
    convirtiendo,
    guardando,
    /** Whether a field was left empty that must not be. */
    falta: (campo: string) => faltan.has(campo),
    cambiar,
    convertirEnCliente,
    guardarFormularioCliente,
    cerrar,
  };
}

export type EditorCliente = ReturnType<typeof useEditorCliente>;

interface Envio {
  contenido: string;
  cliente: FormularioCliente;
  requestId: string;
}

const CAMPOS_VIVOS: readonly CampoVivo[] = ["ruta", "lista_precios"];

function estadoInicial(props: ClientesViewProps, registro: FormularioCliente | null): Estado {
  const { formasDePago = [], vendedores = [], initialName, initialContact } = props;
  const ahora = Date.now();
  const hoy = diaUtc(ahora);
  const campos = registro
    ? formularioDeCliente(registro, { formasDePago, vendedores }, { hoy, ahora })
    : formularioNuevo(hoy, initialName, initialContact);
  return { campos, elegidos: new Set(), convirtiendo: false, faltan: new Set() };
}
