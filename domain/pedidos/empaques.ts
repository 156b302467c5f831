import type { Producto } from "../productos/producto";
import { aTexto, plegarCodigo } from "../texto";
import { esEmpaqueObsequio } from "./lineas";
import type { ConfiguracionEmpaque } from "./precios";

export const UNIDAD = "Unidad";

/** In what a product may be sold by habit, as the company writes it. What is given away is never the rule. */
export function empaquesDeVenta(empaques: readonly Pick<ConfiguracionEmpaque, "nombre">[]): string[] {
  const nombres = [UNIDAD, ...empaques.map(({ nombre }) => aTexto(nombre))];
  const distintos = new Map(nombres.toReversed().map((nombre) => [plegarCodigo(nombre), nombre]));
  return [...distintos]
    .filter(([clave]) => clave !== "" && !esEmpaqueObsequio(clave))
    .map(([, nombre]) => nombre)
    .toReversed();
}

/** How a product is sold unless somebody chooses otherwise. */
export function empaqueHabitual(
  { empaque }: Pick<Producto, "empaque">,
  empaques: readonly Pick<ConfiguracionEmpaque, "nombre">[],
): string {
  const propio = plegarCodigo(empaque);
  return empaquesDeVenta(empaques).find((nombre) => plegarCodigo(nombre) === propio) ?? UNIDAD;
}
