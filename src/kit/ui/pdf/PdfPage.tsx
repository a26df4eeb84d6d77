import type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useIsPrinting } from '../../page/printing.ts'
import { bitmapWidth } from './bitmapWidth.ts'
import { pageText } from './pageText.ts'

interface PdfPageProps {
  pdf: PDFDocumentProxy
  /** From 1 on. */
  number: number
  /** What it scrolls in. */
  area: HTMLElement
  width: number
  onError: () => void
}

/** Of an ordinary letter, until the page's own is known. */
const USUAL_RATIO = 0.773

/** So many are all drawn for paper. */
const FEW = 100

/** One page, drawn while it is in view or near: long documents would need too much memory. */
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

  // Stretched until the drawing for another width has taken its place.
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
  // Some browsers keep the memory of a canvas that has a size.
  canvas.width = canvas.height = 0
}
