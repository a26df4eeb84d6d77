import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import { List, LoadMoreAtListEnd, Section } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import type { FinanceItem } from '../finance.ts'
import { FinanceItemRow } from './FinanceItemRow.tsx'

interface FinanceItemsProps {
  items: readonly FinanceItem[]
  timeZone: string
  isBusy: (uuid: string) => boolean
  onAsk: (text: string) => void
  onResolve: (item: FinanceItem) => void
}

/**
 * Lists the finance items that need attention, grouped by kind. The kinds are in the order in which
 * they first occur.
 */
export function FinanceItems({ items, timeZone, isBusy, onAsk, onResolve }: FinanceItemsProps) {
  const kinds = [...new Set(items.map(({ item_kind }) => item_kind))]
  // Sort the items before they are rendered step by step, so that each kind is completed before the
  // next one begins.
  const itemsByKind = kinds.flatMap((kind) => items.filter(({ item_kind }) => item_kind === kind))
  const renderedItems = useIncrementallyRenderedList(itemsByKind, 'items', 25)
  return (
    <>
      {kinds.map((kind) => {
        const visibleItems = renderedItems.items.filter(({ item_kind }) => item_kind === kind)
        if (visibleItems.length === 0) return null
        return (
          <div key={kind} data-qv-group="">
            <Section title={titleCaseKey(kind)} collapsible="never" hidesTitleFromAssistant>
              <List>
                {visibleItems.map((item) => (
                  <FinanceItemRow
                    key={item.item_uuid}
                    item={item}
                    timeZone={timeZone}
                    busy={isBusy(item.item_uuid)}
                    onAsk={onAsk}
                    onResolve={onResolve}
                  />
                ))}
              </List>
            </Section>
          </div>
        )
      })}
      <LoadMoreAtListEnd list={renderedItems} />
    </>
  )
}
