/*
 * Lists the generated drafts of a site and lets the user start a new one or open an existing one.
 * One `generation` object connects the parts: the toolbar button and the generator receive it, and
 * each row's button calls its `showDraft` with the row's ID. The rows come from the site's 'jobs'
 * section and are reloaded regularly while at least one of them is still being generated.
 */
import { usePoll } from '../../../../kit/data/index.ts'
import { Button, List, ListOrStatus, Row, Toolbar } from '../../../../kit/ui/index.ts'
import { ContentStatusBadge } from '../workspace/ContentStatusBadge.tsx'
import { SectionPager } from '../workspace/SectionPager.tsx'
import type { SectionProps } from '../workspace/sections.ts'
import { readRows, getSiteRecordTitle, useSiteSectionRows } from '../workspace/siteRows.ts'
import { GenerateButton, WebsiteDraftGenerator } from './WebsiteDraftGenerator.tsx'
import { isDraftBeingGenerated, getGeneratedContentTypeLabel } from './generatedDrafts.ts'
import { useDraftGeneration } from './useDraftGeneration.ts'

/** All drafts that the assistant has generated for the site. */
export function GeneratedSiteDrafts(props: SectionProps) {
  // The form creates an article, unless the user selects another type of content.
  const generation = useDraftGeneration(props.site.id, 'blog', props.openJobId)
  // `list` drives everything below: the polling, the status or empty message, the rows and the
  // pager.
  const list = useSiteSectionRows(props, 'jobs', readRows)
  // Poll the list, because several drafts can be running. The card above it only shows the latest.
  const isRunning = list.items.some(({ status, state }) => isDraftBeingGenerated(status || state))
  // Polls every 10 seconds, and only while a loaded row is in progress. `status` decides if it is
  // set, otherwise `state` does. Once no row is running, the polling is disabled.
  usePoll(list.reload, { everyMs: 10_000, enabled: isRunning })
  // In each row's note, `filter(Boolean)` drops a missing date or error message, so that no stray
  // separators appear.
  return (
    <>
      <Toolbar>
        <GenerateButton {...generation} />
      </Toolbar>
      <WebsiteDraftGenerator {...props} generation={generation} />
      <ListOrStatus
        loadState={list}
        count={list.items.length}
        empty={{ icon: 'sparkles', title: 'No generated content to show.' }}
      >
        <List aria-label="Generated content" aria-busy={list.isPreviousData || list.loadingMore}>
          {list.items.map((row) => (
            <Row
              key={row.id}
              title={getSiteRecordTitle(row)}
              note={[
                `${getGeneratedContentTypeLabel(row.kind)} · Generated request; open it to preview or save.`,
                row.created_at,
                row.error_message,
              ]
                .filter(Boolean)
                .join(' · ')}
              endContent={<ContentStatusBadge {...row} />}
              actions={
                <Button
                  tone="quiet"
                  size="small"
                  icon="view"
                  onClick={() => generation.showDraft(row.id)}
                >
                  View draft
                </Button>
              }
            />
          ))}
        </List>
        <SectionPager label="Generated content" list={list} />
      </ListOrStatus>
    </>
  )
}
