import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Button, Failures, Refusal, SelectField, TextField } from '../../../kit/ui/index.ts'
import { GoalLongField } from '../parts.tsx'
import { useGoalForm, type OpenGoal } from '../useOpenGoal.ts'
import { loadToolUses, toolGroups, useLabel as labelOfUse, type GoalToolUse } from './tools.ts'

/** Tools that the assistant is to use for the goal when it is asked. */
export function ToolReferences({ open }: { open: OpenGoal }) {
  const [isAsked, setAsked] = useState(false)
  const [family, setFamily] = useState('')
  const [intent, setIntent] = useState('')
  /** It fits another use as well. */
  const [context, setContext] = useState('')
  const { busy } = open.action
  const tools = useLoad(['goal tools'], loadToolUses, { when: isAsked })
  const uses = (tools.data ?? []).filter((use) => use.family === family)
  const chosen = uses.find((use) => use.intent === intent)
  return (
    <>
      {!tools.data && (
        <div>
          <Button
            size="small"
            busy={tools.refreshing}
            disabled={busy}
            onClick={() => (isAsked ? void tools.reload() : setAsked(true))}
          >
            Browse available tools
          </Button>
        </div>
      )}
      <Failures load={tools} />
      {tools.data?.length === 0 && (
        <p role="status">No additional tools are available for this account right now.</p>
      )}
      {tools.data && tools.data.length > 0 && (
        <SelectField
          label="Tool"
          help={uses[0]?.purpose}
          disabled={busy}
          options={[{ value: '', label: 'Choose a tool' }, ...toolGroups(tools.data)]}
          value={family}
          onChange={(next) => {
            setFamily(next)
            setIntent('')
          }}
        />
      )}
      {uses.length > 0 && (
        <SelectField
          label="Use for this goal"
          help={chosen?.description}
          disabled={busy}
          options={[
            { value: '', label: 'Choose how to use it' },
            ...uses.map((use) => ({ value: use.intent, label: labelOfUse(use) })),
          ]}
          value={intent}
          onChange={setIntent}
        />
      )}
      {chosen && (
        <ReferenceForm
          key={chosen.intent}
          open={open}
          use={chosen}
          context={context}
          onContext={setContext}
          onSaved={() => {
            setContext('')
            setFamily('')
            setIntent('')
          }}
        />
      )}
    </>
  )
}

interface ReferenceFormProps {
  open: OpenGoal
  use: GoalToolUse
  /** What was typed for the use before. */
  context: string
  onContext: (text: string) => void
  onSaved: () => void
}

function ReferenceForm(props: ReferenceFormProps) {
  const { open, use, context, onContext, onSaved } = props
  const [isSpeaking, setSpeaking] = useState(false)
  const [kept] = useState(context)
  const empty = { label: use.family_label || use.family, context: kept }
  const save = (typed: typeof empty) =>
    open.act('source', { intent: use.intent, ...typed }, 'reference')
  const form = useGoalForm(open, 'reference', empty, save, { onSaved })
  const field = form.field('context')
  return (
    <form className="qv-goal-form" onSubmit={form.submit}>
      <TextField label="Reference name" maxLength={200} {...form.field('label')} />
      <GoalLongField
        label="How should this help your goal?"
        maxLength={2000}
        onBusy={setSpeaking}
        {...field}
        onChange={(text) => {
          onContext(text)
          field.onChange(text)
        }}
      />
      <Refusal>{form.error}</Refusal>
      <div>
        <Button
          type="submit"
          tone="primary"
          busy={form.saving}
          disabled={open.action.busy || isSpeaking || form.values.label.trim() === ''}
        >
          Save reference
        </Button>
      </div>
    </form>
  )
}
