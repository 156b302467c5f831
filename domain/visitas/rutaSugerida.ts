import type { Cliente } from "../clientes/cliente";
import { visitOverdueDays } from "../clientes/segmento";
import { plegarCodigo } from "../texto";
import { type Dia, esDia } from "../tiempo";

/** A client worth a visit today. */
export interface VisitaSugerida {
  fecha: Dia;
  vendedor: string;
  cliente_id: string;
  cliente: string;
  canal: string;
  ciudad: string;
  motivo: "Urgente" | "Programada" | "Preventiva";
  segmento: string;
}

/** As many as one person can visit in a day. */
const LIMITE_RUTA_SUGERIDA_POR_VENDEDOR = 24;

const PUNTOS_DE_CANAL: Readonly<Record<string, number>> = { ESPECIALIZADO: 3, VIAJERO: 2 };

/** For every seller the clients who have waited longest, the channels that matter most before others. */
export function rutaSugerida(clientes: readonly (Cliente & { id: string })[], dia: Dia): VisitaSugerida[] {
  const porVendedor = new Map<string, number>();
  return clientes
    .filter(({ activo }) => activo !== false)
    .map((cliente) => ({ cliente, atraso: atrasoDe(cliente, dia) }))
    .map((visita) => ({ ...visita, puntos: puntosDe(visita.cliente, visita.atraso ?? 0) }))
    .sort((a, b) => b.puntos - a.puntos)
    .filter(({ cliente: { vendedor = "" } }) => {
      const visitas = (porVendedor.get(vendedor) ?? 0) + 1;
      porVendedor.set(vendedor, visitas);
      return visitas <= LIMITE_RUTA_SUGERIDA_POR_VENDEDOR;
    })
    .map(({ cliente, atraso }) => ({
      fecha: dia,
      vendedor: cliente.vendedor ?? "",
      cliente_id: cliente.id || (cliente.codigo ?? ""),
      cliente: cliente.nombre_negocio || (cliente.nombre ?? ""),
      canal: cliente.canal ?? "",
      ciudad: cliente.ciudad ?? "",
      motivo: motivoDe(atraso),
      segmento: cliente.segmento ?? "",
    }));
}

/** Null where nobody knows when he was visited, or how often he should be. */
function atrasoDe(cliente: Cliente, dia: Dia): number | null {
  const conocido = esDia(cliente.ultimo_visita) && cliente.frecuencia_dias !== undefined;
  return conocido ? visitOverdueDays(cliente, dia) : null;
}

function puntosDe({ canal }: Cliente, atraso: number): number {
  return Math.max(0, atraso) * 10 + (PUNTOS_DE_CANAL[plegarCodigo(canal)] ?? 0);
}

function motivoDe(atraso: number | null): VisitaSugerida["motivo"] {
  if (atraso === 0) return "Programada";
  return atraso !== null && atraso > 0 ? "Urgente" : "Preventiva";
}
