/**
 * What other modules take of the clients in passing. Their screens are large, each is imported from its own file:
 * `editor/ClientesView`, `kardex/KardexCliente`, `bitacora/ClienteComentarios`, `lista/ListaDeClientes`,
 * `selector/SelectorClienteBuscable`, `contacto/ContactBeneficiaryField`.
 */
export { esContactoProveedor as isProviderContact } from "#domain/clientes/cliente";
export { nombreContacto, normalizarTextoContacto } from "#domain/clientes/contactos";
export { conNombrePropio, vendedoresPosibles } from "#domain/clientes/vendedores";
export { KardexIcon } from "./kardex/iconos";
export { loadClientKardex, peekClientKardex } from "./kardex/instantanea";
export { porNombreALaVista } from "./lista/orden";
