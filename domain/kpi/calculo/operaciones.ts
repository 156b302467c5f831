import { aNumero } from "../../numero";
import {
  isAdminRoleName,
  isDeliveryRoleName,
  isMerchandiserRoleName,
  isSellerRoleName,
} from "../../permisos/categoriaRol";
import { esRegistro } from "../../registro";
import { aTexto, plegarCodigo, primerPresente, primerTexto } from "../../texto";
import { diasEntre } from "../../tiempo";
import { buildClientAliasMap, type ClienteKpi } from "../clientes";
import { type TextoConDetalle, ultimaInteraccion, ultimoComentario } from "../contactoConCliente";
import {
  clientKeyOf,
  type Directorio,
  saleTouchKey,
  userAliasMap,
  visitDateKey,
  visitTouchKey,
} from "../contactos";
import type { KpiMetricContext, PedidoKpi, ProductoKpi, VisitaKpi } from "../contexto";
import type { UsuarioKpi } from "../cuotas";
import { businessDaysLeft, countBusinessDays } from "../diasHabiles";
import { ESTADOS_ENTREGADOS, isDispatchedOrder } from "../entregas";
import { estadoEnCodigo, isSaleContactStatus } from "../estados";
import { productosPorSku } from "../lineas";
import { recordarPorLista, recordarPorListas } from "../memoria";
import { formatDecimalEsCo } from "../numeros";
import { abreviaturaDeMes, GLOBAL_START, isDateInPeriod, lunesDe, toDateKey } from "../periodos";
import { nombresDeUsuario } from "../personas";
import { grupoMayor, sumarPor } from "../sumas";
import { textoConSecundario, textoDePunto, unirLineas } from "../textoDeResultado";
import { isNoSaleVisit, recordCommentText } from "../textosDeRegistro";
import { escribirFecha, escribirFechaYHora, recordTimeMillis } from "../tiempoDeRegistro";
import { costoDeProducto } from "./cliente";
import { sumarCajas } from "./entregas";
import type { LoteOperaciones } from "./lote";
import { NADIE, type Reglas } from "./tipos";

/** Visits and what came of them, clients, stock, the warehouse and the merchandisers. */
export const reglasOperaciones: Reglas<LoteOperaciones> = {
  sys_ciclo_comercial: ({ contexto, start, end }) =>
    businessDaysLeft(start === GLOBAL_START ? contexto.hoy : start, end, contexto.hoy, contexto),

  op_pedidos_total: ({ pedidos }) => pedidos.length,
  *op_visitas_total(lote) {
    const { todos } = yield* contactosDe(lote);
    return todos;
  },
  *op_tasa_efectividad(lote) {
    const { ventas, todos } = yield* contactosDe(lote);
    return todos === 0 ? 0 : (ventas / todos) * 100;
  },
  op_visita_mercaderista: (lote) => deMercaderista(lote).length,
  op_ciclo_visita: (lote) => averageDaysBetweenPurchases(visitasDe(lote)),
  op_pedidos_proyectados: pedidosProyectados,
  ven_conteo_no_ventas: (lote) => visitasDe(lote).filter(isNoSaleVisit).length,
  ven_no_ventas: (lote) => visitasDe(lote).filter(isNoSaleVisit).length,
  op_historico_visitas: (lote) => countSeriesByWeekOrMonth(lote, visitasDe(lote)),
  cli_historico_activos: (lote) => countSeriesByWeekOrMonth(lote, pedidosActivos(lote), "clienteId"),
  des_historico_entregas: (lote) =>
    countSeriesByWeekOrMonth(
      lote,
      lote.pedidos.filter(({ estado }) => ESTADOS_ENTREGADOS.has(estadoEnCodigo(estado))),
    ),

  cli_segmento: segmentoMayor,
  cli_total_facturas: ({ pedidos }) =>
    pedidos.filter(({ estado }) => estado === "ENTREGADO" || estado === "FACTURADO").length,
  cli_ultimo_estado_pedido: ultimoEstado,
  cli_ultima_interaccion: interaccionDeCliente,
  cli_ultimo_comentario: comentarioDeCliente,
  ven_ultimo_feedback: ultimoFeedback,

  inv_valor_total: ({ contexto }) =>
    (contexto.catalogo ?? NADIE).reduce(
      (suma, producto) => suma + Math.max(0, existencias(producto)) * precioMedio(producto),
      0,
    ),
  inv_low_stock: ({ contexto }) =>
    (contexto.catalogo ?? NADIE).filter((producto) => existencias(producto) < (minimo(producto) || 5)).length,
  inv_stock_critico: ({ contexto }) =>
    activos(contexto).filter((producto) => existencias(producto) <= (minimo(producto) || 5)).length,
  inv_salud_inventario: ({ contexto }) => {
    const productos = activos(contexto);
    const sanos = productos.filter((producto) => existencias(producto) >= (minimo(producto) || 1));
    return productos.length === 0 ? 0 : (sanos.length / productos.length) * 100;
  },
  wh_rotacion_inv: diasDeInventario,
  log_dias_inventario: diasDeInventario,
  log_pedidos_preparados: ({ pedidos }) => pedidos.filter(isDispatchedOrder).length,
  log_total_bultos: ({ pedidos, contexto }) => sumarCajas(pedidos, contexto.catalogo ?? NADIE),
  log_productividad_hora: ({ pedidos, contexto }) =>
    sumarCajas(pedidos, contexto.catalogo ?? NADIE) / ((contexto.workingDays || 24) * HORAS_POR_DIA),

  mer_total_visitas: (lote) => deMercaderista(lote).length,
  mer_efectividad_visita: visitasConVenta,
  mer_tienda_perfecta: puntajeMedio,
  mer_disponibilidad_anaquel: puntajeMedio,
  mer_fotos_tomadas: (lote) =>
    deMercaderista(lote).filter(({ imageUrl }) => aTexto(imageUrl).trim() !== "").length,
  mer_cumplimiento_ruta: clientesVisitados,
};

const HORAS_POR_DIA = 8;
const ANULADOS = new Set(["ANULADO", "CANCELADO", "CANCELADA", "ANULACION", "ANULADO_TOTAL"]);

/** Orders that neither failed nor came back. */
function pedidosActivos({ pedidos }: LoteOperaciones): PedidoKpi[] {
  return pedidos.filter(
    ({ estado }) => estado !== "ANULADO" && estado !== "RECHAZADO" && estado !== "DEVOLUCION",
  );
}

function visitasDe({ contexto, start, end }: LoteOperaciones): VisitaKpi[] {
  return (contexto.visits ?? NADIE).filter((visita) => isDateInPeriod(visitDateKey(visita), start, end));
}

function deMercaderista(lote: LoteOperaciones): VisitaKpi[] {
  return visitasDe(lote).filter(({ tipo }) => tipo === "Mercaderista");
}

/** The contacts that orders show, kept with their window: two cards of every seller ask for them. */
const contactosDeVenta = recordarPorListas(
  (pedidos: readonly PedidoKpi[], directorio: Directorio): ReadonlySet<string> => {
    const contactos = new Set<string>();
    pedidos.forEach((pedido, posicion) => {
      if (isSaleContactStatus(pedido.estado)) contactos.add(saleTouchKey(pedido, directorio, posicion));
    });
    contactos.delete("");
    return contactos;
  },
);

const directorioDe = recordarPorListas(
  (usuarios: Parameters<typeof userAliasMap>[0], clientes: readonly ClienteKpi[]): Directorio => ({
    personas: userAliasMap(usuarios),
    clientes: buildClientAliasMap(clientes),
  }),
);

function* contactosDe(lote: LoteOperaciones): Generator<void, { ventas: number; todos: number }> {
  const directorio = directorioDe(lote.contexto.adminUsers ?? NADIE, lote.contexto.clientes ?? NADIE);
  yield;
  const ventas = contactosDeVenta(lote.pedidos, directorio);
  yield;
  const sinVenta = new Set(
    visitasDe(lote)
      .filter(isNoSaleVisit)
      .map((visita, posicion) => visitTouchKey(visita, directorio, posicion))
      .filter((contacto) => !ventas.has(contacto)),
  );
  return { ventas: ventas.size, todos: ventas.size + sinVenta.size };
}

/** Mean days from one record to the next. */
export function averageDaysBetweenPurchases(
  registros: readonly { fecha?: unknown; createdAt?: unknown }[],
): number {
  if (registros.length < 2) return 0;
  const dias = registros.map(({ fecha, createdAt }) => toDateKey(fecha || createdAt)).sort();
  return diasEntre(dias.at(0) ?? "", dias.at(-1) ?? "") / (dias.length - 1);
}

function pedidosProyectados({ contexto, pedidos, start, end }: LoteOperaciones): number {
  const { hoy, workingDays = 0 } = contexto;
  const cuenta = pedidos.filter(({ estado }) => !ANULADOS.has(estadoEnCodigo(estado))).length;
  if (start === GLOBAL_START || hoy >= end) return cuenta;
  if (hoy < start) return 0;
  const dias = workingDays > 0 ? workingDays : countBusinessDays(start, end, contexto);
  const transcurridos = countBusinessDays(start, hoy, contexto);
  if (dias === 0) return cuenta;
  return transcurridos === 0 ? 0 : (cuenta / transcurridos) * dias;
}

const DIAS_POR_SEMANAS = 60;

/** Records by week, or by month where the window is too long for weeks; of a field its distinct values. */
function countSeriesByWeekOrMonth(
  { start, end }: LoteOperaciones,
  registros: readonly { fecha?: unknown; createdAt?: unknown }[],
  distintos?: string,
): string {
  const porSemana = start !== GLOBAL_START && diasEntre(start, end) <= DIAS_POR_SEMANAS;
  const grupos = new Map<string, Set<unknown>>();
  for (const registro of registros) {
    const dia = toDateKey(registro.fecha) || toDateKey(registro.createdAt);
    if (dia === "") continue;
    const clave = porSemana ? lunesDe(dia) : dia.slice(0, 7);
    const grupo = grupos.get(clave) ?? new Set();
    grupo.add(distintos ? primerPresente(registro, [distintos]) : registro);
    grupos.set(clave, grupo);
  }
  const lineas = [...grupos]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([clave, grupo]) => {
      const mes = abreviaturaDeMes(clave);
      const nombre = porSemana ? `Semana ${clave.slice(8)} ${mes}` : `${mes} ${clave.slice(0, 4)}`;
      return textoDePunto(nombre, formatDecimalEsCo(grupo.size));
    });
  return unirLineas(lineas, "Sin datos en el periodo");
}

/** Of two clients under one id or code the first counts. */
export const clientesPorIdOCodigo = recordarPorLista((clientes: readonly ClienteKpi[]) => {
  const porClave = new Map<string, ClienteKpi>();
  for (const cliente of clientes) {
    for (const clave of [aTexto(cliente.id), aTexto(cliente.codigo)]) {
      if (clave !== "" && !porClave.has(clave)) porClave.set(clave, cliente);
    }
  }
  return porClave;
});

const segmentos = recordarPorLista((cliente: ClienteKpi) => primerTexto(cliente, ["segmento", "segment"]));

export function segmentoDe(cliente: ClienteKpi | undefined): string {
  return (cliente && segmentos(cliente)) || "Sin Segmento";
}

function segmentoMayor(lote: LoteOperaciones): string {
  const clientes = clientesPorIdOCodigo(lote.contexto.clientes ?? NADIE);
  const ventas = sumarPor(
    pedidosActivos(lote),
    ({ clienteId }) => segmentoDe(clientes.get(aTexto(clienteId))),
    ({ total }) => aNumero(total),
  );
  return grupoMayor(ventas) ?? "Sin Segmento";
}

/** The client whom a client's dashboard is about. */
function clienteDelContexto({ contexto, pedidos }: LoteOperaciones): string {
  const { forcedContextId, peds } = contexto;
  return aTexto(forcedContextId || pedidos[0]?.clienteId || peds?.[0]?.clienteId).trim();
}

const CAMPOS_CLIENTE_PEDIDO = ["clienteId", "clienteCodigo"];
const CAMPOS_CLIENTE_VISITA = ["clienteCodigo", "clienteId", "codigo_cliente"];

/** A record may know its client under two codes. */
function delCliente<Registro extends object>(
  registros: readonly Registro[],
  campos: readonly string[],
  cliente: string,
): Registro[] {
  return registros.filter((registro) =>
    campos.some((campo) => aTexto(primerPresente(registro, [campo])).trim() === cliente),
  );
}

function ultimoEstado({ pedidos }: LoteOperaciones): string {
  const ultimo = masReciente(pedidos);
  if (!ultimo) return "Sin Pedidos en el periodo";
  const instante = recordTimeMillis(ultimo);
  return textoConSecundario(ultimo.estado || "Desconocido", instante > 0 ? escribirFecha(instante) : "");
}

/** Of records of one moment the first counts. */
function masReciente<Registro extends object>(registros: readonly Registro[]): Registro | undefined {
  let ultimo: Registro | undefined;
  let instante = Number.NEGATIVE_INFINITY;
  for (const registro of registros) {
    const suyo = recordTimeMillis(registro);
    if (suyo <= instante) continue;
    ultimo = registro;
    instante = suyo;
  }
  return ultimo;
}

function enUnTexto({ value, hint }: TextoConDetalle): string {
  return textoConSecundario(value, hint);
}

/** Of all time, not only of the window. */
function interaccionDeCliente(lote: LoteOperaciones): string {
  const { peds = NADIE, visits = NADIE } = lote.contexto;
  const cliente = clienteDelContexto(lote);
  if (cliente === "") return "Sin interacciones registradas";
  return enUnTexto(
    ultimaInteraccion(
      delCliente(peds, CAMPOS_CLIENTE_PEDIDO, cliente),
      delCliente(visits, CAMPOS_CLIENTE_VISITA, cliente),
    ),
  );
}

function comentariosDe({ contexto, start, end }: LoteOperaciones) {
  return (contexto.allComentarios ?? NADIE).filter((comentario) =>
    isDateInPeriod(visitDateKey(comentario), start, end),
  );
}

function comentarioDeCliente(lote: LoteOperaciones): string {
  const cliente = clienteDelContexto(lote);
  if (cliente === "") return "Sin cliente identificado";
  const suyos = delCliente(comentariosDe(lote), CAMPOS_CLIENTE_PEDIDO, cliente);
  return enUnTexto(ultimoComentario(suyos, lote.contexto.adminUsers ?? NADIE));
}

interface Opinion {
  registro: object;
  etiqueta: string;
  texto: string;
}

/** The last thing that anybody wrote about a client, or about all of them. */
function ultimoFeedback(lote: LoteOperaciones): string {
  const cliente = clienteDelContexto(lote);
  const suyos = <Registro extends object>(registros: readonly Registro[], campos: readonly string[]) =>
    cliente === "" ? registros : delCliente(registros, campos, cliente);
  const roles = rolesPorNombre(lote.contexto.adminUsers ?? NADIE);
  const opiniones: Opinion[] = [
    ...suyos(lote.pedidos, ["clienteId"]).map(opinionDePedido),
    ...suyos(visitasDe(lote), CAMPOS_CLIENTE_VISITA).map(opinionDeVisita),
    ...suyos(comentariosDe(lote), CAMPOS_CLIENTE_PEDIDO)
      .filter(({ origen }) => origen !== "VISITA_PROGRAMADA")
      .map((comentario) => ({
        registro: comentario,
        etiqueta: etiquetaDeAutor(
          roles.get(primerTexto(comentario, ["usuario", "user"]).toLowerCase()) ?? "",
        ),
        texto: recordCommentText(comentario),
      })),
  ].filter(({ texto }) => texto !== "");
  const ultimo = masReciente(opiniones.map(({ registro }) => registro));
  const opinion = opiniones.find(({ registro }) => registro === ultimo);
  if (!opinion) return "Sin feedback reciente en el periodo";
  const instante = recordTimeMillis(opinion.registro);
  return textoConSecundario(
    `${opinion.etiqueta}: ${opinion.texto}`,
    instante > 0 ? escribirFechaYHora(instante) : "",
  );
}

/** Those who wrote a comment are known by whatever name they had then. */
const rolesPorNombre = recordarPorLista((usuarios: readonly UsuarioKpi[]) => {
  const roles = new Map<string, string>();
  for (const usuario of usuarios) {
    for (const nombre of nombresDeUsuario(usuario)) roles.set(nombre, aTexto(usuario.roleId).toLowerCase());
  }
  return roles;
});

function etiquetaDeAutor(rol: string): string {
  if (isDeliveryRoleName(rol)) return "ENTREGADOR";
  if (isMerchandiserRoleName(rol)) return "Visita Mercadeo";
  if (isSellerRoleName(rol)) return "VENDEDOR";
  return rol !== "" && isAdminRoleName(rol) ? "ADMIN" : "COMENTARIO";
}

function opinionDePedido(pedido: PedidoKpi): Opinion {
  const comentario = recordCommentText(pedido);
  const { estado, motivoRechazo, entregaInfo } = pedido;
  if (estado === "DEVOLUCION" || estado === "RECHAZADO") {
    const texto = [motivoRechazo, comentario].filter(Boolean).join(" - ");
    return { registro: pedido, etiqueta: "DEVOLUCIÓN", texto };
  }
  const enPuerta = estado === "ENTREGADO" ? aTexto(entregaInfo?.comentario).trim() : "";
  return enPuerta !== ""
    ? { registro: pedido, etiqueta: "ENTREGA", texto: enPuerta }
    : { registro: pedido, etiqueta: "PEDIDO", texto: comentario };
}

function opinionDeVisita(visita: VisitaKpi): Opinion {
  const texto = recordCommentText(visita);
  if (visita.tipo === "Mercaderista") return { registro: visita, etiqueta: "Visita Mercadeo", texto };
  return { registro: visita, etiqueta: isNoSaleVisit(visita) ? "NO VENTA" : "VISITA", texto };
}

function existencias({ stock_disponible: stock }: ProductoKpi): number {
  return aNumero(stock);
}

function minimo({ min_pedido: minimoPedido }: ProductoKpi): number {
  return aNumero(minimoPedido);
}

function activos({ catalogo = NADIE }: KpiMetricContext): ProductoKpi[] {
  return catalogo.filter(({ activo }) => activo);
}

function precioMedio({ precios }: ProductoKpi): number {
  const positivos = Object.values(precios ?? {})
    .map((precio) => aNumero(esRegistro(precio) ? primerPresente(precio, ["precio_base", "precio"]) : precio))
    .filter((precio) => precio > 0);
  return positivos.length === 0 ? 0 : positivos.reduce((suma, precio) => suma + precio, 0) / positivos.length;
}

/** Where nobody has entered what goods cost, they cost this part of their price. */
const COSTO_POR_PRECIO = 0.7;

/** For how many working days the stock lasts if the company goes on selling as in the window. */
function diasDeInventario(lote: LoteOperaciones): number {
  const { contexto, start, end } = lote;
  const catalogo = contexto.catalogo ?? NADIE;
  const porSku = productosPorSku(catalogo);
  const valor = catalogo.reduce((suma, producto) => {
    const lista = producto.precios?.lista1;
    const precio = aNumero(esRegistro(lista) ? lista.precio_base : lista);
    return suma + (costoDeProducto(producto) || COSTO_POR_PRECIO * precio) * existencias(producto);
  }, 0);
  let vendido = 0;
  for (const linea of pedidosActivos(lote).flatMap(({ items }): object[] => items ?? [])) {
    const unidades = aNumero(primerPresente(linea, ["qty"])) || aNumero(primerPresente(linea, ["unidades"]));
    const costo = costoDeProducto(porSku.get(primerTexto(linea, ["sku"])));
    vendido += (costo || COSTO_POR_PRECIO * aNumero(primerPresente(linea, ["precio"]))) * unidades;
  }
  const habiles = start === GLOBAL_START ? 0 : countBusinessDays(start, end, contexto);
  const porDia = vendido / (habiles || contexto.workingDays || 30);
  return porDia > 0 ? valor / porDia : 0;
}

/** How many visits of merchandisers fell on a day on which the client bought. */
function visitasConVenta(lote: LoteOperaciones): number {
  const clientes = buildClientAliasMap(lote.contexto.clientes ?? NADIE);
  const compras = new Set(
    lote.pedidos
      .filter(({ estado }) => isSaleContactStatus(estado))
      .map((pedido) => `${clientKeyOf(pedido, clientes)}|${toDateKey(pedido.fecha || pedido.createdAt)}`),
  );
  return deMercaderista(lote).filter((visita) =>
    compras.has(`${clientKeyOf(visita, clientes)}|${visitDateKey(visita)}`),
  ).length;
}

/** The mean score of the last audits of the clients that merchandisers called on. */
function puntajeMedio(lote: LoteOperaciones): number {
  const visitados = new Set(deMercaderista(lote).map(({ clienteCodigo }) => aTexto(clienteCodigo)));
  const puntajes = (lote.contexto.clientes ?? NADIE)
    .filter(({ codigo, last_audit_score: puntaje }) => visitados.has(aTexto(codigo)) && puntaje != null)
    .map(({ last_audit_score: puntaje }) => aNumero(puntaje));
  return puntajes.length === 0 ? 0 : puntajes.reduce((suma, puntaje) => suma + puntaje, 0) / puntajes.length;
}

/** Percent of a person's clients who were called on; the office has all clients. */
function clientesVisitados(lote: LoteOperaciones): number {
  const { clientes = NADIE, userContext } = lote.contexto;
  const persona = userContext && !isAdminRoleName(userContext.roleId) ? userContext : null;
  const suyos = persona
    ? clientes.filter(
        ({ vendedor, ruta }) =>
          (vendedor && (vendedor === persona.id || vendedor === persona.username)) ||
          (ruta && ruta === persona.id),
      )
    : clientes;
  const visitados = new Set(visitasDe(lote).map(({ clienteCodigo }) => plegarCodigo(clienteCodigo)));
  const atendidos = suyos.filter(({ codigo }) => visitados.has(plegarCodigo(codigo)));
  return suyos.length === 0 ? 0 : (atendidos.length / suyos.length) * 100;
}
