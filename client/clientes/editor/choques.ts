import {
  type FormularioCliente,
  type OpcionMaestro,
  resolverOpcionPorIdONombre,
} from "#domain/clientes/formulario";
import { aTexto } from "#domain/texto";
import type { CampoDelFormulario } from "./campos";

/** What the form calls its fields. Those that follow another one, such as the numbers of a place, aren't named. */
const NOMBRES: Readonly<Record<CampoDelFormulario, string>> = {
  codigo: "Código",
  activo: "Cliente activo",
  es_proveedor: "Proveedor",
  nit: "NIT",
  nombre: "Nombre",
  nombre_negocio: "Negocio",
  encargado_compras: "Encargado de compras",
  segmento: "Segmento",
  canal: "Canal",
  celular: "Celular",
  correo: "Correo",
  direccion: "Dirección",
  barrio: "Barrio",
  ciudad: "Ciudad",
  ruta: "Ruta",
  lista_precios: "Lista de precios",
  horario_recepcion: "Horario de entrega",
  exige: "Tipo de factura",
  vendedor: "Vendedor",
  forma_de_pago_id: "Forma de pago",
  gps_url: "Ubicación",
};

/** Says which fields somebody else has changed meanwhile, and what stands there now. */
export function textoDeChoque(
  campos: readonly string[],
  ahora: FormularioCliente,
  listas: { listasDePrecios: readonly OpcionMaestro[]; formasDePago: readonly OpcionMaestro[] },
): string {
  const opciones = [...listas.listasDePrecios, ...listas.formasDePago];
  const dichos = campos.flatMap((campo) => {
    const nombre: unknown = Reflect.get(NOMBRES, campo);
    const guardado: unknown = Reflect.get(ahora, campo);
    const valor = typeof guardado === "boolean" ? (guardado ? "Sí" : "No") : aTexto(guardado).trim();
    const escrito = resolverOpcionPorIdONombre(valor, opciones)?.nombre || valor || "(vacío)";
    return nombre ? [`${nombre}: ahora dice ${escrito}`] : [];
  });
  const cambios = dichos.length > 0 ? ` ${dichos.join("; ")}.` : "";
  return `Otra persona cambió lo mismo que tú en este cliente.${cambios} Guarda de nuevo para dejar lo que escribiste.`;
}
