/*
 * Keeps the offer whose picture is being looked at: the handler sets it, and the modal built from
 * it stays on screen until closing sets it back to null.
 */
import { type ReactNode, useState } from "react";
import { AdminModal } from "../ui/frames/AdminModal";
import type { Acciones, OfertaDePedido } from "./tarjeta/propiedades";

/** Shows the client what an offer looks like. */
export function useImagenDeOferta(): Pick<Acciones, "handleViewOfferImage"> & { imagenDeOferta: ReactNode } {
  const [oferta, setOferta] = useState<OfertaDePedido | null>(null);
  return {
    // The first argument goes unused; the offer in the second one is what opens the modal.
    handleViewOfferImage: (_suceso, vista) => setOferta(vista),
    imagenDeOferta: oferta && (
      <AdminModal open onClose={() => setOferta(null)} title={oferta.nombre ?? "Oferta"} maxWidth="720px">
        <img
          src={oferta.url_imagen}
          alt={oferta.nombre}
          style={{ display: "block", maxWidth: "100%", margin: "0 auto" }}
        />
      </AdminModal>
    ),
  };
}
