import { Download } from "lucide-react";
import { productosEnCsv } from "#domain/cargue/productos";
import { diaEnBogota } from "#domain/tiempo";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { serverNow } from "../../data";
import { descargarTabla } from "../../ui/descargar";
import { BotonAccion } from "../../ui/toolbar";

/** Keeps the products as they are now in a file that brings them back: the way out of a list that was wrong. */
export function DescargarProductos() {
  const { catalogo, listasDePrecios, porLlegar } = useOficina("catalogo", "listasDePrecios", "porLlegar");
  const { has } = usePermissions();
  function descargar() {
    const derechos = { conCostos: has("productos:ver_costos"), conPrecios: has("productos:ver_precios") };
    const tabla = productosEnCsv(catalogo, listasDePrecios, derechos);
    descargarTabla(`productos_${diaEnBogota(serverNow())}`, tabla);
  }
  return (
    <BotonAccion
      icono={<Download size={15} />}
      title="Los productos como están ahora, para volver a cargarlos"
      disabled={porLlegar.productos || catalogo.length === 0}
      onClick={descargar}
    >
      Descargar
    </BotonAccion>
  );
}
