/** Responds with a file that the browser downloads. */
export const createDownloadResponse = (file: File): Response =>
  new Response(file, {
    headers: {
      'Content-Type': file.type || 'application/octet-stream',
      'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent(file.name)}`,
    },
  })
