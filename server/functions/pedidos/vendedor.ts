import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import type { Pedido } from "#domain/pedidos/pedido";
import { isMerchandiserRoleName, isSellerRoleName } from "#domain/permisos/categoriaRol";
import { categoryOfRole } from "#domain/permisos/roles";
import { comoRegistro } from "#domain/registro";
import { Refusal } from "../../refusal";
import type { Call } from "../function";
