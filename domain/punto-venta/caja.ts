import { CLIENTE_DE_MOSTRADOR, type Cliente } from "../clientes/cliente";
import type { ListaPrecios } from "../configuracion/maestros";
import { BODEGA_PRINCIPAL } from "../inventario/registros";
import { esRegistro } from "../registro";
import { MEDIOS_DE_PAGO, type MedioDePago, type MedioPagoPos, porMedio } from "./medios";
import { META_INACTIVA, type MetasCaja, type PeriodoMeta } from "./metas";
import type { RegistroCierre } from "./turno";

/** How sales, payments, counts and receipts work at one register. Every reader goes through `normalizarConfiguracionCaja`. */
export type ConfiguracionCaja = {
  version: 1;
  facturacion: {
    /** Numbering of the register's invoices; empty for the one that orders take. */
    numeracionId: string;
  };
  metas: MetasCaja;
  ventas: {
    /** Proposed for counter sales; empty lets the cashier choose. */
    listaPrecioId: string;
    /** Id or code of the client that sales without a client are billed to. */
    clientePredeterminadoId: string;
    /** Empty sells every category. */
    categoriasPermitidas: string[];
    descuentosHabilitados: boolean;
    /** Percent. The cashier's profile has a limit of its own; the lower one holds. */
    descuentoMaximo: number;
    mostrarStock: boolean;
    mostrarImagenes: boolean;
  };
  /** `mixto`: one sale may be paid by several. */
  pagos: Record<MedioPagoPos | "mixto", boolean>;
  controlCaja: ControlCaja;
  impresion: { automatica: boolean; copias: number };
};

/** The rules of a shift. A shift keeps the ones it was opened with. In the three limits null is no limit, 0 is zero. */
export type ControlCaja = {
  baseSugerida: number;
  /** Of one withdrawal. */
  limiteRetiro: number | null;
  /** Tolerated at the close, for each means of payment that is verified. */
  diferenciaMaxima: number | null;
  conteoApertura: boolean;
  conteoCierre: boolean;
  /** The cashier counts without seeing what should be there. */
  arqueoCiego: boolean;
  /** A difference above the limit waits for a supervisor; otherwise only a supervisor closes with one. */
  aprobarDiferencias: boolean;
  /** Cash above which the till warns. */
  topeEfectivo: number | null;
  denominaciones: number[];
  /** The close verifies transfers and cards, too. */
  cuadreMedios: boolean;
  relevo: boolean;
  entregaCierre: boolean;
  baseConservar: number;
  cuentaEntrega: string;
  contabilizarDiferencias: boolean;
  cuentaFaltante: string;
  cuentaSobrante: string;
  imprimirCierre: boolean;
};

/** A shift that was handed over and that nobody has received yet. */
type RelevoPendiente = { sesionId: string; entregadoPorId: string; entregadoPorNombre: string };

/** The accounts that receive a register's money, by means; empty where it doesn't take them. */
export type CuentasDeCaja = Record<MedioDePago["cuenta"], string>;

/** What the office decides of a register. */
export type DatosCaja = CuentasDeCaja & {
  nombre: string;
  sede: string;
  /** The warehouse that its sales and returns move. */
  bodegaId: string;
  activa: boolean;
  configuracion: ConfiguracionCaja;
};

/** A cash register. Collection `pos_cajas`; pages read and change it through `operarPuntoVenta` only. */
export type Caja = DatosCaja & {
  id: string;
  revision?: number;
  /** The shift that is open or waits for review. */
  sesionActual?: string | null;
  cierrePendiente?: { solicitudId: string } | null;
  relevoPendiente?: RelevoPendiente | null;
  /** Cash that the last close left in the drawer. */
  basePendiente?: number | null;
  ultimoCierre?: RegistroCierre | null;
};

/** A register as it is stored. */
export type CajaGuardada = Caja & {
  revision: number;
  /** Grows when a goal is switched on or changed: it counts from there on. */
  versionesMetas?: { [Periodo in PeriodoMeta]?: number };
};

/** An account as the registers' directory lists it. */
export type CuentaPos = { codigo: string; nombre: string; tipo: string };

const CONTROL_PREDETERMINADO: ControlCaja = {
  baseSugerida: 0,
  limiteRetiro: null,
  diferenciaMaxima: null,
  conteoApertura: false,
  conteoCierre: false,
  arqueoCiego: false,
  aprobarDiferencias: false,
  topeEfectivo: null,
  denominaciones: [50, 100, 200, 500, 1000, 2000, 5000, 10000, 20000, 50000, 100000],
  cuadreMedios: false,
  relevo: false,
  entregaCierre: false,
  baseConservar: 0,
  cuentaEntrega: "",
  contabilizarDiferencias: false,
  cuentaFaltante: "",
  cuentaSobrante: "",
  imprimirCierre: false,
};

/** A register's configuration with every option: what was stored before an option existed has its default. */
export function normalizarConfiguracionCaja(
  caja?: (Partial<CuentasDeCaja> & { configuracion?: unknown }) | null,
): ConfiguracionCaja {
  const guardada = esRegistro(caja?.configuracion) ? caja.configuracion : {};
  return {
    version: 1,
    facturacion: completar({ numeracionId: "" }, guardada.facturacion),
    metas: completar(
      { DIARIO: { ...META_INACTIVA }, SEMANAL: { ...META_INACTIVA }, MENSUAL: { ...META_INACTIVA } },
      guardada.metas,
    ),
    ventas: completar(
      {
        listaPrecioId: "",
        clientePredeterminadoId: "",
        categoriasPermitidas: [],
        descuentosHabilitados: true,
        descuentoMaximo: 100,
        mostrarStock: true,
        mostrarImagenes: true,
      },
      guardada.ventas,
    ),
    pagos: completar(
      {
        ...porMedio(
          MEDIOS_DE_PAGO,
          "medio",
          ({ medio, cuenta }) => medio === "efectivo" || Boolean(caja?.[cuenta]),
        ),
        mixto: true,
      },
      guardada.pagos,
    ),
    controlCaja: completar(
      { ...CONTROL_PREDETERMINADO, denominaciones: [...CONTROL_PREDETERMINADO.denominaciones] },
      guardada.controlCaja,
    ),
    impresion: completar({ automatica: false, copias: 1 }, guardada.impresion),
  };
}

/** Sections are checked when a register is saved: what stands in one already is taken as it is. */
function completar<Seccion extends object>(predeterminada: Seccion, guardada: unknown): Seccion {
  return esRegistro(guardada) ? { ...predeterminada, ...guardada } : predeterminada;
}

/** A register of which nothing is decided. */
export const cajaVacia: DatosCaja = {
  nombre: "",
  sede: "",
  bodegaId: BODEGA_PRINCIPAL,
  ...porMedio(MEDIOS_DE_PAGO, "cuenta", () => ""),
  activa: true,
  configuracion: normalizarConfiguracionCaja(),
};

/**
 * A new register that can sell as soon as it is saved: it bills to the company's counter client, at the first price list
 * that is in force.
 */
export function cajaNueva(
  clientes: readonly (Cliente & { id: string })[],
  listas: readonly ListaPrecios[],
): DatosCaja {
  const cliente = clientes.find(({ id, activo }) => id === CLIENTE_DE_MOSTRADOR && activo !== false);
  const lista = listas.find(({ activa }) => activa !== false);
  const { configuracion } = cajaVacia;
  const ventas = {
    ...configuracion.ventas,
    clientePredeterminadoId: cliente?.id ?? "",
    listaPrecioId: lista?.id ?? "",
  };
  return { ...cajaVacia, configuracion: { ...configuracion, ventas } };
}

/** The warehouse of a register; older ones name none. */
export function bodegaDeCaja(caja: { bodegaId?: string }): string {
  return caja.bodegaId || BODEGA_PRINCIPAL;
}

/** Whether a list of notes and coins can be counted with. */
export function sonDenominacionesValidas(denominaciones: readonly number[]): boolean {
  if (denominaciones.length === 0 || new Set(denominaciones).size !== denominaciones.length) return false;
  return denominaciones.every((valor) => {
    const centavos = valor * 100;
    return valor > 0 && valor <= 1_000_000 && Math.abs(centavos - Math.round(centavos)) <= 1e-5;
  });
}

/** Copies of one receipt: a register whose number makes no sense prints one. */
export function copiasDeRecibo(copias: unknown): number {
  return typeof copias === "number" && Number.isInteger(copias) ? Math.min(10, Math.max(1, copias)) : 1;
}

export type EstadoCajaTexto = "Cierre por revisar" | "Turno abierto" | "Disponible" | "Inactiva";

/** A register's state in one word for the office. */
export function estadoDeCaja(
  caja: Pick<Caja, "activa" | "sesionActual" | "cierrePendiente">,
): EstadoCajaTexto {
  if (caja.cierrePendiente) return "Cierre por revisar";
  if (caja.sesionActual) return "Turno abierto";
  return caja.activa ? "Disponible" : "Inactiva";
}
