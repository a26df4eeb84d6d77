import type { KeyboardEvent } from 'react'
import type { Form } from '../../../kit/data/index.ts'
import { Button, Chip, Chips, SelectField, TextField } from '../../../kit/ui/index.ts'
import type { WatchDraft } from './watches.ts'
import { TARGET_TYPES, formatWatchTarget, getWatchTargetsIncludingInput } from './watchTargets.ts'

/** Lets the user add the senders, domains and phone numbers to watch. */
export function PriorityWatchTargetFields({ form }: { form: Form<WatchDraft> }) {
  const { values: draft, change } = form
  // `targets` have already been added. `next_type` and `next_value` are still in the fields.
  const { targets, next_type, next_value } = draft
  const addTypedTarget = () =>
    change({ targets: getWatchTargetsIncludingInput(draft), next_value: '' })
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    // Enter adds what the user has typed to the list. By default, it would submit the form.
    event.preventDefault()
    addTypedTarget()
  }
  return (
    <>
      <div className="qv-watch-target">
        <SelectField
          label="Who or what"
          options={TARGET_TYPES}
          {...form.field('next_type')}
          // The assistant knows both fields by other names.
          assistantFieldName="targetType"
        />
        <TextField
          label="Target value"
          inputMode={KEYBOARDS[next_type]}
          onKeyDown={handleKeyDown}
          {...form.field('next_value')}
          assistantFieldName="targetValue"
        />
        <Button icon="add" disabled={!next_value.trim()} onClick={addTypedTarget}>
          Add target
        </Button>
      </div>
      {targets.length > 0 && (
        <Chips aria-label="Targets">
          {targets.map((target, index) => (
            <Chip
              key={index}
              label={formatWatchTarget(target)}
              onRemove={() => change({ targets: targets.toSpliced(index, 1) })}
            />
          ))}
        </Chips>
      )}
    </>
  )
}

const KEYBOARDS: Partial<Record<string, 'email' | 'tel'>> = { exact_email: 'email', phone: 'tel' }
