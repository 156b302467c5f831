import type { Cliente } from "#domain/clientes/cliente";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota, esDia } from "#domain/tiempo";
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
  const conocido = comoRegistro<Cliente>(codigo, cliente);
  const { ultimo_visita: anterior } = conocido;
  const ultimo_visita = ultimaVisitaTras(conocido, dia);
  // Whoever was entered today is as good as visited today, also when this visit is taken back.
  const { visitaPrevia = esDia(anterior) ? anterior : "" } = conocido;
  if (ultimo_visita === anterior && visitaPrevia === conocido.visitaPrevia) return;
  call.update("clientes", codigo, { ultimo_visita, visitaPrevia });
}
