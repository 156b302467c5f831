import { fusionarRemuneracionUsuarios } from "#domain/incentivos/remuneracion";
import { puedeLeerLista } from "#domain/permisos/lectura";
import { rutaSugerida } from "#domain/visitas/rutaSugerida";
import { derivar } from "./derivar";
import { categoriaRol, sinCifras } from "./sesion";

/** What is worked out of the shared lists. */

export const usuariosConRemuneracion = derivar(
  ({ personas }) => [personas.usuarios, personas.remuneracionRules],
  fusionarRemuneracionUsuarios,
);

/** What hasn't come to this device yet, by lists: what there is of them isn't all, and an empty one says nothing. */
export const listasPorLlegar = derivar(
  ({ bases, historia, kpis, maestros, personas, sesion }) => [
    bases.clientes.length === 0 && bases.estadoClientes !== "ready",
    (bases.catalogo.length === 0 && bases.estadoCatalogo !== "ready") ||
      // Without its price lists no product has a price.
      (bases.cargandoPrecios && maestros.listasDePrecios.length === 0),
    !bases.ofertasListas,
    historia.estados.visitas !== "ready" && puedeLeerLista(sesion.rolAsignado, "visitas"),
    !personas.directorioListo,
    kpis.kpis.length === 0 && kpis.snapshot === null && !sinCifras({ sesion }),
  ],
  (clientes, productos, ofertas, visitas, personas, indicadores) => ({
    clientes,
    productos,
    ofertas,
    visitas,
    personas,
    indicadores,
  }),
);

export const nombresDeEmpaques = derivar(
  ({ maestros }) => [maestros.empaquesConfig],
  (empaques) => empaques.map(({ nombre }) => nombre),
);

export const clienteSeleccionado = derivar(
  ({ bases, vistas }) => [bases.clientes, vistas.clienteSeleccionadoId],
  (clientes, elegido) => clientes.find(({ codigo }) => codigo === elegido),
);

export const facturaCompraSeleccionada = derivar(
  ({ historia, vistas }) => [historia.facturasCompra, vistas.facturaSeleccionadaId],
  (facturas, elegida) => facturas.find(({ id }) => id === elegida) ?? null,
);

/** Whom to visit today, for everybody but sellers: they have their own routes. */
export const rutaSugeridaDeHoy = derivar(
  (raiz) => [raiz.bases.clientes, categoriaRol(raiz), raiz.calendario.hoy],
  (clientes, categoria, hoy) => (categoria === "vendedor" ? [] : rutaSugerida(clientes, hoy)),
);
