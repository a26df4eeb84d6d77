import { Button, SelectionBar, useIsPhone } from '../../../kit/ui/index.ts'
import type { BusinessEntry } from '../businesses.ts'
import type { DeepDive } from '../records.ts'
import { useBusinessSelection } from '../results/useBusinessSelection.ts'
import { useMarket } from '../useMarket.ts'
import { startDeepDives } from './startDeepDives.ts'

interface DeepDiveToolbarProps {
  entries: readonly BusinessEntry[]
  deepDives: readonly DeepDive[]
}

/** Toolbar to select businesses of a list and to start deep dives into them. */
export function DeepDiveToolbar({ entries, deepDives }: DeepDiveToolbarProps) {
  const market = useMarket()
  const isPhone = useIsPhone()
  const selection = useBusinessSelection()
  const selectedBusinessIds = entries.flatMap(({ key, business }) =>
    business.id && selection.has(key) ? business.id : [],
  )
  return (
    <SelectionBar
      selection={selection}
      visibleIds={getSelectableBusinessKeys(entries)}
      {...(!isPhone &&
        selection.ids.length === 0 && {
          summary: 'Select 1-5 businesses for competitive deep dive',
        })}
    >
      <Button
        size="small"
        icon="search"
        onClick={() => void startDeepDives(market, deepDives, selectedBusinessIds)}
      >
        Deep Dive ({selection.ids.length}
        {!isPhone && ' selected'})
      </Button>
    </SelectionBar>
  )
}

/**
 * Returns the keys of the businesses that can be selected. Deep dives require that the business is
 * already saved.
 */
export const getSelectableBusinessKeys = (entries: readonly BusinessEntry[]): string[] =>
  entries.flatMap(({ key, business }) => (business.id ? key : []))
