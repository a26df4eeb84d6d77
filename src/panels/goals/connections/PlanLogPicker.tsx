/*
 * Offers two dependent menus, first for a plan and then for one of its logs, and links the chosen
 * log to the goal as the source of its readings. Nothing is requested until the button is clicked;
 * once the plans have loaded, the menu or a hint takes the button's place. The selected plan id
 * drives the second request, and both ids are sent together through the goal's own action runner.
 * While that runner is busy, the menus and buttons are disabled.
 */
import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Button, ErrorNotices, HintText, SelectField } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { loadLinkableRecords } from '../goals.ts'
import { Heading } from '../parts.tsx'
import type { OpenGoal } from '../useOpenedGoal.ts'

/**
 * Lets the user select the log of a plan from which the goal gets its readings (measured values).
 */
export function PlanLogPicker({ openedGoal }: { openedGoal: OpenGoal }) {
  // Turns true on the first click and isn't reset afterwards, so a later click on the same button
  // takes the reload branch.
  const [shouldLoad, setShouldLoad] = useState(false)
  // An empty id means that no plan is selected. It matches the menu's first option and keeps the
  // request for logs disabled.
  const [planId, setPlanId] = useState('')
  // Has meaning only within the plan in `planId`, so a change of plan must go through
  // `selectPlan`.
  const [logId, setLogId] = useState('')
  const { busy } = openedGoal.action
  // Don't use the same key as `ExistingWorkPicker`, which loads the same plans. Requests with the
  // same key share their data, so a click on "Find items" there would also make the fields below
  // appear here.
  const plans = useLoad(
    ['goal sources'],
    (signal) => loadLinkableRecords('plan', undefined, signal),
    {
      enabled: shouldLoad,
    },
  )
  // With the plan id in the key, the logs of two plans don't share data. Going back to "Choose a
  // Plan" disables the request.
  const logs = useLoad(
    ['goal logs', planId],
    (signal) => loadLinkableRecords('plan_logs', planId, signal),
    { enabled: planId !== '' },
  )
  // Clears the log too, because the id of a log from the previous plan would otherwise be sent
  // with the new plan. After plan 7 with log 3, selecting plan 8 leaves the log empty, and the
  // link button stays disabled until a log of plan 8 is selected.
  const selectPlan = (id: string) => {
    setPlanId(id)
    setLogId('')
  }
  // The callback empties both menus, since selecting the empty plan also clears the log.
  const linkPlanLogToGoal = () =>
    openedGoal.runAction('link', { kind: 'plan', resource_id: planId, log_id: logId }, () =>
      selectPlan(''),
    )
  return (
    <>
      <Heading
        helpTitle="About progress sources"
        help="Choose one Plan log as the source of this Goal’s readings. Entries stay in Plans. You can add a reading from either tool or chat. Other linked Plans support the work. Changing sources keeps earlier entries in their original locations."
      >
        Progress &amp; Results
      </Heading>
      <HintText>
        Show readings from an existing Plan log. Add updates here or in Plans; they stay together in
        the original log.
      </HintText>
      {!plans.data && (
        <div>
          <Button
            size="small"
            busy={plans.refreshing}
            disabled={busy}
            onClick={() => {
              // After the first click, the button is only available if loading has failed.
              if (shouldLoad) void plans.reload()
              else setShouldLoad(true)
            }}
          >
            Choose a Plan log
          </Button>
        </div>
      )}
      <ErrorNotices loadState={plans} />
      {plans.data?.length === 0 && (
        <p role="status">Create a Plan with a log, then choose it here.</p>
      )}
      {plans.data && plans.data.length > 0 && (
        <SelectField
          label="Plan containing your readings"
          disabled={busy}
          options={[
            { value: '', label: 'Choose a Plan' },
            ...plans.data.map(({ id, title }) => ({ value: id, label: title })),
          ]}
          value={planId}
          onChange={selectPlan}
        />
      )}
      <ErrorNotices loadState={logs} />
      {logs.data?.length === 0 && <p role="status">Add a log in this Plan, then choose it here.</p>}
      {logs.data && logs.data.length > 0 && (
        <div className="qv-goal-line">
          <SelectField
            label="Log to use for progress"
            disabled={busy}
            options={[
              { value: '', label: 'Choose a log' },
              ...logs.data.map(({ id, title, entry_count }) => ({
                value: id,
                label: `${title} (${formatCountWithNoun(entry_count, 'entry', 'entries')})`,
              })),
            ]}
            value={logId}
            onChange={setLogId}
          />
          <Button disabled={busy || !logId} onClick={linkPlanLogToGoal}>
            Use this log for progress
          </Button>
        </div>
      )}
    </>
  )
}
