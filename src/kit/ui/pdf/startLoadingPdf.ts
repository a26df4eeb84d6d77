import type { PDFDocumentLoadingTask } from 'pdfjs-dist'

/**
 * Opens a PDF in order to render its pages. The PDF library is only loaded when this is first
 * called.
 */
export async function startLoadingPdf(address: string): Promise<PDFDocumentLoadingTask> {
  // Use the library's legacy build, because web views on phones are often too old for the newer
  // one.
  const { getDocument, GlobalWorkerOptions, version } =
    await import('pdfjs-dist/legacy/build/pdf.mjs')
  // Use full URLs for the library's files, which are part of the app. The phone app would request a
  // path from the service instead.
  const files = new URL(`/vendor/qv-document-review/pdfjs-legacy-${version}/`, location.href).href
  GlobalWorkerOptions.workerSrc = `${files}pdf.worker.min.js`
  return getDocument({
    url: address,
    isEvalSupported: false,
    useWorkerFetch: false,
    cMapUrl: `${files}cmaps/`,
    cMapPacked: true,
    standardFontDataUrl: `${files}standard_fonts/`,
    wasmUrl: `${files}wasm/`,
    iccUrl: `${files}iccs/`,
  })
}
