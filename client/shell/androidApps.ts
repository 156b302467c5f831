/**
 * Describes the Android packages on offer as plain data, held in a read-only list that its users
 * walk through in order. The script of the downloads path turns each entry into one link: `href`
 * becomes the target, `label` the text, `icon` goes to `drawing`, and `color` is set as the style
 * colour of the result. The links are appended in the order of the list, so moving an entry moves
 * its link on the splash.
 */
export interface AndroidApp {
  id: "vendedor" | "mercaderista" | "entregador" | "supervisor";
  label: string;
  href: string;
  color: string;
  /** Outline drawing, the path data of a 24-unit square. */
  icon: string;
}

/** The packages for the roles in the field, as the splash and the downloads page offer them. */
export const APPS_ANDROID: readonly AndroidApp[] = [
  {
    id: "vendedor",
    label: "Vendedor",
    href: "/downloads/talvo-vendedor.apk",
    color: "#315eea",
    icon: "M16 20V4a2 2 0 0 0-2-2h-4a2 2 0 0 0-2 2v16M4 6h16a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2Z",
  },
  {
    id: "mercaderista",
    label: "Mercaderista",
    href: "/downloads/talvo-mercaderista.apk",
    color: "#d946ef",
    icon: "M9 2h6a1 1 0 0 1 1 1v2a1 1 0 0 1-1 1H9a1 1 0 0 1-1-1V3a1 1 0 0 1 1-1ZM16 4h2a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h2M9 14l2 2 4-4",
  },
  {
    id: "entregador",
    label: "Entregador",
    href: "/downloads/talvo-entregador.apk",
    color: "#7c3aed",
    icon: "M14 18V6a2 2 0 0 0-2-2H4a2 2 0 0 0-2 2v11a1 1 0 0 0 1 1h2M15 18H9M19 18h2a1 1 0 0 0 1-1v-3.65a1 1 0 0 0-.22-.62l-3.48-4.35a1 1 0 0 0-.78-.38H14M19 18a2 2 0 1 1-4 0 2 2 0 0 1 4 0ZM9 18a2 2 0 1 1-4 0 2 2 0 0 1 4 0Z",
  },
  {
    id: "supervisor",
    label: "Supervisor",
    href: "/downloads/talvo-supervisor.apk",
    color: "#ef4444",
    icon: "M20 13c0 5-3.5 7.5-7.66 8.95a1 1 0 0 1-.67-.01C7.5 20.5 4 18 4 13V6a1 1 0 0 1 1-1c2 0 4.5-1.2 6.24-2.72a1.17 1.17 0 0 1 1.52 0C14.51 3.81 17 5 19 5a1 1 0 0 1 1 1ZM9 12l2 2 4-4",
  },
];
