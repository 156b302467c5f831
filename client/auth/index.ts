/** Who is signed in, with which role and which rights. */
export { LoginScreen } from "./login/LoginScreen";
export {
  ENTRY_PERMISSIONS,
  getRoleMeta,
  LOGIN_ROLE_ICONS,
  LOGIN_ROLE_TILES,
  type LoginRoleTile,
  type OperationalEntry,
  type RoleMeta,
  tileOfRole,
} from "./login/loginRoles";
export { type OnLogin, SignInRefusal } from "./login/signIn";
export {
  type PermissionsContextValue,
  PermissionsProvider,
  ProveedorRolPermisos,
  usePermissions,
} from "./PermissionsContext";
export { cargarRolPorId } from "./rol/cargarRolPorId";
export { getDistributionTargetRole, matchesDistributionTarget } from "./rol/distributionTarget";
export { cacheRole, clearCachedRole, readCachedRole } from "./rol/roleCache";
export { TIEMPO_ROL_ASIGNADO_MS, useRolAsignado } from "./rol/useRolAsignado";
export { leerSesionGuardada } from "./storedSession";
export {
  findUserProfile,
  getUserProfile,
  saveUserProfile,
  subscribeMergedUsers,
} from "./usersDirectory";
