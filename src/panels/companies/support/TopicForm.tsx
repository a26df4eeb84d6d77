import {
  Button,
  CheckboxField,
  confirmAction,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { isComplete, isAnswerTooLong, type SupportTopic } from './knowledge.ts'

interface TopicFormProps {
  topic: SupportTopic
  number: number
  onChange: (change: Partial<SupportTopic>) => void
  onRemove: () => void
}

/** Form for one approved answer to customers, and for the questions to which it applies. */
export const TopicForm = ({ topic, number, onChange, onRemove }: TopicFormProps) => (
  <div className="qv-support-topic">
    <TextField
      label="Topic"
      aria-label={`Topic ${number}`}
      autoFocus={!topic.title && !topic.answer}
      maxLength={120}
      assistantFieldName="topic.title"
      value={topic.title}
      onChange={(title) => onChange({ title })}
    />
    <TextAreaField
      label="When does this apply? (optional)"
      rows={2}
      maxLength={500}
      placeholder="Product, situation or question this answer covers"
      assistantFieldName="topic.when"
      value={topic.when}
      onChange={(when) => onChange({ when })}
    />
    <TextAreaField
      label="Approved answer or troubleshooting steps"
      aria-label={`Answer ${number}`}
      rows={5}
      maxLength={20_000}
      placeholder="Explain what to try, how to check the result, and when to stop and ask the team."
      error={
        isAnswerTooLong(topic)
          ? 'Shorten this exact answer to 6,000 characters or turn exact wording off before saving.'
          : undefined
      }
      assistantFieldName="topic.answer"
      value={topic.answer}
      onChange={(answer) => onChange({ answer })}
    />
    <CheckboxField
      label="Use this wording exactly"
      aria-label={`Exact wording topic ${number}`}
      help={
        topic.verbatim
          ? 'The assistant is instructed to keep this answer intact, with a natural introduction if needed. Up to 6,000 characters; review critical wording in a test conversation.'
          : 'The assistant explains this in its own persona, keeping the facts and steps. Up to 20,000 characters.'
      }
      assistantFieldName="topic.verbatim"
      value={topic.verbatim}
      onChange={(verbatim) => onChange({ verbatim })}
    />
    <CheckboxField
      label="I approve this answer for customers across all channels"
      aria-label={`Approve topic ${number}`}
      disabled={!isComplete(topic)}
      assistantFieldName="topic.approved"
      value={topic.approved}
      onChange={(approved) => onChange({ approved })}
    />
    <div>
      <Button
        tone="danger"
        size="small"
        onClick={() => {
          if (confirmAction('Remove this topic? Save support knowledge to apply the removal.'))
            onRemove()
        }}
      >
        Remove topic
      </Button>
    </div>
  </div>
)
