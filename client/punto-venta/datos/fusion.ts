/*
 * Builds the till's next record out of the stored one and one answer of the server, without
 * writing into the old one. Full readings enter through fusionarEstado, fusionarAccesos and
 * fusionarComercial; a confirmed operation is split by fusionarResultado into its commercial,
 * access and register parts. Age is told by `revision` for registers, sessions, products and
 * offers, and by `updatedAtMs` for access entries and receipts, whose last stamps stay in
 * versionesAccesos and versionesPedidos. Storing the result is left to the callers.
 */
import type { Caja } from "#domain/punto-venta/caja";
import type {
  ComercialPos,
  DirectorioAccesosPos,
  EstadoDeCaja,
  ResultadoMetasPos,
  ResultadoPuntoVenta,
} from "#domain/punto-venta/funciones";
import type { MovimientoCaja, SesionCaja } from "#domain/punto-venta/turno";
import { compararTextos } from "#domain/texto";
import type { ChangeRecord } from "../../data";
import {
  crearFuenteVacia,
  type EstadoLocalCaja,
  type Fuente,
  type FuenteConfirmadaPos,
  type PedidoConId,
} from "./fuente";

/**
 * What each answer of the server changes in the till's record. Answers overtake each other, so nothing older ever
 * takes the place of something newer; the same answer applied twice changes nothing more.
 */

const MOVIMIENTOS_GUARDADOS = 240;
const COMPROBANTES_GUARDADOS = 50;
const METAS_GUARDADAS = 24;

type ConRevision = { revision?: number };

/** What isn't numbered yet is older than everything else. */
const revisionDe = (registro: ConRevision | undefined) => registro?.revision ?? 0;

const SIN_ESTADO: EstadoLocalCaja = { sesion: null, movimientos: [], siguiente: null, ocupada: false };

/**
 * The state of a register. `esContinuacion`: a page of older movements, not the newest. `esVisita`: the register was
 * looked at from the office's side, and the till goes on beginning where it did.
 */
export function fusionarEstado(
  fuente: Fuente,
  respuesta: EstadoDeCaja,
  { esContinuacion = false, esVisita = false }: { esContinuacion?: boolean; esVisita?: boolean } = {},
): FuenteConfirmadaPos {
  const base = fuente ?? crearFuenteVacia();
  const { cajaId, companyId, versionControl, cuentas, cuentasAjuste = [] } = respuesta;
  const guardadas = new Map(base.cajas.map((caja) => [caja.id, caja]));
  const local = base.cajasLocales[cajaId];
  const respondida = respuesta.cajas.find(({ id }) => id === cajaId);
  // The local side wins when either the register or its session is newer here. Both tests are
  // strict: with revision 7 stored and 7 answered for each, the answer wins.
  const mandaLocal =
    revisionDe(guardadas.get(cajaId)) > revisionDe(respondida) ||
    esSesionPosterior(local?.sesion, respuesta.sesion);
  // The answer decides which registers exist: one that it doesn't list drops out, whatever its
  // stored revision.
  const cajas = respuesta.cajas.map((caja) => {
    const guardada = guardadas.get(caja.id);
    // Other registers are judged by their own revision alone. The asked one also stays when only
    // its session is newer, so that it doesn't fall behind the session kept below.
    const sigue = revisionDe(guardada) > revisionDe(caja) || (mandaLocal && caja.id === cajaId);
    return guardada && sigue ? guardada : caja;
  });
  const { sesion, ocupada } = mandaLocal && local ? local : respuesta;
  // A newest page replaces the stored movements. They stay when the page continues them, or when
  // the answer is older and may lack movements added here since.
  const anteriores = esContinuacion || mandaLocal ? (local?.movimientos ?? []) : [];
  const todos = sinRepetir([...anteriores, ...respuesta.movimientos]);
  // The cut falls at the end: 200 stored and a further page of 50 others make 250, and the last 10
  // go. The cursor then stays at the stored `siguiente`, so that page can be fetched again.
  const movimientos = todos.slice(0, MOVIMIENTOS_GUARDADOS);
  // What there is no room for is asked for again.
  const sigueLocal = esContinuacion ? todos.length > movimientos.length : mandaLocal;
  const { siguiente } = local && sigueLocal ? local : respuesta;
  return {
    ...base,
    cajaId: (esVisita && base.cajaId) || cajaId,
    companyId,
    versionControl,
    cajas,
    cuentas,
    cuentasAjuste,
    cajasLocales: { ...base.cajasLocales, [cajaId]: { sesion, siguiente, ocupada, movimientos } },
  };
}

/**
 * With a session missing on either side nothing counts as later, so an answered null clears the
 * stored session unless the register's revision holds it back.
 */
function esSesionPosterior(una: SesionCaja | null | undefined, otra: SesionCaja | null | undefined): boolean {
  if (!una || !otra) return false;
  return una.id === otra.id ? revisionDe(una) > revisionDe(otra) : una.openedAt > otra.openedAt;
}

/** Each keeps the place where it came first, with what came last. */
function sinRepetir<Registro extends { id: string }>(registros: readonly Registro[]): Registro[] {
  return [...new Map(registros.map((registro) => [registro.id, registro])).values()];
}

/** What an operation has changed. */
export function fusionarResultado(fuente: Fuente, resultado: ResultadoPuntoVenta): FuenteConfirmadaPos {
  let cambiada = fuente ?? crearFuenteVacia();
  if (resultado.comercial) cambiada = fusionarGuardadoComercial(cambiada, resultado.comercial);
  const { usuario, perfil, caja, sesion, movimiento } = resultado.cambios ?? {};
  if (usuario || perfil) cambiada = fusionarCambioDeAcceso(cambiada, resultado);
  if (!caja && !sesion && !movimiento) return cambiada;
  // Tests `fuente`, since `cambiada` is set by now in any case. Throwing hands back no record, so
  // a commercial or access part of the same result isn't merged either.
  if (!fuente) {
    throw new Error("Recupera primero la configuración de la caja para aplicar la operación confirmada.");
  }
  return fusionarCambioDeCaja(cambiada, resultado);
}

function fusionarGuardadoComercial(
  fuente: FuenteConfirmadaPos,
  { producto, oferta }: NonNullable<ResultadoPuntoVenta["comercial"]>,
): FuenteConfirmadaPos {
  const comercial = fuente.comercial ?? { productos: [], ofertas: [], updatedAtMs: 0 };
  return {
    ...fuente,
    comercial: {
      ...comercial,
      productos: producto ? conElMasNuevo(comercial.productos, producto) : comercial.productos,
      ofertas: oferta ? conElMasNuevo(comercial.ofertas, oferta) : comercial.ofertas,
    },
  };
}

function conElMasNuevo<Registro extends ConRevision & { id: string }>(
  registros: readonly Registro[],
  confirmado: Registro,
): Registro[] {
  const guardado = registros.find(({ id }) => id === confirmado.id);
  // Stored revision 5 against confirmed 4 leaves the list as it is; 5 against 5 replaces the
  // record, which moves to the end.
  if (revisionDe(guardado) > revisionDe(confirmado)) return [...registros];
  return [...registros.filter(({ id }) => id !== confirmado.id), confirmado];
}

function fusionarCambioDeAcceso(
  fuente: FuenteConfirmadaPos,
  { cambios = {}, updatedAtMs = 0 }: ResultadoPuntoVenta,
): FuenteConfirmadaPos {
  // A copy, because `aplicar` writes the new stamps into it and the old record must stay as it
  // was.
  const versiones = { ...fuente.versionesAccesos };
  const aplicar = <Registro extends { id: string }>(
    clase: ClaseAcceso,
    registros: readonly Registro[],
    confirmado: Registro | undefined,
  ): Registro[] => {
    // With stamp 500 stored, an answer of 400 is passed over and one of 500 is laid in again.
    if (!confirmado || updatedAtMs < versionDeAcceso(fuente, clase, confirmado.id)) return [...registros];
    versiones[`${clase}:${confirmado.id}`] = updatedAtMs;
    return [...registros.filter(({ id }) => id !== confirmado.id), confirmado];
  };
  const accesos = {
    usuarios: aplicar("usuarios", fuente.accesos?.usuarios ?? [], cambios.usuario),
    perfiles: aplicar("roles", fuente.accesos?.perfiles ?? [], cambios.perfil),
    updatedAtMs: fuente.accesos?.updatedAtMs ?? 0,
  };
  return { ...fuente, accesos, versionesAccesos: versiones };
}

type ClaseAcceso = "usuarios" | "roles";

function versionDeAcceso(fuente: Fuente, clase: ClaseAcceso, id: string): number {
  return fuente?.versionesAccesos?.[`${clase}:${id}`] ?? 0;
}

function fusionarCambioDeCaja(
  fuente: FuenteConfirmadaPos,
  { cambios = {}, pedido, updatedAtMs = 0 }: ResultadoPuntoVenta,
): FuenteConfirmadaPos {
  const cajaId = cajaDeResultado({ cambios }) || fuente.cajaId;
  const local = fuente.cajasLocales[cajaId] ?? SIN_ESTADO;
  const seAplica = cambios.sesion !== undefined && sustituye(cambios.sesion, local.sesion);
  const sesion = seAplica && cambios.sesion ? cambios.sesion : local.sesion;
  // A register that comes with a session is taken only if that session is, so a late answer about
  // an earlier session can't bring its register back. A register alone is judged by revision in
  // conCajaConfirmada.
  const conCaja = cambios.caja && (!cambios.sesion || seAplica);
  const cajas = conCaja && cambios.caja ? conCajaConfirmada(fuente.cajas, cambios.caja) : fuente.cajas;
  // The receipt merge returns a whole record, so it is spread first and the register fields after
  // it override the stored ones. The movement goes in even if the session was passed over: it is
  // told apart by id and placed by date.
  return {
    ...(pedido ? fusionarComprobante(fuente, pedido, updatedAtMs) : fuente),
    cajas: sesion ? cajas.map((caja) => (caja.id === cajaId ? conSesion(caja, sesion) : caja)) : cajas,
    cajaId: fuente.cajaId || cajaId,
    cajasLocales: {
      ...fuente.cajasLocales,
      [cajaId]: { ...local, sesion, movimientos: conMovimiento(local.movimientos, cambios.movimiento) },
    },
  };
}

/** The register that an operation has changed; empty for none. */
export function cajaDeResultado({ cambios }: Pick<ResultadoPuntoVenta, "cambios">): string {
  return cambios?.sesion?.cajaId || cambios?.caja?.id || cambios?.movimiento?.cajaId || "";
}

/**
 * For one session an equal revision replaces; of two sessions the later opened one wins, and a tie
 * leaves the stored one.
 */
function sustituye(confirmada: SesionCaja, guardada: SesionCaja | null): boolean {
  if (!guardada) return true;
  if (confirmada.id !== guardada.id) return confirmada.openedAt > guardada.openedAt;
  return revisionDe(confirmada) >= revisionDe(guardada);
}

/** What the server has emptied arrives as null: the confirmed fields are laid over the stored ones. */
function conCajaConfirmada(cajas: readonly Caja[], confirmada: Caja): Caja[] {
  const guardada = cajas.find(({ id }) => id === confirmada.id);
  if (revisionDe(guardada) > revisionDe(confirmada)) return [...cajas];
  const otras = cajas.filter(({ id }) => id !== confirmada.id);
  return [...otras, { ...guardada, ...confirmada }].sort((a, b) => compararTextos(a.nombre, b.nombre));
}

/**
 * Derives sesionActual from the session that was kept, so the two agree even when the confirmed
 * register was passed over.
 */
function conSesion(caja: Caja, sesion: SesionCaja): Caja {
  return { ...caja, sesionActual: sesion.estado === "CERRADA" ? null : sesion.id };
}

function conMovimiento(
  movimientos: readonly MovimientoCaja[],
  nuevo: MovimientoCaja | undefined,
): readonly MovimientoCaja[] {
  if (!nuevo || movimientos.some(({ id }) => id === nuevo.id)) return movimientos;
  // Newest first. The new one stands in front before a stable sort, so at equal `fecha` it stays
  // ahead. In a full list, a movement older than the rest is cut off at once.
  return [nuevo, ...movimientos]
    .sort((a, b) => (a.fecha === b.fecha ? 0 : a.fecha < b.fecha ? 1 : -1))
    .slice(0, MOVIMIENTOS_GUARDADOS);
}

function fusionarComprobante(
  fuente: FuenteConfirmadaPos,
  pedido: PedidoConId,
  updatedAtMs: number,
): FuenteConfirmadaPos {
  // Stamps are kept per order, 0 for one not seen yet; an older answer leaves both receipt and
  // stamp untouched.
  if (updatedAtMs < (fuente.versionesPedidos?.[pedido.id] ?? 0)) return fuente;
  return {
    ...conComprobante(fuente, pedido),
    versionesPedidos: { ...fuente.versionesPedidos, [pedido.id]: updatedAtMs },
  };
}

export function conComprobante(fuente: FuenteConfirmadaPos, pedido: PedidoConId): FuenteConfirmadaPos {
  const comprobantes = { ...fuente.comprobantes, [pedido.id]: pedido };
  return { ...fuente, comprobantes: ultimos(comprobantes, COMPROBANTES_GUARDADOS) };
}

function ultimos<Valor>(
  porId: Readonly<Record<string, Valor>>,
  cuantos: number,
): Readonly<Record<string, Valor>> {
  // Entries come in the order their keys were added, so the cut keeps the latest: of 51 receipts
  // the first goes. Keys that look like integers would instead come first, in numeric order.
  const entradas = Object.entries(porId);
  return entradas.length > cuantos ? Object.fromEntries(entradas.slice(-cuantos)) : porId;
}

/** The directory of cashiers. What was changed here since the server put it together stays. */
export function fusionarAccesos(fuente: Fuente, respuesta: DirectorioAccesosPos): FuenteConfirmadaPos {
  const { updatedAtMs = 0 } = respuesta;
  const unir = <Registro extends { id: string }>(
    clase: ClaseAcceso,
    respondidos: readonly Registro[],
    guardados: readonly Registro[] = [],
  ) => {
    const esPosterior = ({ id }: Registro) => versionDeAcceso(fuente, clase, id) > updatedAtMs;
    // One strict test serves both filters, so an id comes from one side only: a change stamped 500
    // outlives a directory of 400 but not one of 500. A stored entry without a later change goes
    // if the answer lacks it.
    return [
      ...respondidos.filter((registro) => !esPosterior(registro)),
      ...guardados.filter((registro) => esPosterior(registro)),
    ];
  };
  const accesos = {
    ...respuesta,
    usuarios: unir("usuarios", respuesta.usuarios, fuente?.accesos?.usuarios),
    perfiles: unir("roles", respuesta.perfiles, fuente?.accesos?.perfiles),
  };
  return { ...(fuente ?? crearFuenteVacia()), accesos };
}

/** The counter's products and offers. */
export function fusionarComercial(fuente: Fuente, respuesta: ComercialPos): FuenteConfirmadaPos {
  const guardado = fuente?.comercial;
  const comercial = {
    ...respuesta,
    productos: unirPorRevision(respuesta.productos, guardado?.productos),
    ofertas: unirPorRevision(respuesta.ofertas, guardado?.ofertas),
  };
  return { ...(fuente ?? crearFuenteVacia()), comercial };
}

function unirPorRevision<Registro extends ConRevision & { id: string }>(
  respondidos: readonly Registro[],
  guardados: readonly Registro[] = [],
): Registro[] {
  // Unlike in the access directory, a stored record that the answer lacks stays;
  // fusionarCambiosComerciales is what takes records out.
  const porId = new Map(respondidos.map((registro) => [registro.id, registro]));
  for (const guardado of guardados) {
    const respondido = porId.get(guardado.id);
    if (!respondido || revisionDe(guardado) > revisionDe(respondido)) porId.set(guardado.id, guardado);
  }
  return [...porId.values()];
}

/** Changes of counter products or offers, as their feed tells them. A removal has no revision and always counts. */
export function fusionarCambiosComerciales(
  comercial: ComercialPos,
  lista: "productos" | "ofertas",
  cambios: readonly ChangeRecord[],
): ComercialPos {
  const porId = new Map<string, ConRevision & { id: string }>(
    comercial[lista].map((registro) => [registro.id, registro]),
  );
  for (const { id, data, type } of cambios) {
    const { revision } = data;
    // With revision 7 stored, a change of 6 is skipped and one of 7 is set again. After a removal
    // the id counts as 0, so a record added anew gets in.
    if (typeof revision === "number" && revision < revisionDe(porId.get(id))) continue;
    if (type === "removed") porId.delete(id);
    else porId.set(id, { ...data, id });
  }
  return { ...comercial, [lista]: [...porId.values()] };
}

/** The goals of a register and a client, as the newest of those that are kept. */
export function conMetas(fuente: Fuente, clave: string, metas: ResultadoMetasPos): FuenteConfirmadaPos {
  const base = fuente ?? crearFuenteVacia();
  // Taking the key out first puts the refreshed goals at the end. Set in place, they would keep
  // their old position and could be cut while still in use.
  const { [clave]: _anterior, ...otras } = base.metas ?? {};
  return { ...base, metas: ultimos({ ...otras, [clave]: metas }, METAS_GUARDADAS) };
}
