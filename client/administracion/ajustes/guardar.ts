import type { ClaveDeLista } from "#domain/configuracion/listas";
import type { Fields } from "#domain/documents";
import type { PropsAdministracion } from "../../app/modulos";

/** What is to become of a list, whatever its entries hold. */
export type CambioDeLista = <Entrada extends Fields>(lista: readonly Entrada[]) => readonly Entrada[];

type GuardarLista = (cambio: CambioDeLista) => Promise<void>;

export type PropsDeListas = Pick<
  PropsAdministracion,
  | "setRutas"
  | "setSegmentos"
  | "setCanales"
  | "setMotivosVisita"
  | "setMotivosNoVenta"
  | "setListasDePrecios"
  | "setFormasDePago"
  | "setEmpaques"
  | "setNumeraciones"
  | "setTiposOfertas"
  | "setRemuneracionRules"
  | "setAchievements"
>;

/** How each list is saved. The others are single records. */
export function guardarDe(props: PropsDeListas): { readonly [Clave in ClaveDeLista]?: GuardarLista } {
  return {
    rutas: props.setRutas,
    segmentos: props.setSegmentos,
    canales: props.setCanales,
    motivosVisita: props.setMotivosVisita,
    motivosNoVenta: props.setMotivosNoVenta,
    listasDePrecios: props.setListasDePrecios,
    formasDePago: props.setFormasDePago,
    empaquesConfig: props.setEmpaques,
    numeraciones: props.setNumeraciones,
    tiposOfertas: props.setTiposOfertas,
    remuneracion: props.setRemuneracionRules,
    incentivos: props.setAchievements,
  };
}
