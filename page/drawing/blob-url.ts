const addresses = new WeakMap<Blob, string>();
const released = new FinalizationRegistry<string>((address) => URL.revokeObjectURL(address));

/** The address of a picture or video for `src`: one for each Blob, let go of together with it. */
export function urlOf(blob: Blob): string {
  let address = addresses.get(blob);
  if (!address) {
    address = URL.createObjectURL(blob);
    addresses.set(blob, address);
    released.register(blob, address);
  }
  return address;
}
