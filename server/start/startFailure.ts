import { DatabaseError } from "pg";
import type { Settings } from "../settings";

/** Why the system can't start, as one sentence that says what to do. */
export class StartFailure extends Error {}

const FOLDER_CODES = ["EACCES", "EPERM", "EROFS", "ENOTDIR"];

export function diskFull(folder: string): StartFailure {
  return new StartFailure(`El disco de "${folder}" está lleno. Libera espacio y arranca de nuevo.`);
}

/** The sentence for whoever has started the system; null for a failure that nobody has foreseen. */
export function startFailureText(error: unknown, settings: Settings): string | null {
  if (error instanceof StartFailure) return error.message;
  if (!(error instanceof Error)) return null;
  const { code, syscall, path }: NodeJS.ErrnoException = error;
  if (syscall === "listen") return listenFailureText(code, settings);
  if (settings.databaseUrl) return databaseFailureText(error, code, syscall);
  if (/^(ENOSPC|EDQUOT)|No space left on device/.test(error.message))
    return diskFull(settings.dataDir).message;
  // Containers may run under the number of a user whom nobody has entered.
  if (error.message.includes("could not look up effective user ID")) {
    return "La base de datos no se puede crear con un usuario que este equipo no conoce. Arranca con uno de /etc/passwd.";
  }
  if (path?.startsWith(settings.dataDir) && code && FOLDER_CODES.includes(code)) {
    return `No se puede escribir en "${path}". Revisa sus permisos o elige otra carpeta con DATA_DIR.`;
  }
  return null;
}

function listenFailureText(code: string | undefined, { port, host }: Settings): string {
  if (code === "EADDRINUSE")
    return `El puerto ${port} está ocupado. Cierra el otro programa o elige otro con PORT.`;
  if (code === "EACCES") return `Este usuario no puede usar el puerto ${port}. Elige otro con PORT.`;
  return `No se puede escuchar en "${host}". Revisa HOST.`;
}

/** Never with the address, which holds a password. */
function databaseFailureText(
  error: Error,
  code: string | undefined,
  syscall: string | undefined,
): string | null {
  if (syscall === "connect" || syscall === "getaddrinfo") {
    return "No hay respuesta de la base de datos de DATABASE_URL. Revisa la dirección y que esté encendida.";
  }
  if (!(error instanceof DatabaseError)) return null;
  if (code?.startsWith("28")) return "La base de datos de DATABASE_URL no acepta el usuario o la contraseña.";
  if (code === "3D000") return "La base de datos que nombra DATABASE_URL no existe.";
  if (code === "42501") return "El usuario de DATABASE_URL no puede crear tablas en su base de datos.";
  return null;
}
