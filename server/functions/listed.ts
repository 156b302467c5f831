import type { Json } from "#domain/documents";

/**
 * Can't be had while a value holds fields, at any depth, that the table of functions doesn't name; the compiler tells
 * which. Optional fields need this: to leave one out is no error, so that a renamed one would pass.
 */
export type Listed<Value, Table> = [Unlisted<Value, Table>] extends [never]
  ? unknown
  : { fieldsMissingInTheTable: Unlisted<Value, Table> };

type Unlisted<Value, Table> = [Json] extends [Value]
  ? never
  : Value extends number | string
    ? never
    : Value extends readonly (infer Item)[]
      ? Unlisted<Item, ItemOf<Table>>
      : Value extends object
        ? { [Field in NameIn<Value>]-?: UnlistedField<Value, Table, Field> }[NameIn<Value>]
        : never;

type UnlistedField<Value, Table, Field extends keyof Value> =
  Field extends NameInAny<Table> ? Unlisted<Value[Field], MemberOfAny<Table, Field>> : Field;

type ItemOf<List> = List extends readonly (infer Item)[] ? Item : never;

/** Without "any other name", which loose schemas let through. */
type NameIn<Fields> = keyof { [Field in keyof Fields as string extends Field ? never : Field]: unknown };

type NameInAny<Union> = Union extends object ? keyof Union : never;

type MemberOfAny<Union, Field> = Union extends object
  ? Field extends keyof Union
    ? Union[Field]
    : never
  : never;
