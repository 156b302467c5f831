/**
 * What other modules take of the clients in passing. Their screens are large, each is imported from its own file:
 * `editor/ClientesView`, `kardex/KardexCliente`, `bitacora/ClienteComentarios`, `lista/ListaDeClientes`,
 * `selector/SelectorClienteBuscable`, `contacto/ContactBeneficiaryField`.
 */
export { conNombrePropio, vendedoresPosibles } from "#domain/clientes/vendedores";
export { KardexIcon } from "./kardex/iconos";
export { porNombreALaVista } from "./lista/orden";
