import type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useIsPrinting } from '../../page/printing.ts'
import { limitPageBitmapWidth } from './bitmapWidth.ts'
import { createPdfTextLayer } from './createPdfTextLayer.ts'

interface PdfPageProps {
  pdf: PDFDocumentProxy
  /** The page number, starting at 1. */
  number: number
  /** The scrolling element that contains all pages of the PDF. */
  area: HTMLElement
  width: number
  onError: () => void
}

/** Width divided by height of a US Letter page, used until the page's own ratio is known. */
const DEFAULT_RATIO = 0.773

/**
 * Maximum number of pages in a PDF that is printed completely. Of longer PDFs, only the pages that
 * are in view or near it are printed.
 */
const MAX_PRINTED_PAGES = 100

/**
 * A single page of a PDF. It is only rendered while it is in view or near it, because long
 * documents would need too much memory.
 */
export function PdfPage({ pdf, number, area, width, onError }: PdfPageProps) {
  const pageElement = useRef<HTMLDivElement>(null)
  const [isInView, setInView] = useState(false)
  const isPrinting = useIsPrinting()
  const isNear = isInView || (isPrinting && pdf.numPages <= MAX_PRINTED_PAGES)
  const [ratio, setRatio] = useState(DEFAULT_RATIO)
  const handleError = useEffectEvent(onError)

  useEffect(() => {
    const watcher = new IntersectionObserver(
      (entries) => setInView(entries.at(-1)?.isIntersecting ?? false),
      { root: area, rootMargin: '200px' },
    )
    if (pageElement.current) watcher.observe(pageElement.current)
    return () => watcher.disconnect()
  }, [area])

  // The current image of the page. After the width has changed, it is stretched until an image for
  // the new width is ready.
  const currentCanvas = useRef<HTMLCanvasElement | null>(null)
  useEffect(() => {
    const page = pageElement.current
    if (!isNear) return undefined
    return () => {
      page?.replaceChildren()
      if (currentCanvas.current) removeCanvasAndFreeMemory(currentCanvas.current)
      currentCanvas.current = null
    }
  }, [pdf, number, isNear])

  useEffect(() => {
    if (!isNear || !width) return undefined
    const canvas = document.createElement('canvas')
    let renderTask: RenderTask | undefined
    let isCanceled = false
    const renderPdfPage = async () => {
      const page = await pdf.getPage(number)
      if (isCanceled) return
      const originalSize = page.getViewport({ scale: 1 })
      const viewport = page.getViewport({
        scale:
          limitPageBitmapWidth(width * (devicePixelRatio || 1), originalSize) / originalSize.width,
      })
      setRatio(originalSize.width / originalSize.height)
      canvas.width = Math.ceil(viewport.width)
      canvas.height = Math.ceil(viewport.height)
      renderTask = page.render({ canvas, viewport })
      await renderTask.promise
      const text = await createPdfTextLayer(page)
      if (isCanceled) return
      pageElement.current?.replaceChildren(canvas, text)
      if (currentCanvas.current) removeCanvasAndFreeMemory(currentCanvas.current)
      currentCanvas.current = canvas
    }
    renderPdfPage().catch(() => isCanceled || handleError())
    return () => {
      isCanceled = true
      renderTask?.cancel()
      if (currentCanvas.current !== canvas) removeCanvasAndFreeMemory(canvas)
    }
  }, [pdf, number, width, isNear])

  return (
    <div
      ref={pageElement}
      role="group"
      aria-label={`Page ${number}`}
      className="qv-pdf-page"
      style={{ width, aspectRatio: ratio }}
    />
  )
}

function removeCanvasAndFreeMemory(canvas: HTMLCanvasElement) {
  canvas.remove()
  // Set the canvas to size 0, because some browsers don't release its memory otherwise.
  canvas.width = canvas.height = 0
}
