/*
 * Lets the assistant open a view by its everyday name and report on the setup checklist. For
 * opening, the words are first turned into a view's key, and the key is then checked against the
 * panels and dialogs that exist. Only if both succeed does the answer carry the event that opens
 * the view.
 */
import { DIALOGS } from '../../../src/app/dialogs/registry.ts'
import { findPanelDestinationByName } from '../../../src/app/panels/destinations.ts'
import { PANELS } from '../../../src/app/panels/registry.ts'
import { ASSISTANT_NAMES } from '../../../src/app/panels/assistantNames.ts'
import { createOpenPanelEvent } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import gettingStarted from './gettingStarted.ts'

const skills: Skill[] = [
  {
    example: 'Open my tasks',
    // Don't match requests that end with "posts", because the blog's own skills answer them.
    pattern:
      /^(?:open|show(?: me)?|go to)(?: (?:my|the|our))? (?!.*\bposts?$)([\w -]+?)(?: panel)?$/i,
    answer(turn, place = '') {
      // "Open my tasks" captures "tasks", which becomes `daily_tasks`. Words that match no view
      // give null instead of an apology.
      const name = findViewKeyByName(place)
      if (!name) return null
      // A known name isn't enough, since it may belong to a view that can't be opened yet.
      if (!isViewImplemented(name))
        return {
          text: `The app doesn’t have a panel called ${place.toLowerCase()} yet. Try “open my files”.`,
        }
      return {
        steps: ['Opening it for you…'],
        text: `I’ve opened your ${place.toLowerCase()}.`,
        events: [createOpenPanelEvent(turn, name)],
      }
    },
  },
  {
    example: 'What have I set up so far?',
    pattern: /^what have i set up\b/i,
    answer({ world }) {
      const steps = world.use(gettingStarted).getSteps()
      const done = steps.filter(({ completed }) => completed).map(({ title }) => title)
      // The first open step in checklist order is the next one. With none left, `next` is
      // undefined and the answer says so.
      const [next, ...laterSteps] = steps.filter(({ completed }) => !completed)
      const rest = laterSteps.map(({ title }) => `- ${title}`).join('\n')
      return {
        steps: ['Checking your setup…'],
        text: next
          ? `Done: ${done.join(', ')}.\n\nNext: **${next.title}** (${next.desc}).\n\n${rest}`
          : 'Everything is set up.',
      }
    },
  },
]
export default skills

/** Views that the assistant can show besides panels and dialogs. */
const VIEWS = ['dashboard', 'models', 'prompt_library', 'workbench']

/**
 * Converts the user's words to the name of a view: "meeting notes" is `meeting_notes`. Some views
 * also have other everyday names, such as "inbox".
 */
function findViewKeyByName(requestedView: string): string | undefined {
  // Everyday names are looked up with spaces and hyphens intact, so "to-do list" matches. For the
  // key, both become underscores.
  const name = requestedView.toLowerCase()
  const key = name.replaceAll(/[ -]/g, '_')
  const isExistingView = (entry: string) =>
    VIEWS.includes(entry) || findPanelOrDialogForView(entry) !== undefined
  // An everyday name wins and isn't checked here. Otherwise the plain key is tried before the one
  // ending in `_workspace`.
  return OTHER_NAMES[name] ?? [key, `${key}_workspace`].find(isExistingView)
}

/**
 * `hasOwn` keeps words like "constructor" from finding something inherited. An entry in
 * ASSISTANT_NAMES wins over the panels' own names.
 */
const findPanelOrDialogForView = (name: string) =>
  Object.hasOwn(ASSISTANT_NAMES, name)
    ? ASSISTANT_NAMES[name]
    : findPanelDestinationByName(PANELS, 'assistant', name)

function isViewImplemented(name: string): boolean {
  const named = findPanelOrDialogForView(name)
  // Some entries compute their destination from an event, so they get a minimal one here.
  const place = typeof named === 'function' ? named({ type: 'workspace_open' }) : named
  if (!place) return VIEWS.includes(name)
  // A panel that requires a target can't be opened by name alone, so it counts as not implemented.
  return 'panel' in place
    ? PANELS.some(({ id, requiredTargetKey: needs }) => id === place.panel && !needs)
    : DIALOGS.some((dialog) => dialog.name === place.name)
}

/**
 * Keys must be in lower case, as the user's words are lowered before the lookup. The values are
 * view keys, with underscores.
 */
const OTHER_NAMES: Record<string, string> = {
  'open dental': 'opendental_workspace',
  'open dental workspace': 'opendental_workspace',
  'zoho crm': 'zoho_workspace',
  'zoho crm workspace': 'zoho_workspace',
  tasks: 'daily_tasks',
  'task list': 'daily_tasks',
  'to-do list': 'daily_tasks',
  email: 'email_inbox',
  inbox: 'email_inbox',
  notes: 'meeting_notes',
  finance: 'finance_desk',
  commerce: 'commerce_desk',
  supplies: 'purchasing',
  websites: 'website_manager',
  tutorials: 'video_tutorials',
  memory: 'memory_manager',
  users: 'user_manager',
  usage: 'usage_analytics',
  settings: 'system_settings',
  company: 'my_company',
  reviews: 'document_review_library',
  'document reviews': 'document_review_library',
  'market research': 'market_intelligence',
}
