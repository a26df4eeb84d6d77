/*
 * Lets the user pick a tool, then a way to use it, and saves that choice with a name and a
 * description as a reference of the goal. The tools are loaded on the first click. `family`
 * narrows the loaded uses and `intent` picks one of them, from which the help texts and the
 * suggested name follow. The form below the menus appears once a use is chosen, and stays as long
 * as it holds changed input.
 */
import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Button, Failures, Refusal, SelectField, TextField } from '../../../kit/ui/index.ts'
import { GoalLongField } from '../parts.tsx'
import { useGoalForm, type OpenGoal } from '../useOpenGoal.ts'
import { loadToolUses, toolGroups, useLabel as labelOfUse, type GoalToolUse } from './tools.ts'

/** Tools that the assistant can use for the goal when asked. */
export function ToolReferences({ open }: { open: OpenGoal }) {
  // Enables the request. Once true, another click on the button reloads the tools, which matters
  // when loading has failed.
  const [isAsked, setAsked] = useState(false)
  const [family, setFamily] = useState('')
  const [intent, setIntent] = useState('')
  // Reported by the description field through `onBusy`; saving is blocked meanwhile, so the text
  // isn't sent before it is finished.
  const [isSpeaking, setSpeaking] = useState(false)
  const { busy } = open.action
  const tools = useLoad(['goal tools'], loadToolUses, { when: isAsked })
  // Empty until the tools have loaded. The first entry also supplies the help text of the tool
  // menu.
  const uses = (tools.data ?? []).filter((use) => use.family === family)
  // Looked up among the uses of the current tool, so an intent that belongs to another tool counts
  // as not chosen.
  const chosen = uses.find((use) => use.intent === intent)
  // The typed name and description are sent along with the intent. After a save, clearing the tool
  // is enough to deselect the use and hide the second menu, as `chosen` is then no longer found.
  const form = useGoalForm(
    open,
    'reference',
    { label: chosen ? nameOf(chosen) : '', context: '' },
    (typed) => open.act('source', { intent, ...typed }, 'reference'),
    { adds: true, onSaved: () => setFamily('') },
  )
  /**
   * The name changes with the selected use. The description is kept, because it may also fit
   * another use.
   */
  const choose = (next: string) => {
    // Nothing is found when the user goes back to the empty option, and the name is then cleared.
    const use = uses.find((other) => other.intent === next)
    setIntent(next)
    form.change({ label: use ? nameOf(use) : '' })
  }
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
          disabled={busy || form.saving}
          options={[{ value: '', label: 'Choose a tool' }, ...toolGroups(tools.data)]}
          value={family}
          onChange={(next) => {
            // The new tool has other uses, so the intent is cleared along with it. The description
            // survives, which keeps the form open if text was already entered.
            setFamily(next)
            choose('')
          }}
        />
      )}
      {uses.length > 0 && (
        <SelectField
          label="Use for this goal"
          help={chosen?.description}
          disabled={busy || form.saving}
          options={[
            { value: '', label: 'Choose how to use it' },
            ...uses.map((use) => ({ value: use.intent, label: labelOfUse(use) })),
          ]}
          value={intent}
          onChange={choose}
        />
      )}
      {(chosen || form.dirty) && (
        <form className="qv-goal-form" onSubmit={form.submit}>
          <TextField label="Reference name" maxLength={200} {...form.field('label')} />
          <GoalLongField
            label="How should this help your goal?"
            maxLength={2000}
            onBusy={setSpeaking}
            {...form.field('context')}
          />
          <Refusal>{form.error}</Refusal>
          <div>
            <Button
              type="submit"
              tone="primary"
              busy={form.saving}
              disabled={busy || isSpeaking || !chosen || form.values.label.trim() === ''}
            >
              Save reference
            </Button>
          </div>
        </form>
      )}
    </>
  )
}

/**
 * Uses the tool's key if it has no label. Being a constant below the component, it can be called
 * there because rendering starts after the module has been evaluated.
 */
const nameOf = ({ family, family_label }: GoalToolUse) => family_label || family
