/*
 * Chooses what fills the panel while a record is open, in two halves that branch on the same
 * `record.section`. One half builds the header props and the other renders the editor, so the two
 * must agree on each section. For content, the approval form is handed to the editor as a render
 * function, because its title and hash come from the content the editor holds.
 */
import { KINDS, type SiteContent } from '../editor/content.ts'
import { SiteContentEditor } from '../editor/SiteContentEditor.tsx'
import { SeoEditor } from '../editor/SeoEditor.tsx'
import { PublicationApprovalForm } from '../publishing/PublicationApprovalForm.tsx'
import type { SiteConnection } from '../createSiteConnection.ts'
import type { HostedSite } from '../sites/hostedSites.ts'
import type { OpenedRecord } from './sections.ts'

/** Props for the panel's header while a record is open. */
export const getRecordEditorFrameProps = (record: OpenedRecord, site: HostedSite) => ({
  title:
    record.section === 'seo'
      ? 'Edit SEO settings'
      : `${record.id === null ? 'New' : 'Edit'} ${KINDS[record.section].noun}`,
  note: site.site_name,
  noteLabel: 'Panel details',
  scrollKey: `record ${record.section} ${record.id}`,
  backLabel: record.section === 'seo' ? 'Back to SEO' : KINDS[record.section].back,
})

interface OpenedRecordProps {
  record: OpenedRecord
  site: HostedSite
  connection: SiteConnection
  toast: (text: string) => void
  onClose: () => void
  /**
   * Closes the record. Asks first if there is input that was typed after the click on "Approve".
   */
  onCloseAfterApproval: () => void
}

/** The editor of the open record. */
export function OpenedRecordEditor(props: OpenedRecordProps) {
  const { record, site, connection, toast, onClose, onCloseAfterApproval } = props
  // Returning here also narrows `record`, so that `approval` and `onCreated` can be read from what
  // is left below.
  if (record.section === 'seo')
    return (
      <SeoEditor
        siteId={site.id}
        connection={connection}
        kind={record.kind}
        id={record.id}
        toast={toast}
        onClose={onClose}
      />
    )
  const { section, id, approval, onCreated } = record
  // Without an `approval` on the record this stays falsy, and the editor gets no form to render.
  const renderApprovalForm =
    approval &&
    (({ title, content_hash }: SiteContent, isChanged: boolean) => (
      <PublicationApprovalForm
        connection={connection}
        title={title}
        occurrenceId={approval.occurrenceId}
        hash={content_hash}
        isChanged={isChanged}
        toast={toast}
        onApproved={() => {
          // The opener hears of the approval before closing starts, so it is told even if the user
          // then chooses to stay with newly typed input.
          approval.onApproved()
          onCloseAfterApproval()
        }}
      />
    ))
  return (
    <SiteContentEditor
      site={site}
      connection={connection}
      kind={section}
      id={id}
      toast={toast}
      onCreated={onCreated}
      renderApprovalForm={renderApprovalForm}
      onClose={onClose}
    />
  )
}
