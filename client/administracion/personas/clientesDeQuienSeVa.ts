import { contar } from "#domain/numero";
import { contarClientesDe } from "../../services/clientes";

/**
 * What somebody leaves who doesn't come in any more: nobody visits his clients until they have another seller. Empty where
 * he had none, and where nobody can say: he has left all the same.
 */
export async function clientesDeQuienSeVa(id: string, nombre: string): Promise<string> {
  const cuantos = await contarClientesDe(id).catch(() => 0);
  if (cuantos === 0) return "";
  if (cuantos === 1) return `1 cliente sigue a nombre de ${nombre}. Dale otro vendedor en su ficha.`;
  return (
    `${contar(cuantos, "cliente")} siguen a nombre de ${nombre}. Dales otro vendedor en su ficha, o a todos con ` +
    "«Descargar» y «Cargar lista» en Clientes."
  );
}
