import { estaAbierta } from "#domain/actividades/agenda";
import { nombreALaVista, seLeVende } from "#domain/clientes/cliente";
import { sameValue } from "#domain/documents";
import { encargosDe } from "#domain/identidad/encargos";
import { parseCoordinatesFromUrl } from "#domain/mapas/enlaceMapa";
import { aNumero } from "#domain/numero";
import { estaPorLlegar } from "#domain/pedidos/devoluciones";
import { normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import type { CrmActividad } from "#domain/visitas/registros";
import type { Relacion } from "./libros";

/** Each till can sell to the client whom it bills when nobody is named. */
export const clientesDeMostrador: Relacion = async (libros) => {
  const clientes = await libros.porId("clientes");
  return (await libros.todos("pos_cajas")).flatMap((caja) => {
    const { clientePredeterminadoId: id } = normalizarConfiguracionCaja(caja).ventas;
    const cliente = clientes.get(id);
    if (id === "" || (cliente && seLeVende(cliente))) return [];
    return [`La caja ${caja.id} factura a ${id}, y a ese cliente no se le vende.`];
  });
};

/** Wherever somebody reads where a client is, he finds the same place. */
export const lugaresDeClientes: Relacion = async (libros) => {
  const clientes = await libros.todos("clientes");
  return clientes.flatMap(({ id, lat, lng, gps_lat, gps_lon, latitud, longitud, gps_url }) => {
    const enlace = parseCoordinatesFromUrl(gps_url);
    const anotados = [
      [lat, gps_lat, latitud, enlace?.lat],
      [lng, gps_lon, longitud, enlace?.lng],
    ].map(
      (valores) => new Set(valores.filter((valor) => (valor ?? "") !== "").map((valor) => aNumero(valor))),
    );
    return anotados.some(({ size }) => size > 1) ? [`El cliente ${id} está en varios lugares a la vez.`] : [];
  });
};

/** Nobody has it in his calendar to call a client who is gone. */
export const clientesPorAtender: Relacion = async (libros) => {
  const clientes = await libros.ids("clientes");
  const sinCliente = ({ cliente_id: id }: CrmActividad) => Boolean(id) && !clientes.has(id ?? "");
  const abiertas = (await libros.todos("crm_actividades")).filter(estaAbierta);
  return abiertas.filter(sinCliente).map(({ id }) => `La actividad ${id} es para un cliente que no existe.`);
};

/** Whoever still has to deliver to a client, or to ask him for money, knows him by the name that he has now. */
export const nombresDeClientes: Relacion = async (libros) => {
  const clientes = await libros.porId("clientes");
  const porEntregar = (await libros.todos("pedidos")).filter(estaPorLlegar);
  const porCobrar = (await libros.todos("cartera_facturas")).filter(
    ({ estado }) => estado !== "PAGADA" && estado !== "CANCELADO",
  );
  return [...porEntregar, ...porCobrar].flatMap(({ id, clienteId = "", clienteNombre = "" }) => {
    const cliente = clientes.get(clienteId);
    const nombre = cliente ? nombreALaVista(cliente, clienteId) : clienteNombre;
    return nombre === clienteNombre ? [] : [`${id} es para "${clienteNombre}", que ahora es "${nombre}".`];
  });
};

/** Forms offer people for the work that their profiles name, and the server goes by the same. */
export const encargosDePersonas: Relacion = async (libros) => {
  const roles = await libros.porId("roles");
  return (await libros.todos("usuarios")).flatMap((persona) => {
    const puede = encargosDe(persona, roles.get(persona.roleId ?? "") ?? {});
    if (sameValue(persona.encargos, puede)) return [];
    return [`La ficha de ${persona.id} dice que recibe ${persona.encargos}, y puede con ${puede}.`];
  });
};
