/**
 * Reads the whole body of a response. If it has more than `limit` bytes, the download is canceled
 * and the result is null. The received bytes are counted, because the `Content-Length` header may
 * be wrong.
 */
export async function readBodyWithinLimit(limit: number, response: Response): Promise<Blob | null> {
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
