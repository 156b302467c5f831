/*
 * Keeps the shared list of people and of roles up to date, through two components that draw
 * nothing and write to `personas`. The signed-in person's own profile is fetched first, so that
 * his record needn't wait for the whole list. The whole list then comes either from the live
 * directory or from the users published with the KPI snapshot, never from both subscriptions at
 * once. Both effects of the users' component write the same list, so their order counts when the
 * person changes.
 */
import { useEffect } from "react";
import { normalizeRole, puedeGestionarUsuarios } from "#domain/permisos/roles";
import { getUserProfile, subscribeMergedUsers } from "../../auth";
import { useLiveCollection, waitForAuthReady } from "../../data";
import { usaProyeccionKpi } from "../carga/datosDeVista";
import { cambiar, raiz, useRaiz } from "../estado/raiz";
import { conPropio, normalizarUsuario, type UsuarioBase } from "../estado/registros";
import { categoriaSesion, entradaOperativa, usuarioDeSesion } from "../estado/sesion";

/** The people of the company: first the one who works here, then everybody. */
export function Personas() {
  return (
    <>
      <Usuarios />
      <Roles />
    </>
  );
}

function Usuarios(): null {
  const usuario = useRaiz(usuarioDeSesion);
  const conDirectorio = useRaiz((actual) => actual.carga.interfazLista && entradaOperativa(actual) !== "POS");
  // Undefined while the open view doesn't work with the KPI projection, which leaves the second
  // effect idle and lets the directory be followed.
  const publicados = useRaiz((actual) => {
    const conCifras = usaProyeccionKpi({
      categoria: categoriaSesion(actual) ?? "",
      movil: false,
      ...actual.vistas,
    });
    return conCifras ? actual.kpis.snapshot?.users : undefined;
  });
  // A boolean as dependency, so that a newer publication doesn't drop and reopen the directory.
  const hayPublicados = publicados !== undefined && publicados.length > 0;

  useEffect(() => {
    let abierto = true;
    // Once the directory has answered with people, a profile that arrives late no longer writes
    // over its list.
    let directorioRecibido = false;
    const mostrar = (usuarios: readonly UsuarioBase[]) => {
      if (abierto) cambiar("personas", { usuarios, cargandoUsuarios: false });
    };
    const cargarPerfil = async () => {
      try {
        await waitForAuthReady();
        const perfil = await getUserProfile(usuario);
        if (perfil && abierto && !directorioRecibido) {
          mostrar(conPropio(raiz().personas.usuarios, normalizarUsuario({ ...perfil.data, id: perfil.id })));
        }
      } catch (error) {
        console.warn("[Users] No fue posible cargar el perfil propio:", error);
      }
      // Reached after a failure or a missing profile, too, so that the loading state ends in each
      // case.
      if (abierto) cambiar("personas", { cargandoUsuarios: false });
    };
    // The list is emptied only when this person isn't in it. A rerun because `conDirectorio`
    // changed keeps what is already shown.
    if (!raiz().personas.usuarios.some(({ id }) => id === usuario)) {
      cambiar("personas", { usuarios: [], cargandoUsuarios: true, directorioListo: false });
    }
    void cargarPerfil();
    const dejar =
      conDirectorio && !hayPublicados
        ? subscribeMergedUsers(
            normalizarUsuario,
            (usuarios) => {
              // An empty directory isn't shown as a list: the own profile is asked for again
              // instead.
              if (usuarios.length === 0) return void cargarPerfil();
              directorioRecibido = true;
              mostrar(usuarios);
              cambiar("personas", { directorioListo: true });
            },
            (error) => {
              console.error("[Users] subscribeMergedUsers failed:", error);
              void cargarPerfil();
            },
            { orderByField: "username" },
          )
        : undefined;
    return () => {
      abierto = false;
      dejar?.();
    };
  }, [usuario, conDirectorio, hayPublicados]);

  useEffect(() => {
    if (!publicados || publicados.length === 0) return;
    const usuarios = publicados.map(({ id, data }) => normalizarUsuario({ ...data, id }));
    // The person's own profile is newer than any publication: his role depends on it.
    const propio = raiz().personas.usuarios.find(({ id }) => id === usuario);
    // Runs after the effect above in the same pass, so a list just emptied for a new person is
    // filled again here. With a publication no directory is followed, hence `directorioListo` is
    // set here.
    cambiar("personas", { usuarios: propio ? conPropio(usuarios, propio) : usuarios, directorioListo: true });
  }, [publicados, usuario]);
  return null;
}

/** Everybody knows his own role; who manages people sees them all. */
function Roles(): null {
  const rolAsignado = useRaiz(({ sesion }) => sesion.rolAsignado);
  const enabled = puedeGestionarUsuarios(rolAsignado, true);
  const { data, loading } = useLiveCollection("roles", normalizeRole, { orderByField: "nombre", enabled });
  useEffect(() => {
    const propio = rolAsignado ? [rolAsignado] : [];
    // While the roles load, or if none come, the person's own role stands in; without an assigned
    // role the list is empty.
    cambiar("personas", { roles: enabled && !loading && data.length > 0 ? data : propio });
  }, [rolAsignado, enabled, loading, data]);
  return null;
}
