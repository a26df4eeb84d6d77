import type { PDFDocumentProxy } from 'pdfjs-dist'
import { useEffect, useEffectEvent, useState, type ComponentProps } from 'react'
import { classes } from '../classes.ts'
import { openPdf } from './openPdf.ts'
import { PdfPage } from './PdfPage.tsx'
import './pdf-pages.css'

interface PdfPagesProps extends Omit<ComponentProps<'div'>, 'ref' | 'onError'> {
  address: string
  /** In percent of the room's width. */
  zoom?: 'fit' | number
  /** The document or one of its pages can't be drawn. */
  onError: () => void
}

/** The pages of a PDF, where the browser has no display of its own or too plain a one. */
export function PdfPages({ address, zoom = 'fit', onError, className, ...rest }: PdfPagesProps) {
  const [area, setArea] = useState<HTMLElement | null>(null)
  const pdf = useDocument(address, onError)
  const width = Math.round(useInnerWidth(area) * (zoom === 'fit' ? 1 : zoom / 100))
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- The arrow keys scroll it.
    <div tabIndex={0} {...rest} ref={setArea} className={classes('qv-pdf-pages', className)}>
      {pdf && area ? (
        Array.from({ length: pdf.numPages }, (_, index) => (
          <PdfPage key={index} {...{ pdf, area, width, onError }} number={index + 1} />
        ))
      ) : (
        <p role="status">Opening…</p>
      )}
    </div>
  )
}

function useDocument(address: string, onError: () => void): PDFDocumentProxy | null {
  const [opened, setOpened] = useState<{ address: string; pdf: PDFDocumentProxy } | null>(null)
  const fail = useEffectEvent(onError)
  useEffect(() => {
    let isGone = false
    const opening = openPdf(address)
    opening
      .then(async (task) => {
        const pdf = await task.promise
        if (!isGone) setOpened({ address, pdf })
      })
      .catch(() => isGone || fail())
    return () => {
      isGone = true
      opening.then((task) => task.destroy()).catch(() => {})
    }
  }, [address])
  return opened?.address === address ? opened.pdf : null
}

function useInnerWidth(element: HTMLElement | null): number {
  const [width, setWidth] = useState(0)
  useEffect(() => {
    if (!element) return undefined
    const watcher = new ResizeObserver(([entry]) => setWidth(entry?.contentRect.width ?? 0))
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [element])
  return width
}
