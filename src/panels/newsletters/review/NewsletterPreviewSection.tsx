/*
 * Connects the list of saved drafts, the single open draft and the image controls. The caller's
 * `reviewState` holds the open draft's id, which the selector sets through `openDraft` and which
 * decides the draft that is fetched in full. Once loaded, that draft goes to
 * `NewsletterDraftReview`, together with the shared image settings and a way to reload it. The
 * selector and the review share one tracker for unsaved input, so a switch to another draft passes
 * through its leave check first.
 */
import {
  UnsavedInputContext,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../../kit/context/index.ts'
import {
  useLoad,
  useLoadRecord,
  useReloadWithRefreshGroup,
  type RefreshGroup,
} from '../../../kit/data/index.ts'
import {
  ErrorNotices,
  HelpTrigger,
  HintText,
  IconButton,
  RecordOrStatus,
  SelectField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { ViewHeading } from '../desk/ViewHeading.tsx'
import { NewsletterDraftReview } from './NewsletterDraftReview.tsx'
import { getNewsletterDraftLabel, loadNewsletterDraft, loadNewsletterDrafts } from './review.ts'
import type { ReviewState } from './useNewsletterReviewState.ts'

interface PreviewSectionProps {
  reviewState: ReviewState
  canWork: boolean
  refreshGroup: RefreshGroup
}

const PREVIEW_HELP =
  'Choose a template in Templates to create a newsletter. Select a saved draft below to view or change its images.'

/**
 * Shows an unsent newsletter exactly as its recipients would see it, with controls for its images.
 */
export function NewsletterPreviewSection({
  reviewState,
  canWork,
  refreshGroup,
}: PreviewSectionProps) {
  const { openId, openDraft, imageSettings, setImageSettings } = reviewState
  // 0 means that no draft is open. It is also the value of the option "Choose a draft", so
  // choosing that option closes the open draft.
  const isDraftOpen = openId !== 0
  // Provided as context around the review below, while the selector, which lies outside that
  // context, calls its `confirmLeave` directly.
  const unsavedInput = useUnsavedInputTracker()
  const list = useLoad(['newsletter drafts'], loadNewsletterDrafts, { reloadOn: ['newsletters'] })
  // The id is part of the key, so each draft has its own entry. `enabled` keeps the id 0 from
  // being requested.
  const draft = useLoadRecord(
    ['newsletter draft', openId],
    (signal) => loadNewsletterDraft(openId, signal),
    {
      enabled: isDraftOpen,
      reloadOn: ['newsletters'],
    },
  )
  usePanelAdapter({
    view: 'Newsletter visual review',
    selected: { draft_id: openId || undefined },
    guidance: GUIDANCE,
  })
  // Empty until the list has loaded. An open draft then isn't found in it and gets its own option.
  const drafts = list.data?.drafts ?? []
  // If draft 7 is open and the list holds 3 and 5, the selector offers 0, 3, 5 and an extra "Draft
  // #7". Without that option, its value would match none of them.
  const isListed = drafts.some(({ id }) => id === openId)
  // With no open draft, the second entry is `false`, which `Promise.all` accepts as already
  // settled.
  const reloadDrafts = () => Promise.all([list.reload(), isDraftOpen && draft.reload()])
  useReloadWithRefreshGroup(refreshGroup, { reload: reloadDrafts })
  return (
    <section className="qv-newsletters-part" aria-label="Newsletter visual preview">
      <ViewHeading
        title="Newsletter preview & images"
        action={
          <Toolbar>
            <HelpTrigger variant="assistant-help" title="Newsletter previews">
              {PREVIEW_HELP}
            </HelpTrigger>
            <IconButton
              icon="refresh"
              label="Reload drafts"
              busy={list.refreshing || draft.refreshing}
              onClick={() => void reloadDrafts()}
            />
          </Toolbar>
        }
      />
      <ErrorNotices loadState={list} />
      {list.data && drafts.length === 0 && !isDraftOpen ? (
        <HintText>{PREVIEW_HELP}</HintText>
      ) : (
        <SelectField
          label="Newsletter draft"
          assistantFieldName="newsletterDraft"
          value={openId}
          options={[
            { value: 0, label: 'Choose a draft' },
            ...drafts.map((each) => ({ value: each.id, label: getNewsletterDraftLabel(each) })),
            ...(isDraftOpen && !isListed ? [{ value: openId, label: `Draft #${openId}` }] : []),
          ]}
          onChange={(id) => unsavedInput.confirmLeave(() => openDraft(id))}
        />
      )}
      {isDraftOpen && (
        <UnsavedInputContext value={unsavedInput}>
          <RecordOrStatus loadState={draft}>
            {(loadedDraft) => (
              <NewsletterDraftReview
                key={loadedDraft.id}
                draft={loadedDraft}
                canWork={canWork}
                imageSettings={imageSettings}
                onImageSettingsChange={setImageSettings}
                reload={draft.reload}
              />
            )}
          </RecordOrStatus>
        </UnsavedInputContext>
      )}
    </section>
  )
}

/**
 * Can stand below the component because it is only read during rendering, after the module has
 * been evaluated.
 */
const GUIDANCE =
  'Image edits are panel actions on an unsent local review draft. Generate saves a candidate to Files; Use this image applies it. The visible HTML contains the full newsletter. Existing images can be selected in the preview or from its thumbnails.'
