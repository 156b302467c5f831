/*
 * Offers a button that unfolds yesterday's route with what came of each visit. The route comes
 * from the shared context, and useResultadosDeHoy works out the results with yesterday given as
 * its day. jornadaDe then joins the two for ListaDeVisitas.
 */
import { useState } from "react";
import { type Dia, sumarDias } from "#domain/tiempo";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { usePedidosDelDispositivo } from "../../data/pedidos";
import { BotonAccion } from "../../ui/toolbar";
import { usePorEnviarDe } from "../pedido/PedidosEnCurso";
import { jornadaDe } from "./jornada";
import { ListaDeVisitas } from "./ListaDeVisitas";
import { useRutaVendedor } from "./ProveedorRutaVendedor";
import { useResultadosDeHoy } from "./useResultadosDeHoy";

interface Props {
  hoy: Dia;
  alAbrir: (codigo: string) => void;
}

/** Whom the seller was to see yesterday, and whom he didn't reach. */
export function RutaDeAyer(props: Props) {
  const [abierta, setAbierta] = useState(false);
  if (useRutaVendedor().rutaAnteriorMostrada.length === 0) return null;
  return (
    <>
      <BotonAccion aria-expanded={abierta} onClick={() => setAbierta(!abierta)}>
        {abierta ? "Ocultar la ruta de ayer" : "Ver la ruta de ayer"}
      </BotonAccion>
      {abierta && <Ayer {...props} />}
    </>
  );
}

/**
 * A component of its own, so that its hooks, and the reading of orders behind them, run only while
 * the list is open.
 */
function Ayer({ hoy, alAbrir }: Props) {
  const { pedidos } = usePedidosDelDispositivo();
  const { allVisitas, currentUserId: usuarioId } = useVendedor("allVisitas", "currentUserId");
  const { rutaAnteriorMostrada } = useRutaVendedor();
  const ayer = sumarDias(hoy, -1);
  const enviados = usePorEnviarDe(ayer);
  const resultados = useResultadosDeHoy(pedidos, allVisitas, { hoy: ayer, usuarioId, enviados });
  // While resultados is null jornadaDe counts 0 as hechas. The note is null then too, so no "0 de
  // 5" shows before the results are known.
  const { visitas, hechas } = jornadaDe(rutaAnteriorMostrada, resultados);
  return (
    <ListaDeVisitas
      titulo="Ruta de ayer"
      nota={resultados && `${hechas} de ${visitas.length} clientes atendidos`}
      visitas={visitas}
      alAbrir={alAbrir}
    />
  );
}
