import type { Cliente } from "#domain/clientes/cliente";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import { ultimaVisitaTras } from "#domain/visitas/cierre";
import type { Call } from "../functions/function";

/** A client who was visited is due for his next visit later. */
export async function anotarUltimaVisita(
  call: Call,
  codigo: string,
  dia = diaEnBogota(call.now),
): Promise<void> {
  const cliente = await call.get("clientes", codigo);
  if (!cliente) return;
  const ultimo_visita = ultimaVisitaTras(comoRegistro<Cliente>(codigo, cliente), dia);
  if (ultimo_visita !== cliente.ultimo_visita) call.update("clientes", codigo, { ultimo_visita });
}
