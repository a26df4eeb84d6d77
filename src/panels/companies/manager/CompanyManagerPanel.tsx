import { useEffect, useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { bindFields, usePagedList } from '../../../kit/data/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  HintText,
  LoadMoreAtListEnd,
  ListFilters,
  ListOrStatus,
  PanelFrame,
  findScrollContainer,
  SearchField,
  Select,
  Toolbar,
  ToolHint,
  useNewRecordToast,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { COMPANY_STATUSES, getCompanyStatusOption } from '../company.ts'
import {
  COMPANY_LIST_PAGE_SIZE,
  formatCompanyDetails,
  loadCompanyListPage,
  type CompanyFilters,
  type CompanySummary,
} from './companyList.ts'
import { HINT } from './intro.ts'
import './company-manager.css'

export interface CompanyManagerPanelProps extends PanelProps {
  onView: (companyId: number) => void
  onCreate: () => void
}

const NO_FILTERS: CompanyFilters = { search: '', status: '', industry: '' }

/** List of all companies in the account. */
export default function CompanyManagerPanel(props: CompanyManagerPanelProps) {
  const { onView, onCreate, ...frame } = props
  const [filters, setFilters] = useState(NO_FILTERS)
  const list = usePagedList(
    ['companies', filters],
    (page, signal) => loadCompanyListPage(page, filters, signal),
    { keepPreviousData: true, reloadOn: ['companies'] },
  )
  useNewRecordToast('companies', onView)
  usePanelAdapter({ view: 'list', filters: { ...filters }, loading: list.loading })
  // Keep the options of the industry menu, even if loading the next list fails.
  const [industries, setIndustries] = useState<string[]>([])
  const loadedIndustries = list.data?.lastResponse.industries
  if (loadedIndustries && loadedIndustries !== industries) setIndustries(loadedIndustries)

  const toolbar = useRef<HTMLDivElement>(null)
  useEffect(() => {
    findScrollContainer(toolbar.current)?.scrollTo({ top: 0 })
  }, [filters])

  const changeFilters = (change: Partial<CompanyFilters>) => setFilters({ ...filters, ...change })
  const field = bindFields(filters, changeFilters)
  const hasMenuFilters = Boolean(filters.status || filters.industry)
  const isFiltered = hasMenuFilters || filters.search !== ''
  const totalLabel =
    list.data && formatCountWithNoun(list.data.lastResponse.total, 'company', 'companies')

  return (
    <PanelFrame
      {...frame}
      icon="building"
      title="Company Manager"
      note={list.isPreviousData ? '…' : totalLabel}
      noteLabel="Company totals"
      addButton={{ label: 'New', onClick: onCreate }}
    >
      <Toolbar ref={toolbar}>
        <ToolHint content={HINT} />
        <SearchField
          label="Search companies"
          placeholder="Search name, email, city…"
          assistantFieldName="searchInput"
          debounceMs={350}
          value={filters.search}
          onChange={(search) => changeFilters({ search: search.trim() })}
        />
        <ListFilters active={hasMenuFilters}>
          <Select
            aria-label="Company status"
            options={[{ value: '', label: 'All status' }, ...COMPANY_STATUSES]}
            {...field('status')}
          />
          <Select
            aria-label="Company industry"
            options={[{ value: '', label: 'All industries' }, ...industries]}
            // Fixed width, because the industries load later and are longer than the first option.
            style={{ width: '15em' }}
            {...field('industry')}
          />
          {isFiltered && (
            <Button tone="quiet" onClick={() => setFilters(NO_FILTERS)}>
              Clear
            </Button>
          )}
        </ListFilters>
      </Toolbar>
      <ListOrStatus
        loadState={list}
        count={list.items.length}
        empty={
          isFiltered
            ? {
                icon: 'building',
                title: 'No companies match your filters',
                text: 'Try adjusting or clearing the filters.',
              }
            : {
                icon: 'building',
                title: 'No companies yet',
                text: 'Add your first company to start tracking it here.',
                action: (
                  <Button tone="primary" icon="add" onClick={onCreate}>
                    New Company
                  </Button>
                ),
              }
        }
      >
        <Cards size="wide" className="qv-company-list" aria-busy={list.isPreviousData}>
          {list.items.map((company) => (
            <CompanyCard key={company.id} company={company} onOpen={() => onView(company.id)} />
          ))}
        </Cards>
        <LoadMoreAtListEnd list={list} />
        {!list.hasMore && list.items.length > COMPANY_LIST_PAGE_SIZE && totalLabel && (
          <HintText>End of list — {totalLabel}</HintText>
        )}
      </ListOrStatus>
    </PanelFrame>
  )
}

interface CompanyCardProps {
  company: CompanySummary
  onOpen: () => void
}

function CompanyCard({ company, onOpen }: CompanyCardProps) {
  const { tone, label } = getCompanyStatusOption(company.status) ?? {
    tone: 'neutral',
    label: 'Inactive',
  }
  return (
    <Card
      data-qv-record={`company ${company.id}`}
      title={company.company_name || 'Company'}
      endContent={
        <>
          {company.is_internal && <Badge tone="accent">Internal</Badge>}
          <Badge tone={tone}>{label}</Badge>
        </>
      }
      note={formatCompanyDetails(company)}
      onOpen={onOpen}
    >
      {company.email && <p className="qv-card-note">{company.email}</p>}
    </Card>
  )
}
