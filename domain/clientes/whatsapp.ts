import { aTexto } from "../texto";

const COLOMBIA = "57";

/** A mobile number as links of the messaging service take it, digits only; empty for one that can't be written to. */
export function normalizarCelularWhatsapp(celular: unknown): string {
  const texto = aTexto(celular).trim();
  if (!/^\+?[\d\s().-]*\d[\d\s().-]*$/.test(texto)) return "";
  const todos = texto.replace(/\D/g, "");
  const conCeros = !texto.startsWith("+") && todos.startsWith("00");
  const internacional = texto.startsWith("+") || conCeros;
  const escritos = conCeros ? todos.slice(2) : todos;
  const digitos = !internacional && /^3\d{9}$/.test(escritos) ? COLOMBIA + escritos : escritos;
  if (digitos.startsWith(COLOMBIA)) return /^573\d{9}$/.test(digitos) ? digitos : "";
  return internacional && /^[1-9]\d{7,14}$/.test(digitos) ? digitos : "";
}
