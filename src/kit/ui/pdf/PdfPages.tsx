import type { PDFDocumentProxy } from 'pdfjs-dist'
import { useEffect, useEffectEvent, useState, type ComponentProps } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import { usePanAndZoom } from '../pan/usePanAndZoom.ts'
import { startLoadingPdf } from './startLoadingPdf.ts'
import { PdfPage } from './PdfPage.tsx'
import './pdf-pages.css'

interface PdfPagesProps extends Omit<ComponentProps<'div'>, 'ref' | 'onError'> {
  address: string
  /** The width of the PDF's pages, in percent of the available width. With 'fit', they fill it. */
  zoom?: 'fit' | number
  /** Whether dragging with the mouse moves the pages. Otherwise, it selects their text. */
  isDraggable?: boolean
  /** Text that is displayed while the PDF is loading. */
  loadingText?: string
  /** Called if the PDF or one of its pages can't be rendered. */
  onError: () => void
}

/**
 * Renders the pages of a PDF, for browsers that can't display a PDF themselves, or not well enough.
 */
export function PdfPages({
  address,
  zoom = 'fit',
  isDraggable = false,
  loadingText = 'Opening…',
  onError,
  className,
  ...rest
}: PdfPagesProps) {
  const [scrollArea, setScrollArea] = useState<HTMLElement | null>(null)
  const pdf = usePdfDocument(address, onError)
  const factor = zoom === 'fit' ? 1 : zoom / 100
  const width = Math.round(useElementInnerWidth(scrollArea) * factor)
  usePanAndZoom(scrollArea, { zoom: factor, isDraggable })
  return (
    <div
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- For scrolling by keyboard.
      tabIndex={0}
      {...rest}
      ref={setScrollArea}
      className={joinClassNames('qv-pdf-pages', className)}
      data-pans={isDraggable || undefined}
    >
      {pdf && scrollArea ? (
        Array.from({ length: pdf.numPages }, (_, index) => (
          <PdfPage
            key={index}
            pdf={pdf}
            area={scrollArea}
            width={width}
            onError={onError}
            number={index + 1}
          />
        ))
      ) : (
        <p role="status">{loadingText}</p>
      )}
    </div>
  )
}

function usePdfDocument(address: string, onError: () => void): PDFDocumentProxy | null {
  const [loadedDocument, setLoadedDocument] = useState<{
    address: string
    pdf: PDFDocumentProxy
  } | null>(null)
  const handleError = useEffectEvent(onError)
  useEffect(() => {
    let isCanceled = false
    const loadingTaskPromise = startLoadingPdf(address)
    loadingTaskPromise
      .then(async (task) => {
        const pdf = await task.promise
        if (!isCanceled) setLoadedDocument({ address, pdf })
      })
      .catch(() => isCanceled || handleError())
    return () => {
      isCanceled = true
      loadingTaskPromise.then((task) => task.destroy()).catch(() => {})
    }
  }, [address])
  return loadedDocument?.address === address ? loadedDocument.pdf : null
}

function useElementInnerWidth(element: HTMLElement | null): number {
  const [width, setWidth] = useState(0)
  useEffect(() => {
    if (!element) return undefined
    const watcher = new ResizeObserver(([entry]) => setWidth(entry?.contentRect.width ?? 0))
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [element])
  return width
}
