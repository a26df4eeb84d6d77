/*
 * Provides the list shared by pages, articles and events, and the button that starts a new record.
 * The caller chooses the `section` and how a row's date reads, and can slot in tools and extra
 * content. Search text and sort order are held here and given to the section hook, which returns
 * the rows to display. Edit and New both end in `openRecord`, and differ in whether the id is a
 * number or null.
 */
import { useState, type ReactNode } from 'react'
import {
  Button,
  List,
  ListOrStatus,
  Row,
  SearchField,
  Select,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { parseNumericId } from '../../../../lib/read.ts'
import { KINDS, type ContentKind, type SiteContent } from '../editor/content.ts'
import { ContentStatusBadge } from './ContentStatusBadge.tsx'
import { SectionPager } from './SectionPager.tsx'
import { getSectionLabel, type SectionProps } from './sections.ts'
import {
  readRows,
  getSiteRecordTitle,
  SORTS,
  useSiteSectionRows,
  type SiteRow,
} from './siteRows.ts'

/**
 * Extends the section's props because all of them are passed on to the hook that loads the rows.
 */
interface ContentListProps extends SectionProps {
  section: ContentKind
  /** Returns the date to show in a row. */
  getDateText: (row: SiteRow) => string
  /** Displayed before the search field. */
  tools?: ReactNode
  /** Displayed between the search field and the list. */
  children?: ReactNode
}

/** A searchable list of a site's pages, articles or events. */
export function WebsiteContentList(props: ContentListProps) {
  const { section, getDateText, tools, children, openRecord } = props
  const [search, setSearch] = useState('')
  const [sort, setSort] = useState('newest')
  // Rows aren't filtered or sorted in this component: both values go to the hook with the reader.
  // `onClear` is offered while there is search text, and it empties the search but keeps the sort
  // order.
  const list = useSiteSectionRows(props, section, readRows, { search, sort })
  const label = getSectionLabel(section)
  return (
    <>
      <Toolbar className="qv-site-tools">
        {tools}
        <SearchField
          label="Search content"
          placeholder="Search by title…"
          value={search}
          onChange={setSearch}
        />
        <Select aria-label="Sort content" options={SORTS} value={sort} onChange={setSort} />
      </Toolbar>
      {children}
      <ListOrStatus
        loadState={list}
        count={list.items.length}
        empty={{ icon: 'file', title: `No ${label.toLowerCase()} to show.` }}
        onClear={search !== '' && (() => setSearch(''))}
      >
        <List aria-label={label} aria-busy={list.isPreviousData || list.loadingMore}>
          {list.items.map((row) => {
            const title = getSiteRecordTitle(row)
            // A row whose id isn't numeric is still listed, but without an Edit button. The check
            // matters because a null id passed to `openRecord` means a new record. It compares
            // with null, so an id of 0 would keep its button.
            const id = parseNumericId(row.id)
            return (
              <Row
                key={row.id}
                title={title}
                note={[getDateText(row), row.error_message].filter(Boolean).join(' · ')}
                endContent={<ContentStatusBadge {...row} />}
                actions={
                  id !== null && (
                    <Button
                      tone="quiet"
                      size="small"
                      icon="edit"
                      aria-label={`Edit ${title}`}
                      onClick={() => openRecord({ section, id })}
                    >
                      Edit
                    </Button>
                  )
                }
              />
            )
          })}
        </List>
        <SectionPager label={label} list={list} />
      </ListOrStatus>
    </>
  )
}

/**
 * `onCreated` travels inside the opened record to the content editor, so the section that shows
 * the button can react to what was made there.
 */
interface NewButtonProps extends Pick<SectionProps, 'openRecord'> {
  section: ContentKind
  onCreated?: (made: SiteContent) => void
}

/**
 * The null id is what makes this a new record: the panel's title then starts with "New" instead of
 * "Edit".
 */
export const NewRecordButton = ({ section, openRecord, onCreated }: NewButtonProps) => (
  <Button
    tone="primary"
    size="small"
    icon="add"
    onClick={() => openRecord({ section, id: null, onCreated })}
  >
    {`New ${KINDS[section].noun}`}
  </Button>
)
