import { type GrupoMenu, VISTA_INICIAL, type Vista, vistaAdmin } from "./vistas";

/** Entries of the menu that do something instead of opening a view. */
const ACCIONES_MENU = {
  APK_ANDROID_DOWNLOAD: { necesita: [], menu: ["OPERATIVO", 18] },
  LOGOUT: { necesita: [], menu: ["ADMINISTRATIVO", 29] },
} as const satisfies Readonly<Record<string, Vista>>;

function lugarEnMenu(vista: string): readonly [grupo: GrupoMenu, lugar: number] {
  const acciones: Readonly<Record<string, Vista>> = ACCIONES_MENU;
  const fila = Object.hasOwn(acciones, vista) ? acciones[vista] : vistaAdmin(vista);
  return fila?.menu ?? ["ADMINISTRATIVO", -1];
}

/** What the table doesn't place stands first among the administrative modules. */
function moduleCategoryOf(vista: string): GrupoMenu {
  return lugarEnMenu(vista)[0];
}

export interface EntradaMenu {
  view: string;
  label: string;
  color: string;
}

const ENTRADA_APK: EntradaMenu = { view: "APK_ANDROID_DOWNLOAD", label: "APP APK", color: "#16a34a" };

const GRUPOS_MODULOS: readonly { grupo: GrupoMenu; label: string }[] = [
  { grupo: "ESTRATEGICO", label: "Estratégico" },
  { grupo: "OPERATIVO", label: "Operativo" },
  { grupo: "ADMINISTRATIVO", label: "Administrativo" },
];

/** The menu as it is shown: the first view, the three groups each in its order, and the way out last. */
export function ordenarMenu(visibles: readonly EntradaMenu[]): EntradaMenu[] {
  const con = (vista: string) => visibles.filter(({ view }) => view === vista);
  const modulos = visibles.filter(
    ({ view }) => view !== VISTA_INICIAL && view !== "LOGOUT" && view !== ENTRADA_APK.view,
  );
  const ordenados = [...modulos, ENTRADA_APK].sort((a, b) => lugarEnMenu(a.view)[1] - lugarEnMenu(b.view)[1]);
  return [
    ...con(VISTA_INICIAL),
    ...GRUPOS_MODULOS.flatMap(({ grupo }) =>
      ordenados.filter(({ view }) => moduleCategoryOf(view) === grupo),
    ),
    ...con("LOGOUT"),
  ];
}
