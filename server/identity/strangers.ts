import { Turns } from "../turns";

const lookedUp = new Turns(4);

/** Finds out who somebody is: until that is known he waits with all strangers of his network. */
export function amongStrangers<Found>(address: string, lookUp: () => Promise<Found>): Promise<Found> {
  return lookedUp.take(networkOf(address), lookUp);
}

/** Whoever has one address of the newer kind can have a whole /48 of them: they count as one. */
export function networkOf(address: string): string {
  if (!address.includes(":") || address.includes(".")) return address;
  const [beginning = ""] = address.split("::");
  return [...beginning.split(":"), "", "", ""].slice(0, 3).join(":");
}
