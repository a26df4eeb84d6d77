import type { PDFDocumentLoadingTask } from 'pdfjs-dist'

/** Opens a document whose pages are to be drawn; its code comes with the first one. */
export async function openPdf(address: string): Promise<PDFDocumentLoadingTask> {
  // Web views of phones are often older than what the library's newer build needs.
  const { getDocument, GlobalWorkerOptions, version } =
    await import('pdfjs-dist/legacy/build/pdf.mjs')
  // A whole address: in the phone shell a mere path would lead to the service.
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
