/*
 * Writes the activation rules of an offer as sentences for people. Each rule is matched to its
 * entry in `CONDICIONES`, whose fields say which values to read and of what kind; `valorEscrito`
 * words one value and `enumerar` joins a list of them. The names come from the caller.
 */
import { nombreALaVista } from "#domain/clientes/cliente";
import { formatCop } from "#domain/dinero";
import { aNumero, contar, enCifras } from "#domain/numero";
import { leerLista } from "#domain/ofertas/lectura";
import type { EstrategiaComercial, ReglaActivacion } from "#domain/ofertas/registros";
import { aTexto, plegarCodigo } from "#domain/texto";
import { diaEscrito } from "#domain/tiempo";
import { type CampoDeOferta, leerEn, type Registro } from "./campos";
import { CONDICIONES } from "./condiciones";
import { type EmpresaDeOfertas, nombreEnLista } from "./empresa";

interface Nombres extends EmpresaDeOfertas {
  producto: (sku: string) => string;
}

/** What an offer asks of a client and his order, a sentence each; none: it is for everybody. */
export function condicionesEscritas(oferta: EstrategiaComercial, nombres: Nombres): string[] {
  return leerLista<ReglaActivacion>(oferta.regla_activacion).map((regla) => {
    const criterio = plegarCodigo(regla.criterio);
    const condicion = CONDICIONES.find(({ id }) => id === criterio);
    // A criterion that isn't in the list still gets its line, in its stored form.
    if (!condicion) return aTexto(regla.criterio);
    // Only the operator is followed by a space, so that it reads together with its number, as in
    // «como máximo 3»; the separator after the last value is cut off below.
    const valores = condicion.campos
      .filter(({ si }) => si?.(regla) ?? true)
      .map((campo) => `${valorEscrito(campo, regla, nombres)}${campo.clave === "operador" ? " " : ", "}`);
    return `${condicion.nombre}: ${valores.join("").replace(/[, ]+$/, "")}`;
  });
}

/** More would fill the panel. */
const NOMBRES_A_LA_VISTA = 8;

function valorEscrito(campo: CampoDeOferta, regla: Registro, nombres: Nombres): string {
  const valor = leerEn(regla, campo.clave);
  switch (campo.tipo) {
    case "opcion": {
      const elegida = campo.opciones.find(([id]) => id === valor);
      // In lower case because it stands inside a sentence; a value that matches no choice gives an
      // empty text.
      return (elegida?.[1] ?? "").toLowerCase();
    }
    case "varios": {
      return enumerar(valor, (id) => nombreEnLista(nombres, campo.de, id));
    }
    case "clientes":
      return enumerar(valor, (codigo) => {
        const cliente = nombres.clientes.find((uno) => uno.codigo === codigo);
        return nombreALaVista(cliente, codigo);
      });
    case "producto":
      return nombres.producto(aTexto(valor));
    case "pesos":
      return formatCop(aNumero(valor));
    case "unidades":
      return enCifras(aNumero(valor));
    case "dia":
      return diaEscrito(aTexto(valor));
    default:
      return aTexto(valor);
  }
}

function enumerar(valor: unknown, nombreDe: (id: string) => string): string {
  // A single value is treated as a list of one.
  const ids = (Array.isArray(valor) ? valor : [valor]).map(aTexto).filter((id) => id !== "");
  const vistos = ids.slice(0, NOMBRES_A_LA_VISTA).map(nombreDe).join(", ");
  // Counted without the empty ids: of 10, 8 are named and 2 counted; with 8 or fewer nothing is
  // added.
  const ocultos = ids.length - NOMBRES_A_LA_VISTA;
  return ocultos > 0 ? `${vistos} y ${contar(ocultos, "más", "más")}` : vistos;
}
