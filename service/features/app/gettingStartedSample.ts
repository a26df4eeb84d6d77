/*
 * Holds the sample checklist as plain data: four groups with eleven steps, four of them completed.
 * The order matters, since the steps are read group by group and the first open one, "Describe
 * your services", is presented as the next. Step ids must be unique across all the groups, not
 * just within one, because a step is completed by the first match in the flattened list. The
 * endpoints work on a deep copy, so changes made while the service runs don't reach this constant.
 */
import type { GettingStartedStep } from '../../../src/home/checklist/createChecklistStore.ts'

/**
 * Only `id` and `title` are required. In the sample, a `link` step comes with a `url`, a `chat`
 * step with a `prompt`, and an `open` step with neither, so keep the matching field when you
 * change an action. Leaving out `completed` means the step is still open.
 */
type Step = Partial<GettingStartedStep> & Pick<GettingStartedStep, 'id' | 'title'>

/**
 * The counts of completed and total steps aren't stored here. They are added to each group when
 * the checklist is requested, so they can't get out of step with the list.
 */
interface Group {
  id: string
  label: string
  icon: string
  steps: Step[]
}

/** The setup checklist of a small company, with every kind of action. */
export const GROUPS: Group[] = [
  {
    id: 'assistant',
    label: 'Meet your assistant',
    icon: 'persona',
    steps: [
      {
        id: 'persona',
        title: 'Choose your assistant',
        icon: 'persona',
        desc: 'Right sidebar icon > System Settings - a few seconds',
        action: 'link',
        url: '/v2/chat?openAccountSettings=1',
        completed: true,
      },
      {
        id: 'industry',
        title: 'Tell Quorvin what your business does',
        icon: 'industry',
        desc: 'Right sidebar icon > System Settings (Industry)',
        action: 'link',
        url: '/v2/chat?openAccountSettings=1',
        completed: true,
      },
      {
        id: 'first-question',
        title: 'Ask your first question',
        icon: 'chat',
        desc: '',
        action: 'chat',
        prompt: 'What can you help me with this week?',
        completed: true,
      },
    ],
  },
  {
    id: 'company',
    label: 'Make it yours',
    icon: 'company',
    steps: [
      {
        id: 'profile',
        title: 'Complete your profile',
        icon: 'profile',
        desc: 'Right sidebar icon > My Profile',
        action: 'link',
        url: '/v2/chat?openProfile=1',
        completed: true,
      },
      {
        id: 'company-profile',
        title: 'Describe your services',
        icon: 'company',
        desc: 'Right sidebar icon > My Company',
        action: 'link',
        url: '/v2/chat?openCompany=my',
      },
      {
        id: 'look',
        title: 'Pick a look you like',
        icon: 'theme',
        desc: 'Right sidebar icon > System Settings (Appearance) - whenever you like',
        action: 'link',
        url: '/v2/chat?openAccountSettings=1',
      },
    ],
  },
  {
    id: 'connect',
    label: 'Connect your tools',
    icon: 'integrations',
    steps: [
      {
        id: 'calendar',
        title: 'Connect your calendar or email',
        icon: 'email',
        desc: 'Right sidebar icon > Integrations - optional',
        action: 'link',
        url: '/v2/chat?openIntegrations=1',
      },
      {
        id: 'files',
        title: 'Upload a file you use often',
        icon: 'folder',
        desc: 'Right sidebar icon > Files (left) - optional',
        action: 'open',
      },
    ],
  },
  {
    id: 'work',
    label: 'Put Quorvin to work',
    icon: 'explore',
    steps: [
      {
        id: 'reminder',
        title: 'Have something remembered',
        icon: 'chat',
        desc: 'Left sidebar',
        action: 'chat',
        prompt: 'Remind me tomorrow at 9 to call back new leads.',
      },
      {
        id: 'tutorial',
        title: 'Watch a short tutorial',
        icon: 'video',
        desc: 'Right sidebar icon > Video Tutorials',
        action: 'link',
        url: '/v2/chat?tutorials=1',
      },
      {
        id: 'explore',
        title: 'Explore the tools',
        icon: 'explore',
        desc: 'Right sidebar icon',
        action: 'open',
      },
    ],
  },
]
