/** The value of an "Authorization" header for HTTP Basic authentication (RFC 7617), in UTF-8. */
export function encodeBasic(user: string, password: string): string {
  const bytes = new TextEncoder().encode(`${user}:${password}`);
  return `Basic ${btoa(String.fromCharCode(...bytes))}`;
}
