import {
  ActionError,
  AddFormSubmitButton,
  Button,
  confirmAction,
  FieldGrid,
  HintText,
  SelectField,
  TextAreaField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { MAX_LENGTH, type ReviewDraft } from './drafts.ts'
import type { CreativeReview } from './review.ts'

interface FeedbackFormProps {
  pages: CreativeReview['source']['pages']
  /** `page` has to be one of `pages`. */
  draft: ReviewDraft
  /** Whether the design has unsaved changes, so that no comment can be added. */
  isDisabled: boolean
  isSending: boolean
  /** Why the last comment couldn't be sent. */
  error: string | null
  onChange: (changes: Partial<ReviewDraft>) => void
  onSend: () => void
  /** Asks the assistant about the feedback. Without it, the button is hidden. */
  onDiscuss: (() => void) | undefined
}

/** The form in which the user writes a comment on a page of a design, or on one of its objects. */
export function FeedbackForm(props: FeedbackFormProps) {
  const { pages, draft, isDisabled, isSending, error, onChange, onSend, onDiscuss } = props
  const { page, anchor, text } = draft
  const objects = pages[page]?.objects ?? []
  const object = objects.find(({ id }) => id === anchor?.object_id)
  return (
    <div>
      <h4>Leave feedback on this version</h4>
      <HintText>
        Click the artwork to mark a spot, choose an item below, or leave a general comment.
      </HintText>
      <FieldGrid>
        {Object.keys(pages).length > 1 && (
          <SelectField
            label="Reviewed page"
            options={Object.entries(pages).map(([value, { title }]) => ({ value, label: title }))}
            value={String(page)}
            onChange={(newPage) => onChange({ page: Number(newPage), anchor: null })}
          />
        )}
        <SelectField
          label="Feedback object"
          options={[
            { value: '', label: 'General feedback / click artwork' },
            ...objects.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={object?.id ?? ''}
          onChange={(id) =>
            onChange({ anchor: id ? { page, object_id: id, x: null, y: null } : null })
          }
        />
        <TextAreaField
          label="Review feedback"
          placeholder="What should we refine?"
          maxLength={MAX_LENGTH}
          help={getSelectionHint(object?.name, anchor !== null)}
          value={text}
          disabled={isDisabled}
          onChange={(newText) => onChange({ text: newText })}
        />
      </FieldGrid>
      <Toolbar>
        <AddFormSubmitButton
          form={{ isAdding: isSending, canAdd: text.trim() !== '' }}
          disabled={isDisabled}
          onClick={onSend}
        >
          Save feedback
        </AddFormSubmitButton>
        {onDiscuss && (
          <Button tone="quiet" onClick={onDiscuss}>
            Discuss with Quorvin
          </Button>
        )}
        {anchor && (
          <Button tone="quiet" onClick={() => onChange({ anchor: null })}>
            Clear selection
          </Button>
        )}
        {text && (
          <Button
            tone="quiet"
            onClick={() => {
              if (confirmAction('Discard this unsent feedback?'))
                onChange({ text: '', anchor: null })
            }}
          >
            Discard feedback draft
          </Button>
        )}
      </Toolbar>
      <ActionError>{error}</ActionError>
    </div>
  )
}

function getSelectionHint(objectName: string | undefined, hasAnchor: boolean): string {
  if (objectName !== undefined) return `Object: ${objectName}`
  return hasAnchor ? 'Location selected.' : 'General feedback selected.'
}
