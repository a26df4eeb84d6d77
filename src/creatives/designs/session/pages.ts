import { confirmAction } from '../../../kit/ui/index.ts'
import { LIMITS } from '../../document/limits.ts'
import { copyObjectsWithNewIds } from '../../document/pages.ts'
import type { DesignPage } from '../../document/records.ts'
import type { DesignSession } from './createDesignSession.ts'
import { getCurrentPage } from './objects.ts'

/**
 * Adds a page to the end of the design and opens it. The new page is empty and has the same size as
 * the current one or, with `copies`, is a copy of it.
 */
export function addPage(design: DesignSession, { copies = false } = {}): void {
  design.endGesture()
  const state = design.getState()
  const { document, readOnly } = state
  const currentPage = getCurrentPage(state)
  const pages = document?.pages ?? []
  if (!document || !currentPage || readOnly || pages.length + 1 >= LIMITS.pages) return
  const page = copies ? copyPage(currentPage) : createBlankPage(currentPage, pages.length + 2)
  design.change({ ...document, pages: [...pages, page] })
  design.showPage(pages.length + 1)
}

const createBlankPage = (
  { width, height, background }: DesignPage,
  pageNumber: number,
): DesignPage => ({
  title: `Page ${pageNumber}`,
  width,
  height,
  background,
  elements: [],
})

function copyPage({ title, width, height, background, elements, animation, editor }: DesignPage) {
  return {
    title: `${title.slice(0, LIMITS.title - 5)} copy`,
    width,
    height,
    background,
    elements: copyObjectsWithNewIds(elements),
    ...(animation !== undefined && { animation }),
    ...(editor !== undefined && { editor }),
  }
}

/**
 * Returns whether the current page can be removed. The first page of a design can't, nor any page
 * of a clickable prototype.
 */
export const canRemovePage = ({ document, page }: ReturnType<DesignSession['getState']>) =>
  page > 0 && !document?.prototype

export function confirmAndRemovePage(design: DesignSession): void {
  design.endGesture()
  const state = design.getState()
  const { document, page, readOnly } = state
  if (!document?.pages || readOnly || !canRemovePage(state)) return
  if (!confirmAction('Remove this page from the draft? You can undo this.')) return
  const pages = document.pages.filter((_page, index) => index !== page - 1)
  design.showPage(page - 1)
  design.change({ ...document, pages })
}
