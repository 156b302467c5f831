import type { CrearCapitulo, Suceso } from "../capitulo";
import type { FilaRutaDeHoy } from "../datos/encargos";
import type { Empresa } from "../empresa";
import { entregar } from "../entrega";
import { crearRuta, iniciarRuta, pedidosPorDespachar } from "../ruta";

/** The routes that are open now: one under way, the others waiting for their delivery person. */
export const rutasDeHoy: CrearCapitulo = (empresa) => ({
  jornada: (dia) =>
    dia === empresa.hoy
      ? empresa.datos.rutasDeHoy.map(
          (ruta, i): Suceso => ({ hora: `07:0${i + 1}`, ocurrir: () => abrir(empresa, ruta) }),
        )
      : [],
});

async function abrir(
  empresa: Empresa,
  [posicion, ciudad, cuantos, gestionados]: FilaRutaDeHoy,
): Promise<void> {
  const entregadorId = empresa.usuario("entregador", posicion);
  const pendientes = (await pedidosPorDespachar(empresa)).filter((pedido) => pedido.ciudad === ciudad);
  // The latest come first: they are the ones with something to try out.
  const suyos = pendientes.reverse().slice(0, cuantos);
  const ruta = await crearRuta(empresa, entregadorId, ciudad, suyos, empresa.hoy);
  if (gestionados === undefined) return;
  await iniciarRuta(empresa, entregadorId, ruta);
  for (const [i, { id }] of suyos.slice(0, gestionados).entries()) {
    await entregar(empresa, entregadorId, id, i === 0 ? "TOTAL" : "REENVIO");
  }
}
