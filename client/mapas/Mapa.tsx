/*
 * Wraps the lazily imported map in `OverPage`; both get the same `onClose`, so closing from either
 * reaches the caller.
 */
import { lazyView } from "../shell/lazyView";
import { OverPage } from "../ui/frames/OverPage";
import type { MapModalProps } from "./MapModal";

const MapModal = lazyView(() => import("./MapModal"));

/** The map, wherever it is opened. */
export function Mapa(props: MapModalProps) {
  return (
    <OverPage title="Mapa" onClose={props.onClose}>
      <MapModal {...props} />
    </OverPage>
  );
}
