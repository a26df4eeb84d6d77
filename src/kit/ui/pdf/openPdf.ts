import type { PDFDocumentLoadingTask } from 'pdfjs-dist'

/** Opens a document in order to render its pages. The library is loaded with the first document. */
export async function openPdf(address: string): Promise<PDFDocumentLoadingTask> {
  // Web views on phones are often too old for the library's newer build.
  const { getDocument, GlobalWorkerOptions, version } =
    await import('pdfjs-dist/legacy/build/pdf.mjs')
  // Use the full URL: in the phone shell, a path would lead to the service.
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
