import { bindFields } from '../../../kit/data/index.ts'
import {
  Chip,
  Chips,
  ListFilters,
  SearchField,
  Select,
  Toolbar,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import type { LeadFilters, LeadPage, LeadScope } from '../requests.ts'
import { getLeadStagesInView, LEAD_VIEWS } from '../tracked.ts'

interface LeadFilterBarProps {
  filters: LeadFilters
  isPipeline: boolean
  /** Whether several people share the lead tracker. */
  hasTeam: boolean
  /**
   * Number of leads in each stage, or null if the stages don't show it. While these numbers are
   * loading, "…" reserves their space, because the stages would otherwise move with each letter of
   * a search.
   */
  counts: LeadPage['stage_counts'] | 'loading'
  onFilter: (part: Partial<LeadFilters>) => void
}

/** Search, filters, and stages above the list of leads. */
export function LeadFilterBar(props: LeadFilterBarProps) {
  const { filters, isPipeline, hasTeam, counts, onFilter } = props
  const { scope, view, stage } = filters
  const isPhone = useIsPhone()
  const field = bindFields(filters, onFilter)
  const stages = getLeadStagesInView(view)
  // The pipeline starts with all leads. The list starts without those that are won or lost.
  const defaultView = isPipeline ? 'all' : 'active'
  const hasActiveFilters = scope !== 'mine' || view !== defaultView || stage !== ''
  return (
    <>
      <Toolbar>
        <SearchField
          label="Search leads"
          maxLength={200}
          debounceMs={0}
          {...field('search')}
          assistantFieldName="lead_search"
        />
        <ListFilters active={hasActiveFilters}>
          {hasTeam && (
            <Select<LeadScope>
              aria-label="Lead ownership"
              options={SCOPES}
              value={scope}
              onChange={(next) => onFilter({ scope: next })}
            />
          )}
          <Select
            aria-label="Lead status"
            options={LEAD_VIEWS}
            value={view}
            onChange={(next) => onFilter({ view: next, stage: '' })}
          />
          {isPhone && (
            <Select
              aria-label="Lead stage filter"
              options={[
                { value: '', label: 'All stages' },
                ...stages.map((each) => ({
                  value: each.value as string,
                  label: getStageMenuLabel(each, counts),
                })),
              ]}
              {...field('stage')}
            />
          )}
        </ListFilters>
      </Toolbar>
      {!isPhone && (
        <Chips role="group" aria-label="Filter by pipeline stage">
          <Chip label="All stages" pressed={stage === ''} onClick={() => onFilter({ stage: '' })} />
          {stages.map((each) => (
            <Chip
              key={each.value}
              data-stage={each.value}
              label={getStageChipLabel(each, counts)}
              pressed={stage === each.value}
              onClick={() => onFilter({ stage: each.value })}
            />
          ))}
        </Chips>
      )}
    </>
  )
}

type Counts = LeadFilterBarProps['counts']

interface Stage {
  value: string
  label: string
}

/** Returns the label of a stage with its number of leads, for the menu on phones: "Quoted (3)". */
function getStageMenuLabel({ value, label }: Stage, counts: Counts): string {
  if (!counts || counts === 'loading') return label
  return `${label} (${counts[value] ?? 0})`
}

/** Returns the label of a stage with its number of leads, for wide screens: "Quoted 3". */
function getStageChipLabel({ value, label }: Stage, counts: Counts): string {
  if (!counts) return label
  if (counts === 'loading') return `${label} …`
  return `${label} ${counts[value] ?? 0}`
}

const SCOPES: { value: LeadScope; label: string }[] = [
  { value: 'mine', label: 'My Leads' },
  { value: 'company', label: 'Company Leads' },
]
