/**
 * Reads an answer's whole body, unless that is larger than the limit in bytes: then the rest isn't
 * fetched, and the result is null. What the service said about the size is never relied on.
 */
export async function readWithin(limit: number, response: Response): Promise<Blob | null> {
  const { headers, body } = response
  const type = headers.get('content-type') ?? ''
  if (Number(headers.get('content-length')) > limit) {
    await body?.cancel()
    return null
  }
  const reader = body?.getReader()
  const chunks: Uint8Array<ArrayBuffer>[] = []
  let bytes = 0
  for (;;) {
    const { done, value } = (await reader?.read()) ?? { done: true }
    if (done || !value) return new Blob(chunks, { type })
    bytes += value.byteLength
    if (bytes > limit) {
      await reader?.cancel()
      return null
    }
    chunks.push(value)
  }
}
