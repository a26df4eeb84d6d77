import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Button, ErrorNotices, ActionError, SelectField, TextField } from '../../../kit/ui/index.ts'
import { GoalLongField } from '../parts.tsx'
import { useGoalForm } from '../useGoalForm.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import {
  loadToolUsesForGoals,
  getToolOptionGroups,
  getToolUseLabel,
  type GoalToolUse,
} from './tools.ts'

/** Form for adding a tool that the assistant can use for the goal when asked. */
export function AddGoalToolForm({ openedGoal }: { openedGoal: OpenGoal }) {
  const [shouldLoad, setShouldLoad] = useState(false)
  const [family, setFamily] = useState('')
  const [intent, setIntent] = useState('')
  const [isDictating, setDictating] = useState(false)
  const { busy } = openedGoal.action
  const tools = useLoad(['goal tools'], loadToolUsesForGoals, { enabled: shouldLoad })
  const toolUsesInFamily = (tools.data ?? []).filter((use) => use.family === family)
  const selectedUse = toolUsesInFamily.find((use) => use.intent === intent)
  const form = useGoalForm(
    openedGoal,
    'reference',
    { label: selectedUse ? getToolFamilyLabel(selectedUse) : '', context: '' },
    (values) =>
      openedGoal.sendAction('source', { intent, ...values }, { submittedForm: 'reference' }),
    { createsRecord: true, onSaved: () => setFamily('') },
  )
  /**
   * Selects how the assistant uses the tool. Resets the name in the form, but keeps the description
   * that the user has typed, because it may still fit.
   */
  const selectToolUse = (newIntent: string) => {
    const use = toolUsesInFamily.find((other) => other.intent === newIntent)
    setIntent(newIntent)
    form.change({ label: use ? getToolFamilyLabel(use) : '' })
  }
  return (
    <>
      {!tools.data && (
        <div>
          <Button
            size="small"
            busy={tools.refreshing}
            disabled={busy}
            onClick={() => {
              if (shouldLoad) void tools.reload()
              else setShouldLoad(true)
            }}
          >
            Browse available tools
          </Button>
        </div>
      )}
      <ErrorNotices loadState={tools} />
      {tools.data?.length === 0 && (
        <p role="status">No additional tools are available for this account right now.</p>
      )}
      {tools.data && tools.data.length > 0 && (
        <SelectField
          label="Tool"
          help={toolUsesInFamily[0]?.purpose}
          disabled={busy || form.saving}
          options={[{ value: '', label: 'Choose a tool' }, ...getToolOptionGroups(tools.data)]}
          value={family}
          onChange={(next) => {
            setFamily(next)
            selectToolUse('')
          }}
        />
      )}
      {toolUsesInFamily.length > 0 && (
        <SelectField
          label="Use for this goal"
          help={selectedUse?.description}
          disabled={busy || form.saving}
          options={[
            { value: '', label: 'Choose how to use it' },
            ...toolUsesInFamily.map((use) => ({ value: use.intent, label: getToolUseLabel(use) })),
          ]}
          value={intent}
          onChange={selectToolUse}
        />
      )}
      {(selectedUse || form.dirty) && (
        <form className="qv-goal-form" onSubmit={form.submit}>
          <TextField label="Reference name" maxLength={200} {...form.field('label')} />
          <GoalLongField
            label="How should this help your goal?"
            maxLength={2000}
            onDictatingChange={setDictating}
            {...form.field('context')}
          />
          <ActionError>{form.error}</ActionError>
          <div>
            <Button
              type="submit"
              tone="primary"
              busy={form.saving}
              disabled={busy || isDictating || !selectedUse || form.values.label.trim() === ''}
            >
              Save reference
            </Button>
          </div>
        </form>
      )}
    </>
  )
}

const getToolFamilyLabel = ({ family, family_label }: GoalToolUse) => family_label || family
