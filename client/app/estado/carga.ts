/** What may load by now. The first view has the device for itself until it stands. */
export interface ParteCarga {
  /** The first view can show: from then on lists are followed. */
  interfazLista: boolean;
  /** The device had an idle moment after that: now also what only some views need. */
  heavyDataEnabled: boolean;
  /** Counts the sign-ins of this page. */
  generacionSesion: number;
  /** The office's first view has said that it shows its content. */
  inicioAdminListo: boolean;
  /** Asked for in the background, whatever the view needs. */
  solicitudesCore: { clientes: boolean; productos: boolean };
  /** Whose figures were loaded ahead; until then a seller's histories wait for them. */
  usuarioPrecargaKpi: string;
}

export const CARGA_INICIAL: ParteCarga = {
  interfazLista: false,
  heavyDataEnabled: false,
  generacionSesion: 0,
  inicioAdminListo: false,
  solicitudesCore: { clientes: false, productos: false },
  usuarioPrecargaKpi: "",
};
