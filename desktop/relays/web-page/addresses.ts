/** Which addresses may be read on behalf of a web page. */
import { BlockList, isIP } from 'node:net';
import { net } from 'electron';

const PRIVATE_SUBNETS = [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['::', 127],
  ['fc00::', 7],
  ['fe80::', 10],
] as const;

const familyOf = (address: string) => (isIP(address) === 6 ? 'ipv6' : 'ipv4');

const privateAddresses = new BlockList();
for (const [network, prefix] of PRIVATE_SUBNETS)
  privateAddresses.addSubnet(network, prefix, familyOf(network));

export function isWebAddress(address: string): boolean {
  const protocol = URL.parse(address)?.protocol;
  return protocol === 'http:' || protocol === 'https:';
}

/** Whether the URL may lead to this machine or into a private network, directly or through its name. */
export async function isPrivate(url: string): Promise<boolean> {
  return (await addressesOf(url)).some(isPrivateAddress);
}

/** Whether it leads nowhere else: the owner of a public name can list a private address beside the real one. */
export async function isOnlyPrivate(url: string): Promise<boolean> {
  const addresses = await addressesOf(url);
  return addresses.length > 0 && addresses.every(isPrivateAddress);
}

function isPrivateAddress(address: string): boolean {
  return privateAddresses.check(address, familyOf(address));
}

async function addressesOf(url: string): Promise<readonly string[]> {
  const host = new URL(url).hostname.replace(/^\[|\]$/g, '');
  if (isIP(host)) return [host];
  try {
    const { endpoints } = await net.resolveHost(host);
    return endpoints.map(({ address }) => address);
  } catch {
    // Behind a proxy, public names may not resolve here. Without one, the request fails by itself.
    return [];
  }
}
