import { useState, type ReactNode } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../../../kit/context/index.ts'
import {
  useActionRunner,
  useLoadRecord,
  useReloadWithRefreshGroup,
} from '../../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../../kit/motion/index.ts'
import { Button, FormFooter, HintText, RecordOrStatus } from '../../../../kit/ui/index.ts'
import type { SiteConnection } from '../createSiteConnection.ts'
import type { HostedSite } from '../sites/hostedSites.ts'
import {
  getHtmlFieldName,
  KINDS,
  readSavedContent,
  type ContentKind,
  type SiteContent,
} from './content.ts'
import {
  getContentRequestBody,
  getCurrentDetails,
  NEW_CONTENT_DRAFT,
  type ContentDraft,
} from './contentDraft.ts'
import { ContentAdvancedFields, ContentBasicFields } from './ContentFields.tsx'
import { ContentImagesForm } from './ContentImagesForm.tsx'
import { DraftPreview } from './DraftPreview.tsx'
import { PageSectionsEditor } from './PageSectionsEditor.tsx'
import { CategoriesAndRelatedPages } from './CategoriesAndRelatedPages.tsx'
import { ContentRevisions } from './ContentRevisions.tsx'
import { RichText } from './RichText.tsx'
import { useSiteContentForm } from './useSiteContentForm.ts'
import './editor.css'

export interface RecordEditorProps {
  site: HostedSite
  connection: SiteConnection
  kind: ContentKind
  /** Null for a new record. */
  id: number | null
  toast: (text: string) => void
  /** Renders the controls for approving the record before it is published. */
  renderApprovalForm?: ((record: SiteContent, isChanged: boolean) => ReactNode) | undefined
  /** Called when a new record was saved. */
  onCreated?: ((made: SiteContent) => void) | undefined
  onClose: () => void
}

/** Edits a page, an article or an event. */
export function SiteContentEditor(props: RecordEditorProps) {
  if (props.id === null) return <SiteContentForm {...props} content={NEW_CONTENT_DRAFT} />
  return <SavedContentEditor {...props} id={props.id} />
}

function SavedContentEditor(props: RecordEditorProps & { id: number }) {
  const { site, connection, kind, id } = props
  const load = useLoadRecord(
    ['hosted-record', site.id, kind, id],
    (signal) => connection.read(kind, readSavedContent, { id }, signal),
    { reloadOn: ['websites'] },
  )
  useReloadWithRefreshGroup(connection.refreshes, load)
  return (
    <RecordOrStatus loadState={load}>
      {(content) => (
        <SiteContentForm
          {...props}
          content={content}
          onRecordSaved={(next) => load.setData(() => next)}
        />
      )}
    </RecordOrStatus>
  )
}

interface SiteContentFormProps extends RecordEditorProps {
  /** The record as it is saved on the site, without the user's unsaved changes. */
  content: SiteContent
  /** Called with the record as it is now saved on the site. Undefined for a new record. */
  onRecordSaved?: (content: SiteContent) => void
}

function SiteContentForm(props: SiteContentFormProps) {
  const { site, connection, kind, content, toast, renderApprovalForm, onRecordSaved, onClose } =
    props
  const { noun, revisionKind } = KINDS[kind]
  const [isHistoryOpen, setHistoryOpen] = useState(false)
  const [isImagePending, setImagePending] = useState(false)
  const restoreAction = useActionRunner()
  const confirmCancel = useConfirmLeave('Discard unsaved changes?')
  const { form, changeDraft, changeDetail } = useSiteContentForm(props)
  const draft = form.values
  useShareDraftWithAssistant(site, kind, draft, form.saving)
  const { id } = draft
  const isNew = id === null
  const hasHistory = id !== null && onRecordSaved !== undefined
  return (
    <form
      className="qv-site-editor"
      aria-label={isNew ? `New ${noun}` : `Edit ${noun} ${content.title}`}
      noValidate
      onSubmit={form.submit}
    >
      {renderApprovalForm?.(content, form.dirty)}
      <DraftPreview
        connection={connection}
        kind={kind}
        getDraft={() => getContentRequestBody(draft, { includesSections: true })}
      >
        {hasHistory && (
          <Button
            tone="quiet"
            size="small"
            icon="clock"
            aria-expanded={isHistoryOpen}
            aria-controls="qv-site-revisions"
            disabled={form.saving}
            onClick={() => setHistoryOpen(!isHistoryOpen)}
          >
            History
          </Button>
        )}
      </DraftPreview>
      {hasHistory && (
        <AnimatedCollapse id="qv-site-revisions" open={isHistoryOpen}>
          <ContentRevisions
            site={site}
            connection={connection}
            revisionKind={revisionKind}
            id={id}
            action={restoreAction}
            onRestored={(next) => {
              form.discard()
              onRecordSaved(next)
              toast('Content restored.')
              void connection.refreshes.run()
            }}
          />
        </AnimatedCollapse>
      )}
      {/*
        Fields are disabled while a new record is created, because later input couldn't be assigned
        to it yet. Restoring a revision would replace all input.
      */}
      <div className="qv-site-fields" inert={(isNew && form.saving) || restoreAction.busy}>
        <ContentBasicFields form={form} kind={kind} />
        {kind === 'pages' ? (
          <PageSectionsEditor
            site={site}
            pageId={id}
            sections={draft.sections}
            onChange={form.change}
          />
        ) : (
          <section aria-label="Text">
            <h3>Content</h3>
            <RichText siteUrl={site.site_url} {...form.field(getHtmlFieldName(kind))} />
          </section>
        )}
        <ContentImagesForm
          siteId={site.id}
          connection={connection}
          kind={kind}
          draft={draft}
          disabled={form.saving}
          changeDraft={changeDraft}
          changeDetail={changeDetail}
          onWaitingChange={setImagePending}
        />
        <ContentAdvancedFields form={form} kind={kind}>
          <CategoriesAndRelatedPages
            siteId={site.id}
            connection={connection}
            kind={kind}
            details={getCurrentDetails(draft)}
            onChange={changeDetail}
          />
        </ContentAdvancedFields>
      </div>
      <FormFooter
        form={form}
        saveLabel="Save changes"
        canSave={!isImagePending}
        onCancel={onClose}
        confirmCancel={confirmCancel}
      >
        {isImagePending && (
          <HintText>
            Your selected image isn’t in the draft yet. Under “Images,” add it or choose “No image.”
          </HintText>
        )}
      </FormFooter>
    </form>
  )
}

function useShareDraftWithAssistant(
  site: HostedSite,
  kind: ContentKind,
  draft: ContentDraft,
  loading: boolean,
) {
  usePanelAdapter({
    view: 'QV website editor',
    selected: {
      site_id: site.id,
      site_name: site.site_name,
      resource: kind,
      record_id: draft.id,
      title: draft.title,
      status: draft.status,
    },
    draft: { section_count: draft.sections.length },
    loading,
    guidance: GUIDANCE,
  })
}

const GUIDANCE =
  'Dedicated QV site content editor. Back returns to the previous list. Advanced contains URL, SEO, publication date and associations. Sections have contextual Advanced options. Preview does not save. Use current site reads and expected_hash for changes; no claim of publication without verification.'
