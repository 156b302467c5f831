import { type ClaveDeLista, LISTAS_DE_AJUSTES, type ListaDeAjustes } from "#domain/configuracion/listas";
import type { Fields } from "#domain/documents";
import type { PropsAdministracion } from "../../app/modulos";
import { cambiarListaDeAjustes } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError } from "../../ui/notifier";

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

/** How a list is saved. Screens that follow it hear of it from the root; without them its document is all there is. */
export function guardarDe(props: PropsDeListas, clave: ClaveDeLista): GuardarLista {
  const seguidas: { readonly [Clave in ClaveDeLista]?: GuardarLista } = {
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
    incentivos: diciendoPorQue(props.setAchievements),
  };
  const definicion: ListaDeAjustes = LISTAS_DE_AJUSTES[clave];
  return seguidas[clave] ?? diciendoPorQue((cambio) => cambiarListaDeAjustes(definicion, cambio));
}

/** Who takes an entry away has no form that could tell him why it is still there. */
function diciendoPorQue(guardar: GuardarLista): GuardarLista {
  return async (cambio) => {
    try {
      await guardar(cambio);
    } catch (error) {
      showError("GENERIC_ERROR_GUARDAR", [mensajeDeError(error)]);
      throw error;
    }
  };
}
