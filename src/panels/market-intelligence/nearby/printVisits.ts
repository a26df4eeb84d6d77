import { formatDateWithOptions } from '../../../lib/time.ts'
import { getDataProviders } from './nearby.ts'
import { VISIT_STATUSES, type Visit } from './visits.ts'

const STYLE = `
  body { margin: 20px; font: 14px Arial, sans-serif; }
  h1 { font-size: 20px; }
  p { margin: 5px 0; }
  section { padding: 12px 0; border-bottom: 1px solid #aaa; break-inside: avoid; }
`

export interface VisitPage {
  title: string
  page: number
  visits: readonly Visit[]
}

/** Returns the lines to print for a visit. Leaves out empty lines. */
const getPrintedVisitLines = (visit: Visit): string[] =>
  [
    visit.name,
    visit.formatted_address,
    `Status: ${VISIT_STATUSES.find(({ value }) => value === visit.status)?.label}`,
    visit.note,
    ...getDataProviders([visit]).map(({ provider }) => provider),
  ].filter((line): line is string => Boolean(line))

/**
 * Prints the visits from a new window. Returns false if the browser has blocked the window. The
 * names come from other websites, so they are inserted as text and not as HTML.
 */
export function printVisits({ title, page, visits }: VisitPage): boolean {
  const printWindow = window.open('', '_blank')
  if (!printWindow) return false
  printWindow.opener = null
  const { document } = printWindow
  const appendElement = (parent: Element, tagName: string, text = '') => {
    const element = document.createElement(tagName)
    element.textContent = text
    parent.append(element)
    return element
  }
  document.title = title
  appendElement(document.head, 'style', STYLE)
  appendElement(document.body, 'h1', title)
  for (const visit of visits) {
    const block = appendElement(document.body, 'section')
    for (const line of getPrintedVisitLines(visit)) appendElement(block, 'p', line)
  }
  const today = formatDateWithOptions(new Date(), {
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
  })
  appendElement(document.body, 'footer', `Google Maps · Page ${page} · Printed ${today}`)
  printWindow.focus()
  printWindow.print()
  return true
}
