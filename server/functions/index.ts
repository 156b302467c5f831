/*
 * Gathers the callable functions from their folders into one lookup by name. Most are imported and
 * listed singly, while `funcionesDeCartera`, `funcionesDeFidelizacion` and `reservedFunctions`
 * arrive as groups and are spread into the same list. The map is built from that list once, when
 * the module loads, and is all that is exported. A function that is defined but not listed, singly
 * or through its group, is therefore not found in it.
 */
import { cargarListaSeguro } from "./cargue/cargarListaSeguro";
import { funcionesDeCartera } from "./cartera";
import { configurarCreditoCliente } from "./clientes/configurarCreditoCliente";
import { consultarIdentificacionRues } from "./clientes/consultarIdentificacionRues";
import { guardarClienteSeguro } from "./clientes/guardarClienteSeguro";
import { operarComprasInventario } from "./compras/operarComprasInventario";
import { reconciliarAjustesCostoPedidoSeguro } from "./compras/reconciliarAjustesCostoPedidoSeguro";
import { actualizarEntregadorManifiestoSeguro } from "./entregas/actualizarEntregadorManifiestoSeguro";
import { crearManifiestoSeguro } from "./entregas/crearManifiestoSeguro";
import { editarManifiestoSeguro } from "./entregas/editarManifiestoSeguro";
import { eliminarManifiestoSeguro } from "./entregas/eliminarManifiestoSeguro";
import { finalizarManifiestoSeguro } from "./entregas/finalizarManifiestoSeguro";
import { registrarEntregaSeguro } from "./entregas/registrarEntregaSeguro";
import { funcionesDeFidelizacion } from "./fidelizacion";
import type { NamedFunction } from "./function";
import { cambiarClaveUsuario } from "./identidad/cambiarClaveUsuario";
import { crearUsuario } from "./identidad/crearUsuario";
import { operarInventarioBodegas } from "./inventario/operarInventarioBodegas";
import { actualizarEstadoPedidoSeguro } from "./pedidos/actualizarEstadoPedidoSeguro";
import { consultarComprasCliente } from "./pedidos/consultarComprasCliente";
import { crearPedidoSeguro } from "./pedidos/crearPedidoSeguro";
import { editarPedidoSeguro } from "./pedidos/editarPedidoSeguro";
import { eliminarPedidoSeguro } from "./pedidos/eliminarPedidoSeguro";
import { operarPuntoVenta } from "./punto-venta/operarPuntoVenta";
import { reservedFunctions } from "./reserved";
import { listarDestinosTesoreria } from "./tesoreria/listarDestinosTesoreria";
import { completarVisitaMercaderista } from "./visitas/completarVisitaMercaderista";
import { planearRutaVendedor } from "./visitas/planearRutaVendedor";
import { registrarNoVentaMercaderista } from "./visitas/registrarNoVentaMercaderista";

/** Every function that a device may call: one line each. */
const FUNCTIONS: readonly NamedFunction[] = [
  consultarIdentificacionRues,
  listarDestinosTesoreria,
  consultarComprasCliente,
  crearPedidoSeguro,
  editarPedidoSeguro,
  actualizarEstadoPedidoSeguro,
  eliminarPedidoSeguro,
  crearManifiestoSeguro,
  registrarEntregaSeguro,
  finalizarManifiestoSeguro,
  editarManifiestoSeguro,
  actualizarEntregadorManifiestoSeguro,
  eliminarManifiestoSeguro,
  operarInventarioBodegas,
  operarComprasInventario,
  reconciliarAjustesCostoPedidoSeguro,
  guardarClienteSeguro,
  configurarCreditoCliente,
  completarVisitaMercaderista,
  planearRutaVendedor,
  registrarNoVentaMercaderista,
  crearUsuario,
  cambiarClaveUsuario,
  cargarListaSeguro,
  ...funcionesDeCartera,
  ...funcionesDeFidelizacion,
  operarPuntoVenta,
  ...reservedFunctions,
];

/**
 * The key is the `name` given to `defineFunction`, not the identifier imported here:
 * `crearUsuario` is found because its definition says "crearUsuario". Names have to be unique
 * across the list and its groups. With two alike, a `Map` keeps the later one without any error,
 * so something in `reservedFunctions`, which comes last, would displace a function listed above
 * it.
 */
export const serverFunctions: ReadonlyMap<string, NamedFunction> = new Map(
  FUNCTIONS.map((defined) => [defined.name, defined]),
);
