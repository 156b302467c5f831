import { type Dia, type Hora, sumarDias } from "#domain/tiempo";
import type { Azar } from "./azar";
import type { FilaCliente } from "./datos/clientes";
import type { DatosEmpresa } from "./datos/datos";

/** An order that will be made: by whom and how many days before today. */
interface Cita {
  hace: number;
  codigo: string;
}

/** What a client's orders are counted by. */
const PESOS = { diario: 0, frecuente: 3, normal: 1, nunca: 0 } as const;
/** Which part of all orders the client takes who buys nearly every day. */
const PARTE_DEL_DIARIO = 0.235;
const RECIENTES_DIAS = 120;
/** Routes of today carry what was ordered in these days: there must be enough of it. */
const POR_DESPACHAR_DIAS = 3;

/** Who orders on which day, so that there are clients of every kind: daily ones, rare ones, lost ones. */
export function planearPedidos(datos: DatosEmpresa, hoy: Dia, azar: Azar): ReadonlyMap<Dia, string[]> {
  const libres = repartirDias(datos, hoy, azar);
  for (const [hace] of datos.encargos) libres.splice(masCercano(libres, hace), 1);
  const citas: Cita[] = [];
  const tomar = (codigo: string, hace: number) => citas.push({ codigo, hace });

  for (const [codigo, , , , , , ritmo] of datos.clientes) {
    if (typeof ritmo === "string") continue;
    const { compras, ultimaHace = 5 } = ritmo;
    for (let compra = 0; compra < compras; compra += 1) {
      const antes = libres.filter((hace) => hace >= ultimaHace + compra * 3);
      const hace = antes.length > 0 ? azar.uno(antes) : ultimaHace;
      const lugar = libres.indexOf(hace);
      if (lugar >= 0) libres.splice(lugar, 1);
      tomar(codigo, compra === 0 ? ultimaHace : hace);
    }
  }
  const diario = datos.clientes.find(([, , , , , , ritmo]) => ritmo === "diario");
  if (diario) {
    const dias = azar.varios([...new Set(libres)], Math.round(datos.pedidos.total * PARTE_DEL_DIARIO));
    for (const hace of dias) {
      libres.splice(libres.indexOf(hace), 1);
      tomar(diario[0], hace);
    }
  }
  const deseados = datos.clientes.filter((cliente) => peso(cliente) > 0);
  const visitados = new Set(citas.map(({ codigo, hace }) => `${codigo} ${hace}`));
  for (const hace of libres) {
    const posibles = deseados.filter(([codigo]) => !visitados.has(`${codigo} ${hace}`));
    const [codigo] = azar.pesado(posibles.length > 0 ? posibles : deseados, peso);
    visitados.add(`${codigo} ${hace}`);
    tomar(codigo, hace);
  }

  const porDia = new Map<Dia, string[]>();
  for (const { codigo, hace } of citas) {
    const dia = sumarDias(hoy, -hace);
    porDia.set(dia, [...(porDia.get(dia) ?? []), codigo]);
  }
  return porDia;
}

/** Where the day stands that is nearest to this one. */
function masCercano(dias: readonly number[], buscado: number): number {
  const distancias = dias.map((hace) => Math.abs(hace - buscado));
  return distancias.indexOf(Math.min(...distancias));
}

function peso([, , , , , , ritmo]: FilaCliente): number {
  return typeof ritmo === "string" ? PESOS[ritmo] : 0;
}

/** The days of all orders, as days before today: more of them lately, few on Saturdays, none on Sundays. */
function repartirDias({ pedidos }: DatosEmpresa, hoy: Dia, azar: Azar): number[] {
  const { dias, total, recientes, hoy: deHoy, ayer } = pedidos;
  const repetido = (hace: number, veces: number): number[] => new Array(veces).fill(hace);
  const cercanos = [...repetido(0, deHoy), ...repetido(1, ayer)];
  const porDespachar = Math.min(ayer, Math.floor((recientes - deHoy - ayer) / (POR_DESPACHAR_DIAS - 1)));
  for (let hace = 2; hace <= POR_DESPACHAR_DIAS; hace += 1) cercanos.push(...repetido(hace, porDespachar));
  const entre = (desde: number, hasta: number, cuantos: number) => {
    const posibles = Array.from({ length: Math.max(1, hasta - desde) }, (_, i) => desde + i);
    return Array.from({ length: Math.max(0, cuantos) }, () =>
      azar.pesado(posibles, (hace) => {
        const porDia = [0.05, 1, 1, 1, 1, 1.1, 0.5][diaDeSemana(sumarDias(hoy, -hace))] ?? 1;
        // The company grows.
        return porDia * (1.6 - (hace - desde) / (hasta - desde));
      }),
    );
  };
  const primero = POR_DESPACHAR_DIAS + 1;
  return [
    ...cercanos,
    ...entre(primero, Math.min(dias, RECIENTES_DIAS), recientes - cercanos.length),
    ...entre(RECIENTES_DIAS, dias, total - recientes),
  ];
}

/** 0 is Sunday. */
export function diaDeSemana(dia: Dia): number {
  return new Date(`${dia}T12:00:00Z`).getUTCDay();
}

/** A time of day from the minutes since midnight. */
export function horaDe(minutos: number): Hora {
  return `${String(Math.floor(minutos / 60)).padStart(2, "0")}:${String(minutos % 60).padStart(2, "0")}`;
}
