const addresses = new WeakMap<Blob, string>();
const released = new FinalizationRegistry<string>((address) => URL.revokeObjectURL(address));

/** Returns the object URL of a Blob: one per Blob, revoked when the Blob is garbage-collected. */
export function urlOf(blob: Blob): string {
  let address = addresses.get(blob);
  if (!address) {
    address = URL.createObjectURL(blob);
    addresses.set(blob, address);
    released.register(blob, address);
  }
  return address;
}
