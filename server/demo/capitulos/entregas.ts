import { significadoDe } from "#domain/pedidos/estados";
import { diasEntre, sumarDias } from "#domain/tiempo";
import { diaDeSemana, horaDe } from "../calendario";
import type { CrearCapitulo, Suceso } from "../capitulo";
import type { Empresa } from "../empresa";
import { entregar, resultadoProbable } from "../entrega";
import { cambiarEstado, leerPedido, type PedidoDemo } from "../pedido";
import { crearRuta, iniciarRuta, pedidosPorDespachar } from "../ruta";

/** What is ordered in these last days waits for the routes of today. */
const ESPERAN_DIAS = 3;
const PARADAS = 14;

/** The routes that were driven: in town nearly every day, to the other towns when it is worth the way. */
export const entregas: CrearCapitulo = (empresa) => ({
  async jornada(dia) {
    const hace = diasEntre(dia, empresa.hoy);
    if (hace === 0 || diaDeSemana(dia) === 0) return [];
    const limite = sumarDias(empresa.hoy, -ESPERAN_DIAS - 1);
    const pendientes = (await pedidosPorDespachar(empresa)).filter(
      ({ fecha = "" }) => fecha < dia && fecha <= limite,
    );
    const sucesos: Suceso[] = [];
    for (const [posicion, ciudad] of ["Ibagué", "Espinal", "Cajamarca"].entries()) {
      const suyos = pendientes.filter((pedido) => pedido.ciudad === ciudad).slice(0, PARADAS);
      const masViejo = Math.max(0, ...suyos.map(({ fecha = dia }) => diasEntre(fecha, dia)));
      const valeLaPena = suyos.length >= (posicion === 0 ? 10 : 5) || masViejo >= 5 || hace <= ESPERAN_DIAS;
      if (suyos.length > 0 && valeLaPena) sucesos.push(...recorrer(empresa, ciudad, suyos, dia, posicion));
    }
    return sucesos;
  },
});

/** One person drives in town, the other one to the other towns; in turns. */
function recorrer(
  empresa: Empresa,
  ciudad: string,
  pedidos: readonly PedidoDemo[],
  dia: string,
  posicion: number,
): Suceso[] {
  const turno = (diaDeSemana(dia) + (posicion === 0 ? 0 : 1)) % 2;
  const entregadorId = empresa.usuario("entregador", turno);
  // Who drives to two towns goes to the second one in the afternoon.
  const salida = posicion === 2 ? 14 * 60 : 8 * 60;
  const cadaParada = Math.min(25, Math.floor(200 / pedidos.length));
  let manifiestoId = "";
  const paradas = pedidos.map(({ id }, i) => ({
    hora: horaDe(salida + (i + 1) * cadaParada),
    ocurrir: () => entregar(empresa, entregadorId, id, resultadoProbable(empresa.azar)),
  }));
  return [
    {
      hora: horaDe(salida - 20),
      async ocurrir() {
        manifiestoId = await crearRuta(empresa, entregadorId, ciudad, pedidos, dia);
        await iniciarRuta(empresa, entregadorId, manifiestoId);
      },
    },
    ...paradas,
    {
      hora: horaDe(salida + (pedidos.length + 2) * cadaParada),
      async ocurrir() {
        await empresa.llamar(entregadorId, "finalizarManifiestoSeguro", { manifiestoId });
        await revisarDevueltos(empresa, pedidos, dia);
      },
    },
  ];
}

/** The office decides what came back before the next route leaves. Of the last days some of it still waits. */
async function revisarDevueltos(
  empresa: Empresa,
  pedidos: readonly PedidoDemo[],
  dia: string,
): Promise<void> {
  const esReciente = diasEntre(dia, empresa.hoy) <= ESPERAN_DIAS;
  for (const { id } of pedidos) {
    const { estado } = await leerPedido(empresa, id);
    const decision = significadoDe(estado)?.seDecide;
    if (!decision || (esReciente && !empresa.azar.ocurre(55))) continue;
    const aceptada = decision === "ENTREGADO";
    const porque = aceptada ? "El cliente aceptó la entrega parcial." : "El cliente no quiso el pedido.";
    await cambiarEstado(empresa, id, decision, porque);
  }
}
