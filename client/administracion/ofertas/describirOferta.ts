import { aNumero, enCifras } from "#domain/numero";
import { leer } from "#domain/ofertas/lectura";
import { haTerminado } from "#domain/ofertas/patronesCompra";
import type { BeneficioComercial, EstrategiaComercial } from "#domain/ofertas/registros";
import { aTexto } from "#domain/texto";
import { type Dia, diaEscrito } from "#domain/tiempo";

const LARGO_MAXIMO = 70;

/** Until when an offer is given. One that is over may still be switched on, and nobody gets it. */
export function hastaCuando(oferta: EstrategiaComercial, hoy: Dia): string {
  const ultimo = diaEscrito(oferta.fecha_fin ?? "");
  return haTerminado(oferta, hoy) ? `${ultimo} · terminó` : ultimo || "Permanente";
}

/** What an offer gives, in a line of a list. */
export function describirOferta(oferta: EstrategiaComercial): string {
  const escrito = aTexto(oferta.beneficios_cliente) || aTexto(oferta.descripcion);
  if (escrito !== "") return escrito.length > LARGO_MAXIMO ? `${escrito.slice(0, LARGO_MAXIMO)}…` : escrito;
  switch (oferta.tipo) {
    case "DESCUENTO_PRODUCTO":
      return `${aNumero(oferta.condiciones?.descuentoPct)}% de Descuento.`;
    case "COMBO": {
      const { precio_combo: precio } = leer<BeneficioComercial>(
        oferta.beneficio ?? oferta.parametros_mecanica,
      );
      return `Precio fijo: $${enCifras(aNumero(precio))}.`;
    }
    default:
      return "Ver detalle";
  }
}
