/** The clients' screens, for every module that shows or chooses them. */
export { esContactoProveedor as isProviderContact } from "#domain/clientes/cliente";
export { nombreContacto, normalizarTextoContacto } from "#domain/clientes/contactos";
export { ClienteComentarios, type ClienteComentariosProps } from "./bitacora/ClienteComentarios";
export {
  ContactBeneficiaryField,
  type ContactBeneficiaryFieldProps,
} from "./contacto/ContactBeneficiaryField";
export { ClientesView, type ClientesViewProps } from "./editor/ClientesView";
export { KardexIcon } from "./kardex/iconos";
export { loadClientKardex, peekClientKardex } from "./kardex/instantanea";
export { KardexCliente, type KardexClienteProps } from "./kardex/KardexCliente";
export { FilasDeClientes } from "./lista/FilasDeClientes";
export { ListaDeClientes } from "./lista/ListaDeClientes";
export { conNombrePropio, vendedoresPosibles } from "./personas";
export {
  SelectorClienteBuscable,
  type SelectorClienteBuscableProps,
} from "./selector/SelectorClienteBuscable";
