/**
 * Downloads a resource; other origins get no credentials. The status is not checked: YouTube, for one, answers for a
 * missing thumbnail with 404 and a picture that stands in for it.
 */
export async function fetchBlob(url: string, signal?: AbortSignal): Promise<Blob> {
  const response = await fetch(url, { credentials: 'same-origin', signal });
  return response.blob();
}
