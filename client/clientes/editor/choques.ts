import {
  type FormularioCliente,
  type OpcionMaestro,
  resolverOpcionPorIdONombre,
} from "#domain/clientes/formulario";
import { ahoraDice, textoDeChoque } from "../../ui/forms/choque";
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
export function choqueDeCliente(
  campos: readonly string[],
  ahora: FormularioCliente,
  listas: { listasDePrecios: readonly OpcionMaestro[]; formasDePago: readonly OpcionMaestro[] },
): string {
  const opciones = [...listas.listasDePrecios, ...listas.formasDePago];
  const nombreDeOpcion = (guardado: string) => resolverOpcionPorIdONombre(guardado, opciones)?.nombre ?? "";
  const dichos = campos.flatMap((campo) => {
    const nombre: unknown = Reflect.get(NOMBRES, campo);
    return typeof nombre === "string" ? [ahoraDice(nombre, Reflect.get(ahora, campo), nombreDeOpcion)] : [];
  });
  return textoDeChoque("este cliente", dichos);
}
