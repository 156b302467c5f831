import { Plus } from "lucide-react";
import { useState } from "react";
import { validarEstrategia } from "#domain/comercial/validacion";
import { comoRegistro } from "#domain/registro";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { deleteDocument } from "../../services";
import { activarOferta } from "../../services/ofertas";
import { showConfirm, showError, showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { Marco } from "../Marco";
import { DetalleOferta } from "./DetalleOferta";
import { EditorOferta } from "./EditorOferta";
import { ListaOfertas, type Oferta, tipoDeOferta } from "./ListaOfertas";

type Props = Pick<
  PropsAdministracion,
  | "ofertas"
  | "tiposOfertas"
  | "catalogo"
  | "clientes"
  | "segmentos"
  | "canales"
  | "rutas"
  | "listasDePrecios"
  | "formasDePago"
>;

/** What the company offers its clients: made, looked at, edited, switched on and off, and deleted. */
export default function Ofertas({ ofertas, ...listas }: Props) {
  const { tiposOfertas } = listas;
  const { has } = usePermissions();
  const [abierta, setAbierta] = useState<string | null>(null);
  const [editada, setEditada] = useState<{ oferta: Oferta | null } | null>(null);
  const registros = ofertas.map((oferta) => comoRegistro<Oferta>(oferta.id, oferta));
  const elegida = registros.find(({ id }) => id === abierta);
  const abrir = ({ id }: Oferta) => setAbierta(id);
  const alternar = async (id: string) => {
    const oferta = registros.find((una) => una.id === id);
    if (!oferta) return;
    const activar = oferta.activo !== true;
    // Its details say what is still missing; switched on, it would stay without effect and nobody would know.
    if (activar && !validarEstrategia(oferta).valida) return abrir(oferta);
    await guardarEstado(id, activar);
  };
  return (
    <Marco
      formulario={
        editada && <EditorOferta {...listas} oferta={editada.oferta} alCerrar={() => setEditada(null)} />
      }
      modulo="OFERTAS"
      titulo="Ofertas"
      subtitulo="Lo que la empresa ofrece a sus clientes"
      acciones={
        has("ofertas:crear") && (
          <BotonAccion
            principal
            tono="azul"
            icono={<Plus size={15} />}
            onClick={() => setEditada({ oferta: null })}
          >
            Nueva oferta
          </BotonAccion>
        )
      }
    >
      <ListaOfertas
        ofertas={registros}
        tiposOfertas={tiposOfertas}
        canToggle={has("ofertas:activar_desactivar") || has("ofertas:editar")}
        canEdit={has("ofertas:editar")}
        canDelete={has("ofertas:eliminar")}
        selectedOfferId={abierta}
        onRowSelect={abrir}
        onView={abrir}
        onEdit={(oferta) => setEditada({ oferta })}
        onToggleActive={alternar}
        onDelete={(id) => showConfirm("OFERTAS_DELETE_CONFIRM", () => eliminar(id))}
      />
      {elegida && (
        <DetalleOferta
          oferta={elegida}
          tipo={tipoDeOferta(elegida, tiposOfertas)}
          onClose={() => setAbierta(null)}
        />
      )}
    </Marco>
  );
}

async function guardarEstado(id: string, activo: boolean): Promise<void> {
  try {
    await activarOferta(id, activo);
  } catch (fallo) {
    console.error("[Ofertas] No se pudo cambiar el estado:", fallo);
    showError("OFERTAS_STATUS_CHANGE_ERROR");
  }
}

async function eliminar(id: string): Promise<void> {
  try {
    await deleteDocument("ofertas", id);
    showSuccess("OFERTAS_DELETE_SUCCESS");
  } catch (fallo) {
    console.error("[Ofertas] No se pudo eliminar:", fallo);
    showError("OFERTAS_DELETE_ERROR");
  }
}
