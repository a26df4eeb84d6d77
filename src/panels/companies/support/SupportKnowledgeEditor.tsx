import { useState } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  HintText,
  ActionError,
  Section,
  TextAreaField,
} from '../../../kit/ui/index.ts'
import {
  createKnowledgeDraftStore,
  hasUnsavedSupportKnowledge,
  areTopicsValid,
  type KnowledgeDraftStore,
  type SupportRecord,
} from './knowledge.ts'
import { PublishedSupportTopics } from './PublishedSupportTopics.tsx'
import { SupportTopicList } from './SupportTopicList.tsx'
import { useSupportKnowledgeSave } from './useSupportKnowledgeSave.ts'

interface KnowledgeEditorProps {
  companyId: number
  savedRecord: SupportRecord
}

/**
 * Editor for the answers that the company has approved for its customers. All of them are saved
 * together.
 */
export function SupportKnowledgeEditor({ companyId, savedRecord }: KnowledgeEditorProps) {
  const [draft] = useState(() => createKnowledgeDraftStore(savedRecord))
  const [search, setSearch] = useState('')
  const isDirty = useStore(draft, hasUnsavedSupportKnowledge)
  const isValid = useStore(draft, areTopicsValid)
  const enabled = useStore(draft, (state) => state.enabled)
  const {
    handleSaveClick,
    reloadSavedKnowledge,
    isSavingOrReloading,
    isReloading,
    hasConflict,
    error,
  } = useSupportKnowledgeSave(companyId, draft)
  // The button stays enabled during a save: a click then saves what has changed since.
  const canSave = isValid && !isReloading && (isSavingOrReloading || (isDirty && !hasConflict))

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
      {!isValid && (
        <HintText>
          Every topic needs a title and answer. Exact wording answers must be 6,000 characters or
          fewer.
        </HintText>
      )}
      {isDirty && (
        <HintText>
          Use this Save button for support topics. Save Agent Settings above controls the other
          behavior settings.
        </HintText>
      )}
      <div className="qv-company-bar">
        <span role="status">{isDirty ? 'Unsaved changes' : 'Saved'}</span>
        <Button
          type="submit"
          tone="primary"
          busy={isSavingOrReloading}
          disabled={!canSave}
          onClick={() => void handleSaveClick()}
        >
          {isSavingOrReloading ? 'Working…' : 'Save support knowledge'}
        </Button>
      </div>
      <ActionError
        retryLabel="Reload saved knowledge"
        retrying={isReloading}
        onRetry={reloadSavedKnowledge}
      >
        {error}
      </ActionError>
    </>
  )
}

function HandoffGuidanceField({ draft }: { draft: KnowledgeDraftStore }) {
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
