/*
 * Shows the finance card: tiles, a list of categories with bars, an optional review notice and
 * groups of lines, all taken from one selector.
 */
import { PlainList } from '../../../kit/ui/lists/PlainList.tsx'
import { useDashboardSelector } from '../useDashboardSection.ts'
import { ModuleCard } from './ModuleCard.tsx'
import { LineGroups, Tiles } from './moduleParts.tsx'
import { selectFinanceCard } from './selectors/departments.ts'

export function FinanceCard() {
  // What remains in `frame` goes to `ModuleCard`. `share` is a percentage, so a category with 40
  // gets a bar 40% wide.
  const {
    tiles = [],
    categories,
    reviewNotice,
    groups = [],
    ...frame
  } = useDashboardSelector(selectFinanceCard)
  return (
    <ModuleCard {...frame}>
      <Tiles tiles={tiles} />
      {categories.length > 0 && (
        <PlainList className="qv-categories">
          {categories.map(({ name, total, share }) => (
            <li key={name}>
              <span>{name}</span>
              <span>{total}</span>
              <i style={{ width: `${share}%` }} />
            </li>
          ))}
        </PlainList>
      )}
      {reviewNotice && <p className="qv-module-warning">{reviewNotice}</p>}
      <LineGroups groups={groups} />
    </ModuleCard>
  )
}
