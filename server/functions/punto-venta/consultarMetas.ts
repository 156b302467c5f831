/*
 * Gathers the goals that are shown at a till today, how far each has come and which rewards hang
 * on it. The till's own goals and the challenges of the offers are put into one list first,
 * because their ids are the keys under which the progress is stored. Nothing is written. Someone
 * who may not administer tills sees no progress in money where the till counts blind.
 */
import { z } from "zod";
import { recordsIn } from "#domain/documents";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { aNumero } from "#domain/numero";
import type { IncentivoObjetivo, ObjetivoPos } from "#domain/punto-venta/objetivos";
import { ofertaDisponible } from "#domain/punto-venta/ofertaDisponible";
import { comoRegistro } from "#domain/registro";
import { aTexto, plegar } from "#domain/texto";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import type { Call } from "../function";
import { idOpcional, idSchema } from "../payload";
import { definirAccion } from "./accion";
import { ADMINISTRAR, type CajaGuardada, leerCajaVisible } from "./caja";
import { leerClienteDeVenta } from "./clienteDeVenta";
import { metasDeCaja, type ObjetivoVigente, retoDeOferta } from "./metas";
import { leerOfertas } from "./ofertaGuardada";

/** As the office has stored it. */
type Incentivo = Partial<IncentiveRule> & { id: string };

/** How far the goals have come that somebody sees at a register: its own, his, and those of the client before him. */
export const consultarMetas = definirAccion("CONSULTAR_METAS", {
  solicitud: z.object({ cajaId: idSchema, clienteId: idOpcional.default("") }),
  async ejecutar(call, { cajaId, clienteId }) {
    const caja = await leerCajaVisible(call, cajaId);
    const hoy = diaEnBogota(call.now);
    const objetivos = [...metasDeCaja(caja, hoy), ...(await retosDeHoy(call, caja, clienteId, hoy))];
    // The progress can be read only once the goals are known. The rewards don't depend on them, so
    // both reads run side by side.
    const [avances, incentivos] = await Promise.all([
      call.getMany(
        "pos_metas_avance",
        objetivos.map(({ id }) => id),
      ),
      incentivosDe(call, hoy),
    ]);
    const aCiegas = caja.configuracion.controlCaja.arqueoCiego && !call.actor.holds(ADMINISTRAR);
    return {
      fecha: hoy,
      updatedAtMs: call.moment,
      objetivos: objetivos.map((objetivo): ObjetivoPos => {
        // A goal without an end is shown as ending today.
        const { id, tipo, nombre, inicio, fin, metrica, meta } = objetivo;
        const avance = aNumero(avances.get(id)?.avance);
        // Only the progress is held back. The goal itself and whether it is reached still go out,
        // with oculto telling the screen why the figure is missing.
        const oculto = aCiegas && metrica === "IMPORTE";
        return {
          id,
          tipo,
          nombre,
          inicio,
          fin: fin || hoy,
          metrica,
          meta,
          oculto,
          cumplido: avance >= meta,
          ...(!oculto && { avance }),
          incentivos: incentivos.filter((regla) => premia(regla, objetivo, caja)).map(leerPremio),
        };
      }),
    };
  },
});

async function retosDeHoy(
  call: Call,
  caja: CajaGuardada,
  clienteId: string,
  hoy: Dia,
): Promise<ObjetivoVigente[]> {
  const { userId: id, nombre } = call.actor;
  // A client who is unknown or may not be sold to adds no challenges, and the call still answers
  // with the other goals.
  const cliente = clienteId ? await leerClienteDeVenta(call, clienteId) : null;
  const ofertas = (await leerOfertas(call))
    // Its challenge counts at this register whatever list the next client buys by.
    .filter((oferta) =>
      ofertaDisponible(
        { ...oferta, listasPreciosIds: [] },
        { hoy, cajaId: caja.id, listaId: "", registrado: true },
      ),
    );
  // One offer can give two goals, one for the cashier who asks and one for the client. The filter
  // drops the nulls, among them the one that stands for a missing client.
  return ofertas.flatMap((oferta) =>
    [
      retoDeOferta(oferta, "CAJERO", { id, nombre }),
      cliente && retoDeOferta(oferta, "CLIENTE", { id: cliente.id, nombre: aTexto(cliente.nombre_negocio) }),
    ].filter((reto) => reto !== null),
  );
}

/** The rewards for goals of the counter that run today, for everybody or for the caller. */
async function incentivosDe(call: Call, hoy: Dia): Promise<Incentivo[]> {
  const lista = await call.get("configuracion", "incentivosLista");
  // A missing start or end date is taken as today, so that side sets no bound. Both days count: a
  // reward that ends today still runs.
  return recordsIn(lista?.items)
    .map((item) => comoRegistro<Partial<IncentiveRule>>(aTexto(item.id), item))
    .filter(
      ({ metricType, assignedUserId, startDate = hoy, endDate = hoy }) =>
        metricType === "POS_TARGET" &&
        ["ALL", call.actor.userId].includes(aTexto(assignedUserId)) &&
        startDate <= hoy &&
        endDate >= hoy,
    );
}

/** A reward names its goal, or the register and what is measured there. */
function premia({ pos }: Incentivo, objetivo: ObjetivoVigente, caja: CajaGuardada): boolean {
  // A reward that names a goal is decided by that alone. The match is on objetivoId, not on the id
  // under which the progress is kept.
  if (pos?.objetivoId) return pos.objetivoId === objetivo.objetivoId;
  // Without a goal the till is matched by its name, as plegar writes it, so a till that is renamed
  // loses such rewards. A metric that is missing or is neither IMPORTE nor UNIDADES is taken as
  // VENTAS.
  const { metrica = "", cajaNombre } = pos ?? {};
  const medida = ["IMPORTE", "UNIDADES"].includes(metrica) ? metrica : "VENTAS";
  return (
    objetivo.tipo === "PUNTO" && medida === objetivo.metrica && plegar(cajaNombre) === plegar(caja.nombre)
  );
}

function leerPremio(regla: Incentivo): IncentivoObjetivo {
  const { id, posPaid, rewardType = "", bonusAmount, rewardDescription } = regla;
  return {
    id,
    pagado: Boolean(posPaid),
    rewardType,
    bonusAmount: aNumero(bonusAmount),
    rewardDescription: aTexto(rewardDescription),
  };
}
