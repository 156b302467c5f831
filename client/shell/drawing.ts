/** An outline drawing, from the path data of a 24-unit square. For what is shown before the application is there. */
export function drawing(icon: string): SVGSVGElement {
  const svg = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  svg.setAttribute("viewBox", "0 0 24 24");
  svg.setAttribute("aria-hidden", "true");
  const line = document.createElementNS("http://www.w3.org/2000/svg", "path");
  line.setAttribute("d", icon);
  svg.append(line);
  return svg;
}
