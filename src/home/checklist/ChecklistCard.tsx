import { Check, ChevronRight, Circle, CircleCheck, MessageCircle, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { useActionRunner, useStore } from '../../kit/data/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import { Button, HintText, List, ProgressBar, ActionError, Row } from '../../kit/ui/index.ts'
import { useHome } from '../useHome.ts'
import {
  hasRemainingChecklistSteps,
  type Checklist,
  type GettingStartedGroup,
  type GettingStartedStep,
} from './createChecklistStore.ts'
import { CHECKLIST_ICONS, TOOL_NAME_ICONS } from './icons.tsx'
import { stepPathParts } from './stepPath.ts'
import {
  completeChecklistStep,
  dismissChecklist,
  findNextGroupIdIfCurrentDone,
  isChecklistGroupDone,
} from './steps.ts'
import './checklist.css'

interface ChecklistCardProps {
  checklist: Checklist
  /** Makes the card as narrow as the greeting above it. */
  isSlim: boolean
}

/**
 * Card with the remaining setup steps. It disappears once they are completed or the user dismisses
 * it.
 */
export default function ChecklistCard({ checklist, isSlim }: ChecklistCardProps) {
  const { host } = useHome()
  const state = useStore(checklist)
  const [isExpanded, setExpanded] = useState(false)
  const [openGroup, setOpenGroup] = useState<string | null>(null)
  const [openStep, setOpenStep] = useState<string | null>(null)
  const { run, busy, error } = useActionRunner()
  if (state.ending === 'celebrating')
    return (
      <section className="qv-checklist qv-shape-container" data-slim={isSlim} role="status">
        <header>
          <Sparkles aria-hidden />
          <div>
            <h2>You&apos;re All Set!</h2>
            <p>You’ve completed your Getting Started checklist. Time to put Quorvin to work.</p>
          </div>
        </header>
      </section>
    )
  if (!state.status || !hasRemainingChecklistSteps(state)) return null
  const { groups, completed, total } = state.status

  async function completeStepAndRunAction(step: GettingStartedStep) {
    // Ignore clicks while a step is being saved, because only one can be saved at a time.
    if (busy) return
    // Fill in the message field now. Doing this after the response could replace text that the user
    // has typed in the meantime.
    if (step.action === 'chat' && step.prompt) host.prefill(step.prompt)
    if (!(await run('step', () => completeChecklistStep(checklist, step.id)))) return
    const { status } = checklist.getState()
    const next = status && findNextGroupIdIfCurrentDone(status, step.id)
    if (next) setOpenGroup(next)
    setOpenStep(null)
    if (step.action === 'link') host.linkToAddress(step.url)?.()
  }

  return (
    <section
      className="qv-checklist qv-shape-container"
      data-slim={isSlim}
      aria-label="Getting Started"
    >
      <header>
        <div>
          <h2>Getting Started</h2>
          <p>
            {completed} of {total} setup steps complete. Your Dashboard stays available while you
            finish.
          </p>
        </div>
        <div className="qv-checklist-buttons">
          <Button
            size="small"
            tone="primary"
            aria-expanded={isExpanded}
            onClick={() => setExpanded(!isExpanded)}
          >
            {isExpanded ? 'Hide steps' : 'Continue setup'}
          </Button>
          <Button
            size="small"
            tone="quiet"
            onClick={() => {
              if (!busy) void run('dismiss', () => dismissChecklist(checklist))
            }}
          >
            Dismiss
          </Button>
        </div>
      </header>
      <ActionError>{error}</ActionError>
      <AnimatedCollapse open={isExpanded}>
        <div className="qv-checklist-progress">
          <ProgressBar
            label="Getting Started"
            value={Math.round((completed / total) * 100)}
            text={`${completed} of ${total}`}
          />
          <span>
            {completed}/{total}
          </span>
        </div>
        <List>
          {groups.map((group) => (
            <ChecklistGroupRow
              key={group.id}
              group={group}
              isOpen={openGroup === group.id}
              openStep={openStep}
              onOpen={() => setOpenGroup(openGroup === group.id ? null : group.id)}
              onOpenStep={(id) => setOpenStep(openStep === id ? null : id)}
              onStepAction={(step) => void completeStepAndRunAction(step)}
              isBusy={busy}
            />
          ))}
        </List>
      </AnimatedCollapse>
    </section>
  )
}

interface ChecklistGroupRowProps {
  group: GettingStartedGroup
  isOpen: boolean
  openStep: string | null
  onOpen: () => void
  onOpenStep: (id: string) => void
  onStepAction: (step: GettingStartedStep) => void
  isBusy: boolean
}

function ChecklistGroupRow(props: ChecklistGroupRowProps) {
  const { group, isOpen, openStep, onOpen, onOpenStep, onStepAction, isBusy } = props
  const isDone = isChecklistGroupDone(group)
  return (
    <Row
      className="qv-checklist-row"
      data-done={isDone || undefined}
      startContent={CHECKLIST_ICONS.get(group.icon) ?? <MessageCircle />}
      title={group.label}
      endContent={
        isDone ? <Check size={16} aria-label="Done" /> : `${group.completed}/${group.total}`
      }
      isExpandable
      onOpen={onOpen}
      below={
        isOpen && (
          <List>
            {group.steps.map((step) => (
              <Row
                key={step.id}
                className="qv-checklist-row"
                data-done={step.completed || undefined}
                startContent={step.completed ? <CircleCheck aria-label="Done" /> : <Circle />}
                title={<StepTitle step={step} />}
                {...(!step.completed && {
                  isExpandable: true,
                  onOpen: () => onOpenStep(step.id),
                  below: openStep === step.id && (
                    <ChecklistStepAction
                      step={step}
                      isBusy={isBusy}
                      onAction={() => onStepAction(step)}
                    />
                  ),
                })}
              />
            ))}
          </List>
        )
      }
    />
  )
}

const StepTitle = ({ step: { icon, title } }: { step: GettingStartedStep }) => (
  <span className="qv-checklist-title">
    {CHECKLIST_ICONS.get(icon) ?? <MessageCircle />}
    {title}
  </span>
)

interface StepActionProps {
  step: GettingStartedStep
  isBusy: boolean
  onAction: () => void
}

function ChecklistStepAction({ step, isBusy, onAction }: StepActionProps) {
  const { host } = useHome()
  const { places, note } = stepPathParts(step.desc)
  const hasLink = step.action === 'link' && host.linkToAddress(step.url) !== undefined
  return (
    <div className="qv-checklist-action">
      <HintText className="qv-checklist-path">
        {places.map((place, index) => {
          const Icon = TOOL_NAME_ICONS.get(place.toLowerCase())
          return (
            // eslint-disable-next-line react/no-array-index-key
            <span key={index}>
              {index > 0 && <ChevronRight size={12} aria-hidden />}
              {Icon && <Icon size={14} aria-hidden />}
              {place}
            </span>
          )
        })}
        {note && ` — ${note}`}
      </HintText>
      <Button size="small" busy={isBusy} onClick={onAction}>
        {step.action === 'chat' ? 'Ask Quorvin' : hasLink ? 'Go there' : 'Mark as done'}
      </Button>
    </div>
  )
}
