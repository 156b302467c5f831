import { CLIENTE_DE_MOSTRADOR, type Cliente, seLeVende } from "../clientes/cliente";
import { ultimoContacto, visitOverdueDays } from "../clientes/segmento";
import { aNumero } from "../numero";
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
export const LIMITE_RUTA_SUGERIDA_POR_VENDEDOR = 24;

const PUNTOS_DE_CANAL: Readonly<Record<string, number>> = { ESPECIALIZADO: 3, VIAJERO: 2 };

/** For every seller the clients who have waited longest, the channels that matter most before others. */
export function rutaSugerida(clientes: readonly (Cliente & { id: string })[], dia: Dia): VisitaSugerida[] {
  // Thousands of clients share a few days and channels.
  const diasDesde = recordando((visita) =>
    esDia(visita) ? visitOverdueDays({ ultimo_visita: visita }, dia) : null,
  );
  const puntosDeCanal = recordando((canal) => PUNTOS_DE_CANAL[plegarCodigo(canal)] ?? 0);
  const candidatos = clientes
    .filter((cliente) => seLeVende(cliente) && cliente.id !== CLIENTE_DE_MOSTRADOR)
    .map((cliente) => {
      const { frecuencia_dias, canal = "" } = cliente;
      const dias = frecuencia_dias === undefined ? null : diasDesde(ultimoContacto(cliente));
      // Null where nobody knows when he was visited, or how often he should be.
      const atraso = dias === null ? null : dias - aNumero(frecuencia_dias);
      return { cliente, atraso, puntos: Math.max(0, atraso ?? 0) * 10 + puntosDeCanal(canal) };
    })
    .sort((a, b) => b.puntos - a.puntos);

  const idsPorNombre = new Map<string, Set<string>>();
  for (const { vendedor_id: id, vendedor = "" } of clientes) {
    if (id) idsPorNombre.set(vendedor, (idsPorNombre.get(vendedor) ?? new Set()).add(id));
  }
  const porVendedor = new Map<string, number>();
  return candidatos
    .filter(({ cliente: { vendedor_id: id, vendedor = "" } }) => {
      // Two sellers may be called alike, and one may have changed his name since. Older records hold nothing but that.
      const [suyo = vendedor, otro] = idsPorNombre.get(vendedor) ?? [];
      const quien = id || (otro === undefined ? suyo : vendedor);
      const visitas = (porVendedor.get(quien) ?? 0) + 1;
      porVendedor.set(quien, visitas);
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

function recordando<Resultado>(calcular: (clave: string) => Resultado): (clave: string) => Resultado {
  const conocidos = new Map<string, Resultado>();
  return (clave) => {
    const conocido = conocidos.get(clave);
    if (conocido !== undefined) return conocido;
    const resultado = calcular(clave);
    conocidos.set(clave, resultado);
    return resultado;
  };
}

function motivoDe(atraso: number | null): VisitaSugerida["motivo"] {
  if (atraso === 0) return "Programada";
  return atraso !== null && atraso > 0 ? "Urgente" : "Preventiva";
}
