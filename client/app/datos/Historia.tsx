/*
 * Keeps the visits, purchases and comments of the past in step with their source and publishes
 * them to the root, then draws its children inside the administration provider. Three local hooks
 * own the lists; `useSincronizacionHistorica` decides when to fetch and hands documents or changes
 * back through the callbacks given here. `useSituacion` turns role, view and device into the list
 * of wanted keys and the conditions for starting. Effects copy the results into `historia`, where
 * other modules read them.
 */
import { type ReactNode, useEffect } from "react";
import { useShallow } from "zustand/react/shallow";
import { puedeLeerLista } from "#domain/permisos/lectura";
import {
  type ClaveHistorica,
  useComentariosLocales,
  useFacturasCompraLocales,
  useSincronizacionHistorica,
  useVisitasLocales,
} from "../../data";
import { ProveedorDatosAdministracion } from "../../services";
import { clavesHistoricasActuales, priorizaAnalitica } from "../carga/datosDeVista";
import { enriquecerNombresVisitas } from "../estado/nombres";
import { cambiar, type Raiz, useRaiz } from "../estado/raiz";
import { categoriaRol, entradaOperativa, esSesionAdministrativa, idRolSesion } from "../estado/sesion";
import { esDispositivoMovil } from "../marco/dispositivo";
import { useDiferidos } from "./useDiferidos";

/** Visits, comments and purchases of all times, for the modules whose views look back. */
export function Historia({ children }: { children: ReactNode }): ReactNode {
  const visitas = useVisitasLocales();
  const comentarios = useComentariosLocales();
  const facturas = useFacturasCompraLocales();
  // The keys are taken apart from the rest because they are used twice: whole, and without the
  // comments for the full reading on mobiles.
  const { claves, ...situacion } = useSituacion();

  const sincronizacion = useSincronizacionHistorica({
    ...situacion,
    claves,
    clavesLecturaCompletaMovil: claves.filter((clave) => clave !== "comentarios"),
    // The lists are applied one after another, each awaited. A missing one is skipped, and a
    // failure rejects the whole call before the later lists are touched.
    async aplicarDocumentos(documentos) {
      if (documentos.visitas) {
        await visitas.aplicarDocumentosVisitas(documentos.visitas, enriquecerNombresVisitas);
      }
      if (documentos.facturasCompra)
        await facturas.aplicarDocumentosFacturasCompra(documentos.facturasCompra);
      if (documentos.comentarios) await comentarios.aplicarDocumentosComentarios(documentos.comentarios);
    },
    // Returns the length of what the local hook gives back for these changes, so the
    // synchronisation gets a number whatever the list.
    aplicarCambios(clave, cambios) {
      switch (clave) {
        case "visitas":
          return visitas.aplicarCambiosVisitas(cambios, enriquecerNombresVisitas).length;
        case "facturasCompra":
          return facturas.aplicarCambiosFacturasCompra(cambios).length;
        case "comentarios":
          return comentarios.aplicarCambiosComentarios(cambios).length;
      }
    },
    // Reads the refs at the time of the call, so even a callback kept from an earlier render sees
    // the current lists.
    obtenerInstantanea: () => ({
      visitas: visitas.referenciaVisitas.current,
      facturasCompra: facturas.referenciaFacturasCompra.current,
      comentarios: comentarios.referenciaComentarios.current,
    }),
  });

  const { estadosPorClave, asegurarClaves } = sincronizacion;
  // Lists and synchronisation state are published by separate effects, so a change of state alone
  // doesn't write the lists again.
  useEffect(() => {
    cambiar("historia", {
      visitas: visitas.visitas,
      facturasCompra: facturas.facturasCompra,
      comentarios: comentarios.comentarios,
    });
  }, [visitas.visitas, facturas.facturasCompra, comentarios.comentarios]);
  useEffect(() => {
    cambiar("historia", { estados: estadosPorClave, asegurarClaves });
  }, [estadosPorClave, asegurarClaves]);

  const administracion = useRaiz(useShallow(administracionDe));
  return (
    <ProveedorDatosAdministracion {...administracion} datosFacturasCompra={facturas}>
      {children}
    </ProveedorDatosAdministracion>
  );
}

/**
 * Declared outside the component and compared shallowly: the new object on each call redraws
 * nothing while its three values stay equal. `claveSesion` joins user and role, so it changes when
 * either does.
 */
function administracionDe(actual: Raiz) {
  return {
    esSesionAdministrativa: esSesionAdministrativa(actual),
    vista: actual.vistas.vistaAdministrativa,
    claveSesion: `${actual.sesion.sesion?.user}:${idRolSesion(actual)}`,
  };
}

/** Which lists are wanted now, and how they are to be brought. */
function useSituacion() {
  const { cargarComentarios, permitirComentarios, enReposo } = useDiferidos();
  // Comments need all three: the app at rest, a view that wants them, and a role that may see
  // them.
  const conComentarios = enReposo && cargarComentarios && permitirComentarios;
  const movil = esDispositivoMovil();
  // `filter` makes a new array every time; the shallow comparison looks at its elements, so equal
  // keys don't count as a change. An operational entry gets no histories at all, and for the
  // others the view's keys are narrowed to those the role may read.
  const claves = useRaiz(
    useShallow((actual): ClaveHistorica[] =>
      entradaOperativa(actual)
        ? []
        : clavesHistoricasActuales(
            { categoria: categoriaRol(actual) ?? "", movil, ...actual.vistas },
            { conComentarios },
          ).filter((clave) => puedeLeerLista(actual.sesion.rolAsignado, clave)),
    ),
  );
  const enInicio = useRaiz(
    (actual) => esSesionAdministrativa(actual) && actual.vistas.vistaAdministrativa === "DASHBOARD",
  );
  // The administrative dashboard and the seller wait until the interface is ready; everybody else
  // is enabled from the start.
  const habilitada = useRaiz(
    (actual) => actual.carga.interfazLista || !(enInicio || categoriaRol(actual) === "vendedor"),
  );
  const identidadSesion = useRaiz(({ sesion }) => sesion.sesion?.user);
  // Histories give way to the figures that somebody looks at.
  const inicioAutomatico = useRaiz((actual) => {
    const categoria = categoriaRol(actual) ?? "";
    // Off a mobile, a seller's histories start once the preloading of figures is marked with his
    // own user, so a mark left by somebody else doesn't count.
    if (categoria === "vendedor" && !movil) return actual.carga.usuarioPrecargaKpi === identidadSesion;
    // For the rest it is enough that the figures are settled, or that the open view doesn't put
    // them first.
    return actual.kpis.resuelto || !priorizaAnalitica({ categoria, movil, ...actual.vistas });
  });
  return {
    claves,
    habilitada,
    inicioAutomatico,
    identidadSesion,
    modoMovilPesado: movil,
    visitasSoloStorage: enInicio,
  };
}
