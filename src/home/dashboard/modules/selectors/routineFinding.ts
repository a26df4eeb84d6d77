/*
 * Turns the outcome of a routine run into a label, an icon, a tone and a short plain-text excerpt.
 * The label comes from an ordered list of rules on status, error message and summary, and the
 * excerpt from the summary alone. Both use the same pattern for the notice about unfinished work:
 * it can decide the label, and it is cut from the excerpt.
 */
import type { IconName } from '../../../../kit/icons/index.ts'
import type { Tone } from '../../../../kit/ui/index.ts'
import { stripMarkdown } from '../../../../lib/stripMarkdown.ts'
import { isPartialRoutineRun } from '../../../../panels/routines/index.ts'
import type { RoutineFinding } from '../../records.ts'

type RunOutcome = Pick<RoutineFinding, 'summary' | 'run_status' | 'error_message'>

interface Finding {
  label: string
  icon: IconName
  tone: Tone
  /** Beginning of the text that the routine has produced. */
  excerpt: string
}

export const NEEDS_ATTENTION = 'Needs attention'

/**
 * Anchored to the start, so the summary must be trimmed before matching. The variation selector
 * after the warning sign is optional.
 */
const UNFINISHED =
  /^⚠\ufe0f?\s*Some requested work did not finish\. Partial output and limitations follow\./
const LIMITED =
  /^Findings collected within the run limits are below\. Coverage is limited; see the source notes and run details\./

/** Rules for the label, icon and tone of a routine run. The first one that matches applies. */
const STATES: readonly (readonly [
  fits: (status: string, error: string, summary: string) => boolean,
  label: string,
  icon: IconName,
  tone: Tone,
])[] = [
  [isPartialRoutineRun, 'Results available · Coverage limited', 'file', 'neutral'],
  [
    (status, error) => status === 'success' && error.startsWith('[review_unresolved]'),
    'Review notes',
    'warning',
    'warning',
  ],
  [
    (status, error) => status === 'failure' || /\b[1-9]\d* failed\b/.test(error),
    NEEDS_ATTENTION,
    'warning',
    'error',
  ],
  [
    (status) => /^aborted_(cost|time|iterations)$/.test(status),
    'Stopped at limit · Review coverage',
    'clock',
    'warning',
  ],
  [(status) => status === 'cancelled', 'Cancelled', 'stop', 'neutral'],
  [(status) => status === 'success', 'Completed', 'check', 'neutral'],
  [
    (_status, _error, summary) => UNFINISHED.test(summary.trim()),
    'Review result',
    'warning',
    'warning',
  ],
]

/** Returns the texts and the icon that the dashboard shows for the result of a routine. */
export function describeRoutineResult(outcome: RunOutcome): Finding {
  const { summary, run_status, error_message } = outcome
  // The order matters because rules overlap. A successful run with "1 failed" in its error must
  // reach the failure rule before the one for "Completed", and a partial run that hit the time
  // limit must be recognized before the limit rule.
  const state = STATES.find(([matches]) => matches(run_status, error_message, summary))
  // The null stands in for the rule's function, which the destructuring skips.
  const [, label, icon, tone] = state ?? [
    null,
    'Result available',
    'file' as const,
    'neutral' as const,
  ]
  return { label, icon, tone, excerpt: getReportExcerpt(summary) }
}

function getReportExcerpt(summary: string): string {
  // The last replacement removes the divider that remains at the top once a notice is gone.
  const report = summary
    .trim()
    .replace(UNFINISHED, '')
    .replace(LIMITED, '')
    .replace(/^\s*(---\s+)?/, '')
  const text = stripMarkdown(report)
    .replaceAll(/(^|\s+)---(?=\s|$)/g, ' ')
    .replaceAll(/\s+/g, ' ')
    .trim()
  if (text.length <= 280) return text || 'Open the run history to review this result.'
  // Prefers to cut at a space, but only beyond position 200, so that one long word can't shorten
  // the excerpt too much. Without such a space, it cuts at exactly 280 characters.
  const cut = text.slice(0, 280)
  const lastSpace = cut.lastIndexOf(' ')
  return `${lastSpace > 200 ? cut.slice(0, lastSpace) : cut}…`
}
