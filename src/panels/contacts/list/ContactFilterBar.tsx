import { bindFields } from '../../../kit/data/index.ts'
import {
  HelpTrigger,
  PanelTabs,
  SearchField,
  Select,
  Toolbar,
  ToolHint,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import {
  CONTACT_SCOPES,
  CONTACT_TYPE_FILTERS,
  type ContactFilters,
  type ContactPage,
} from '../contacts.ts'
import { HINT } from '../intro.ts'

interface ContactFilterBarProps {
  filters: ContactFilters
  personalOnly: boolean
  /** Number of contacts in each tab. Undefined until the first contacts have loaded. */
  stats: ContactPage['stats'] | undefined
  onChange: (changes: Partial<ContactFilters>) => void
}

/** Tabs, search and type filter above the list of contacts. */
export function ContactFilterBar(props: ContactFilterBarProps) {
  const { filters, personalOnly, stats, onChange } = props
  const isPhone = useIsPhone()
  const isStaffListOpen = filters.scope === 'staff'
  const field = bindFields(filters, onChange)
  const typeFilter = !isStaffListOpen && (
    <Select aria-label="Contact type" options={CONTACT_TYPE_FILTERS} {...field('type')} />
  )
  return (
    <div className="qv-people-search">
      {!personalOnly && (
        <PanelTabs
          label="Contact view"
          {...field('scope')}
          options={CONTACT_SCOPES.map(({ count: statsKey, ...option }) => ({
            ...option,
            // Null reserves space for the number until it is known. Undefined shows none.
            count: statsKey ? (stats?.[statsKey] ?? null) : undefined,
          }))}
        />
      )}
      {isPhone && typeFilter}
      <Toolbar>
        <SearchField
          label="Search contacts"
          placeholder={
            isStaffListOpen
              ? 'Search staff name, work email, company...'
              : 'Search name, email, company, phone...'
          }
          assistantFieldName="searchInput"
          debounceMs={350}
          value={filters.search}
          onChange={(text) => onChange({ search: text.trim() })}
        />
        {!isPhone && typeFilter}
        {!isPhone && (
          <HelpTrigger title="How does this work?">
            <ToolHint content={HINT} embedded />
          </HelpTrigger>
        )}
      </Toolbar>
    </div>
  )
}
