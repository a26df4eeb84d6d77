import { useState } from 'react'
import { useActionRunner, useUnsavedWorkTracker, useStore } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  confirmAction,
  HintText,
  ActionError,
  Section,
  TextAreaField,
  useToast,
} from '../../../kit/ui/index.ts'
import { isConflictError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { saveIgnoringOwnConflict } from '../company.ts'
import { useSaveHandler } from '../useSaveHandler.ts'
import {
  createKnowledgeDraftStore,
  buildSupportDocumentFromDraft,
  hasUnsavedSupportKnowledge,
  areTopicsValid,
  loadSupportKnowledge,
  saveSupportKnowledge,
  type SupportRecord,
} from './knowledge.ts'
import { PublishedSupportTopics } from './PublishedSupportTopics.tsx'
import { SupportTopicList } from './SupportTopicList.tsx'

interface KnowledgeEditorProps {
  companyId: number
  savedRecord: SupportRecord
}

const DISCARD_QUESTION =
  'Reload saved support knowledge and discard your unsaved changes? Copy any text you want to keep first.'

/**
 * Editor for the answers that the company has approved for its customers. All of them are saved
 * together.
 */
export function SupportKnowledgeEditor({ companyId, savedRecord }: KnowledgeEditorProps) {
  const [draft] = useState(() => createKnowledgeDraftStore(savedRecord))
  const [search, setSearch] = useState('')
  /**
   * Error message if a colleague has saved other answers in the meantime. It stays until the user
   * reloads, even if other actions succeed.
   */
  const [conflict, setConflict] = useState<string | null>(null)
  const action = useActionRunner()
  const toast = useToast(Infinity)
  const dirty = useStore(draft, hasUnsavedSupportKnowledge)
  const valid = useStore(draft, areTopicsValid)
  const enabled = useStore(draft, (state) => state.enabled)
  const getUnsavedDraft = () => {
    const current = draft.getState()
    return hasUnsavedSupportKnowledge(current) && current
  }
  const unsaved = useUnsavedWorkTracker(getUnsavedDraft)

  const saveKnowledgeDraft = () =>
    action.run('save', async () => {
      const sent = draft.getState()
      try {
        const saved = await unsaved.trackSave(() =>
          saveIgnoringOwnConflict(
            () =>
              saveSupportKnowledge(
                companyId,
                sent.saved.revision,
                buildSupportDocumentFromDraft(sent),
              ),
            () => loadSupportKnowledge(companyId),
            (latest) => !hasUnsavedSupportKnowledge({ ...sent, saved: latest }),
          ),
        )
        draft.markSaved(sent, saved)
        if (hasUnsavedSupportKnowledge(draft.getState())) return
        toast(
          saved.document.enabled
            ? 'Saved. Phone, email, website chat and Quorvin chat can use approved topics on their next answer.'
            : 'Saved. Support knowledge is off; your existing company FAQs still work.',
        )
      } catch (failure) {
        if (isConflictError(failure)) setConflict(getErrorMessage(failure))
        throw failure
      }
    })
  const save = useSaveHandler({
    getUnsavedInput: () => areTopicsValid(draft.getState()) && getUnsavedDraft(),
    save: saveKnowledgeDraft,
    trackQueuedSave: unsaved.trackSave,
  })
  const reloadSavedKnowledge = () => {
    if (hasUnsavedSupportKnowledge(draft.getState()) && !confirmAction(DISCARD_QUESTION)) return
    void action.run('reload', async () => {
      draft.reset(await loadSupportKnowledge(companyId))
      setConflict(null)
      toast('Saved version loaded.')
    })
  }

  // The button stays enabled during a save: a click then saves what has changed since.
  const canSave = valid && !action.isBusy('reload') && (action.busy || (dirty && conflict === null))

  return (
    <>
      <CheckboxField
        label="Use approved company support knowledge"
        assistantFieldName="enabled"
        value={enabled}
        onChange={(isOn) => draft.change({ enabled: isOn })}
      />
      <Section title="What should I include?" className="qv-section-quiet" hidesTitleFromAssistant>
        <p>
          Use information customers may hear or read. Keep passwords, customer records and internal
          notes out. Your selected persona explains ordinary answers naturally. Editing a topic
          returns it to draft until approved again. Topics are searched as needed; the assistant
          does not read the whole library into every answer. There is no topic-count limit; the
          library can hold up to 2 MB of text.
        </p>
      </Section>
      <SupportTopicList draft={draft} search={search} onSearch={setSearch} />
      <Section
        title="When the agent needs your team"
        className="qv-section-quiet"
        hidesTitleFromAssistant
      >
        <HandoffGuidanceField draft={draft} />
      </Section>
      <Section
        title="What is published?"
        className="qv-section-quiet"
        hidesTitleFromAssistant
        mountOnOpen
      >
        <PublishedSupportTopics draft={draft} search={search} />
      </Section>
      {!valid && (
        <HintText>
          Every topic needs a title and answer. Exact wording answers must be 6,000 characters or
          fewer.
        </HintText>
      )}
      {dirty && (
        <HintText>
          Use this Save button for support topics. Save Agent Settings above controls the other
          behavior settings.
        </HintText>
      )}
      <div className="qv-company-bar">
        <span role="status">{dirty ? 'Unsaved changes' : 'Saved'}</span>
        <Button
          type="submit"
          tone="primary"
          busy={action.busy}
          disabled={!canSave}
          onClick={() => void save()}
        >
          {action.busy ? 'Working…' : 'Save support knowledge'}
        </Button>
      </div>
      <ActionError
        retryLabel="Reload saved knowledge"
        retrying={action.isBusy('reload')}
        onRetry={reloadSavedKnowledge}
      >
        {action.error ?? conflict}
      </ActionError>
    </>
  )
}

function HandoffGuidanceField({ draft }: { draft: ReturnType<typeof createKnowledgeDraftStore> }) {
  const handoff = useStore(draft, (state) => state.handoff)
  return (
    <TextAreaField
      label="When a customer needs more help"
      aria-label="Handoff guidance"
      rows={4}
      maxLength={1200}
      placeholder="What details should the agent collect? When should the customer ask the team for help?"
      help="Each channel uses its existing message or Service Request workflow. This field does not configure transfers, assign staff, send emails or guarantee a response time. The assistant only confirms a saved request or sent message after success is verified."
      assistantFieldName="handoff"
      value={handoff}
      onChange={(text) => draft.change({ handoff: text })}
    />
  )
}
