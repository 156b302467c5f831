import { IMPRESION_PREDETERMINADA } from "#domain/configuracion/ajustesApp";
import { ensureFirstRecords } from "../../start/firstRecords";
import type { CrearCapitulo } from "../capitulo";
import { BODEGAS, CUENTAS, MAESTROS } from "../datos/maestros";

/** The company's own data, its lists, warehouses and treasury accounts. */
export const ajustes: CrearCapitulo = ({ store, datos }) => ({
  async fundar() {
    await ensureFirstRecords(store);
    await store.commit(async (tx) => {
      for (const [documento, maestro] of Object.entries(MAESTROS))
        tx.set("configuracion", documento, maestro);
      tx.set("configuracion", "maestroCategorias", {
        items: datos.categorias.map(({ prefijo, nombre }) => ({ id: prefijo, nombre })),
      });
      tx.set("configuracion", "ajustesApp", {
        settings: {
          ...datos.ajustes,
          logoUrl: "",
          headerLogoUrl: "",
          menuExpandedLogoUrl: "",
          menuCollapsedLogoUrl: "",
          logoScale: 100,
          headerLogoScale: 100,
          menuExpandedLogoScale: 100,
          menuCollapsedLogoScale: 100,
          defaultPrintFormat: "letter",
          printSettings: IMPRESION_PREDETERMINADA,
        },
      });
      // Raised together with `forceUpdate`, it has all open pages look for a new version.
      tx.set("appConfig", "syncVersion", { version: "2.2.0", forceUpdate: false });
      tx.merge("configuracion", "maestroMensajes", {
        items: { CLIENTE_SIN_GPS: "Este cliente aún no tiene ubicación. Guárdala cuando lo visites." },
      });
      for (const [id, nombre] of Object.entries(BODEGAS)) {
        tx.create("inventario_bodegas", id, { nombre, activa: true, revision: 1 });
      }
      for (const [codigo, nombre, tipo, usos] of CUENTAS) {
        // Some of them every company has, under a name of no place.
        tx.set("tesoreria_cuentas", codigo, { codigo, nombre, tipo, activa: true, usos: [...usos] });
      }
    });
  },
});
