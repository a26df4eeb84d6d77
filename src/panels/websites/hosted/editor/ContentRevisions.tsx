import { useState } from 'react'
import { useLoad, useRunWithAlertAfterLeaving, type Action } from '../../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  Chip,
  Chips,
  HintText,
  Pagination,
  HtmlDocumentFrame,
  RecordOrStatus,
  ActionError,
} from '../../../../kit/ui/index.ts'
import {
  readAnyValue,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../../lib/read.ts'
import type { SiteConnection } from '../createSiteConnection.ts'
import type { HostedSite } from '../sites/hostedSites.ts'
import { readContent, readSavedContent, type SiteContent } from './content.ts'
import { buildPreviewDocument, REVISION_POLICY } from './preview.ts'

const readRevisions = object({
  items: list(object({ id, created_at: text })),
  pages: number,
  selected: optional(object({ id, payload: readContent })),
  current: readContent,
  /**
   * Version of the record that has to be sent back unchanged when the user restores an earlier
   * revision.
   */
  head: readAnyValue,
})
type RevisionsResponse = Read<typeof readRevisions>

interface RevisionsProps {
  site: HostedSite
  connection: SiteConnection
  /** Type of the record: "page", "blog" or "event". */
  revisionKind: string
  id: number
  /**
   * Runs the request that restores a revision. The record can't be edited while the request is
   * pending.
   */
  action: Action
  onRestored: (record: SiteContent) => void
}

/** Earlier revisions of a record, to compare and restore. */
export function ContentRevisions(props: RevisionsProps) {
  const { site, connection, revisionKind, id: recordId, action, onRestored } = props
  const [page, setPage] = useState(1)
  const [selectedRevisionId, setSelectedRevisionId] = useState(0)
  const load = useLoad(
    ['hosted-copies', site.id, revisionKind, recordId, page, selectedRevisionId],
    (signal) =>
      connection.read(
        'revisions',
        readRevisions,
        { kind: revisionKind, id: recordId, page, revision_id: selectedRevisionId },
        signal,
      ),
    { keepPreviousData: true },
  )
  const runWithAlertAfterLeaving = useRunWithAlertAfterLeaving()
  const restoreRevision = ({ current, head }: RevisionsResponse) =>
    action.run('restore', async () => {
      const values = {
        kind: revisionKind,
        id: recordId,
        revision_id: selectedRevisionId,
        expected_hash: current.content_hash,
        expected_head: head,
      }
      const restored = await runWithAlertAfterLeaving(current.title, () =>
        connection.changeContent('revisions.restore', values, readSavedContent),
      )
      setSelectedRevisionId(0)
      onRestored(restored)
    })
  const disabled = action.busy || load.isPreviousData
  return (
    <section className="qv-site-revisions" aria-label="Revision history">
      <h3>Revision history</h3>
      <HintText>
        Recover previously saved content. Restoring saves the current content first, so you can undo
        the restore.
      </HintText>
      <RecordOrStatus loadState={load}>
        {(response) => (
          <>
            {response.items.length === 0 && (
              <HintText>
                No earlier saved copies exist for this item. Unsaved changes and versions never
                recorded cannot be recovered.
              </HintText>
            )}
            <Chips>
              {response.items.map((revision) => (
                <Chip
                  key={revision.id}
                  label={`Saved ${revision.created_at}`}
                  pressed={revision.id === selectedRevisionId}
                  disabled={action.busy}
                  onClick={() => setSelectedRevisionId(revision.id)}
                />
              ))}
            </Chips>
            {response.pages > 1 && (
              <Pagination
                label="Saved copies"
                page={page}
                pages={response.pages}
                summary={`${page} / ${response.pages}`}
                buttonTexts={['Newer', 'Older']}
                disabled={disabled}
                onChange={(next) => {
                  setPage(next)
                  setSelectedRevisionId(0)
                }}
              />
            )}
            {response.selected && selectedRevisionId !== 0 && (
              <RevisionComparison
                key={selectedRevisionId}
                site={site}
                current={response.current}
                revision={response.selected.payload}
                isEvent={revisionKind === 'event'}
                busy={action.busy}
                disabled={load.isPreviousData}
                onRestore={() => void restoreRevision(response)}
              />
            )}
          </>
        )}
      </RecordOrStatus>
      <ActionError>{action.error}</ActionError>
      <Button
        tone="quiet"
        size="small"
        icon="refresh"
        disabled={action.busy}
        onClick={() => void load.reload()}
      >
        Refresh history
      </Button>
    </section>
  )
}

interface ComparisonProps {
  site: HostedSite
  /** The content that is saved now. */
  current: SiteContent
  revision: SiteContent
  isEvent: boolean
  busy: boolean
  disabled: boolean
  onRestore: () => void
}

function RevisionComparison(props: ComparisonProps) {
  const { site, current, revision, isEvent, busy, disabled, onRestore } = props
  /**
   * Hash of the saved version that the user has agreed to replace by an earlier revision. If the
   * saved version changes, they have to agree again.
   */
  const [agreedHash, setAgreedHash] = useState<typeof current.content_hash>()
  const isAgreed = agreedHash === current.content_hash
  return (
    <>
      <div className="qv-site-comparison">
        <ContentPreview site={site} name="Current saved content" content={current} />
        <ContentPreview site={site} name="Selected saved copy" content={revision} />
      </div>
      <p>
        {`Restores the title and saved content${isEvent ? ', event dates and venue' : ', including saved SEO fields'}. The current URL, publication status, navigation and article publication schedule stay unchanged.`}
      </p>
      {current.status === 'published' && (
        <p>
          <strong>This item is published. Restoring changes its live content.</strong>
        </p>
      )}
      <CheckboxField
        label="Replace current saved content with this saved copy. Unsaved edits in the editor will be discarded."
        value={isAgreed}
        disabled={busy}
        onChange={(isTicked) => setAgreedHash(isTicked ? current.content_hash : undefined)}
      />
      <Button busy={busy} disabled={!isAgreed || disabled} onClick={onRestore}>
        {busy ? 'Restoring…' : 'Restore this content'}
      </Button>
    </>
  )
}

const ContentPreview = ({
  site,
  name,
  content,
}: {
  site: HostedSite
  name: string
  content: SiteContent
}) => (
  <figure>
    <figcaption>{name}</figcaption>
    <strong>{content.title}</strong>
    <HtmlDocumentFrame
      title={name}
      html={buildPreviewDocument(site, content)}
      policy={REVISION_POLICY}
    />
  </figure>
)
