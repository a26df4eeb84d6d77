/** Responds with a media file, or with the range that a player requests. */
export function sendMedia(file: File, { headers }: Request): Response {
  const { size, type } = file
  const answer = (body: Blob | null, status: number, more: Record<string, string> = {}) =>
    new Response(body, {
      status,
      headers: {
        'Accept-Ranges': 'bytes',
        'Content-Length': String(body?.size ?? 0),
        ...(type && { 'Content-Type': type }),
        ...more,
      },
    })
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(headers.get('range') ?? '') ?? []
  if (!from && !to) return answer(file, 200)
  // Without a start, the range contains the last bytes.
  const start = from ? Number(from) : Math.max(0, size - Number(to))
  const end = Math.min(from && to ? Number(to) : Infinity, size - 1)
  if (start > end) return answer(null, 416, { 'Content-Range': `bytes */${size}` })
  const part = { 'Content-Range': `bytes ${start}-${end}/${size}` }
  return answer(file.slice(start, end + 1, type), 206, part)
}
