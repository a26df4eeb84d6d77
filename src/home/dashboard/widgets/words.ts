import { parts, timeFromNow } from '../words.ts'
import type { Line } from '../modules/frames.tsx'

/** The latest records of one source of a work tool, as the service has them. */
export interface WidgetView {
  synced_at?: string | null
  /** What the tool calls its sources: "Project", "Channel". */
  source_label?: string | null
  sources?: { key: string; label: string }[] | null
  selected_source?: { key: string } | null
  items?: WidgetItem[] | null
  error?: string | null
}

export interface WidgetItem {
  id: number | string
  title: string
  status?: string | null
  assignee?: string | null
  lateness?: string | null
  detail?: string | null
  updated_at?: string | null
  url?: string | null
}

export const sourceWord = (view: WidgetView | undefined): string =>
  view?.source_label?.toLowerCase() || 'source'

const lost = (view: WidgetView | undefined) =>
  Boolean(view?.sources?.length) && !view?.selected_source

/** The card's content below the choice of a source. */
export function describeCard(view: WidgetView, failure: string | null, now: Date) {
  const word = sourceWord(view)
  const items = view.items ?? []
  return {
    warning:
      lost(view) &&
      `The saved ${word} is no longer available. Choose a current one; Quorvin did not switch it.`,
    lines: items.slice(0, 3).map((item): Line => ({
      id: item.id,
      title: item.title,
      detail: parts(
        item.status,
        item.assignee,
        item.lateness,
        item.detail,
        timeFromNow(item.updated_at, now),
      ),
      way: item.url ? { link: item.url } : undefined,
    })),
    empty:
      items.length === 0 && !failure && `No recent item is available for the selected ${word}.`,
  }
}

/** What the short list says of it, and the record that this is about. */
export function describeRow(
  view: WidgetView | undefined,
  label: string,
  isLoading: boolean,
): { text: string; url?: string | null | undefined } {
  const word = sourceWord(view)
  const first = view?.items?.[0]
  if (isLoading && !view) return { text: `Loading ${label}…` }
  if (!view) return { text: 'Current view unavailable' }
  if (lost(view)) return { text: `Saved ${word} unavailable; choose another` }
  if (!first) return { text: `No recent ${word} activity` }
  return { text: parts(first.title, first.status, first.assignee), url: first.url }
}
