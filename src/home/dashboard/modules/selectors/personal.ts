/*
 * Builds the dashboard rows and cards for a user's own tasks, reminders, recent activity, files,
 * news and plans. Each selector reads its sections through `getSection` and returns plain data
 * without changing anything. Rows sum up a section using its first entry, or counts in the case of
 * tasks, while cards list several entries. Lists are never sorted here, so their incoming order
 * decides what counts as first. The selectors that show relative times measure them against the
 * `now` they are given, not the system clock.
 */
import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { Tone } from '../../../../kit/ui/index.ts'
import type { StoredFile } from '../../records.ts'
import type { Selector } from '../../useDashboardSection.ts'
import {
  joinWithMiddleDots,
  replaceUnderscores,
  formatShortTime,
  formatRelativeTime,
} from '../../labels.ts'
import type { CardData, Line, RowData } from '../moduleData.ts'
import type { LinkTarget } from '../linkTargets.ts'

const TASKS: LinkTarget = { panel: 'dailyTasks' }
const FILES: LinkTarget = { panel: 'files' }

export const selectFocusRow: Selector<RowData> = (getSection) => {
  // The label depends on `open_due` alone and the urgent mark on `overdue` alone. The counts are
  // taken as they come, not derived from each other.
  const { open_due, due_today, overdue } = getSection('task_summary')
  return {
    label:
      open_due > 0
        ? `${formatCountWithNoun(open_due, 'Daily Task')} need attention`
        : 'Daily Tasks are clear',
    detail: `${due_today} due today · ${overdue} overdue`,
    urgent: overdue > 0,
    target: TASKS,
  }
}

/**
 * Priorities that aren't listed here, such as "low", still get a mark, but in the neutral tone.
 */
const PRIORITIES: Record<string, Tone> = { high: 'error', medium: 'warning' }

export const selectFocusCard: Selector<CardData> = (getSection) => {
  const { open_due, due_today, overdue } = getSection('task_summary')
  // Tasks are not cut to a fixed number here, unlike the entries of the other cards. Spreading an
  // empty or missing priority adds nothing, so such a line has no `mark` property at all.
  const lines = getSection('tasks').map(({ id, title, priority, due_date }) => ({
    id,
    title,
    ...(priority && {
      mark: { text: `${priority} priority`, tone: PRIORITIES[priority] ?? 'neutral' },
    }),
    detail: due_date ? ` · due ${due_date}` : '',
  }))
  return {
    summary: {
      strong: `${open_due} due or overdue`,
      rest: ` · ${due_today} due today · ${overdue} overdue`,
      note:
        lines.length > 0
          ? 'I’d start with these items based on their current priority and due date.'
          : '',
    },
    groups: [{ lines }],
    empty: lines.length > 0 ? undefined : 'No unfinished tasks are due today.',
    buttons: [
      { label: 'Open Daily Tasks', target: TASKS },
      { label: 'Add task', target: TASKS, quiet: true },
    ],
  }
}

export const selectRemindersRow: Selector<RowData> = (getSection) => {
  const reminders = getSection('reminders')
  // Needed only for the text of an empty list, to say how far ahead was searched: 1 gives "Nothing
  // in the next 1 week".
  const weeks = getSection('preferences').calendar_horizon_weeks
  const [next] = reminders
  return {
    label: next
      ? formatCountWithNoun(reminders.length, 'upcoming reminder')
      : 'No upcoming reminders',
    detail: next
      ? joinWithMiddleDots(next.message, next.display_time)
      : `Nothing in the next ${formatCountWithNoun(weeks, 'week')}`,
    target: { panel: 'reminders' },
  }
}

export const selectRemindersCard: Selector<CardData> = (getSection) => {
  const reminders = getSection('reminders')
  // Shared by the lines and both buttons, so a click on a single reminder opens the panel without
  // selecting that reminder.
  const target: LinkTarget = { panel: 'reminders' }
  return {
    settingsLabel: 'Configure Reminder window',
    groups: [
      {
        lines: reminders.slice(0, 3).map(({ id, message, display_time }) => ({
          id,
          title: message,
          detail: display_time,
          target,
        })),
      },
    ],
    empty:
      reminders.length > 0 ? undefined : 'No reminders are coming up in this Dashboard window.',
    buttons: [
      { label: 'Open Reminders', target },
      { label: 'Set a Reminder', target, quiet: true },
    ],
  }
}

const UNTITLED = 'Untitled conversation'
const REVIEWED_FILE = 'Reviewed document'
const OUTPUT_FILE = 'Quorvin output'

export const selectActivityRow: Selector<RowData> = (getSection, now) => {
  const { threads, uploads, outputs } = getSection('recent_activity')
  const [thread] = threads
  // An output takes precedence over an upload even if the upload is newer, because the dates
  // aren't compared. An output from two days ago is therefore shown before an upload from an hour
  // ago.
  const file = outputs[0] ?? uploads[0]
  // A conversation comes before any file. The order of these checks must agree with `target`
  // below, or the row would describe one thing and open another.
  function getLatestActivityText() {
    if (thread)
      return joinWithMiddleDots(
        thread.title || UNTITLED,
        formatRelativeTime(thread.updated_at, now),
      )
    if (file) return joinWithMiddleDots(file.name, formatRelativeTime(file.created_at, now))
    return 'No recent conversation or file activity'
  }
  return {
    label: 'Recent Activity',
    detail: getLatestActivityText(),
    target: thread ? { conversation: thread.id } : FILES,
  }
}

export const selectActivityCard: Selector<CardData> = (getSection, now) => {
  const { threads, uploads, outputs } = getSection('recent_activity')
  // The kind is part of the id because uploads and outputs end up in one list and may have the
  // same number: "Uploaded 1" and "Quorvin output 1" stay distinct.
  const createFileLine = (kind: string, file: StoredFile): Line => ({
    id: `${kind} ${file.id}`,
    title: file.name,
    detail: joinWithMiddleDots(kind, formatRelativeTime(file.created_at, now)),
    target: { link: file.preview_url },
  })
  // At most 3 + 2 + 2 = 7 lines, grouped by kind rather than merged by date. Whatever is in
  // `outputs` and wasn't reviewed is labeled as an output.
  const lines: Line[] = [
    ...threads.slice(0, 3).map(({ id, title, updated_at }) => ({
      id,
      title: title || UNTITLED,
      detail: joinWithMiddleDots('Conversation', formatRelativeTime(updated_at, now)),
      target: { conversation: id },
    })),
    ...uploads.slice(0, 2).map((file) => createFileLine('Uploaded', file)),
    ...outputs
      .slice(0, 2)
      .map((file) =>
        createFileLine(file.origin === 'reviewed' ? REVIEWED_FILE : OUTPUT_FILE, file),
      ),
  ]
  return {
    groups: [{ lines }],
    empty: lines.length > 0 ? undefined : 'No recent conversations or files are available.',
    buttons: [{ label: 'Open My Files', target: FILES, quiet: true }],
  }
}

/**
 * For lists that mix files of different origins. An unknown origin counts as an upload.
 */
function getFileOriginLabel({ origin }: StoredFile): string {
  if (origin === 'reviewed') return REVIEWED_FILE
  return origin === 'output' ? OUTPUT_FILE : 'Uploaded'
}

/** Returns the label in lowercase, unless it starts with a name, as in "Quorvin output." */
function getFileOriginInSentence(file: StoredFile): string {
  // "Reviewed document" becomes "reviewed document" and "Uploaded" becomes "uploaded" after the
  // file name.
  const label = getFileOriginLabel(file)
  return file.origin === 'output' ? label : label.toLowerCase()
}

export const selectFilesRow: Selector<RowData> = (getSection) => {
  const files = getSection('files')
  const [file] = files
  return {
    label: formatCountWithNoun(files.length, 'recent file'),
    detail: file
      ? `${file.name} · ${getFileOriginInSentence(file)}`
      : 'Open My Files or create a new file with Quorvin',
    target: FILES,
  }
}

export const selectFilesCard: Selector<CardData> = (getSection) => {
  const files = getSection('files')
  // Whether the review and comparison buttons appear depends on the user's capabilities section,
  // not on whether there are files.
  const { full_document_review, document_comparison } = getSection('capabilities')
  return {
    groups: [
      {
        heading: 'Recent files',
        lines: files.slice(0, 3).map((file) => ({
          id: file.id,
          title: file.name,
          detail: joinWithMiddleDots(getFileOriginLabel(file), formatShortTime(file.created_at)),
          target: { link: file.preview_url },
        })),
      },
    ],
    empty: files.length > 0 ? undefined : 'No saved files yet.',
    buttons: [
      { label: 'Open My Files', target: FILES },
      { label: 'Ask about a file', target: { file: 'attach' }, quiet: true },
      ...(full_document_review
        ? [{ label: 'Full Review', target: { file: 'full_review' } as const, quiet: true }]
        : []),
      ...(document_comparison
        ? [{ label: 'Compare files', target: 'compare' as const, quiet: true }]
        : []),
    ],
  }
}

export const selectNewsRow: Selector<RowData> = (getSection) => {
  // An article can exist without a headline or a URL. Its label is then still "Latest headline",
  // while the detail and the link fall back separately to the news preferences.
  const [article] = getSection('news')
  return {
    label: article ? 'Latest headline' : 'News preferences',
    detail: article?.headline || 'Configure your interests in News Preferences',
    target: article?.source_url ? { link: article.source_url } : { profile: 'news' },
  }
}

export const selectNewsCard: Selector<CardData> = (getSection) => {
  // The position in the list serves as the line id below, so an id is tied to a place, not to an
  // article. A headline without a URL is shown without a link.
  const news = getSection('news')
  return {
    groups: [
      {
        lines: news.slice(0, 3).map(({ headline, source, category, source_url }, index) => ({
          id: index,
          title: headline,
          detail: source || category,
          target: source_url ? { link: source_url } : undefined,
        })),
      },
    ],
    empty: news.length > 0 ? undefined : 'No saved briefing headlines are available yet.',
    buttons: [{ label: 'Configure', target: { profile: 'news' } }],
  }
}

export const selectPlansRow: Selector<RowData> = (getSection, now) => {
  const plans = getSection('plans')
  // Without a plan, the target's `id` is undefined and only the panel is named. The trim in the
  // detail removes the leading space if the change label is empty.
  const [plan] = plans
  return {
    label: formatCountWithNoun(plans.length, 'recent plan'),
    detail: plan
      ? joinWithMiddleDots(
          plan.name,
          `${plan.latest_change_label} ${formatRelativeTime(plan.updated_at, now)}`.trim(),
        )
      : 'Open Planning to create or review a plan',
    target: { panel: 'plans', id: plan?.id },
  }
}

export const selectPlansCard: Selector<CardData> = (getSection, now) => {
  const plans = getSection('plans')
  const target: LinkTarget = { panel: 'plans' }
  const lines = plans.slice(0, 3).map((plan) => {
    // The change label comes last because the time follows it after a plain space, not a dot: with
    // the label "Edited", the detail ends in "Edited 2 days ago".
    const state = joinWithMiddleDots(
      replaceUnderscores(plan.plan_type),
      replaceUnderscores(plan.status),
      plan.latest_change_label,
    )
    return {
      id: plan.id,
      title: plan.name,
      detail: `${state} ${formatRelativeTime(plan.updated_at, now)}`,
      target: { panel: 'plans', id: plan.id },
    }
  })
  return {
    groups: [{ lines }],
    empty: plans.length > 0 ? undefined : 'No saved plans yet.',
    buttons: [
      { label: 'Open Planning', target },
      { label: 'New plan', target, quiet: true },
    ],
  }
}
