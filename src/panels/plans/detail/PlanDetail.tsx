/*
 * Lays out an opened plan. Its entries, files and linked items each have their own load state, so
 * one section can still be loading or have failed while the others are usable. `capabilities`
 * decides whether the format notice appears and whether scheduling is possible. The settings
 * report unsaved changes to `PlanDetail`, because the calendar picker next to them depends on
 * that. Scheduling sends a chat message and closes the plan, whereas opening a goal first goes
 * through a confirmation.
 */
import { use, useState } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import type { Action } from '../../../kit/data/index.ts'
import type { OwnHost } from '../../../kit/panels/index.ts'
import {
  Button,
  ErrorNotices,
  Notice,
  Section,
  Skeleton,
  type NoticeTone,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { CalendarDestinationPicker } from '../../calendar/index.ts'
import { ConnectedGoals } from '../../goals/index.ts'
import { AttachmentsContext } from '../attachments/PlanAttachmentsProvider.tsx'
import { WHOLE_PLAN } from '../attachments/requests.ts'
import { ResourceList } from '../attachments/ResourceList.tsx'
import type { OpenedEntry } from '../editor/entryDraft.ts'
import type { PlanFolder, PlanCapabilities } from '../plans.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { PlanEntriesSection } from './PlanEntriesSection.tsx'
import { ItemsLinkedToPlan } from './ItemsLinkedToPlan.tsx'
import { PlanSettings } from './PlanSettings.tsx'

/**
 * `PlanDetail` passes these props on as a whole to `PlanEntriesSection`, which uses the same type.
 * A change here affects both.
 */
export interface PlanDetailProps {
  openedPlan: OpenedPlan
  host: OwnHost<'plans'>
  threadId: number | null
  folders: readonly PlanFolder[]
  toast: ShowToast
  /** Runs actions that concern the whole plan, such as deleting it. */
  action: Action
  /**
   * Opens the editor for an entry. For a new entry, `item` is null and `type` says what to create.
   */
  onEdit: (entry: OpenedEntry) => void
  /** Called after the plan's settings were saved. */
  onSaved: () => void
  onClose: () => void
}

/**
 * Content of an opened plan. The plan's settings and files are in collapsed sections above its
 * entries.
 */
export function PlanDetail(props: PlanDetailProps) {
  const { openedPlan, host, folders, onSaved, onClose } = props
  const { plan, capabilities, linkedItems, entries } = openedPlan
  // Shown as "Generated text" only once the entries have loaded or failed. Source-only plans are
  // excluded there, because the entries section already shows their source text.
  const { text } = plan
  // Whether the plan has unsaved changes. If so, scheduling is disabled, because the assistant does
  // the scheduling and only knows the saved plan.
  const [hasUnsavedSettings, setHasUnsavedSettings] = useState(false)
  // The switch to the goal is passed as a callback, so that it waits for the confirmation instead
  // of dropping unsaved changes right away.
  const confirmLeave = useConfirmLeave('Discard unsaved Plan changes and open the Goal?')
  const openGoal = (focusGoalId: number) => confirmLeave(() => host.open('goals', { focusGoalId }))
  return (
    <>
      <PlanFormatNotice capabilities={capabilities} />
      <div className="qv-plan-about">
        <PlanSettings
          openedPlan={openedPlan}
          folders={folders}
          onSaved={onSaved}
          onDirtyChange={setHasUnsavedSettings}
        />
        <PlanFilesSection openedPlan={openedPlan} />
        <CalendarDestinationPicker
          kind="plan"
          id={String(plan.id)}
          name={plan.name}
          disabled={!capabilities.isEditable || hasUnsavedSettings}
          onSchedule={async (request: string) => {
            // The plan closes only after the message was sent. If sending fails, `onClose` isn't
            // reached and the plan stays open.
            await host.sendMessage(request)
            onClose()
          }}
        />
      </div>
      <PlanEntriesSection {...props} />
      {text && !capabilities.isSourceOnly && (entries.data || entries.error) && (
        <Section title="Generated text" className="qv-section-quiet" mountOnOpen>
          <pre className="qv-plan-source">{text}</pre>
        </Section>
      )}
      <ConnectedGoals planId={plan.id} revision={plan.row_version} onOpen={openGoal} />
      <ItemsLinkedToPlan loadState={linkedItems} />
    </>
  )
}

/** Explains why a plan can't be edited in its current format. */
function PlanFormatNotice({ capabilities }: { capabilities: PlanCapabilities }) {
  const { mode, isEditableFormat, isSourceOnly, isUnsupported, message } = capabilities
  if (isEditableFormat) return null
  // Several of these can apply to a plan.
  const reasons = [
    isSourceOnly && 'Saved text — not yet organized',
    mode === 'canonical_v1' && 'This plan needs an update before editing',
    isUnsupported && 'This plan could not be opened for editing',
  ].filter(Boolean)
  // The most serious reason sets the tone. A plan that is both unsupported and source-only gets
  // "error", though both reasons are listed in the text. One that only needs an update gets
  // "info".
  const tone: NoticeTone = isUnsupported ? 'error' : isSourceOnly ? 'warning' : 'info'
  return (
    <Notice tone={tone} className="qv-planning-format">
      <strong>{reasons.join('. ')}</strong>
      {message && <p>{message}</p>}
    </Notice>
  )
}

/**
 * Lists the files and links of the plan as a whole. Those of single entries are passed to the
 * cards by `PlanEntriesSection`.
 */
function PlanFilesSection({ openedPlan }: { openedPlan: OpenedPlan }) {
  const { data, error, loading } = openedPlan.resources
  // May be missing, in which case the attach button does nothing.
  const actions = use(AttachmentsContext)
  // Also empty while loading. That's why the title below checks `data` too: it invites the user to
  // attach something only when it's certain that there are no links.
  const links = data?.plan_resources ?? []
  // Hidden only if attachments are unavailable and there's nothing to mention. With two links and
  // no availability, the section stays with a count of 2 and a status text in place of the list.
  if (data && !data.available && links.length === 0) return null
  return (
    <Section
      title={data && links.length === 0 ? 'Attach a file or link' : 'Files and links'}
      icon="link"
      count={links.length}
      className="qv-plan-reference-files"
    >
      <ErrorNotices loadState={openedPlan.resources} />
      {loading && <Skeleton shape="text" label="Loading references…" />}
      {data?.available ? (
        <>
          <ResourceList resources={links} />
          <div>
            <Button size="small" icon="add" onClick={() => actions?.attach(WHOLE_PLAN)}>
              Attach file or link
            </Button>
          </div>
        </>
      ) : (
        data && !error && <p role="status">Attachments are unavailable right now.</p>
      )}
    </Section>
  )
}
