/*
 * Draws the administration screen for offers and keeps its three pieces of state: the offer open
 * in the detail, the one in the editor, and a finished one waiting for a new last day. The list
 * and its buttons call handlers that either set one of these states or write through the two
 * functions at the end, guardarEstado and eliminar. Both of those turn a failure into a message
 * instead of letting it escape to the caller. Switching an offer on first passes two checks, and
 * each can lead to a panel or dialog instead of a write.
 */
import { Plus } from "lucide-react";
import { useMemo, useState } from "react";
import { haTerminado } from "#domain/ofertas/patronesCompra";
import { comoRegistro } from "#domain/registro";
import { type Dia, diaEnBogota, diaEscrito } from "#domain/tiempo";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { serverNow } from "../../data";
import { CatalogoElegible } from "../../productos/catalogoElegible";
import { deleteDocument } from "../../services";
import { activarOferta } from "../../services/ofertas";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { showConfirm, showError, showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { Marco } from "../Marco";
import { motivosDeOferta } from "./condiciones";
import { DetalleOferta } from "./DetalleOferta";
import { EditorOferta } from "./EditorOferta";
import { useEmpresaDeOfertas } from "./empresa";
import { ListaOfertas, type Oferta, tipoDeOferta } from "./ListaOfertas";
import { tiposConNombre } from "./mecanicas";

const useDatos = () =>
  useOficina(
    "ofertas",
    "porLlegar",
    "tiposOfertas",
    "catalogo",
    "clientes",
    "segmentos",
    "canales",
    "rutas",
    "listasDePrecios",
    "formasDePago",
  );

/** What the company offers its clients: made, looked at, edited, switched on and off, and deleted. */
export default function Ofertas() {
  const { ofertas, porLlegar, catalogo, ...listas } = useDatos();
  const tiposOfertas = useMemo(() => tiposConNombre(listas.tiposOfertas), [listas.tiposOfertas]);
  const empresa = useEmpresaDeOfertas(listas);
  const { has } = usePermissions();
  // Holds an id and not the record, so the detail is looked up again on each render and shows the
  // offer as it now stands.
  const [abierta, setAbierta] = useState<string | null>(null);
  // Null means no editor; an object whose oferta is null means the editor is open for a new offer.
  // The wrapper keeps these two cases apart.
  const [editada, setEditada] = useState<{ oferta: Oferta | null } | null>(null);
  const [terminada, setTerminada] = useState<Oferta | null>(null);
  const registros = ofertas.map((oferta) => comoRegistro<Oferta>(oferta.id, oferta));
  // Undefined when nothing is open, and also once the open offer has left the list, so the detail
  // closes by itself after a deletion.
  const elegida = registros.find(({ id }) => id === abierta);
  const abrir = ({ id }: Oferta) => setAbierta(id);
  const alternar = async (id: string) => {
    const oferta = registros.find((una) => una.id === id);
    if (!oferta) return;
    // Anything but exactly true counts as off, so an offer without the field gets switched on.
    const activar = oferta.activo !== true;
    // Its details say what is still missing; switched on, it would stay without effect and nobody would know.
    if (activar && motivosDeOferta(oferta).length > 0) return abrir(oferta);
    // Comes after the check for missing conditions, so an offer that is both incomplete and over
    // opens its details first. Switching off skips both checks and is written at once.
    if (activar && haTerminado(oferta, diaEnBogota(serverNow()))) return setTerminada(oferta);
    // The answer can be ignored here because guardarEstado has already shown the error; no new
    // last day is sent along.
    await guardarEstado(id, activar);
  };
  return (
    <Marco
      formulario={
        editada && (
          <EditorOferta
            catalogo={catalogo}
            tiposOfertas={tiposOfertas}
            empresa={empresa}
            oferta={editada.oferta}
            alCerrar={() => setEditada(null)}
          />
        )
      }
      modulo="OFERTAS"
      titulo="Ofertas"
      subtitulo="Lo que la empresa ofrece a sus clientes"
      subtituloCorto="Para los clientes"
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
        porLlegar={porLlegar.ofertas}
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
        <CatalogoElegible value={catalogo}>
          <DetalleOferta
            oferta={elegida}
            tipo={tipoDeOferta(elegida, tiposOfertas)}
            empresa={empresa}
            onClose={() => setAbierta(null)}
          />
        </CatalogoElegible>
      )}
      {terminada && <ReactivarOferta oferta={terminada} alCerrar={() => setTerminada(null)} />}
    </Marco>
  );
}

/** An offer whose last day has passed would be switched on and still be given to nobody. */
function ReactivarOferta({ oferta, alCerrar }: { oferta: Oferta; alCerrar: () => void }) {
  const hoy = diaEnBogota(serverNow());
  const [hasta, setHasta] = useState("");
  useUnsavedWork(hasta);
  // Both days are compared as text. The empty string sorts before everything, so without the first
  // test the error would show before a day is chosen. The comparison is strict, so today itself is
  // accepted.
  const pasada = hasta !== "" && hasta < hoy;
  return (
    <DialogoFormulario
      titulo={`Activar ${oferta.nombre}`}
      subtitulo={`Terminó el ${diaEscrito(oferta.fecha_fin ?? "")}.`}
      texto="Activar"
      listo={hasta !== "" && !pasada}
      guardar={() => guardarEstado(oferta.id, true, hasta)}
      alCerrar={alCerrar}
    >
      <CampoFecha
        etiqueta="Nuevo último día *"
        error={pasada ? "Elige hoy o un día posterior." : undefined}
        value={hasta}
        onValueChange={setHasta}
      />
    </DialogoFormulario>
  );
}

/** Answers whether it was done. */
async function guardarEstado(id: string, activo: boolean, hasta?: Dia): Promise<boolean> {
  try {
    // Only the reactivation dialog passes hasta; from the list it is undefined.
    await activarOferta(id, activo, hasta);
    return true;
  } catch (fallo) {
    console.error("[Ofertas] No se pudo cambiar el estado:", fallo);
    showError("OFERTAS_STATUS_CHANGE_ERROR");
    // False rather than a rethrow: the dialog hands this promise on as its guardar result, and the
    // list's toggle has no catch of its own.
    return false;
  }
}

/**
 * Runs only as the callback of the confirmation. It leaves the selection alone, since the detail
 * depends on the offer still being found in the list.
 */
async function eliminar(id: string): Promise<void> {
  try {
    await deleteDocument("ofertas", id);
    showSuccess("OFERTAS_DELETE_SUCCESS");
  } catch (fallo) {
    console.error("[Ofertas] No se pudo eliminar:", fallo);
    showError("OFERTAS_DELETE_ERROR");
  }
}
