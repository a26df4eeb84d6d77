/** Creates a response with a media file, or with the range of its bytes that a player requests. */
export function createMediaResponse(file: File, { headers }: Request): Response {
  const { size, type } = file
  const createFileResponse = (
    body: Blob | null,
    status: number,
    extraHeaders: Record<string, string> = {},
  ) =>
    new Response(body, {
      status,
      headers: {
        'Accept-Ranges': 'bytes',
        'Content-Length': String(body?.size ?? 0),
        ...(type && { 'Content-Type': type }),
        ...extraHeaders,
      },
    })
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(headers.get('range') ?? '') ?? []
  if (!from && !to) return createFileResponse(file, 200)
  // A byte range without a start, such as "bytes=-500", requests the last bytes of the file.
  const start = from ? Number(from) : Math.max(0, size - Number(to))
  const end = Math.min(from && to ? Number(to) : Infinity, size - 1)
  if (start > end) return createFileResponse(null, 416, { 'Content-Range': `bytes */${size}` })
  const part = { 'Content-Range': `bytes ${start}-${end}/${size}` }
  return createFileResponse(file.slice(start, end + 1, type), 206, part)
}
