import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Button, ErrorNotices, ActionError, SelectField, TextField } from '../../../kit/ui/index.ts'
import { GoalLongField } from '../parts.tsx'
import { useGoalForm } from '../useGoalForm.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import {
  loadToolUsagesForGoals,
  getToolOptionGroups,
  getToolUsageLabel,
  type GoalToolUsage,
} from './tools.ts'

const FORM_NAME = 'tool'

/**
 * Form for adding a tool that the assistant can use for the goal when asked. Users first select a
 * tool, such as email, and then one of its usages, such as finding replies. They see the result as a
 * "reference."
 */
export function AddGoalToolForm({ openedGoal }: { openedGoal: OpenGoal }) {
  const [shouldLoad, setShouldLoad] = useState(false)
  const [toolKey, setToolKey] = useState('')
  const [usageKey, setUsageKey] = useState('')
  const [isDictating, setDictating] = useState(false)
  const { busy } = openedGoal.action
  const toolUsages = useLoad(['goal tools'], loadToolUsagesForGoals, { enabled: shouldLoad })
  const usagesOfTool = (toolUsages.data ?? []).filter((usage) => usage.family === toolKey)
  const selectedUsage = usagesOfTool.find((usage) => usage.intent === usageKey)
  const form = useGoalForm(openedGoal, {
    formName: FORM_NAME,
    // The tool's name is also the initial label, so that it doesn't count as unsaved input.
    initialValues: { label: selectedUsage ? getToolName(selectedUsage) : '', context: '' },
    // The service calls the tool of a goal a "source".
    save: (values) => openedGoal.sendAction('source', { intent: usageKey, ...values }, FORM_NAME),
    createsRecord: true,
    onSaved: () => setToolKey(''),
  })
  /**
   * Selects how the assistant uses the tool. Resets the label, even if the user has changed it, but
   * keeps the description, because it may still fit.
   */
  const selectUsage = (key: string) => {
    const usage = usagesOfTool.find(({ intent }) => intent === key)
    setUsageKey(key)
    form.change({ label: usage ? getToolName(usage) : '' })
  }
  return (
    <>
      {!toolUsages.data && (
        <div>
          <Button
            size="small"
            busy={toolUsages.refreshing}
            disabled={busy}
            onClick={() => {
              // After the first click, the button is only available if loading has failed.
              if (shouldLoad) void toolUsages.reload()
              else setShouldLoad(true)
            }}
          >
            Browse available tools
          </Button>
        </div>
      )}
      <ErrorNotices loadState={toolUsages} />
      {toolUsages.data?.length === 0 && (
        <p role="status">No additional tools are available for this account right now.</p>
      )}
      {toolUsages.data && toolUsages.data.length > 0 && (
        <SelectField
          label="Tool"
          help={usagesOfTool[0]?.purpose}
          disabled={busy || form.saving}
          options={[{ value: '', label: 'Choose a tool' }, ...getToolOptionGroups(toolUsages.data)]}
          value={toolKey}
          onChange={(next) => {
            setToolKey(next)
            selectUsage('')
          }}
        />
      )}
      {usagesOfTool.length > 0 && (
        <SelectField
          label="Use for this goal"
          help={selectedUsage?.description}
          disabled={busy || form.saving}
          options={[
            { value: '', label: 'Choose how to use it' },
            ...usagesOfTool.map((usage) => ({
              value: usage.intent,
              label: getToolUsageLabel(usage),
            })),
          ]}
          value={usageKey}
          onChange={selectUsage}
        />
      )}
      {(selectedUsage || form.dirty) && (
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
              disabled={busy || isDictating || !selectedUsage || form.values.label.trim() === ''}
            >
              Save reference
            </Button>
          </div>
        </form>
      )}
    </>
  )
}

const getToolName = ({ family, family_label }: GoalToolUsage) => family_label || family
