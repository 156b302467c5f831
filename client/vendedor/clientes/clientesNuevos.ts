import { nombreALaVista } from "#domain/clientes/cliente";
import type { FormularioCliente } from "#domain/clientes/formulario";
import { esRegistro } from "#domain/registro";
import {
  type Envio,
  guardarClienteEmpezado,
  leerClienteEmpezado,
  olvidarClienteEmpezado,
} from "../../clientes/editor/clienteEmpezado";
import { GUARDADO_AQUI } from "../../data";
import { showConfirm } from "../../ui/notifier";
import { listaPorEnviar } from "../pedido/listaPorEnviar";

/** A shop that was found where there is no signal. */
export interface ClienteNuevo {
  requestId: string;
  /** The ids under which his form was sent in other words. */
  anteriores: readonly string[];
  cliente: FormularioCliente;
  /** Why the server didn't take him: he goes again when his seller sends him. Empty while he goes by himself. */
  devuelto: string;
}

export const clientesNuevos = listaPorEnviar<ClienteNuevo>(
  GUARDADO_AQUI.clientes,
  ({ cliente, anteriores }) => esRegistro(cliente) && Array.isArray(anteriores),
);

export const nombreDeNuevo = ({ cliente }: ClienteNuevo) => nombreALaVista(cliente, cliente.codigo);

/** The one whose form is open in this window, also after the page was loaded anew. */
export function nuevoEnFormulario(): ClienteNuevo | undefined {
  const enviado = leerClienteEmpezado()?.enviados.at(-1)?.requestId;
  return clientesNuevos.lista().find(({ requestId }) => requestId === enviado);
}

/** The next form for a new client opens with this one, as it was sent. */
export function prepararFormulario({ requestId, anteriores, cliente }: ClienteNuevo): void {
  const comoEnvio = (id: string): Envio => ({ contenido: "", cliente, requestId: id });
  guardarClienteEmpezado({
    contacto: cliente,
    cambios: {},
    enviados: [...anteriores, requestId].map(comoEnvio),
  });
}

/** For screens without the form: as long as a client counts as open in it, he isn't sent. */
export function soltarFormulario(): void {
  if (nuevoEnFormulario()) olvidarClienteEmpezado();
}

/**
 * The page was closed while a new client was on his way: he goes on from the list, and his form has done its work. Answers
 * whether there was one.
 */
export function soltarFormularioEnviado(): boolean {
  const iba = nuevoEnFormulario()?.devuelto === "" && !leerClienteEmpezado()?.contacto;
  if (iba) olvidarClienteEmpezado();
  return iba;
}

/** Waits for his seller. Who was taken back meanwhile, or belongs to somebody who has signed out, stays away. */
export function devolverNuevo(nuevo: ClienteNuevo, devuelto: string): void {
  const sigue = clientesNuevos.lista().some(({ requestId }) => requestId === nuevo.requestId);
  if (sigue) clientesNuevos.guardar({ ...nuevo, devuelto });
}

export function ofrecerQuitarNuevo(nuevo: ClienteNuevo): void {
  showConfirm(
    `${nombreDeNuevo(nuevo)}: se borra lo que escribiste. Si ya llegó a la oficina, pídele que lo elimine.`,
    () => clientesNuevos.olvidar(nuevo),
    [],
    "¿Quitar el cliente nuevo?",
  );
}
