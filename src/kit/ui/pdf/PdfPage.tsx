import type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useIsPrinting } from '../../page/printing.ts'
import { bitmapWidth } from './bitmapWidth.ts'
import { pageText } from './pageText.ts'

interface PdfPageProps {
  pdf: PDFDocumentProxy
  /** Starts at 1. */
  number: number
  /** The element that scrolls. */
  area: HTMLElement
  width: number
  onError: () => void
}

/** The ratio of an ordinary letter, used until the page's own is known. */
const USUAL_RATIO = 0.773

/** Up to this number, all pages are rendered for printing. */
const FEW = 100

/**
 * A single page. It is only rendered while it is in view or near it, because long documents would
 * need too much memory.
 */
export function PdfPage({ pdf, number, area, width, onError }: PdfPageProps) {
  const sheet = useRef<HTMLDivElement>(null)
  const [isInView, setInView] = useState(false)
  const isPrinting = useIsPrinting()
  const isNear = isInView || (isPrinting && pdf.numPages <= FEW)
  const [ratio, setRatio] = useState(USUAL_RATIO)
  const fail = useEffectEvent(onError)

  useEffect(() => {
    const watcher = new IntersectionObserver(
      (entries) => setInView(entries.at(-1)?.isIntersecting ?? false),
      { root: area, rootMargin: '200px' },
    )
    if (sheet.current) watcher.observe(sheet.current)
    return () => watcher.disconnect()
  }, [area])

  // The current image of the page. It is stretched until the image for another width is ready.
  const shown = useRef<HTMLCanvasElement | null>(null)
  useEffect(() => {
    const page = sheet.current
    if (!isNear) return undefined
    return () => {
      page?.replaceChildren()
      if (shown.current) release(shown.current)
      shown.current = null
    }
  }, [pdf, number, isNear])

  useEffect(() => {
    if (!isNear || !width) return undefined
    const canvas = document.createElement('canvas')
    let drawing: RenderTask | undefined
    let isGone = false
    const draw = async () => {
      const page = await pdf.getPage(number)
      if (isGone) return
      const natural = page.getViewport({ scale: 1 })
      const viewport = page.getViewport({
        scale: bitmapWidth(width * (devicePixelRatio || 1), natural) / natural.width,
      })
      setRatio(natural.width / natural.height)
      canvas.width = Math.ceil(viewport.width)
      canvas.height = Math.ceil(viewport.height)
      drawing = page.render({ canvas, viewport })
      await drawing.promise
      const text = await pageText(page)
      if (isGone) return
      sheet.current?.replaceChildren(canvas, text)
      if (shown.current) release(shown.current)
      shown.current = canvas
    }
    draw().catch(() => isGone || fail())
    return () => {
      isGone = true
      drawing?.cancel()
      if (shown.current !== canvas) release(canvas)
    }
  }, [pdf, number, width, isNear])

  return (
    <div
      ref={sheet}
      role="group"
      aria-label={`Page ${number}`}
      className="qv-pdf-page"
      style={{ width, aspectRatio: ratio }}
    />
  )
}

function release(canvas: HTMLCanvasElement) {
  canvas.remove()
  // Some browsers don't release the memory of a canvas until it has no size.
  canvas.width = canvas.height = 0
}
