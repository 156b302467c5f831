import { camposQueNombran } from "#domain/configuracion/entradas";
import type { CampoDeLista, ListaDeAjustes } from "#domain/configuracion/listas";
import { formatCopExacto } from "#domain/dinero";
import type { Fields, Value } from "#domain/documents";
import { opcionesDePersonas } from "#domain/identidad/usuario";
import { aNumero, enCifras } from "#domain/numero";
import { aTexto } from "#domain/texto";
import { diaEscrito } from "#domain/tiempo";
import type { PropsAdministracion } from "../../app/modulos";

/** Who and what the entries may name. */
export type Contexto = Pick<PropsAdministracion, "adminUsers" | "roles" | "catalogo" | "onOpenMap">;

/** What a field says in the list. */
export function textoDeCampo(campo: CampoDeLista, entrada: Fields, contexto: Contexto): string {
  const valor = entrada[campo.campo];
  switch (campo.tipo) {
    case "importe":
      return formatCopExacto(aNumero(valor));
    case "cantidad":
      return campo.consecutivo ? String(aNumero(valor)) : enCifras(aNumero(valor));
    case "porcentaje":
      return `${enCifras(aPorcentaje(valor, campo.fraccion))} %`;
    case "activado":
      return valor === true ? "Sí" : "No";
    case "dia":
      return diaEscrito(aTexto(valor));
    case "opcion":
    case "rol":
    case "persona": {
      const solo = { [campo.campo]: valor ?? null };
      const elegida = opcionesDe(campo, solo, contexto).find((opcion) => opcion.valor === aTexto(valor));
      return elegida?.etiqueta ?? aTexto(valor);
    }
    default:
      return aTexto(valor) || (campo.campo === "nombre" ? aTexto(entrada.label) : "");
  }
}

/** What an entry is called. */
export function nombreDeEntrada(definicion: ListaDeAjustes, entrada: Fields, contexto: Contexto): string {
  return camposQueNombran(definicion)
    .map((campo) => textoDeCampo(campo, entrada, contexto))
    .join(" · ");
}

type CampoConOpciones = Extract<CampoDeLista, { tipo: "opcion" | "rol" | "persona" }>;

export interface Opcion {
  valor: string;
  etiqueta: string;
}

/** What a field offers to choose from. */
export function opcionesDe(
  campo: CampoConOpciones,
  entrada: Fields,
  { adminUsers, roles }: Contexto,
): Opcion[] {
  if (campo.tipo === "opcion") {
    const guardada = campo.otras?.filter(({ valor }) => valor === entrada[campo.campo]) ?? [];
    return [...guardada, ...campo.opciones];
  }
  if (campo.tipo === "persona") {
    const [valor, etiqueta] = campo.todas;
    // A person is paid by the rule of his role or by one of his own.
    const { roleId } = entrada;
    const elegibles = adminUsers.filter(
      ({ id, roleId: suyo, activo }) =>
        (!roleId || suyo === roleId) && (!campo.deHoy || activo !== false || id === entrada[campo.campo]),
    );
    return [{ valor, etiqueta }, ...opcionesDePersonas(elegibles)];
  }
  // Who may not read the roles still knows them by the people who have them.
  const conocidos = new Map(adminUsers.map(({ roleId: id }) => [id, id]));
  for (const { id, nombre } of roles) conocidos.set(id, nombre);
  const elegibles = [...conocidos].filter(([id]) => id !== "");
  return [
    { valor: "", etiqueta: "Elige el rol" },
    ...elegibles.map(([valor, etiqueta]) => ({ valor, etiqueta })),
  ];
}

/** A share as people read it: 0.05 is 5. */
export function aPorcentaje(valor: Value | undefined, fraccion: true | undefined): number {
  const numero = aNumero(valor);
  return fraccion ? Number((numero * 100).toFixed(4)) : numero;
}
