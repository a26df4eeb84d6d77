import { formatDate } from '../../../lib/time.ts'
import { attributionsOf, VISIT_STATES, type Visit } from './nearby.ts'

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

/** Returns the lines to print for a visit, without empty ones. */
const linesOf = (visit: Visit): string[] =>
  [
    visit.name,
    visit.formatted_address,
    `Status: ${VISIT_STATES.find(({ value }) => value === visit.status)?.label}`,
    visit.note,
    ...attributionsOf([visit]).map(({ provider }) => provider),
  ].filter((line): line is string => Boolean(line))

/**
 * Prints the visits in a new window. Returns false if the browser blocks it. Names come from other
 * sources, so everything is inserted as text and not as HTML.
 */
export function printVisits({ title, page, visits }: VisitPage): boolean {
  const view = window.open('', '_blank')
  if (!view) return false
  view.opener = null
  const { document } = view
  const add = (parent: Element, name: string, text = '') => {
    const element = document.createElement(name)
    element.textContent = text
    parent.append(element)
    return element
  }
  document.title = title
  add(document.head, 'style', STYLE)
  add(document.body, 'h1', title)
  for (const visit of visits) {
    const block = add(document.body, 'section')
    for (const line of linesOf(visit)) add(block, 'p', line)
  }
  const today = formatDate(new Date(), { year: 'numeric', month: 'numeric', day: 'numeric' })
  add(document.body, 'footer', `Google Maps · Page ${page} · Printed ${today}`)
  view.focus()
  view.print()
  return true
}
