import { Suspense } from "react";
import { ErrorBoundary } from "../shell/ErrorBoundary";
import { lazyView, retryFailedViews } from "../shell/lazyView";
import { AdminModal } from "../ui/frames/AdminModal";
import type { MapModalProps } from "./MapModal";

const MapModal = lazyView(() => import("./MapModal"));

/**
 * The map, wherever it is opened. It loads when it is first shown: should it not come, that is told in a dialog of its own,
 * and what lies under it stays, with all that was typed.
 */
export function Mapa(props: MapModalProps) {
  function cerrar() {
    // The next touch asks for it anew.
    retryFailedViews();
    props.onClose();
  }
  return (
    <ErrorBoundary
      name="Mapa"
      frame={(fallo) => (
        <AdminModal open title="Mapa" maxWidth="450px" useSheetMobile onClose={cerrar}>
          {fallo}
        </AdminModal>
      )}
    >
      <Suspense fallback={null}>
        <MapModal {...props} />
      </Suspense>
    </ErrorBoundary>
  );
}
