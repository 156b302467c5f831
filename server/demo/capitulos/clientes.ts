/*
 * Registers clients, suppliers and credits before the first day, and switches off some clients
 * after the last. Clients and suppliers go through `guardar` to the same server function, and
 * credits follow because they refer to clients by code. `clienteDe` joins a row of the table with
 * its neighbourhood, its credit, a seller and random details. The numbers already given out are
 * shared over the loop, so that two shops can have the same one.
 */
import type { Cliente } from "#domain/clientes/cliente";
import { sumarDias } from "#domain/tiempo";
import type { CrearCapitulo } from "../capitulo";
import { type FilaCliente, PRESTADORES } from "../datos/clientes";
import { BARRIOS } from "../datos/lugares";
import { CANALES, FORMAS_DE_PAGO, RUTAS, SEGMENTOS } from "../datos/maestros";
import { conDigitoDeVerificacion } from "../datos/nit";
import type { Empresa } from "../empresa";

const HORARIOS = ["7:00 a. m. – 12:00 m.", "8:00 a. m. – 5:00 p. m.", "2:00 p. m. – 6:00 p. m."];
/** Two shops of one owner invoice under one NIT. */
const NIT_COMPARTIDO = { C033: "C032" } as const;

/** Clients with their credit, and those who are bought from. */
export const clientes: CrearCapitulo = (empresa) => ({
  async fundar() {
    const { datos } = empresa;
    // Filled while the rows are gone through in order: C032 has to stand before C033 in the table,
    // or C033 gets a number of its own.
    const nits = new Map<string, string>();
    for (const fila of datos.clientes) {
      const cliente = clienteDe(empresa, fila, nits);
      await guardar(empresa, fila[0], cliente);
    }
    for (const [codigo, empresaProveedora, contacto, nit, ciudad] of [...datos.proveedores, ...PRESTADORES]) {
      await guardar(empresa, codigo, {
        nombre: empresaProveedora,
        nombre_negocio: empresaProveedora,
        encargado_compras: contacto,
        razon_social: empresaProveedora,
        nit: conDigitoDeVerificacion(nit),
        ciudad,
        es_proveedor: true,
        tipo_contacto: "BENEFICIARIO_PROVEEDOR",
        celular: celular(empresa),
        activo: true,
      });
    }
    // Comes after the clients are saved. Version 0 goes with a first configuration, so a client
    // should appear once in the list.
    for (const [clienteId, cupo, dias, planPagos] of datos.creditos) {
      const configuracion = { clienteId, habilitado: true, cupo, dias, planPagos, version: 0 };
      await empresa.llamar(empresa.usuario("contabilidad"), "configurarCreditoCliente", configuracion);
    }
  },
  /** Nobody sells to a client who is no client any more: he is switched off last. */
  async cerrar() {
    for (const [codigo, , , , , , , particular] of empresa.datos.clientes) {
      if (particular?.activo === false) await guardar(empresa, codigo, { activo: false });
    }
  },
});

async function guardar(empresa: Empresa, clienteId: string, cliente: Cliente): Promise<void> {
  await empresa.llamar(empresa.usuario("administrador"), "guardarClienteSeguro", {
    clienteId,
    cliente,
    opciones: { requestId: empresa.id("cliente") },
  });
}

function clienteDe(empresa: Empresa, fila: FilaCliente, nits: Map<string, string>): Cliente {
  const [codigo, negocio, persona, lugar, direccion, canal, ritmo, particular = {}] = fila;
  const { azar, datos } = empresa;
  const barrio = BARRIOS[lugar];
  if (!barrio) throw new Error(`There is no ${lugar}.`);
  // The shift is in hundred-thousandths of a degree: 250 is 0.0025 degrees, or somewhat under 300
  // metres of latitude.
  const lat = desviado(barrio.lat, azar.entre(-250, 250));
  const lng = desviado(barrio.lng, azar.entre(-250, 250));
  const compartido = Object.entries(NIT_COMPARTIDO).find(([uno]) => uno === codigo)?.[1] ?? "";
  // A client who shares takes the number already noted for the other shop; one without a partner
  // finds none and draws a new one.
  const nit = nits.get(compartido) ?? conDigitoDeVerificacion(String(azar.entre(28_100_000, 93_400_000)));
  nits.set(codigo, nit);
  const mayorista = canal === "Mayorista";
  const aCredito = datos.creditos.find(([cliente]) => cliente === codigo);
  // Two neighbouring routes go to one seller: positions 0 and 1 to the first, 2 and 3 to the
  // second. The order of `RUTAS` therefore decides who visits whom.
  const vendedor = empresa.usuario("vendedor", Math.floor(RUTAS.indexOf(barrio.ruta) / 2));
  // The client's own particulars override the general values, but not `activo`, which comes after
  // them. The form of payment follows the credit: 30 days takes position 3, 8 days position 2, and
  // without credit a draw decides between 0 and 1. The creation date lies before the orders begin:
  // with 60 days of orders and a draw of 100 it is 160 days ago.
  return {
    nombre: persona,
    nombre_negocio: negocio,
    encargado_compras: persona,
    nit,
    segmento: SEGMENTOS[CANALES.indexOf(canal)] ?? "",
    canal,
    celular: celular(empresa),
    telefono: "",
    correo: "",
    direccion,
    barrio: lugar,
    ciudad: barrio.ciudad,
    departamento: "Tolima",
    region: "Centro",
    ruta: barrio.ruta,
    zona: barrio.ruta,
    vendedor: datos.personas[vendedor]?.nombre ?? "",
    vendedor_id: vendedor,
    lista_precios: mayorista ? "lista-2" : "lista-1",
    forma_de_pago_id: FORMAS_DE_PAGO[aCredito ? (aCredito[2] > 15 ? 3 : 2) : azar.ocurre(75) ? 0 : 1]?.id,
    exige: "Remision",
    horario_recepcion: azar.uno(HORARIOS),
    gps_lat: lat,
    gps_lon: lng,
    gps_url: `${empresa.settings.page.mapsSite}/@${lat},${lng},17z`,
    frecuencia_dias: ritmo === "diario" ? 2 : ritmo === "frecuente" ? 7 : 15,
    fecha_creacion: sumarDias(empresa.hoy, -datos.pedidos.dias - azar.entre(5, 900)),
    es_mayorista: mayorista,
    es_proveedor: false,
    tipo_contacto: "CLIENTE",
    ...particular,
    // He is still sold to for a while.
    activo: true,
  };
}

/** Within a few streets of the middle of the neighbourhood. */
function desviado(grados: number, cienMilesimas: number): number {
  // Adding in whole hundred-thousandths keeps five decimals: 4.43889 shifted by 120 becomes
  // 4.44009.
  return Math.round(grados * 100_000 + cienMilesimas) / 100_000;
}

/**
 * A 3, two digits of prefix and seven more make the ten digits of a Colombian mobile number.
 */
function celular({ azar }: Empresa): string {
  return `3${azar.uno(["10", "12", "14", "20", "15", "02"])}${azar.entre(2_000_000, 8_999_999)}`;
}
