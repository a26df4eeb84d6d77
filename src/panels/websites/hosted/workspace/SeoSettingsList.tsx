/*
 * Lists the search engine texts of a site's content, with the issues found in each entry.
 * `readEntries` gives the response its shape, the shared section hook loads the rows, and the
 * pager below the list moves through the same load. Edit passes the row's kind and id to
 * `openRecord`, which puts the SEO editor in place of this list.
 */
import { Button, HintText, List, ListOrStatus, Row } from '../../../../kit/ui/index.ts'
import { id, list, object, text } from '../../../../lib/read.ts'
import { ContentStatusBadge } from './ContentStatusBadge.tsx'
import { SectionPager } from './SectionPager.tsx'
import type { SectionProps } from './sections.ts'
import { LIST_FIELDS, ROW_FIELDS, getSiteRecordTitle, useSiteSectionRows } from './siteRows.ts'

/**
 * Later keys win in an object literal, so `items` and `id` take precedence over fields of the same
 * name in the spread constants.
 */
const readEntries = object({
  ...LIST_FIELDS,
  items: list(
    object({ ...ROW_FIELDS, id, search_title: text, description: text, issues: list(text) }),
  ),
})

/** How the site's content appears in search engines, with issues to fix. */
export function SeoSettingsList(props: SectionProps) {
  const { openRecord } = props
  const entries = useSiteSectionRows(props, 'seo', readEntries)
  // The row key joins kind and id, so two entries of different kinds that share an id stay apart.
  // Empty parts of the note are dropped before joining: a search title without a date shows no
  // stray separator.
  return (
    <ListOrStatus
      loadState={entries}
      count={entries.items.length}
      empty={{ icon: 'search', title: 'No SEO settings to show.' }}
    >
      <List aria-label="SEO" aria-busy={entries.isPreviousData || entries.loadingMore}>
        {entries.items.map((row) => (
          <Row
            key={`${row.kind} ${row.id}`}
            title={getSiteRecordTitle(row)}
            note={[row.search_title, row.created_at].filter(Boolean).join(' · ')}
            endContent={<ContentStatusBadge {...row} />}
            actions={
              <Button
                tone="quiet"
                size="small"
                icon="edit"
                aria-label={`Edit ${getSiteRecordTitle(row)}`}
                onClick={() => openRecord({ section: 'seo', kind: row.kind, id: Number(row.id) })}
              >
                Edit
              </Button>
            }
            below={
              <>
                {row.description && <HintText>{row.description}</HintText>}
                {row.issues.length > 0 && (
                  <ul className="qv-site-issues">
                    {row.issues.map((issue) => (
                      <li key={issue}>{issue}</li>
                    ))}
                  </ul>
                )}
                {row.error_message && <HintText>{row.error_message}</HintText>}
              </>
            }
          />
        ))}
      </List>
      <SectionPager label="SEO" list={entries} />
    </ListOrStatus>
  )
}
