/*
 * Shows the chosen tab and, next to it, the map when the panel's state asks for one. Closing the
 * map dispatches mapaCerrado, so no tab has to hold or pass on its state. The other data comes in
 * as props and is shared out among the tabs.
 */
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import type { PropsEntregador } from "../../app/modulos";
import { Mapa } from "../../mapas/Mapa";
import type { Pestana } from "../panel/estado";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { PestanaAvance } from "./PestanaAvance";
import { PestanaCliente } from "./PestanaCliente";
import { PestanaEntrega } from "./PestanaEntrega";
import { PestanaIncentivos } from "./PestanaIncentivos";
import { PestanaInicio } from "./PestanaInicio";

/** What the tabs show besides the panel's own state. */
export interface DatosManifiesto extends PropsEntregador {
  /** Null: they haven't come. */
  incentivos: readonly IncentiveRule[] | null;
}

interface Props extends DatosManifiesto {
  pestana: Pestana;
}

export function PantallaManifiesto(datos: Props) {
  const { panel } = usePanel();
  // A single chosen client comes before the first stop of the route. An empty route gives null,
  // and no map opens.
  const clienteEnMapa = useEstadoPanel((estado) => estado.clienteEnMapa ?? estado.rutaEnMapa?.[0] ?? null);
  // Decides the map's mode by itself: with a route set, the map shows the route even if a single
  // client is chosen too.
  const rutaEnMapa = useEstadoPanel((estado) => estado.rutaEnMapa);
  return (
    <>
      <PestanaActiva {...datos} />
      {clienteEnMapa && (
        <Mapa
          client={clienteEnMapa}
          {...(rutaEnMapa
            ? { mode: "route", clients: rutaEnMapa, routeName: "Pedidos en cola" }
            : { mode: "view" })}
          mobileTopOffset="calc(env(safe-area-inset-top, 0px) + 84px)"
          onClose={() => panel.despachar({ tipo: "mapaCerrado" })}
        />
      )}
    </>
  );
}

/**
 * incentivos is taken out of datos, so PestanaCliente doesn't receive it. PestanaEntrega gets an
 * empty list in place of null, while PestanaIncentivos gets the null and can tell rules that
 * haven't come from none at all.
 */
function PestanaActiva({ pestana, incentivos, ...datos }: Props) {
  switch (pestana) {
    case "INICIO":
      return <PestanaInicio />;
    case "ENTREGA":
      return <PestanaEntrega incentivos={incentivos ?? []} />;
    case "AVANCE":
      return <PestanaAvance />;
    case "CLIENTE":
      return <PestanaCliente {...datos} />;
    case "INCENTIVOS":
      return <PestanaIncentivos incentivos={incentivos} usuarios={datos.adminUsers} />;
  }
}
