import type { IncentiveRule } from "#domain/incentivos/incentivo";
import type { PropsEntregador } from "../../app/modulos";
import { useEstadoPanel } from "../panel/PanelContext";
import { PestanaAvance } from "./PestanaAvance";
import { PestanaCliente } from "./PestanaCliente";
import { PestanaEntrega } from "./PestanaEntrega";
import { PestanaIncentivos } from "./PestanaIncentivos";
import { PestanaInicio } from "./PestanaInicio";

/** What the tabs show besides the panel's own state. */
export interface DatosManifiesto extends PropsEntregador {
  incentivos: readonly IncentiveRule[];
}

export function PantallaManifiesto({ adminUsers, incentivos }: DatosManifiesto) {
  const pestana = useEstadoPanel((estado) => estado.pestanaActiva);
  switch (pestana) {
    case "INICIO":
      return <PestanaInicio />;
    case "ENTREGA":
      return <PestanaEntrega incentivos={incentivos} />;
    case "AVANCE":
      return <PestanaAvance />;
    case "CLIENTE":
      return <PestanaCliente />;
    case "INCENTIVOS":
      return <PestanaIncentivos incentivos={incentivos} usuarios={adminUsers} />;
  }
}
