/** Who is signed in, with which role and which rights. */
export { LoginScreen } from "./login/LoginScreen";
export {
  ENTRY_PERMISSIONS,
  getRoleMeta,
  LOGIN_ROLE_ICONS,
  type OperationalEntry,
  type RoleMeta,
  tileOfRole,
} from "./login/loginRoles";
export { type OnLogin, SignInRefusal } from "./login/signIn";
export {
  PermissionsProvider,
  ProveedorRolPermisos,
  usePermissions,
} from "./PermissionsContext";
export { cargarRolPorId } from "./rol/cargarRolPorId";
export { matchesDistributionTarget } from "./rol/distributionTarget";
export { useRolAsignado } from "./rol/useRolAsignado";
export { leerSesionGuardada } from "./storedSession";
export {
  getUserProfile,
  saveUserProfile,
  subscribeMergedUsers,
} from "./usersDirectory";
