/*
 * Builds the map's drawings as SVG text, each with its size and the point that stands on the
 * position. The two fixed icons are made once, when the module loads; the functions write their
 * arguments into a new string at each call. All pass through `icono`, where shapes are in grid
 * units but the anchor is in pixels.
 */
import type { IconoMapa } from "./adaptador";

export const ACCENT_COLOR = "#c6ff00";

/** The red pin that people know; its tip is the place. */
export const editPinSymbol: IconoMapa = icono(
  48,
  24,
  [24, 44],
  `<path d="M12 2C8.1 2 5 5.1 5 9c0 5.2 7 13 7 13s7-7.8 7-13c0-3.9-3.1-7-7-7z" fill="#EA4335" stroke="#B31412" stroke-width=".75"/><circle cx="12" cy="9" r="2.6" fill="#B31412"/>`,
);

/**
 * Grid and side are both 40, so one unit is one pixel and the anchor is the circle's centre.
 */
export const destinationFlagIcon: IconoMapa = icono(
  40,
  40,
  [20, 20],
  `<circle cx="20" cy="20" r="18.5" fill="#292b27" stroke="#fff" stroke-width="3"/><path d="M15 29V12.5m0 0c3.5-2 6.5 2 11 0v8.5c-4.5 2-7.5-2-11 0" fill="#fff" stroke="#fff" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/>`,
);

/** A stop of a route with its number. */
export function marcadorParada(numero: number, color: string): IconoMapa {
  // `color` is written into the attribute as it stands, so it has to be a valid colour before it
  // gets here. The number's dark outline is painted under its white fill and keeps it readable on
  // light colours.
  return icono(
    30,
    30,
    [15, 15],
    `<circle cx="15" cy="15" r="14" fill="${color}" stroke="#fff" stroke-width="2"/><text x="15" y="19.3" text-anchor="middle" font-family="Inter,Arial,sans-serif" font-size="12" font-weight="700" fill="#fff" stroke="#151614" stroke-opacity=".4" stroke-width="2" stroke-linejoin="round" paint-order="stroke">${numero}</text>`,
  );
}

/** The user's own car seen from above, turned by so many degrees. */
export function vehicleMarkerIcon(giro: number): IconoMapa {
  // The car turns about (32, 32), the middle of its grid. At 52 pixels for 64 units that is 32 ×
  // 52 / 64 = 26, the anchor, so turning never shifts it off its position. With 0 its front points
  // up, with 90 to the right.
  return icono(
    52,
    64,
    [26, 26],
    `<defs><linearGradient id="carroceria" x1="0" x2="1"><stop offset="0" stop-color="#dfe5db"/><stop offset=".5" stop-color="#ffffff"/><stop offset="1" stop-color="#cfd7ca"/></linearGradient></defs>
<g transform="rotate(${giro} 32 32)">
<ellipse cx="32" cy="34" rx="16" ry="25" fill="#151614" opacity=".16"/>
<g fill="#1d1f1c"><rect x="17.5" y="15" width="5" height="10" rx="2"/><rect x="41.5" y="15" width="5" height="10" rx="2"/><rect x="17.5" y="40" width="5" height="10" rx="2"/><rect x="41.5" y="40" width="5" height="10" rx="2"/></g>
<path d="M32 7c7.5 0 11.5 3 12 10l.5 14-.5 18c-.3 6-4.5 8-12 8s-11.7-2-12-8l-.5-18 .5-14c.5-7 4.5-10 12-10z" fill="url(#carroceria)" stroke="#6d7a68" stroke-width="1.5"/>
<path d="M23 24c5.5-3.2 12.5-3.2 18 0l-2.2 7c-4.2-1.4-9.4-1.4-13.6 0z" fill="#292b27"/>
<path d="M25.5 45.5c4.2 1.2 8.8 1.2 13 0l2 5c-5 2.4-12 2.4-17 0z" fill="#292b27"/>
<g fill="#c6ff00" stroke="#7fa300" stroke-width=".6"><rect x="22.5" y="11.5" width="5.5" height="3.6" rx="1.8"/><rect x="36" y="11.5" width="5.5" height="3.6" rx="1.8"/></g>
<g fill="#e5383b"><rect x="22.5" y="53" width="5" height="2.4" rx="1.2"/><rect x="36.5" y="53" width="5" height="2.4" rx="1.2"/></g>
</g>`,
  );
}

/** A square icon, drawn on a grid of `cuadricula` units; `ancla` is in pixels. */
function icono(lado: number, cuadricula: number, ancla: IconoMapa["ancla"], contenido: string): IconoMapa {
  // The `viewBox` scales the grid to the side. The red pin has 48 pixels for 24 units, a factor of
  // 2, so its tip at (12, 22) lands on its anchor [24, 44].
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${cuadricula} ${cuadricula}" width="${lado}" height="${lado}">${contenido}</svg>`;
  return { svg, ancho: lado, alto: lado, ancla };
}
