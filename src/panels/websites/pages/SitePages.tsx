import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { usePagedList } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  ButtonLink,
  EmptyState,
  List,
  ListOrStatus,
  Notice,
  Pagination,
  Row,
  SearchField,
  Section,
  Toolbar,
  useToast,
} from '../../../kit/ui/index.ts'
import { formatLocalIsoDate, parseTimeFromService } from '../../../lib/time.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { SitePanelFrame, ViewOnlyHint } from '../sites/SitePanelFrame.tsx'
import { formatUsDate } from '../times/times.ts'
import type { SiteScreenProps } from '../WebsiteManagerPanel.tsx'
import { ClonePageForm, type ChosenPage } from './ClonePageForm.tsx'
import { CreatePageForm } from './CreatePageForm.tsx'
import { loadWebsitePages, type SitePage } from './pages.ts'
import './pages.css'

/** Lists the pages of a WordPress site and creates new ones. */
export function SitePages(props: SiteScreenProps) {
  const { site } = props
  const [search, setSearch] = useState('')
  /** The page that the user has chosen to clone. */
  const [chosenPage, setChosenPage] = useState<ChosenPage | null>(null)
  const toast = useToast(5000, 'Dismiss confirmation')
  const list = usePagedList(
    ['site-pages', site.id, search.trim()],
    (page, signal) => loadWebsitePages(site.id, page, search, signal),
    { keepPreviousData: true, reloadOn: ['websites'] },
  )
  usePanelAdapter({
    view: 'website:pages',
    selected: { site_id: site.id },
    filters: { search, page: list.page },
    loading: list.loading,
  })
  const lastResponse = list.data?.lastResponse
  const menus = lastResponse?.menus ?? []
  const handlePagesCreated = async (message: string) => {
    toast(message)
    await list.reload()
  }
  return (
    <SitePanelFrame
      screen={props}
      title={`Pages for ${site.site_name}`}
      scrollKey={`pages ${site.id}`}
      onRefresh={list.reload}
      refreshing={list.refreshing}
    >
      <ViewOnlyHint site={site} />
      <div className="qv-site-page-forms">
        <Section title="Create page">
          <CreatePageForm site={site} menus={menus} onCreated={handlePagesCreated} />
        </Section>
        <Section title="Clone and localize" openSignal={chosenPage?.openSignal}>
          <ClonePageForm
            site={site}
            menus={menus}
            pages={list.items}
            chosenPage={chosenPage}
            onCloned={handlePagesCreated}
          />
        </Section>
      </div>
      <Toolbar>
        <SearchField
          label="Search pages"
          assistantFieldName="pageFilter"
          debounceMs={600}
          value={search}
          onChange={setSearch}
        />
      </Toolbar>
      {lastResponse?.menu_warning && <Notice>{lastResponse.menu_warning}</Notice>}
      <ListOrStatus
        loadState={list}
        count={list.items.length}
        empty={<EmptyState icon="file" title="No matching pages found." />}
        onClear={search !== '' && (() => setSearch(''))}
      >
        <List aria-label="Existing pages" aria-busy={list.isPreviousData || list.loadingMore}>
          {list.items.map((page) => (
            <PageRow
              key={page.id}
              page={page}
              onClone={() => setChosenPage({ page, openSignal: (chosenPage?.openSignal ?? 0) + 1 })}
            />
          ))}
        </List>
        {lastResponse && (
          <Pagination
            label="Existing pages"
            page={list.page}
            pages={lastResponse.pagination.total_pages}
            summary={`Page ${list.page} of ${lastResponse.pagination.total_pages} • ${lastResponse.pagination.total} pages`}
            buttonTexts={['Previous', 'Next']}
            disabled={list.loadingMore || list.isPreviousData}
            onChange={list.goTo}
          />
        )}
      </ListOrStatus>
    </SitePanelFrame>
  )
}

function PageRow({ page, onClone }: { page: SitePage; onClone: () => void }) {
  const modified = parseTimeFromService(page.modified, { ifNoZone: 'local' })
  const facts = [`/${page.slug}`, page.status, `ID #${page.id}`]
  if (page.builder.is_builder) facts.push(`builder: ${page.builder.builder}`)
  return (
    <Row
      title={page.title || 'Untitled page'}
      note={
        <>
          <span>{facts.join(' • ')}</span>
          {modified && (
            <>
              {' • '}
              <span className="qv-site-page-day">
                Modified {formatUsDate(formatLocalIsoDate(modified))}
              </span>
            </>
          )}
        </>
      }
      endContent={page.status !== 'publish' && <Badge>{titleCaseKey(page.status)}</Badge>}
      actions={
        <>
          <Button tone="quiet" size="small" onClick={onClone}>
            Clone
          </Button>
          <ButtonLink tone="quiet" size="small" href={page.link}>
            Open
          </ButtonLink>
        </>
      }
    />
  )
}
