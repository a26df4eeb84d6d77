import type { ExportedFile } from '../session/designState.ts'

/** Returns the HTML of a page that contains only the picture and prints it in its original size. */
export const buildPrintablePictureHtml = (
  url: string,
  { width, height }: Pick<ExportedFile, 'width' | 'height'>,
): string => `<!doctype html>
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src blob: data:; font-src blob: data:; style-src 'unsafe-inline'">
<style>
@page { size: ${width / 96}in ${height / 96}in; margin: 0 }
body { display: grid; place-items: center; min-height: 100vh; margin: 0; background: #e9e9ec }
img { display: block; max-width: 100% }
@media print {
  body { display: block; min-height: 0; background: #fff }
  img { width: 100%; max-height: 100vh; object-fit: contain }
}
</style>
<img src="${url}" alt="Exported artwork">`
