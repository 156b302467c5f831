import { Crosshair, List, MapPin, Navigation, Square, X } from "lucide-react";

/** The icons of the map's controls, each in its one size. */
export const mapModalIcons = {
  MapPin: <MapPin size={18} aria-hidden />,
  Close: <X size={24} aria-hidden />,
  Route: <Navigation size={16} aria-hidden />,
  Navigate: <Navigation size={16} aria-hidden />,
  Stop: <Square size={16} aria-hidden />,
  Crosshair: <Crosshair size={16} aria-hidden />,
  List: <List size={16} aria-hidden />,
};
