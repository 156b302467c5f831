import { setImmediate as respirar } from "node:timers/promises";
import { sumarDias } from "#domain/tiempo";
import { CAPITULOS } from "./capitulos";
import type { DatosEmpresa } from "./datos/datos";
import { Empresa, type Lugar } from "./empresa";
import { relacionesRotas } from "./relaciones/relaciones";

/** Lets a company live from its first day to now, and makes sure that its books agree. */
export async function construirEmpresa(datos: DatosEmpresa, lugar: Lugar): Promise<Empresa> {
  const empresa = new Empresa(datos, lugar);
  const primerDia = sumarDias(empresa.hoy, -datos.pedidos.dias);
  empresa.irA(sumarDias(primerDia, -1), "08:00");
  const capitulos = CAPITULOS.map((crear) => crear(empresa));
  for (const capitulo of capitulos) await capitulo.fundar?.();
  for (let dia = primerDia; dia <= empresa.hoy; dia = sumarDias(dia, 1)) {
    const sucesos = [];
    for (const capitulo of capitulos) sucesos.push(...((await capitulo.jornada?.(dia)) ?? []));
    sucesos.sort((a, b) => (a.hora < b.hora ? -1 : a.hora > b.hora ? 1 : 0));
    for (const { hora, ocurrir } of sucesos) {
      empresa.irA(dia, hora);
      await ocurrir();
    }
    // Nothing here waits for anybody: a server that builds the company would answer nobody meanwhile.
    await respirar();
  }
  for (const capitulo of capitulos) {
    await capitulo.cerrar?.();
    await respirar();
  }
  const rotas = await relacionesRotas(empresa.historia);
  if (rotas.length > 0) {
    throw new Error(`The demo company's books don't agree:\n${rotas.slice(0, 20).join("\n")}`);
  }
  return empresa;
}
